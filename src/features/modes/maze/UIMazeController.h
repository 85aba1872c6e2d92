#pragma once

#include "features/modes/maze/UIMazeViewModel.h"
#include "ui/core/UIScreenController.h"

namespace VelmorGames {

// Asks the server for the maze and for all that changes in it, and leads into its rooms.
class UIMazeController : public UIScreenControllerOf<UIMazeViewModel> {
    VELMOR_CLASS(UIMazeController);

    void Wire(UIMazeViewModel& model) override;
    // Every time the screen comes back, from a battle too, it is told anew.
    void SetData(ViewModel* viewModel) override;

private:
    void GetMazeInfo();
    void OpenMaze();
    static void SetMazeInfo(UIMazeViewModel& model, const Protocol::S2CMazeInfoAck& info);
    void OnFightClick();
    void SetMazeDuplicateBuff();
    void OpenFormationView(int levelId);
    void OnDebuffRefreshClick(const UIMazeViewModel::LevelPtr& level);
    void RefreshDeBuff(const UIMazeViewModel::LevelPtr& level);
    void OnExchangeClick();
    void OnGetRewardClick();
};

}  // namespace VelmorGames
