/*
 * Walks through storing, taking, editing and reloading a lineup as a team, mostly with taps on the
 * running game. The fixture leads the way from the village to the lineup screen, and the tests
 * compare the ids in the model's team slots with what the screens did. The first test is one long
 * chain, in which later stages build on what earlier ones left in slot 0. The second hands its
 * cards straight to the component that stores teams.
 */
#include "app/Visit.h"
#include "features/lineup/FormationTeams.h"
#include "features/lineup/UIFormationSet.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

class Teams : public Road {
protected:
    void OpenLineup() {
        EnterVillage();
        EnterChapter();
        const int stage = NextStage();
        m_platform.Tap(test::TestPlatform::CentreOf(Map()->FindMission(stage)->Object()));
        WaitUntilShown("UIPopupMissionInfos/btnFight");
        m_platform.Tap("UIPopupMissionInfos/btnFight");
        WaitUntilShown("UILineup/btnFight");
    }
    // Returns a copy, so an earlier result stays as it was while the slot changes. The slot has to
    // exist, since the index isn't checked, but it may be empty.
    static std::vector<int> SavedTeam(size_t slot) {
        return Me::Instance()->FormationTeamsInfo.FormationTeams[slot]->Formation;
    }
};

TEST_F(Teams, AreSavedEditedAndFoundAgainAfterARestart) {
    OpenLineup();
    m_platform.Tap("UILineup/btnAutoFilling");
    const std::string full = m_platform.TextOf("UILineup/textSelectedNum");
    // A place without a team takes nobody from his seat.
    m_platform.Tap("UILineup/btnFormation");
    m_platform.Tap("UILineup/objItem");
    m_platform.Tap("UILineup/btnTakeTeam");
    EXPECT_EQ(full, m_platform.TextOf("UILineup/textSelectedNum"));
    m_platform.Tap("UILineup/btnCloseTeams");
    m_platform.Tap("UILineup/btnQuickSaveFormation");
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitFor("the team", [] { return !SavedTeam(0).empty(); });
    m_platform.Run(0.5f);
    const std::vector<int> saved = SavedTeam(0);

    // It sits down again in place of another lineup.
    m_platform.Tap("UILineup/btnCloseTeams");
    // The tap takes somebody out. Without it the count would be full already and taking the team
    // would prove nothing.
    m_platform.Tap("UILineup/seat0");
    EXPECT_NE(full, m_platform.TextOf("UILineup/textSelectedNum"));
    m_platform.Tap("UILineup/btnFormation");
    m_platform.Tap("UILineup/objItem");
    m_platform.Tap("UILineup/btnTakeTeam");
    EXPECT_EQ(full, m_platform.TextOf("UILineup/textSelectedNum"));

    OpenScreen<UIFormationSetViewModel>([](UIFormationSetViewModel& editor) {
        editor.Team = Me::Instance()->FormationTeamsInfo.FormationTeams[0]->Cards();
    });
    WaitUntilShown("UIFormationSet/btnSave");
    m_platform.Tap("UIFormationSet/seat0");
    m_platform.Tap("UIFormationSet/btnSave");
    WaitFor("the end of the editor", [&] { return !m_platform.IsShown("UIFormationSet"); });
    // The tap on seat0 takes the first one out: a saved {4, 7, 9} has to become {7, 9}, in the
    // same order. The wait for a team that isn't empty makes begin() + 1 valid here.
    const std::vector<int> edited(saved.begin() + 1, saved.end());
    EXPECT_EQ(edited, SavedTeam(0));

    // The server has no place for it: nothing is lost.
    OpenScreen<UIFormationSetViewModel>([](UIFormationSetViewModel& editor) {
        editor.TeamId = 99;
        editor.Team = Me::Instance()->FormationTeamsInfo.FormationTeams[0]->Cards();
    });
    WaitUntilShown("UIFormationSet/btnSave");
    m_platform.Tap("UIFormationSet/btnSave");
    WaitFor("the refusal", [&] { return m_platform.IsShown("UITips"); });
    EXPECT_TRUE(m_platform.IsShown("UIFormationSet/btnSave"));
    EXPECT_EQ(edited, SavedTeam(0));

    Restart();
    EnterVillage();
    WaitFor("the teams", [] { return !SavedTeam(0).empty(); });
    EXPECT_EQ(edited, SavedTeam(0));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Teams, LeaveOutWhoeverGoesHomeAgain) {
    EnterVillage();
    const std::shared_ptr<Card> own = Me::Instance()->CardList()[0], borrowed = std::make_shared<Card>();
    borrowed->LocalId = -10;
    borrowed->FriendPlayerId = "neighbour-1";
    // The first round gets a second to be stored, so that the second one meets a finished team to
    // compare with.
    for (int i = 0; i < 2; ++i) {
        UIFormationTeamComponent::TryAddNewFormation({own, borrowed});
        m_platform.Run(1);
    }
    EXPECT_EQ(std::vector{own->LocalId}, SavedTeam(0));
    EXPECT_THAT(SavedTeam(1), IsEmpty()) << "the same team again";
}

}  // namespace
}  // namespace VelmorGames
