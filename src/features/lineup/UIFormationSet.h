#pragma once

#include <vector>

#include "features/lineup/UILineupViewModel.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace VelmorGames {

class UILineupBoard;

// One saved team while it is put together: a lineup for no stage.
class UIFormationSetViewModel : public UILineupViewModel {
    VELMOR_CLASS(UIFormationSetViewModel);
    using UILineupViewModel::UILineupViewModel;

    int TeamId = 0;             // its slot
    std::vector<CardPtr> Team;  // in the order in which they came; null where a hero was lost
    Command<> SaveCmd;

    void Open();
    // 0 for a lost hero.
    std::vector<int32_t> HeroIndexs() const;

protected:
    void Changed() override;
};

class UIFormationSetController : public UIScreenControllerOf<UIFormationSetViewModel> {
    VELMOR_CLASS(UIFormationSetController);
    UIFormationSetController() { m_isFullScreen = false; }
    void Wire(UIFormationSetViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

private:
    void DoSetCmd();
};

class UIFormationSetView : public UIScreenView<UIFormationSetViewModel> {
    VELMOR_CLASS(UIFormationSetView);
    void SaveClick() { Model()->SaveCmd.Execute(); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UILineupBoard> board;
    Link<platform::Label> textTeamId;
    Link<platform::Image> imgTeamId;
};

}  // namespace VelmorGames
