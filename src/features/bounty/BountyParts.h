#pragma once

#include <memory>
#include <vector>

#include "features/bounty/BountyRules.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UICardItemView.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

// What the popups about bounties are made of.
namespace VelmorGames {

// --- A condition: so many heroes of a quality, or the first, second … hero of a profession

class UIBountyConditionItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIBountyConditionItemViewModel);

    UIBountyConditionItemViewModel() = default;
    UIBountyConditionItemViewModel(int type, int param, int num) : Type(type), Param(param), Num(num) {}
    // Those of a profession light up one by one, so each of its heroes has one of them.
    static std::vector<std::shared_ptr<UIBountyConditionItemViewModel>> CreateAll(const BountyQuest& quest);

    void Count(const Cards& heroes);
    bool IsQuality() const { return Type == BountyConditionType::Quality; }
    bool IsMatch() const { return CountProperty.Value() >= Num; }

    int Type = 0;
    int Param = 0;                // quality or profession
    int Num = 0;                  // heroes it takes
    Property<int> CountProperty;  // who are there
};

class UIBountyConditionItemView : public SampleView<UIBountyConditionItemViewModel> {
    VELMOR_CLASS(UIBountyConditionItemView);
    void OnClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textCounter;
    Link<platform::Image> imgQuality, imgProfession;
    Link<SceneObject> objMatch;
};

// --- A place for a hero

class UIBountyLineupItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIBountyLineupItemViewModel);

    UIBountyLineupItemViewModel() = default;
    UIBountyLineupItemViewModel(int slotIndex, bool isMercenary)
        : SlotIndex(slotIndex), IsMercenary(isMercenary) {}
    const std::shared_ptr<VelmorGames::Card>& Card() const { return CardProperty.Value(); }
    // Takes the hero out and asks for those who could sit here.
    void OnSlotClick();

    int SlotIndex = 0;
    bool IsMercenary = false;  // for a friend's hero
    Property<std::shared_ptr<VelmorGames::Card>> CardProperty;
    Command<const std::shared_ptr<VelmorGames::Card>&> LinedownCmd;
    Command<bool> ChangeListModeCmd;
};

class UIBountyLineupItemView : public SampleView<UIBountyLineupItemViewModel> {
    VELMOR_CLASS(UIBountyLineupItemView);
    void OnSlotClick() { Model()->OnSlotClick(); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UiRect> objHeroInit;
    Link<SceneObject> objHeroRoot, textMercenary;
    RowList<UiRect> m_hero;
};

// --- A hero who could go, or why he can't

class UIBountyHeroTile : public SampleView<UICardItemViewModel> {
    VELMOR_CLASS(UIBountyHeroTile);
    std::function<void(UICardItemViewModel&)> OnItemClicked;
    void Refresh() override;
    void Describe(Description& d) override { d.Link("tile", tile).Link("objAway", objAway); }

protected:
    void Bind() override;

private:
    Link<UICardItemView> tile;
    Link<SceneObject> objAway;  // out on a bounty already
};

// Copies of `tile`, which has a UICardItemView somewhere: they show who it is and let touches through.
void ShowHeroes(RowList<UiRect>& tiles, UiRect* tile, SceneObject* parent, const Cards& heroes);

}  // namespace VelmorGames
