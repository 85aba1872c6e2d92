#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "features/bounty/BountyParts.h"
#include "features/cards/UIBaseFilterView.h"
#include "protocol/mate_groups.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class Label;
class RecyclingList;
}  // namespace platform

namespace VelmorGames {

class UIBountyTaskItemViewModel;
class UIFilterControl;
class UIListGoodsView;

// Heroes for one bounty, chosen by hand. Whoever opens it sends them and closes it.
class UIPopupBountyTaskViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupBountyTaskViewModel);
    enum class TaskModeEnum { Peronal = 0, Team = 1 };
    enum class ListModeEnum { Mine = 0, Mercenary = 1 };  // whose heroes can be seen
    using Tile = std::shared_ptr<UICardItemViewModel>;

    // `performing` are own heroes who are out already. The others come first.
    void SetTask(const UIBountyTaskItemViewModel& task, const std::vector<int>& performing);
    void SetForeignAid(const std::vector<Protocol::ForeignAidInfoProto>& aids);

    void ChangeListMode(ListModeEnum mode);
    // 0 shows them all.
    void Filter(bool isFaction, int id);

    // In, or out again. What speaks against it, as a text's key; "" when nothing does.
    std::string_view OnItemClick(const UICardItemViewModel& tile);
    // Chooses for the player.
    void OnFillingClick();
    bool IsFull() const;
    bool CanDispatch() const;

    std::vector<int32_t> HeroIndexs() const;    // of the own heroes
    std::shared_ptr<Card> FriendsHero() const;  // null without one

    Collection<Tile> CardList, CardForeignList;
    Collection<Tile> BindList;  // those of the chosen kind that the filter lets pass
    std::vector<std::shared_ptr<UIBountyLineupItemViewModel>> Slots;
    std::vector<std::shared_ptr<UIBountyConditionItemViewModel>> Conditions;
    Command<> ChosenCmd;  // others have been chosen
    Command<UIPopupBountyTaskViewModel*> DispatchCmd;
    Command<> DispatchRespCmd;  // they are on their way

    int TaskIndex = 0;
    int TaskId = 0;
    TaskModeEnum TaskMode = TaskModeEnum::Peronal;
    const BountyQuest* Template = nullptr;
    std::optional<Goods> Rewards;
    ListModeEnum ListMode = ListModeEnum::Mine;
    bool ListIsFactionFilter = false;
    int ListFilterId = 0;

private:
    Cards Chosen() const;
    // The place that has the hero, or without one the first free one; null when there is none.
    UIBountyLineupItemViewModel* GetSlot(const Card& card, bool isFree) const;
    bool IsLock(const UICardItemViewModel& tile) const;
    void ShowList();
    void OnChosen();  // marks, locks and conditions follow
};

class UIPopupBountyTaskView : public UIPopupViewBase<UIPopupBountyTaskViewModel>, public ICardFilterHost {
    VELMOR_CLASS(UIPopupBountyTaskView);

    void OnDispatchClick() { Model()->DispatchCmd.Execute(Model()); }
    void OnFillingClick() { Model()->OnFillingClick(); }
    void RefreshLoopScrollView(bool isFilterFaction, int filterID) override {
        Model()->Filter(isFilterFaction, filterID);
    }
    void Refresh() override;
    void Describe(Description& d) override;
    void OnCreated() override;

protected:
    void Bind() override;

private:
    void SetCardData(SceneObject* cell, int index);

    Link<platform::Button> btnDispatch;
    Link<platform::Label> textTitle, textDescription;
    Link<UIListGoodsView> objReward;
    Link<SceneObject> objSlotRoot, objConditionRoot, btnFill, objTips, objEmpty;
    Link<UIBountyLineupItemView> objHeroSlot;
    Link<UIBountyConditionItemView> objCondition;
    Link<UIFilterControl> filterControl;
    Link<platform::RecyclingList> rtList;
    RowList<UIBountyLineupItemView> listHeroes;
    RowList<UIBountyConditionItemView> listHeroConditions;
    Vec2 m_listTop;  // its upper right offset while own heroes are shown
};

}  // namespace VelmorGames
