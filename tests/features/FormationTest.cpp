/*
 * Checks the saved teams and the lineup for fights over a place. The first test edits a team seat
 * by seat and reads back what would be saved; the second asks which team slots are offered. The
 * last sets up a duel and a place side by side and compares their sizes, battle settings and
 * limits on borrowed heroes.
 */
#include <gmock/gmock.h>

#include "battle/arena/PVPSettings.h"
#include "battle/flow/BattleSettings.h"
#include "features/LineupFixture.h"
#include "features/lineup/FormationTeams.h"
#include "features/lineup/UIFormation.h"
#include "features/lineup/UIFormationSet.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class FormationTest : public LineupTest {
protected:
    static std::vector<int> SlotsOf(bool onlyHave) {
        std::vector<int> slots;
        for (const auto& team :
             UIFormationTeamComponent::TeamsToShow(Me::Instance()->FormationTeamsInfo, onlyHave))
            slots.push_back(team->Slot);
        return slots;
    }
    template <class Model>
    static void Place(Model& lineup, int stage, BattleMode mode) {
        // Stage and mode have to be set before InitData, which prepares the lineup for them.
        lineup.DuplicateId = stage;
        lineup.BattleMode = mode;
        lineup.InitData();
    }
};

TEST_F(FormationTest, AnEditedTeamKeepsItsOrderAndFillsThePlaceOfALostHero) {
    UIFormationSetViewModel editor;
    // The empty second place stands for a hero the player no longer has.
    editor.Team = {CardOf(1), nullptr, CardOf(3)};
    editor.Open();
    EXPECT_THAT(IdsOf(editor.Seats), ElementsAre(1, 0, 3, 0, 0, 0, 0, 0));
    EXPECT_THAT(editor.HeroIndexs(), ElementsAre(1, 0, 3)) << "unchanged, it is saved as it was";
    editor.OnItemClicked(CardOf(5));
    // The gap is filled first, so the newcomer stands second and not at the end.
    EXPECT_THAT(editor.HeroIndexs(), ElementsAre(1, 5, 3));
    editor.OnItemClicked(CardOf(9));
    EXPECT_THAT(editor.HeroIndexs(), ElementsAre(1, 5, 3)) << "another copy of hero 1";
    editor.SelectedOnClick(0);
    // A tap on a seat takes its hero out; here it is hero 1.
    editor.OnItemClicked(CardOf(7));
    EXPECT_THAT(editor.HeroIndexs(), ElementsAre(5, 3, 7)) << "by when they came, not by seat";
}

TEST_F(FormationTest, TeamsAreOfferedInOrderWithOneFreePlace) {
    FormationTeamsInfo& teams = Me::Instance()->FormationTeamsInfo;
    EXPECT_THAT(SlotsOf(true), ElementsAre(0));
    teams.UpdateFormation(0, {1, 2});
    teams.UpdateFormation(2, {3});
    // Teams that exist come first by slot, then the lowest free slot, 1.
    EXPECT_THAT(SlotsOf(true), ElementsAre(0, 2, 1));
    for (int slot = 0; slot < FormationTeamsInfo::MAX_COUNT; ++slot)
        teams.UpdateFormation(slot, {1 + slot});
    // With all slots taken there is no free one left to add.
    EXPECT_EQ(8u, SlotsOf(true).size());
    EXPECT_EQ(8u, SlotsOf(false).size());
}

TEST_F(FormationTest, ThePlacesLineupDiffersFromTheDuels) {
    UILineupViewModel duel;
    UIFormationViewModel place;
    Place(duel, STAGE, BattleMode::PVPNormal);
    Place(place, STAGE, BattleMode::PVPNormal);
    // Both get the same seven heroes. The duel takes them all, the place only six.
    for (UILineupViewModel* const lineup : std::initializer_list<UILineupViewModel*>{&duel, &place})
        lineup->SetAutoFightLineup({2, 3, 4, 5, 6, 7, 8});
    EXPECT_EQ(7u, duel.LineupCards.size());
    EXPECT_EQ(6u, place.LineupCards.size());
    EXPECT_THAT(place.PvpTeamBuffs, IsEmpty());

    const auto& design = *Config().FindDuplicateDesignTemplate(STAGE);
    const auto ofDuel = UILineupController::MakeArenaSettings(duel, design);
    const auto ofPlace = UILineupController::MakeArenaSettings(place, design, PLACE_LAUNCH);
    EXPECT_EQ("SC_Arena_7x11", ofDuel->Name);
    EXPECT_EQ("SC_PVP", ofPlace->Name);
    EXPECT_EQ(0, ofDuel->PlaceId);
    // The place's id has to travel with the settings, while a duel leaves it at 0.
    EXPECT_EQ(STAGE, ofPlace->PlaceId) << "a victory wouldn't count";

    Place(place, STAGE, BattleMode::PVENormal);
    EXPECT_EQ(1u, UILineupController::MakeSettings(place, design)->Restricts.size());
    // Launching for a place drops the restriction that the stage has otherwise.
    EXPECT_THAT(UILineupController::MakeSettings(place, design, PLACE_LAUNCH)->Restricts, IsEmpty());

    // Borrowed heroes: by the kind of chapter, each kind with a count of its own.
    const auto borrowed = Borrowed(5, -10);
    Me::Instance()->BorrowHerosInfo.ResourceUsedCount = 1;
    // This stage counts as a main one, so a hero borrowed for a resource stage doesn't use up its
    // limit.
    EXPECT_EQ(CardLimitStatus::Normal, place.CheckLimit(*borrowed));
    Me::Instance()->BorrowHerosInfo.MainUsedCount = 1;
    EXPECT_EQ(CardLimitStatus::BorrowMainLimit, place.CheckLimit(*borrowed));
}

}  // namespace
}  // namespace VelmorGames
