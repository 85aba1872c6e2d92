#pragma once

#include <memory>
#include <vector>

#include "features/idle/IdleSummary.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace VelmorGames {

// What has come in while the player was away, and how much comes in each minute.
class UIRobotizedViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIRobotizedViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    std::vector<std::shared_ptr<Item>> ItemList;
    bool IsKnown = false;      // what has come in; not before the first answer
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

    IdleSummary m_summary;
    Link<platform::Label> textDupTips;
    Link<SceneObject> objCollect, objNoCollect;
    int64_t limitHangupTime = 0;
};

}  // namespace VelmorGames
