/*
 * Runs the bounty board, hero bonds and the bounty club against the local server. Some tests queue
 * made-up replies with AnswerNext to reach rare states, others let the server work by its own
 * rules and compare both sides. Board() is the model behind the screen, and Look() writes it as
 * one short line, so a whole state can be compared at once. A reply has to be waited for before
 * the board is read: Settle, WaitForTip and OpenBoard do that.
 */
#include <algorithm>

#include "app/Visit.h"
#include "features/bounty/BountyRules.h"
#include "features/bounty/UIBounty.h"
#include "features/shop/UIShopController.h"
#include "protocol/bounty.h"
#include "server/Friends.h"
#include "server/Neighbours.h"
#include "session/model/DailyRefresh.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

using namespace Protocol;
using testing::IsEmpty;

class Bounties : public Visit {
protected:
    using State = UIBountyTaskItemViewModel::StateEnum;

    // Changes the server's player before anybody enters the village, so the client loads this
    // state from the start.
    Bounties() {
        // One-key dispatch and five tasks of one's own.
        m_server->Do([](LocalServer::Game& game) {
            game.m_player.m_items[LocalServer::VIP_POINTS] = 300;
            game.m_player.m_bounties.clear();
            game.m_player.m_day = {};
        });
    }
    void OpenBoard() {
        OpenScreen("UIBounty");
        WaitUntilShown("UIBounty/btnRefresh");
        // The screen can be shown before its data has come. A level above zero tells that the
        // board's reply has been taken in.
        WaitFor("the board", [this] { return Board().LevelProperty.Value() > 0; });
    }
    static UIBountyController& Controller() { return *GameKernel::Container().Resolve<UIBountyController>(); }
    static UIBountyViewModel& Board() { return *Controller().Model(); }
    // "2! 3> 1. | 5> | away 3 4": what is done, under way and waiting on both tabs, and who is busy.
    static std::string Look() {
        // Tasks keep the order in which TasksOf gives them, which is part of what is tested. The
        // heroes are sorted, so their order doesn't matter.
        std::string look;
        for (const auto mode : {UIBountyViewModel::ModeEnum::personal, UIBountyViewModel::ModeEnum::team}) {
            for (const auto& task : Board().TasksOf(mode)) {
                const State state = task->State();
                look += std::to_string(task->TaskIndex) + (state == State::EndDispatch   ? "! "
                                                           : state == State::HasDispatch ? "> "
                                                                                         : ". ");
            }
            look += "| ";
        }
        std::vector<int> away = Board().PerformingTaskHeroes();
        std::ranges::sort(away);
        for (const int hero : away)
            look += std::to_string(hero) + " ";
        return look;
    }
    // An hour is 720 steps of 5000 ms, so 8.1 hours are about 5832 steps. The clock moves on in
    // small pieces rather than in one leap.
    void Later(double hours) {
        for (int i = 0; i < static_cast<int>(hours * 720); ++i)
            m_platform.Step(5000);
        m_platform.Run(0.5f);
    }
    void Settle() {
        // The request needs a moment to leave. Without this run the wait could end at once, before
        // anything had been asked.
        m_platform.Run(0.5f);
        WaitFor("the answer", [] { return !IsServerAwaited(); });
    }
    void WaitForTip(const char* key) {
        WaitFor(key, [&] {
            return m_platform.IsShown("UITips") &&
                   m_platform.TextOf("UITips") == LanguageManager::GetText(key);
        });
        // A later wait for the same words would otherwise be satisfied by this tip.
        WaitFor("its end", [this] { return !m_platform.IsShown("UITips"); });
    }
};

TEST_F(Bounties, TheBoardFollowsTheReplies) {
    EnterVillage();
    // Tasks sent out at "before" are a day old and count as done; those sent out at "now" are
    // still under way.
    const int64_t now = TimerUtil::CurDateTimeUnix(), before = now - 24 * TimerUtil::H2MS;
    const auto waiting = [](int id, int place) {
        return BountyTaskInfoProto{.TaskId = id, .TaskIndex = place};
    };
    const auto away = [](int id, int place, int64_t since, std::vector<int> heroes) {
        return BountyTaskInfoProto{
            .TaskId = id, .StartTime = since, .HeroIndexs = std::move(heroes), .TaskIndex = place};
    };
    BountyTaskInfoProto picked = away(103, 7, before, {8});
    picked.IsPicked = true;
    // Tasks 101 to 111 belong to the personal tab and the 200s to the team's. Within a tab the
    // done ones come first, then those under way, then those waiting, whatever their places. Hero
    // 3 is still busy although task 102 is done, because its reward hasn't been fetched. Hero 8
    // isn't, since that task has been paid.
    const S2CBountyInfoAck load{.Tasks = {waiting(101, 1), away(102, 2, before, {3}), away(111, 3, now, {4}),
                                          waiting(201, 4), away(202, 5, now, {5}), waiting(999, 6), picked},
                                .PersonFinishNum = 1,
                                .Level = 4};
    m_server->AnswerNext<C2SBountyInfoReq>(load);
    OpenBoard();
    EXPECT_EQ("2! 3> 1. | 5> 4. | 3 4 5 ", Look()) << "neither unknown tasks nor such as have been paid";

    using Start = S2CBountyTaskStartAck;
    using Pick = S2CBountyTaskPickAck;
    using QuickPick = S2CBountyTaskQuickPickAck;
    // What is done, and the look of the board afterwards.
    struct Step {
        const char* m_what;
        std::function<void()> m_act;
        const char* m_expected;
    };
    const auto start = [] { Controller().OnDispatch({{.TaskId = 101, .HeroIndexs = {6}, .TaskIndex = 1}}); };
    // Searches by place, not by id, since a new task can carry an id that was there before. When
    // the place is empty nothing is sent, and the step fails by its look.
    const auto pick = [](int place) {
        for (const auto& task : Board().TaskCollection)
            if (task->TaskIndex == place) return task->PickCmd.Execute(task.get());
    };
    // Goes through the popup with the price, as a player would. A step that expects no refresh
    // runs the command alone.
    const auto refresh = [this] {
        Board().RefreshCmd.Execute();
        WaitUntilShown("UIPopupCrystalCost/btnConfirm");
        EXPECT_EQ("Put up new bounties for 50 gems?", m_platform.TextOf("UIPopupCrystalCost/txtConent"));
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
    };
    // The steps work on one board, so each one starts from the look of the one before. A step that
    // is moved or left out changes what the later ones have to expect.
    const Step steps[] = {
        {"a start is refused",
         [&] {
             m_server->AnswerNext<C2SBountyTaskStartReq>(Start{.Code = Start::ResultCode::HeroLimit});
             start();
         },
         "2! 3> 1. | 5> 4. | 3 4 5 "},
        {"one of a batch starts",
         [&] {
             // Two tasks are asked for and the reply names one. Task 201 therefore stays waiting
             // and hero 7 at home: the board follows the reply, not the request.
             m_server->AnswerNext<C2SBountyTaskStartReq>(
                 Start{.Code = Start::ResultCode::Success, .ChangeTasks = {away(101, 1, now, {6})}});
             Controller().OnDispatch({{.TaskId = 101, .HeroIndexs = {6}, .TaskIndex = 1},
                                      {.TaskId = 201, .HeroIndexs = {7}, .TaskIndex = 4}});
         },
         "2! 1> 3> | 5> 4. | 3 4 5 6 "},
        {"nothing can be refreshed", [] { Board().RefreshCmd.Execute(); }, "2! 1> 3> | 5> 4. | 3 4 5 6 "},
        {"a reward is fetched, and a task takes its place",
         [&] {
             // The new task takes place 2, and hero 3 is free again. It carries the id 101, which
             // the task on place 1 has too, so ids alone can't tell tasks apart.
             m_server->AnswerNext<C2SBountyTaskPickReq>(
                 Pick{.Code = Pick::ResultCode::Success, .NewTask = waiting(101, 2), .Level = 4});
             pick(2);
         },
         "1> 3> 2. | 5> 4. | 4 5 6 "},
        {"others come, and the team's stay",
         [&] {
             // Tasks 101 and 111 come back with an old start and so turn into done ones, while 112
             // takes place 2. The reply holds no team tasks, and places 5 and 4 have to survive
             // it.
             m_server->AnswerNext<C2SBountyRefreshReq>(S2CBountyRefreshAck{
                 .Code = S2CBountyRefreshAck::ResultCode::Success,
                 .Tasks = {away(101, 1, before, {6}), away(111, 3, before, {4}), waiting(112, 2)}});
             refresh();
         },
         "1! 3! 2. | 5> 4. | 4 5 6 "},
        {"no more today",
         [&] {
             m_server->AnswerNext<C2SBountyRefreshReq>(
                 S2CBountyRefreshAck{.Code = S2CBountyRefreshAck::ResultCode::TimeLimit});
             refresh();
         },
         "1! 3! 2. | 5> 4. | 4 5 6 "},
        {"all rewards are fetched",
         [&] {
             // The reply brings no new tasks: places 1 and 3 go, and heroes 4 and 6 come home with
             // them.
             m_server->AnswerNext<C2SBountyTaskQuickPickReq>(
                 QuickPick{.Code = QuickPick::ResultCode::Success, .Level = 1});
             Board().ReceiveCmd.Execute();
         },
         "2. | 5> 4. | 5 "},
        {"there is nothing more to fetch", [] { Board().ReceiveCmd.Execute(); }, "2. | 5> 4. | 5 "},
        {"on the first level the board comes anew",
         [&] {
             Board().UpdateTaskCollection({UIBountyTaskItemViewModel::Create(away(101, 1, before, {6}))});
             // The reward's reply has no new task but another level. The board is then asked for
             // again, and the second reply replaces everything, the team's tasks and hero 5
             // included.
             m_server->AnswerNext<C2SBountyTaskPickReq>(Pick{.Code = Pick::ResultCode::Success, .Level = 3});
             m_server->AnswerNext<C2SBountyInfoReq>(S2CBountyInfoAck{.Tasks = {waiting(102, 9)}, .Level = 1});
             Controller().OnPickRewards(*Board().TaskCollection[0]);
         },
         "9. | | "},
        {"which has no team tab",
         [] {
             Board().Mode = UIBountyViewModel::ModeEnum::team;
             // At level 1 there is no team tab, so the notification has to put the mode back to
             // personal, which is checked after the loop.
             Board().LevelProperty.SetAndNotify(1);
         },
         "9. | | "},
    };
    for (const Step& step : steps) {
        SCOPED_TRACE(step.m_what);
        step.m_act();
        Settle();
        EXPECT_EQ(step.m_expected, Look());
    }
    EXPECT_EQ(UIBountyViewModel::ModeEnum::personal, Board().Mode);
    // The refused refresh named a limit that the client hadn't reached by its own count. The count
    // is now at its maximum, as if all refreshes had been used.
    EXPECT_EQ(ConfigManager::Global()->BountyPersonRefresh->Max, Controller().DailyRefreshCount())
        << "the server said so";
    EXPECT_EQ(std::vector<std::string>{"There is no task 999."}, m_platform.Log.Lines(LogKind::Error));
}

TEST_F(Bounties, FromTheFirstTaskToATeamWithAFriend) {
    EnterVillage();
    // Whoever has everybody at home can fill every task.
    const Cards own = Me::Instance()->GetDescendCardListByRealLevel();
    // Own heroes first, then those that friends lend. Of the friends' heroes just the ones with an
    // index up to 2 are taken.
    Cards all = own;
    for (const auto& one : Me::Instance()->FriendsInfo.FriendList) {
        for (const SimpleHeroInfoProto& hero : one->SummaryInfo.FormationShow) {
            const HeroSummaryInfoProto summary{.HeroIndex = hero.HeroIndex,
                                               .HeroId = hero.HeroId,
                                               .Level = hero.Level,
                                               .Quality = hero.Quality};
            if (hero.HeroIndex <= 2)
                all.push_back(CreateAidCard({.PlayerId = one->SummaryInfo.PlayerId, .Hero = summary}));
        }
    }
    // Checks the rules on every task in the config, without the screen. Both the number of heroes
    // and the conditions have to be met, for a full team can still be the wrong one. The last
    // argument is true for type 2 alone.
    for (const int type : {1, 2}) {
        for (const auto* const quest : ConfigManager::Instance().GetBountyQuestTemplate(type)) {
            const Cards heroes = LoadHeroesOn(all, *quest, type == 2);
            EXPECT_EQ(quest->HeroNum, static_cast<int>(heroes.size())) << quest->Id;
            EXPECT_TRUE(MeetsConditions(heroes, *quest)) << quest->Id;
        }
    }

    m_platform.Tap("Lobby/bounty");
    WaitUntilShown("UIBounty/listTaskPersonal/btnDispatch");
    EXPECT_FALSE(m_platform.IsShown("UIBounty/tglTeam"));
    m_platform.Tap("UIBounty/listTaskPersonal/btnDispatch");
    WaitUntilShown("UIPopupBountyTask/btnFill");
    m_platform.Tap("UIPopupBountyTask/btnFill");
    m_platform.Tap("UIPopupBountyTask/btnDispatch");
    WaitFor("the way", [this] { return !m_platform.IsShown("UIPopupBountyTask"); });
    m_platform.Run(0.5f);
    EXPECT_EQ(State::HasDispatch, Board().TaskCollection[0]->State());

    // The first task was sent out by hand, and this button sends the remaining ones together.
    m_platform.Tap("UIBounty/objButtons/btnDispatch");
    WaitUntilShown("UIPopupBountyTaskDispatch/btnConfirm");
    m_platform.Tap("UIPopupBountyTaskDispatch/btnConfirm");
    WaitFor("their way", [this] { return !m_platform.IsShown("UIPopupBountyTaskDispatch"); });
    m_platform.Run(0.5f);
    for (const auto& task : Board().TaskCollection)
        EXPECT_EQ(State::HasDispatch, task->State()) << Look();

    Later(8.1);
    m_platform.Tap("UIBounty/listTaskPersonal/btnReceive");
    // Five tasks were there and one is paid, with no new one in its place. Its answer has to
    // settle before the others are fetched, or the two requests would overlap.
    WaitFor("the first reward", [] { return Board().TaskCollection.Count() == 4; });
    Settle();
    m_platform.Tap("UIBounty/objButtons/btnReceive");
    CloseRewards();
    EXPECT_EQ(2, Board().LevelProperty.Value());
    EXPECT_EQ("Level 2", m_platform.TextOf("UIBounty/textBountyLevel"));

    m_platform.Tap("UIBounty/tglTeam");
    m_platform.Run(0.5f);
    m_platform.Tap("UIBounty/listTaskTeam/btnDispatch");
    WaitUntilShown("UIPopupBountyTask/btnFill");
    m_platform.Tap("UIPopupBountyTask/btnFill");
    m_platform.Tap("UIPopupBountyTask/btnDispatch");
    WaitFor("the team's way", [this] { return !m_platform.IsShown("UIPopupBountyTask"); });
    // Kept to compare with what is loaded after the restart, when the client has nothing but the
    // server's word.
    const std::string board = Look();

    Restart();
    EnterVillage();
    // The mode is set while the screen opens, so the team's tab is the first one shown.
    OpenScreen<UIBountyViewModel>(
        [](UIBountyViewModel& opened) { opened.Mode = UIBountyViewModel::ModeEnum::team; });
    WaitUntilShown("UIBounty/btnForeign");
    EXPECT_EQ(2, Board().LevelProperty.Value());
    EXPECT_EQ(board, Look());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Bounties, ABondOfOwnAndFriendsHeroesStrengthensThem) {
    constexpr int BRUNA = 101001;
    const auto strength = [] {
        return Me::Instance()->GetCardByTemplateId(BRUNA)->GetPropertieValue(PropertyType::MaxHp);
    };
    // So many friends that somebody offers one of these heroes.
    m_server->Do([](LocalServer::Game& game) {
        for (const auto& neighbour : LocalServer::Neighbours(game)) {
            // Asking first keeps anybody from being added twice.
            if (!LocalServer::IsFriend(game, neighbour.m_id)) LocalServer::AddFriend(game, neighbour.m_id);
        }
    });
    EnterVillage();
    const int alone = strength();
    m_platform.Tap("Signs/inn");
    WaitUntilShown("UIMateGroup/objMateGroup3/seat1");
    for (const char* const seat : {"seat1", "seat2", "seat3"}) {
        m_platform.Tap(std::string("UIMateGroup/objMateGroup3/") + seat);
        WaitUntilShown("UIPopupMateGroupActivate/btnConfirm");
        // The player's own hero comes first, friends' behind.
        const auto rows = m_platform.Find("UIPopupMateGroupActivate/rows")->Children();
        // The first seat takes the player's own hero from the front of the list, and the other two
        // take the last row, where friends' heroes are.
        m_platform.Tap(std::string_view(seat) == "seat1" ? rows.front() : rows.back());
        m_platform.Tap("UIPopupMateGroupActivate/btnConfirm");
        WaitFor("the hero", [&] { return !m_platform.IsShown("UIPopupMateGroupActivate"); });
        m_platform.Run(0.5f);
    }
    const auto& seats = Me::Instance()->MateGroupInfo.List[0]->Heroes;
    EXPECT_EQ("", seats[0].PlayerId);
    EXPECT_NE("", seats[1].PlayerId + seats[2].PlayerId);
    EXPECT_EQ("(3/3)", m_platform.TextOf("UIMateGroup/step1/textNum"));
    // The full bond adds five percent. Strength is a whole number, so a difference of 1 is
    // allowed: from 1010 the exact value would be 1060.5, and both 1060 and 1061 pass.
    EXPECT_NEAR(alone * 1.05, strength(), 1);

    Restart();
    EnterVillage();
    EXPECT_NEAR(alone * 1.05, strength(), 1);

    // A bond stays where it has come to, whoever leaves it.
    m_server->Do([](LocalServer::Game& game) {
        std::erase_if(game.m_player.m_heroes, [](const auto& hero) { return hero.m_id == BRUNA; });
    });
    Restart();
    EnterVillage();
    // The hero is gone from the server's list, yet the step that the bond had reached is still
    // active after loading.
    EXPECT_EQ(1, Me::Instance()->MateGroupInfo.GetActiveStep(BRUNA));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Bounties, AHelperIsSeenAfterALostConnection) {
    EnterVillage();
    OpenPopup("UIPopupBountyForeignHero");
    WaitUntilShown("UIPopupBountyForeignHero/btnAdd");
    m_platform.Tap("UIPopupBountyForeignHero/btnAdd");
    WaitUntilShown("UIPopupSelectCard/btnOK");
    m_platform.Tap("UIPopupSelectCard/rows/0");
    m_server->DropConnections();
    // The loss has to be noticed before the return is waited for. The second wait alone would pass
    // at once, while the client still believed itself connected.
    WaitFor("the loss", [] { return IsServerAwaited(); });
    WaitFor("the way back", [] { return !IsServerAwaited(); });
    m_platform.Run(1);
    // The hero was chosen before the connection broke, and that choice has to be still there to be
    // confirmed.
    m_platform.Tap("UIPopupSelectCard/btnOK");
    WaitUntilShown("UIPopupBountyForeignHero/objInfo");
}

TEST_F(Bounties, GemsLeadToTheEndOfAClubsWay) {
    // In the season's last days.
    m_server->Do([](LocalServer::Game& game) {
        // A club at level 1 with a score of 40 and one day left until its reset.
        game.m_player.m_clubs[1011] = {
            .m_level = 1, .m_score = 40, .m_resetTime = game.Now() + LocalServer::DAY_MS};
    });
    EnterVillage();
    const int price = static_cast<int>(ConfigManager::Instance().GetActivityChapter(1011)->Price);
    const int64_t gems = Me::Instance()->PlayerInfo->Crystal();
    OpenShop(UIShopSubTypeEnum::HeroicTour);
    WaitUntilShown("UIShop/btnAccelerate");
    EXPECT_EQ("40", m_platform.TextOf("UIShop/textPoint"));
    m_platform.Tap("UIShop/btnAccelerate");
    WaitUntilShown("UIPopupAccelerateRewards/btnAccelerate");

    using Ack = S2CBountyClubSpeedUpAck;
    // The server refuses although there may be gems enough, and a refusal must cost nothing.
    m_server->AnswerNext<C2SBountyClubSpeedUpReq>(Ack{.Code = Ack::ResultCode::TimeLimit});
    m_platform.Tap("UIPopupAccelerateRewards/btnAccelerate");
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    m_platform.Run(0.5f);
    EXPECT_EQ(gems, Me::Instance()->PlayerInfo->Crystal());

    // Sets the stock at the server and gives the client half a second to hear of it.
    const auto setGems = [this](int64_t count) {
        m_server->Do([count](LocalServer::Game& game) { game.m_player.m_items[LocalServer::GEMS] = count; });
        m_platform.Run(0.5f);
    };
    // One gem too few is found out by the client itself: the tip comes, and the number of requests
    // stays the same.
    setGems(price - 1);
    const int requests = m_server->CountRequests(C2SBountyClubSpeedUpReq::MESSAGE_ID);
    m_platform.Tap("UIPopupAccelerateRewards/btnAccelerate");
    WaitForTip("TEXT_CRYSTAL_LESS");
    EXPECT_EQ(requests, m_server->CountRequests(C2SBountyClubSpeedUpReq::MESSAGE_ID));

    // Exactly the price is enough, and nothing is left of it afterwards.
    setGems(price);
    m_platform.Tap("UIPopupAccelerateRewards/btnAccelerate");
    WaitFor("the end of the way", [this] { return !m_platform.IsShown("UIPopupAccelerateRewards"); });
    WaitFor("the score", [this] { return m_platform.TextOf("UIShop/textPoint") != "40"; });
    EXPECT_EQ(0, Me::Instance()->PlayerInfo->Crystal());
    EXPECT_FALSE(m_platform.IsShown("UIShop/btnAccelerate"));

    WaitFor("the way", [] { return !IsServerAwaited(); });
    m_platform.Run(0.5f);
    // Reaching the end of the way doesn't fetch its rewards. The mark appears after they have been
    // received, and the server then holds one fetched entry.
    EXPECT_FALSE(m_platform.IsShown("UIShop/taskRoot/objPicked"));
    m_platform.Tap("UIShop/taskRoot/btnReceive");
    CloseRewards();
    EXPECT_TRUE(m_platform.IsShown("UIShop/taskRoot/objPicked"));
    m_server->Do(
        [](LocalServer::Game& game) { EXPECT_EQ(1u, game.m_player.m_clubs[1011].m_fetched.size()); });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Bounties, ALostAnswerAndANewDayLeaveTheRightBoard) {
    EnterVillage();
    OpenBoard();
    // Ends with the tap, since the callers expect different things: once the popup closes, once it
    // stays.
    const auto send = [this] {
        m_platform.Tap("UIBounty/listTaskPersonal/btnDispatch");
        WaitUntilShown("UIPopupBountyTask/btnFill");
        m_platform.Tap("UIPopupBountyTask/btnFill");
        m_platform.Tap("UIPopupBountyTask/btnDispatch");
    };
    // The server starts the task but its answer is lost. The repeated request finds it started
    // already, so the tip appears, and the board has to show the task as under way all the same.
    m_server->DropReplyTo(C2SBountyTaskStartReq::MESSAGE_ID);
    send();
    WaitFor("the popup's end", [this] { return !m_platform.IsShown("UIPopupBountyTask"); });
    WaitForTip("UI_BOUNTY_MSG_FINISHED");  // it was asked again
    EXPECT_EQ(State::HasDispatch, Board().TaskCollection[0]->State());

    // Refused: popup and choice stay.
    m_server->AnswerNext<C2SBountyTaskStartReq>(
        S2CBountyTaskStartAck{.Code = S2CBountyTaskStartAck::ResultCode::HeroLimit});
    send();
    WaitForTip("UI_BOUNTY_MSG_HERO_LIMIT");
    EXPECT_TRUE(m_platform.IsShown("UIPopupBountyTask/objMatch"));
    // Sent again without filling, which works only if the refused heroes are still chosen.
    m_platform.Tap("UIPopupBountyTask/btnDispatch");
    WaitFor("its end", [this] { return !m_platform.IsShown("UIPopupBountyTask"); });

    const auto old = Board().TaskCollection.Items();
    // Read before the day turns, because afterwards it would name the next refresh after that.
    const int64_t refresh = NextDailyRefresh();
    // Goes on in steps of a minute until the refresh lies more than five seconds back, which
    // leaves the client time to ask for the new board.
    WaitFor("the new day", [&] {
        m_platform.Step(60'000);
        return TimerUtil::CurDateTimeUnix() > refresh + 5000;
    });
    Settle();
    // Five new tasks join the two that were sent out above, for a new day doesn't take away what
    // is under way.
    EXPECT_EQ(7, Board().TaskCollection.Count()) << "two are under way";
    EXPECT_EQ(refresh, Board().TaskCollection[4]->RefreshTime);
    EXPECT_NE("", m_platform.TextOf("UIBounty/objViewPersonal/timer"));
}

}  // namespace
}  // namespace VelmorGames
