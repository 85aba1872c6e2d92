/*
 * Keeps one player's summary behind a shared pointer and draws a row's avatar, name and level from
 * it. The accessors read through that pointer, so Bind relies on the constructor having set it.
 */
#pragma once

#include <memory>
#include <string>

#include "framework/mvvm/ViewBase.h"
#include "platform/ui/Label.h"
#include "session/model/PlayerSummaryInfo.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/PlayerWidgets.h"

namespace VelmorGames {

// Another player, or one's own record, as a row of the arena.
class ArenaPlayerViewModel : public ViewModel, public IPlayerSummaryInfoViewModel {
    VELMOR_CLASS(ArenaPlayerViewModel);

    // Robots' names are put together from texts.
    explicit ArenaPlayerViewModel(PlayerSummaryInfo info);

    Property<std::shared_ptr<PlayerSummaryInfo>> ReactivePropertyPlayerSummaryInfo;
    Property<std::shared_ptr<PlayerSummaryInfo>>& GetPlayerSummaryInfoProperty() override {
        return ReactivePropertyPlayerSummaryInfo;
    }
    // Dereferences without a check, so whoever sets the property again must give it a summary, not
    // null.
    const PlayerSummaryInfo& Info() const { return *ReactivePropertyPlayerSummaryInfo.Value(); }
    const Protocol::PlayerSummaryInfoProto& Player() const { return Info().Info; }
    std::string Id() const { return std::string(Player().PlayerId); }
};

// What such rows have in common.
template <class T>
class ArenaPlayerView : public SampleView<T> {
public:
    void Describe(Description& d) override {
        d.Link("avatarComponent", avatarComponent).Link("textName", textName).Link("textLevel", textLevel);
    }

protected:
    void Bind() override {
        SampleView<T>::Bind();
        // T has to derive from ArenaPlayerViewModel for this reference to bind.
        const ArenaPlayerViewModel& row = *this->Model();
        avatarComponent->SetHead(row.Player().HeadIconId);
        // Takes Info().Name, which the constructor has settled for robots too, not the raw name in
        // Player(). Escaped, so that markup typed into a name is shown as text.
        textName->SetText(Label::Escape(row.Info().Name));
        LabelTextX::SetTextKey(textLevel, "UI_LEVEL", row.Player().Level);
    }

    Link<UIPlayerAvatarComponent> avatarComponent;
    Link<Label> textName, textLevel;
};

}  // namespace VelmorGames
