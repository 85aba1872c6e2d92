#pragma once

#include <vector>

#include "features/tasks/ActivityTaskItem.h"
#include "features/tasks/UIPopupActivityBoard.h"

namespace VelmorGames {

// What comes with the first purchase: a hero, and what he brings along.
class UIActivityFirstChargeComponent : public ActivityPage {
    VELMOR_CLASS(UIActivityFirstChargeComponent);

    // Collects it, or leads to the shop.
    void OnActionClick();
    // Collects a reward of this event on its own.
    void OnGetReward(int id);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void SetModel(const UIActivityTaskItemViewModel& package);
    void SetViewModel(const UIActivityTaskItemViewModel& package);

    Link<platform::Button> btnAction;
    Link<Label> textButtonAction;
    Link<SceneObject> objModel, rewardColumn;
    Link<UIListGoodsView> itemReward;
    HeroSign m_hero;
    RowList<UIListGoodsView> m_rewards;
    std::vector<ActivityStep> m_packages;
    bool canPick = false;
};

}  // namespace VelmorGames
