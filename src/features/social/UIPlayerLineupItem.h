#pragma once

#include <functional>
#include <memory>

#include "features/social/HeroTile.h"
#include "framework/mvvm/ViewBase.h"

namespace platform {
class Label;
}

namespace VelmorGames {

class Card;

// A hero of the lineup that a player shows to others.
class UIPlayerLineupItemViewModel : public ViewModel {
    VELMOR_CLASS(UIPlayerLineupItemViewModel);
    explicit UIPlayerLineupItemViewModel(std::shared_ptr<VelmorGames::Card> card) : Card(std::move(card)) {}
    explicit UIPlayerLineupItemViewModel(int localId);  // of the player's own
    explicit UIPlayerLineupItemViewModel(const Protocol::HeroSummaryInfoProto& hero);

    std::shared_ptr<VelmorGames::Card> Card;  // null for one that nobody knows: there is no tile for it
};

class UIPlayerLineupItemView : public SampleView<UIPlayerLineupItemViewModel> {
    VELMOR_CLASS(UIPlayerLineupItemView);

    std::function<void(const UIPlayerLineupItemViewModel&)> OnItemClicked;
    void OnClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    HeroTile m_tile;
    Link<platform::Label> txtLevel;
};

}  // namespace VelmorGames
