#pragma once

#include <memory>
#include <vector>

#include "features/bounty/BountyParts.h"
#include "protocol/bounty.h"
#include "ui/core/UIPopupView.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Button;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class UIBountyTaskItemViewModel;

// --- A task with the heroes who were chosen for it

class UIBountyDispatchTaskItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIBountyDispatchTaskItemViewModel);

    std::shared_ptr<UIBountyTaskItemViewModel> Task;
    Cards Heroes;
    bool IsSelected = true;  // they go
};

class UIBountyDispatchTaskItemView : public SampleView<UIBountyDispatchTaskItemViewModel> {
    VELMOR_CLASS(UIBountyDispatchTaskItemView);
    void OnCheckClick(bool isOn) { Model()->IsSelected = isOn; }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textTaskName;
    std::vector<Link<SceneObject>> objStars;
    Link<platform::Toggle> tglSelected;
    Link<UiRect> objHeroSlot;
    Link<SceneObject> objSlotRoot, objConditionRoot, objConditionListRoot, objRewardsRoot;
    Link<UIBountyConditionItemView> objCondition;
    Link<UIListGoodsView> objRewardItem;
    RowList<UiRect> m_heroes;
    RowList<UIBountyConditionItemView> m_qualities, m_professions;
    RowList<UIListGoodsView> m_rewards;
};

// --- Heroes for all tasks that wait, at once. Whoever opens it sends them and closes it.

class UIPopupBountyTaskDispatchViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupBountyTaskDispatchViewModel);
    using Order = Protocol::C2SBountyTaskStartReq::BountyTaskItem;

    // Task after task, nobody twice. Those that can't be filled are left out and take nobody.
    void LoadTasks(const Cards& cards);
    std::vector<Order> TaskItems() const;  // those with a tick

    std::vector<std::shared_ptr<UIBountyTaskItemViewModel>>
        Tasks;  // in the order in which they get their heroes
    bool IsTeamTask = false;
    std::vector<int> PerformingTaskHeroes;  // own heroes who are out already

    Collection<std::shared_ptr<UIBountyDispatchTaskItemViewModel>> BindList;
    Property<bool> IsLoadedProperty;
    Command<UIPopupBountyTaskDispatchViewModel*> OnekeyDispatchCmd;
    Command<> DispatchRespCmd;  // they are on their way
};

class UIPopupBountyTaskDispatchView : public UIPopupViewBase<UIPopupBountyTaskDispatchViewModel> {
    VELMOR_CLASS(UIPopupBountyTaskDispatchView);
    void OnConfirmClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> textEmpty, list, rows;
    Link<platform::Button> btnConfirm;
    Link<UIBountyDispatchTaskItemView> row;
    RowList<UIBountyDispatchTaskItemView> m_rows;
};

}  // namespace VelmorGames
