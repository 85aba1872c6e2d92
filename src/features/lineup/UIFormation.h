#pragma once

#include "features/lineup/UILineupController.h"
#include "features/lineup/UILineupView.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

// The lineup for the arena's places, where the player fights no other player but a place's waves: fewer seats, no team
// buffs, and borrowed heroes by the kind of chapter.
class UIFormationViewModel : public UILineupViewModel {
    VELMOR_CLASS(UIFormationViewModel);
    using UILineupViewModel::UILineupViewModel;

    bool IsArena() const override { return false; }
    int CandidateHero() const override;
    CardLimitStatus CheckLimit(const Card& card) const override;

protected:
    bool MayBorrow(int chapterType) const override;
};

class UIFormationController : public UILineupController {
    VELMOR_CLASS(UIFormationController);
    using ViewModelType = UIFormationViewModel;
    UIFormationController() : UILineupController(PLACE_LAUNCH) {}
    using Controller::CreateEmpty;
    std::shared_ptr<ViewModel> CreateEmpty() override { return New<UIFormationViewModel>(); }
};

// A saved team sits down as soon as it is chosen.
class UIFormationView : public UILineupView {
    VELMOR_CLASS(UIFormationView);
    std::string_view ViewModelType() const override { return TypeName<UIFormationViewModel>(); }
    void OnQuickSaveFormation(bool isNeedFormationChanged) override;
    // Own heroes and borrowed ones stand in one list, so that buttons for either have only a line in the log.
    void Mine() { m_logger.Log("Mine"); }
    void Assistance() { m_logger.Log("Assistance"); }
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void OnTeamSelected(const Cards& team) override;
    bool CanQuickSave() const override { return m_hasTakenTeam && UILineupView::CanQuickSave(); }

private:
    const DebugLogger m_logger{"UIFormationView"};
    bool m_hasTakenTeam = false;
};

}  // namespace VelmorGames
