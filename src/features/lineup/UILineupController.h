#pragma once

#include <functional>

#include "features/lineup/UILineupViewModel.h"
#include "protocol/modes.h"
#include "ui/core/UIScreenController.h"

namespace VelmorGames {

struct PVESettings;
struct PVPSettings;

// Fetches lineups that others have written down, and turns a finished one into a battle.
class UILineupController : public UIScreenControllerOf<UILineupViewModel> {
    VELMOR_CLASS(UILineupController);
    UILineupController() { m_isFullScreen = false; }

    void Wire(UILineupViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

    // What the server doesn't say of a stage's battle.
    static std::shared_ptr<PVESettings> MakeSettings(const UILineupViewModel& lineup,
                                                     const Template::DuplicateDesignTemplate& design);
    static std::shared_ptr<PVPSettings> MakeArenaSettings(const UILineupViewModel& lineup,
                                                          const Template::DuplicateDesignTemplate& design);

private:
    using Report = Protocol::S2CGetResDuplicateReportAck;

    void DoFightCmd();
    void FightStage(const UILineupViewModel& lineup, const Template::DuplicateDesignTemplate& design);
    void FightArena(const UILineupViewModel& lineup, const Template::DuplicateDesignTemplate& design);
    // The last recording of the stage's chapter, from here or from the server. `missing` runs after its tip.
    void FetchReport(int chapterId, std::function<void(const Report&)> found, std::function<void()> missing = nullptr);
    void GetDefendFormation();
    void SetDefendFormation();
};

}  // namespace VelmorGames
