/*
 * Shows a player as a row of a list, and in RankRow with a place as well. The view model holds the
 * player behind a shared pointer, which SetPlayer replaces as a whole. Describe names the links of
 * the widget, and Bind writes the model onto them. Both views are templates, so that a derived row
 * can bring a richer view model, and ShowRank is there for such a row to call.
 */
#pragma once

#include <array>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/PlayerSummaryInfo.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/PlayerWidgets.h"

namespace VelmorGames {

// A player as a row of a list. Derive from it for what else the row tells.
class PlayerRowViewModel : public ViewModel, public IPlayerSummaryInfoViewModel {
    VELMOR_CLASS(PlayerRowViewModel);
    // Calling SetPlayer here fills the property before anyone can read it, so the accessors below
    // dereference it unchecked.
    explicit PlayerRowViewModel(PlayerSummaryInfo info = {}) { SetPlayer(std::move(info)); }
    void SetPlayer(PlayerSummaryInfo info);

    // Never null.
    Property<std::shared_ptr<PlayerSummaryInfo>> ReactivePropertyPlayerSummaryInfo;
    // Code that knows only the interface, such as the click handler of
    // UIPlayerSummaryInfoComponent, gets at the player through this.
    Property<std::shared_ptr<PlayerSummaryInfo>>& GetPlayerSummaryInfoProperty() override {
        return ReactivePropertyPlayerSummaryInfo;
    }
    // The reference is into the present info. SetPlayer puts another object in its place, so don't
    // keep it across that call.
    const PlayerSummaryInfo& Info() const { return *ReactivePropertyPlayerSummaryInfo.Value(); }
    const Protocol::PlayerSummaryInfoProto& Player() const { return Info().Info; }
    std::string Id() const { return std::string(Player().PlayerId); }
};

// Head, name, level and strength, from "UI/Widgets/PlayerRow". `T` is a PlayerRowViewModel.
template <class T>
class PlayerRow : public SampleView<T> {
public:
    void Describe(Description& d) override {
        VELMOR_LINKS(d, avatarComponent, textName, textLevel);
        // Widgets may lack this label; SetShortNumber passes over a null one.
        d.Link("textForce", textForce, Optional);
    }

protected:
    void Bind() override {
        SampleView<T>::Bind();
        const PlayerRowViewModel& row = *this->Model();
        avatarComponent->SetHead(row.Player().HeadIconId);
        // The name goes through SetPlayerText, so tags in it don't take effect.
        LabelTextX::SetPlayerText(textName, row.Info().Name);
        LabelTextX::SetTextKey(textLevel, "UI_LEVEL", row.Player().Level);
        LabelTextX::SetShortNumber(textForce, StrengthOf(row.Player()));
    }

    Link<UIPlayerAvatarComponent> avatarComponent;
    Link<Label> textName, textLevel, textForce;
};

// The same with a place, from "UI/Widgets/RankRow".
template <class T>
class RankRow : public PlayerRow<T> {
public:
    void Describe(Description& d) override {
        // Without this call the head, name and level of the base would stay unlinked.
        PlayerRow<T>::Describe(d);
        VELMOR_LINKS(d, imgRanking, textRanking, textNoRanking, objActive);
        d.Field("ranking", ranking);
    }

protected:
    // In Bind. Nobody has a place below 1; one's own row stands out.
    void ShowRank(int rank, bool isOwn) {
        // The number of colours decides how many places have a medal. With three, rank 1 takes the
        // first and rank 3 the last, rank 4 shows its number alone, and rank 0 shows
        // textNoRanking. The check also guards the index below.
        const bool hasMedal = rank >= 1 && rank <= static_cast<int>(ranking.size());
        SetShown(imgRanking, hasMedal);
        if (hasMedal) imgRanking->SetColour(ranking[static_cast<size_t>(rank - 1)]);
        SetShown(textRanking, rank >= 1);
        LabelTextX::SetNumber(textRanking, rank);
        SetShown(textNoRanking, rank < 1);
        LabelTextX::SetTextKey(textNoRanking, "UI_PVP_NORMAL_LABEL_NO_RANK");
        SetShown(objActive, isOwn);
        // Recolours the labels of the base too. Both cases set a colour, so a row used again for
        // another player loses the highlight.
        for (Label* const label : this->Object()->template InChildren<Label>(true))
            label->SetColour(Colour::Hex(isOwn ? 0x782E0F : 0x1B3163));
    }

    Link<platform::Image> imgRanking;  // laurels for the first ones, in these colours
    std::vector<Colour> ranking{Colour::Hex(0xF5AE3D), Colour::Hex(0xA9B4BC), Colour::Hex(0xC07A4A)};
    Link<Label> textRanking, textNoRanking;
    Link<SceneObject> objActive;
};

}  // namespace VelmorGames
