#pragma once

#include <memory>
#include <vector>

#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/lists/ScrollViews.h"
#include "ui/widgets/ItemView.h"

namespace VelmorGames {

// What has come in while the player was away, and how much comes in each minute.
class UIRobotizedViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIRobotizedViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    std::vector<std::shared_ptr<Item>> ItemList;
    Command<> SetDataCommand;  // draws anew
    Command<UIRobotizedViewModel*> CollectCommand;
    bool NotAutoClose = false;  // stays open after collecting
};

class UIRobotizedController : public UIScreenControllerOf<UIRobotizedViewModel> {
    VELMOR_CLASS(UIRobotizedController);

    UIRobotizedController();
    void Wire(UIRobotizedViewModel& model) override;
    void LoadData(UIRobotizedViewModel& model);
    void DoCollect(UIRobotizedViewModel& model);
};

class UIRobotizedView : public UIScreenView<UIRobotizedViewModel> {
    VELMOR_CLASS(UIRobotizedView);

    void SetData();
    void Receive();
    void Describe(Description& d) override;
    void OnUpdate() override;

protected:
    void Bind() override;
    void DoOnscreen() override;
    void DoArrange() override;

private:
    void ShowRates();

    Link<platform::Label> textTime, textAddGold, textAddPlayerEXP, textAddHeroExp, textDupTips, textConstTitle,
        textConstDesc, textConstBonusDesc, textConstBtnReceive;
    Link<ItemView> objItemView;
    Link<SceneObject> itemViewRoot, objCollect, objNoCollect;
    Link<UIScrollRect> scrollRect;
    RowList<ItemView> m_bonus;
    int64_t limitHangupTime = 0;
};

}  // namespace VelmorGames
