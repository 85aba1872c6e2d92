/*
 * Adapts the common lineup to the fights for places. The view model sets the number of seats and
 * decides which heroes may be borrowed, while the view remembers in m_hasTakenTeam whether a saved
 * team was chosen since it was bound. That flag is one condition for a quick save, which stores
 * the team if it was changed and isn't empty.
 */
#include "features/lineup/UIFormation.h"

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

constexpr int SEATS_FOR_PLACES = 6;

}  // namespace

int UIFormationViewModel::CandidateHero() const {
    return BattleMode == VelmorGames::BattleMode::PVPNormal ? SEATS_FOR_PLACES
                                                            : UILineupViewModel::CandidateHero();
}
bool UIFormationViewModel::MayBorrow(int chapterType) const {
    return chapterType == ChapterType::Campaign || chapterType == ChapterType::Supplies;
}
// A borrowed hero is checked against the chapter first, then against the conditions that hold for
// own heroes too. Each kind of chapter has its own count: a MainUsedCount of 1 bars borrowed
// heroes from a Campaign chapter, but not from a Supplies one, where ResourceUsedCount decides.
CardLimitStatus UIFormationViewModel::CheckLimit(const Card& card) const {
    if (!card.FriendPlayerId.empty()) {
        const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(ChapterId());
        const BorrowHerosInfo& borrowed = Me::Instance()->BorrowHerosInfo;
        if (!chapter || !MayBorrow(chapter->Type)) return CardLimitStatus::Other;
        if ((chapter->Type == ChapterType::Campaign ? borrowed.MainUsedCount : borrowed.ResourceUsedCount) >
            0)
            return CardLimitStatus::BorrowMainLimit;
    }
    return CheckConditions(DuplicateTemplate(), LineupCards, card, {});
}

void UIFormationView::Describe(Description& d) {
    UILineupView::Describe(d);
    VELMOR_HANDLERS(d, Mine, Assistance);
}
void UIFormationView::Bind() {
    UILineupView::Bind();
    // A choice made for the former view model must not count for the new one.
    m_hasTakenTeam = false;
    ConfirmTeamsAtOnce();
}
void UIFormationView::OnTeamSelected(const Cards& team) {
    if (team.empty()) return ShowPrompt("UI_FORMATION_MSG_SELECTED_EMPTY");
    // Set before the lineup changes, so that CanQuickSave already sees the choice if it is asked
    // meanwhile.
    m_hasTakenTeam = true;
    OnFormationListClose();
    Model()->OnSetFormation(team);
}
void UIFormationView::OnQuickSaveFormation(bool /*isNeedFormationChanged*/) {
    if (Model()->FormationChanged && !Model()->LineupCards.empty()) SaveTeam();
}

}  // namespace VelmorGames
