/*
 * Checks that fights, rewards and teams come to a sensible end when the server refuses, when its
 * answer gets lost, or when the answer holds strange data. Refuse plants a reply code, taps the
 * button, waits for the reason and compares Belongings from before and after. Lose lets the server
 * act, drops its reply and waits until the game has asked a second time. Planted answers have to
 * be in place before the tap or the screen that sends the request, and Enter prepares the account
 * before the village is reached.
 */
#include "app/Visit.h"
#include "features/idle/IdlePopups.h"
#include "features/lineup/UIFormationSet.h"
#include "features/lineup/UILineupViewModel.h"
#include "features/modes/maze/UIMazeController.h"
#include "features/pvp/UIArenaChallengeList.h"
#include "framework/services/LanguageManager.h"
#include "session/requests/BattleRequests.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* FAILED = "101000129";  // the text for what went wrong without a reason

// What the server says no to on the ways into battle: the player hears why, and nothing else changes.
class Refusals : public Road {
protected:
    struct No {
        int m_code;
        const char* m_text;  // its key, or its number
    };
    // Where the reason appears: a Tip goes away by itself, while a Notice is a popup that stays
    // until its button is tapped.
    enum class Told { Tip, Notice };

    void Enter() {
        m_server->Do([](LocalServer::Game& game) {
            game.m_player.m_level = 20;
            for (const int chapter : {510100, 510200}) {
                // Gives results to 510101 to 510112 and 510201 to 510212, so the chest of chapter
                // 5101 can be collected and the stages can be fought.
                for (int stage = 1; stage <= 12; ++stage)
                    game.m_player.m_stages[chapter + stage] = {3, 1};
            }
            game.m_player.m_stages[530101] = {3, 1};
            game.m_player.m_survival = {{.DulicateId = 550101, .WipeNumber = 10'000}};
            // Moves the start of the idle time back by three hours, so there is something to
            // collect at once.
            game.m_player.m_idleSince -= 3 * GameDefines::HOUR_OF_MILLISECONDS;
        });
        EnterVillage();
    }
    static std::string TextOf(const std::string& name) {
        // "101000129" is looked up as a number. A key such as "UI_MSG_NOT_ENOUGH" makes atoi give
        // 0 and is looked up by name.
        const int number = std::atoi(name.c_str());
        return number ? LanguageManager::GetText(number) : LanguageManager::GetText(name);
    }
    void WaitForWords(Told told, const char* text) {
        const char* const place = told == Told::Tip ? "UITips" : "UIPopupConfirm/txtConent";
        WaitFor(text, [&] {
            // The place has to be shown before its text is read; the second half isn't evaluated
            // while it is hidden.
            return m_platform.IsShown(place) &&
                   m_platform.TextOf(place).find(TextOf(text)) != std::string::npos;
        });
        if (told == Told::Notice) {
            WaitUntilShown("UIPopupConfirm/btnOK");
            m_platform.Tap("UIPopupConfirm/btnOK");
        }
        // Without this wait, the next reason could be met by words that are still on the screen,
        // as several codes share one text.
        WaitFor("its end", [&] { return !m_platform.IsShown(place); });
        if (told == Told::Notice) m_platform.Run(0.4f);  // touches rest for a moment
    }
    // Puts what a refusal might change into one string: money, energy, idle times, tickets, the
    // defending team, saved teams and collected chests. Comparing two such strings checks all of
    // it at once, and a failure prints both. Refuse notices nothing that is left out here, so a
    // new kind of belonging has to be added.
    static std::string Belongings() {
        const Me& me = *Me::Instance();
        std::string all = Format("{0} {1} {2} {3} ", me.PlayerInfo->Gold(), me.PlayerInfo->Crystal(),
                                 me.PlayerInfo->Energy(), me.PlayerInfo->ResetCrystal());
        all +=
            Format("{0} {1} {2};", me.HangUpStartTime(), me.HangUpQuickReceviedCount, ArenaTickets::Owned());
        for (const int id : me.DefendFormation)
            all += Format(" {0}", id);
        // The semicolon after each team keeps their borders visible. Teams of 1 2 and 3 give " 1
        // 2; 3;", but 1 and 2 3 give " 1; 2 3;", so a hero who changes teams is noticed.
        for (const auto& team : me.FormationTeamsInfo.FormationTeams) {
            for (const int id : team->Formation)
                all += Format(" {0}", id);
            all += ";";
        }
        for (const int chapter : {5101, 5102}) {
            // A chapter without an entry adds nothing, so the first chest collected in it changes
            // the string.
            if (const auto* const picked = me.PVE.ChapterRewardInfo.Find(chapter)) {
                for (const int chest : *picked)
                    all += Format(" {0}", chest);
            }
        }
        return all;
    }
    // Taps the button, which sends the request, once for each reason.
    template <class Request>
    void Refuse(const char* button, std::initializer_list<No> reasons, Told told = Told::Tip) {
        WaitUntilShown(button);
        for (const No& no : reasons) {
            SCOPED_TRACE(Format("{0}: {1}", button, no.m_code));
            // Taken anew for each reason, so a difference is reported under the code that caused
            // it.
            const std::string before = Belongings();
            // Only the code is filled in; the other fields keep their defaults, so a refusal
            // brings nothing that could be applied.
            typename Request::Reply reply;
            reply.Code = static_cast<decltype(reply.Code)>(no.m_code);
            m_server->AnswerNext<typename Request::Request>(reply);
            m_platform.Tap(button);
            WaitForWords(told, no.m_text);
            EXPECT_EQ(before, Belongings());
            // The button has to stay for the player, and the next reason taps it again without
            // opening the screen anew.
            EXPECT_TRUE(m_platform.IsShown(button));
        }
    }
    // The server has done it, and its answer never comes: the second one finds it done.
    void Lose(const char* button, int32_t request) {
        SCOPED_TRACE(button);
        WaitUntilShown(button);
        const int before = m_server->CountRequests(request);
        m_server->DropReplyTo(request);
        m_platform.Tap(button);
        // The first request makes before + 1 and the repeated one before + 2. With none before,
        // the wait ends at 2.
        WaitFor("it again", [&] { return m_server->CountRequests(request) > before + 1; });
        WaitFor("the session", [] { return !IsServerAwaited(); });
        m_platform.Run(1);
    }
    void Leave(const char* screen) {
        m_platform.Key(Key::Back);
        WaitFor("the way back", [&] { return !m_platform.IsShown(screen); });
        m_platform.Run(0.5f);
    }
};

TEST_F(Refusals, OfRewardsLeaveThemToBeCollected) {
    Enter();
    OpenScreen<UIChapterViewModel>([](UIChapterViewModel& map) { map.ChapterId = 5101; });
    // Codes 2 and 4 are different refusals that the player hears in the same words.
    Refuse<Network::NetChapterReward>(
        "UIChapter/itemBonus",
        {{0, FAILED}, {2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}, {4, "UI_MSG_NO_COMPLETE"}});
    Leave("UIChapter");

    OpenScreen("UIRobotized");
    Refuse<Network::PlayerHangUpDropPick>("UIRobotized/btnReceive", {{0, "TEXT_ERROR_DATA"}});
    Leave("UIRobotized");

    AskPopup<UIPopupFastRewardViewModel>();
    // Here the reason comes as a popup to confirm and not as a tip, hence Told::Notice.
    Refuse<Network::PlayerHangUpFastGet>("UIPopupFastReward/btnFree",
                                         {{0, "TEXT_ERROR_DATA"}, {2, "UI_MSG_NOT_ENOUGH"}}, Told::Notice);
    Leave("UIPopupFastReward");

    OpenScreen("UISurvivalChallenge");
    WaitUntilShown("UISurvivalChallenge/btnRewards");
    m_platform.Tap("UISurvivalChallenge/btnRewards");
    Refuse<Network::SurvivalDulicateTaskPick>(
        "UIPopupSurvivalRewards/btnCollected",
        {{0, FAILED}, {2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MSG_ALREADY_PICKED"}});
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Refusals, OfFightsLeaveTheLineupOpen) {
    Enter();
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
        lineup.DuplicateId = 510101;
        lineup.BattleMode = BattleMode::PVENormal;
    });
    // The lineup isn't reopened between the codes, so it has to stay usable through all seven
    // refusals.
    Refuse<Network::MissionBattleBegin>("UILineup/btnFight", {{0, FAILED},
                                                              {2, "UI_LINEUP_HEROES_GONE"},
                                                              {3, "UI_LINEUP_TOO_MANY"},
                                                              {4, "UI_CHAPTER_STAGE_LOCKED_HINT"},
                                                              {5, "UI_LINEUP_TOO_LATE"},
                                                              {6, "UI__MERCENARY_USED_TIP_STAGE"},
                                                              {7, "TEXT_MSG_ENERGY_NOT_ENOUGH"}});
    Leave("UILineup");

    OpenScreen<UILineupViewModel>(
        [](UILineupViewModel& lineup) { lineup.BattleMode = BattleMode::PVPNormal; });
    WaitUntilShown("UILineup/btnAutoFilling");
    // Fills the seats, so that the refusals meet a team that is ready to fight.
    m_platform.Tap("UILineup/btnAutoFilling");
    Refuse<Network::PvpBattleBegin>("UILineup/btnFight", {{0, FAILED},
                                                          {2, "UI_LINEUP_HEROES_GONE"},
                                                          {3, "UI_LINEUP_TOO_MANY"},
                                                          {4, "UI_LINEUP_ARENA_CLOSED"},
                                                          {5, "UI_LINEUP_TOO_LATE"},
                                                          {6, "UI_LINEUP_FOUGHT"},
                                                          {7, "UI_LINEUP_NO_TRIES"},
                                                          {8, "UI_LINEUP_RIVAL_GONE"}});
    Leave("UILineup");

    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) { lineup.IsPvpDefendSetting = true; });
    WaitUntilShown("UILineup/btnAutoFilling");
    m_platform.Tap("UILineup/btnAutoFilling");
    Refuse<Network::PvpDefendFormation>("UILineup/btnFight", {{0, FAILED}, {2, FAILED}});
    Leave("UILineup");

    // Nobody could take the empty seats.
    for (const int code : {0, 2}) {
        m_server->AnswerNext<Protocol::C2SGetResDuplicateReportReq>(Protocol::S2CGetResDuplicateReportAck{
            .Code = static_cast<Protocol::S2CGetResDuplicateReportAck::ResultCode>(code)});
        OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
            lineup.DuplicateId = 530101;
            lineup.BattleMode = BattleMode::PVEResource;
            lineup.IsAutoFight = true;
        });
        WaitForWords(Told::Tip, "UI_LINEUP_NO_REPORT");
        WaitFor("the way back", [&] { return !m_platform.IsShown("UILineup"); });
        m_platform.Run(0.5f);
    }
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Refusals, OfTeamsAndRivalsChangeNone) {
    Enter();
    OpenScreen<UIFormationSetViewModel>();
    WaitUntilShown("UIFormationSet/btnSave");
    Refuse<Network::NetFormationSetReq>("UIFormationSet/btnSave", {{0, FAILED}, {2, FAILED}});
    Leave("UIFormationSet");

    OpenScreen("UIArenaChallengeList");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    // Belongings doesn't hold the rivals, so the name of the first one shown is compared
    // separately.
    const std::string rival = m_platform.TextOf("UIArenaChallengeList/objRoot/textName");
    Refuse<Network::PvpGetRivals>("UIArenaChallengeList/btnRefresh",
                                  {{0, FAILED}, {2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MSG_NO_FREE_TIME"}});
    EXPECT_EQ(rival, m_platform.TextOf("UIArenaChallengeList/objRoot/textName"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Refusals, ALostAnswerTakesNothingAway) {
    Enter();
    // Reads the amount at each call, so it gives the value from before the chest as well as the
    // one after it.
    const auto gems = [] { return Me::Instance()->PlayerInfo->Crystal(); };

    OpenScreen<UIChapterViewModel>([](UIChapterViewModel& map) { map.ChapterId = 5101; });
    WaitUntilShown("UIChapter/itemBonus");
    const int64_t before = gems();
    Lose("UIChapter/itemBonus", Protocol::C2SChapterRewardReq::MESSAGE_ID);
    EXPECT_TRUE(m_platform.IsShown("UIChapter/itemBonus/iconGet"));
    // The answer with the reward was lost, and the second one finds the chest already collected.
    // The gems still have to reach the game, so the amount must have risen.
    EXPECT_LT(before, gems());
    Leave("UIChapter");

    const int64_t gold = Me::Instance()->PlayerInfo->Gold();
    OpenScreen("UIRobotized");
    Lose("UIRobotized/btnReceive", Protocol::C2SPlayerHangUpDropPickReq::MESSAGE_ID);
    EXPECT_LT(gold, Me::Instance()->PlayerInfo->Gold());
    if (m_platform.IsShown("UIPopupReward")) CloseRewards();  // what came in until the second one
    // The screen may have closed together with the rewards, so it is left only if it is still
    // there.
    if (m_platform.IsShown("UIRobotized")) Leave("UIRobotized");

    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
        lineup.DuplicateId = 510101;
        lineup.BattleMode = BattleMode::PVENormal;
    });
    Lose("UILineup/btnFight", Protocol::C2SDuplicateBattleBeginReq::MESSAGE_ID);
    // The fight was asked for twice, and the second answer has to lead into the battle that the
    // first request began.
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Refusals, ALostAnswerKeepsWhatWasPutTogether) {
    Enter();
    const auto placed = [this] { return m_platform.TextOf("UILineup/textSelectedNum"); };
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) { lineup.IsPvpDefendSetting = true; });
    WaitUntilShown("UILineup/btnAutoFilling");
    m_platform.Tap("UILineup/btnAutoFilling");
    // The number of placed heroes is kept to be compared with the reopened lineup, which shows
    // whether the team was saved.
    const std::string full = placed();
    Lose("UILineup/btnFight", Protocol::C2SPvpDefendFormationReq::MESSAGE_ID);
    EXPECT_FALSE(m_platform.IsShown("UILineup"));
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) { lineup.IsPvpDefendSetting = true; });
    WaitUntilShown("UILineup/btnFight");
    EXPECT_EQ(full, placed());

    // The confirmed team is saved once, and the lineup below stays as it was.
    m_platform.Tap("UILineup/seat0");
    // Tapping a taken seat empties it, so this number differs from the saved one. If the lineup
    // were loaded again behind the popup, the comparison below would notice.
    const std::string left = placed();
    m_platform.Tap("UILineup/btnQuickSaveFormation");
    Lose("UIPopupConfirm/btnOK", Protocol::C2SFormationSetReq::MESSAGE_ID);
    // A reference, not a copy, so it also shows the teams after the later save in the editor.
    const FormationTeamsInfo& teams = Me::Instance()->FormationTeamsInfo;
    // The request went out twice, but only the first team may be filled. A repetition taken for a
    // new order would have put heroes into the second.
    EXPECT_FALSE(teams.FormationTeams[0]->Formation.empty());
    EXPECT_TRUE(teams.FormationTeams[1]->Formation.empty());
    WaitUntilShown("UILineup/btnCloseTeams");
    m_platform.Tap("UILineup/btnCloseTeams");
    EXPECT_EQ(left, placed());
    Leave("UILineup");

    OpenScreen<UIFormationSetViewModel>([](UIFormationSetViewModel& editor) {
        editor.Team = Me::Instance()->FormationTeamsInfo.FormationTeams[0]->Cards();
    });
    WaitUntilShown("UIFormationSet/btnSave");
    // Counted before the seat is emptied. The saved team then has to be smaller by exactly one,
    // although its request was sent twice.
    const size_t count = teams.FormationTeams[0]->Formation.size();
    m_platform.Tap("UIFormationSet/seat0");
    Lose("UIFormationSet/btnSave", Protocol::C2SFormationSetReq::MESSAGE_ID);
    EXPECT_FALSE(m_platform.IsShown("UIFormationSet"));
    EXPECT_EQ(count - 1, teams.FormationTeams[0]->Formation.size());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// Nobody could take its seats by hand.
TEST_F(Refusals, ARepeatedFightFindsItsLineupOnceTheConnectionIsBack) {
    Enter();
    const auto& cards = Me::Instance()->CardList();
    // Planted before the connection goes, and given to the request that gets through once it is
    // back. It names two heroes of the player's own.
    m_server->AnswerNext<Protocol::C2SGetResDuplicateReportReq>(Protocol::S2CGetResDuplicateReportAck{
        .Code = Protocol::S2CGetResDuplicateReportAck::ResultCode::Success,
        .Formation = {cards[0]->LocalId, cards[1]->LocalId}});
    m_server->DropConnections();
    // The lineup mustn't be opened before the game has noticed the loss, or its request could
    // still go out over the old connection.
    WaitFor("the loss", [] { return IsServerAwaited(); });
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
        lineup.DuplicateId = 530101;
        lineup.BattleMode = BattleMode::PVEResource;
        lineup.IsAutoFight = true;
    });
    WaitFor("the lineup", [&] {
        // The number before the slash counts the placed heroes, so "2/" means that both from the
        // report have taken their seats.
        return m_platform.IsShown("UILineup/btnFight") &&
               m_platform.TextOf("UILineup/textSelectedNum").starts_with("2/");
    });
}

// Things, heroes and recordings that nobody has heard of.
TEST_F(Refusals, StrangeAnswersAreShownAsFarAsTheyMakeSense) {
    using namespace Protocol;
    using Kind = ItemChangeProto_ItemType;
    Enter();
    // Unknown ids for three kinds, a kind that doesn't exist and a negative count, followed by one
    // ordinary entry of 7, so that something remains to be shown.
    const std::vector<ItemChangeProto> strange{
        {.Type = Kind::Item, .Id = 999999, .Count = 3},  {.Type = Kind::Hero, .Id = 999999, .Count = 1},
        {.Type = Kind::Equip, .Id = 999999, .Count = 1}, {.Type = static_cast<Kind>(77), .Id = 1, .Count = 1},
        {.Type = Kind::Item, .Id = 601001, .Count = -5}, {.Type = Kind::Item, .Id = 601001, .Count = 7}};

    // Opening the idle screen asks for this list, so it has to be planted first. Being shown and
    // left again is all that is asked of the screen.
    m_server->AnswerNext<C2SPlayerHangUpDropReq>(
        S2CPlayerHangUpDropAck{.Code = S2CPlayerHangUpDropAck::ResultCode::Success, .Items = strange});
    OpenScreen("UIRobotized");
    WaitUntilShown("UIRobotized/btnReceive");
    Leave("UIRobotized");

    OpenScreen<UIChapterViewModel>([](UIChapterViewModel& map) { map.ChapterId = 5101; });
    WaitUntilShown("UIChapter/itemBonus");
    m_server->AnswerNext<C2SChapterRewardReq>(
        S2CChapterRewardAck{.Code = S2CChapterRewardAck::ResultCode::Success, .Changes = strange});
    m_platform.Tap("UIChapter/itemBonus");
    CloseRewards();

    using Reported = S2CGetResDuplicateReportAck;
    // The player's hero stands three times in the formation, beside 0, -10 and an unknown id. He
    // may take one seat and the others none, which gives "1/".
    const int own = Me::Instance()->CardList()[0]->LocalId;
    m_server->AnswerNext<C2SGetResDuplicateReportReq>(Reported{.Code = Reported::ResultCode::Success,
                                                               .Report = Codec::Bytes{1, 2, 3},
                                                               .Formation = {own, own, 0, -10, 999999, own}});
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
        lineup.DuplicateId = 530101;
        lineup.BattleMode = BattleMode::PVEResource;
        lineup.IsAutoFight = true;
    });
    WaitUntilShown("UILineup/btnFight");
    EXPECT_THAT(m_platform.TextOf("UILineup/textSelectedNum"), testing::StartsWith("1/"));

    S2CDuplicateBattleBeginAck begun{.Code = S2CDuplicateBattleBeginAck::ResultCode::Success,
                                     .BattleToken = "strange"};
    // One hero has an unknown id and the other an index of -1. The battle still has to start with
    // them and run for two seconds.
    begun.HeroInfos.resize(2);
    begun.HeroInfos[0].PropertyBaseInfo = PlayerHeroPropertyInfoProto{.Id = 999999};
    begun.HeroInfos[1].PropertyBaseInfo = PlayerHeroPropertyInfoProto{.Index = -1};
    m_server->AnswerNext<C2SDuplicateBattleBeginReq>(begun);
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    m_platform.Run(2);
    Battle()->QuitBattle();
    // The server knows of no such battle.
    WaitUntilShown("UIChapter/btnBack");
}

}  // namespace
}  // namespace VelmorGames
