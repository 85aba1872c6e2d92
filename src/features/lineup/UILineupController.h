#pragma once

#include <functional>

#include "features/lineup/UILineupViewModel.h"
#include "framework/kernel/GameDefines.h"
#include "protocol/modes.h"
#include "ui/core/UIScreenController.h"

namespace VelmorGames {

struct PVESettings;
struct PVPSettings;

// What the launches of the two lineup screens do in their own way.
struct LaunchOptions {
    int ArenaDesign = 540111;
    const char* ArenaScene = GameDefines::SCENE_PVP;
    bool IsForPlace = false;    // an arena battle is won for the lineup's stage
    bool NeedsOwnHero = true;   // save where heroes are given
    bool HasModeRules = true;   // what survival, the maze and single stages make harder or easier
    bool ReusesReports = true;  // of supply chapters, once they are here
};
constexpr LaunchOptions PLACE_LAUNCH{.ArenaDesign = 540101,
                                     .ArenaScene = "SC_PVP",
                                     .IsForPlace = true,
                                     .NeedsOwnHero = false,
                                     .HasModeRules = false,
                                     .ReusesReports = false};

// Fetches lineups that others have written down, and turns a finished one into a battle.
class UILineupController : public UIScreenControllerOf<UILineupViewModel> {
    VELMOR_CLASS(UILineupController);
    UILineupController() : UILineupController(LaunchOptions{}) {}

    void Wire(UILineupViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

    // What the server doesn't say of a stage's battle.
    static std::shared_ptr<PVESettings> MakeSettings(const UILineupViewModel& lineup,
                                                     const Template::DuplicateDesignTemplate& design,
                                                     const LaunchOptions& launch = {});
    static std::shared_ptr<PVPSettings> MakeArenaSettings(const UILineupViewModel& lineup,
                                                          const Template::DuplicateDesignTemplate& design,
                                                          const LaunchOptions& launch = {});

protected:
    explicit UILineupController(const LaunchOptions& launch) : m_launch(launch) { m_isFullScreen = false; }

private:
    using Report = Protocol::S2CGetResDuplicateReportAck;

    void DoFightCmd();
    void FightStage(const UILineupViewModel& lineup);
    static void FightArena(const UILineupViewModel& lineup, const LaunchOptions& launch);
    // The last recording of the stage's chapter, from here or from the server. `missing` runs after its tip.
    void FetchReport(int chapterId, std::function<void(const Report&)> found,
                     std::function<void()> missing = nullptr);
    void ShowReportedLineup();
    void GetDefendFormation();
    void SetDefendFormation();
    void Leave(const std::weak_ptr<UILineupViewModel>& asked);

    const LaunchOptions m_launch;
};

}  // namespace VelmorGames
