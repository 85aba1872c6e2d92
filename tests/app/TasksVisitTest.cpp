/*
 * Visits the task list, the ways that lead out of it and the events of the lobby, as a player
 * would by tapping. Tests put the player into a wanted state on the local server, mostly before
 * the village is entered, then act on the screens and check texts, popups and red dots. EventVisit
 * builds on TaskVisit and so shares its comparison of the client's dots with the server's own
 * count. Time matters in many places: waits let answers and closing popups come through, and the
 * clock is moved to let a day or an event end.
 */
#include "app/Visit.h"
#include "app/lobby/profile/UIProfile.h"
#include "codec/Base64.h"
#include "features/bounty/UIBounty.h"
#include "features/cards/retreat/UIHeroRetreat.h"
#include "features/shop/UIShopController.h"
#include "features/shop/UIVarietyStore.h"
#include "features/tasks/EventRow.h"
#include "features/tasks/UITask.h"
#include "framework/services/TimerUtil.h"
#include "platform/graphics/Bitmap.h"
#include "platform/input/Input.h"
#include "platform/ui/Toggle.h"
#include "server/Game.h"
#include "server/News.h"
#include "session/interfaces/RedDots.h"
#include "session/model/DailyRefresh.h"
#include "session/requests/ShopRequests.h"

namespace VelmorGames {
namespace {

using LocalServer::Deed;
using testing::IsEmpty;

// Holds the steps shared by the tests of tasks and events. Preparing heroes and fighting a battle
// come from the base class.
class TaskVisit : public Road {
protected:
    // The red dots are what the server counts.
    void ExpectSameNews() {
        // The half second lets notices still under way reach the client before the two counts are
        // compared.
        m_platform.Run(0.5f);
        std::map<int32_t, int32_t> news;
        m_server->Do([&news](const LocalServer::Game& game) { news = LocalServer::CountNews(game); });
        // A type that the server's map lacks is read as 0 by the index operator, so the client
        // must then show no dot for it either.
        for (const NewNoticeType type : {NewNoticeType::Task, NewNoticeType::TaskDaily,
                                         NewNoticeType::TaskWeekly, NewNoticeType::TaskGuide})
            EXPECT_EQ(news[int32_t(type)], RedDots::Current().GetNewNoticeCount(type)) << int(type);
    }
    // Works from the village, where the sign hangs. It returns once a row with its button is
    // there, not as soon as the screen opens.
    void OpenTasks() {
        m_platform.Tap("Signs/tasks");
        WaitUntilShown("UITask/btnOp");
    }
};

TEST_F(TaskVisit, AWonBattleIsCollectedAndItsPointsOpenABox) {
    TrainHeroes();
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_day.m_counts[int32_t(Deed::BattleWon)] = 2;  // of three
    });
    EnterVillage();
    // Two of three battles are won so far, so the dot doesn't count this task yet. The battle
    // below is the third win and must raise the count by exactly one.
    const int before = RedDots::Current().GetNewNoticeCount(NewNoticeType::TaskDaily);
    const int stage = NextStage();
    EnterChapter();
    GoToBattle(stage);
    Defend();
    LeaveResult("UIChapter/btnBack");
    EXPECT_EQ(before + 1, RedDots::Current().GetNewNoticeCount(NewNoticeType::TaskDaily));
    RevokeToBottom();
    WaitUntilShown("Signs/tasks");

    OpenTasks();
    EXPECT_EQ("0", m_platform.TextOf("UITask/txtDailyTotalPoint"));
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    // The points come with the server's answer, so they are waited for. The checks below rely on
    // it having arrived.
    WaitFor("the points", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "20"; });
    EXPECT_TRUE(m_platform.IsShown("UITask/taskDailyRoot/objDisableMask"));
    ExpectSameNews();
    // Opening a box is a daily task in itself. Once done it can be collected and moves up to where
    // the path finds it, which is why the text of the row changes.
    m_platform.Tap("UITask/treasureChestDailyRoot/itemTreasureBox");
    CloseRewards();
    EXPECT_TRUE(m_platform.IsShown("UITask/treasureChestDailyRoot/iconGet"));
    EXPECT_EQ("Open one of the boxes above", m_platform.TextOf("UITask/taskDailyRoot/txtTaskDescription"))
        << "it can be collected now";
    ExpectSameNews();

    // There and back.
    m_platform.Tap("UITask/tabToggleWeekly");
    WaitUntilShown("UITask/taskWeeklyRoot/btnOp");
    EXPECT_EQ("Go", m_platform.TextOf("UITask/taskWeeklyRoot/txtButton"));
    // An unfinished task offers the way to where it can be done. The weekly one leads to the map,
    // and the task screen must not stay open under it.
    m_platform.Tap("UITask/taskWeeklyRoot/btnOp");
    WaitUntilShown("UIMap/chapters/item");
    EXPECT_FALSE(m_platform.IsShown("UITask"));
    m_platform.Tap("Lobby/bar/lobby");
    WaitUntilShown("Signs/tasks");
    OpenTasks();
    // After the screen was closed and opened again the points have to return, with nothing
    // collected a second time.
    WaitFor("the points again", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "20"; });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(TaskVisit, WhoeverCollectsQuicklyStaysHere) {
    // One call finishes one daily task, so the first button collects, and the next row then takes
    // its place with a button that leads away.
    m_server->Do([](LocalServer::Game& game) { game.CountDeed(Deed::Call); });
    EnterVillage();
    OpenTasks();
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    WaitFor("the points", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "20"; });
    ASSERT_EQ("Go", m_platform.TextOf("UITask/taskDailyRoot/txtButton"));
    // Whoever taps twice in a hurry would hit the "Go" that has just moved under the finger. This
    // tap comes right after the collection and must be ignored, while the one a second later
    // counts.
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    m_platform.Run(1);
    EXPECT_TRUE(m_platform.IsShown("UITask"));
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    WaitFor("the way there", [&] { return !m_platform.IsShown("UITask"); });
}

TEST_F(TaskVisit, ANewDayAndALostAnswerShowAtOnce) {
    m_server->Do([](LocalServer::Game& game) {
        // Two tasks are finished here, the battles and the call, so a second one is left to move
        // up when the first is gone.
        game.CountDeed(Deed::BattleWon, 3);
        game.CountDeed(Deed::Call);
    });
    EnterVillage();
    OpenTasks();
    // Paid out, but the player never heard of it.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_day.m_fetched.push_back(2001); });
    // The client still offers a reward that the server has noted as paid. The tap must bring the
    // list in line with the server: 20 points, and the call as the next task.
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    WaitFor("the points", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "20"; });
    EXPECT_EQ("Call a hero", m_platform.TextOf("UITask/taskDailyRoot/txtTaskDescription"));
    // The server's day is emptied before the clock moves. In the other order the client could
    // fetch the new list while the old counts still stand in it.
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_day.m_counts.clear();
        game.m_player.m_day.m_fetched.clear();
    });
    // Half a second before the daily refresh, so the day changes while the screen is open and the
    // list has to renew itself without a tap.
    TimerUtil::SetServerTimeInfo(NextDailyRefresh() - 500, TimerUtil::TimeZoneRawOffset());
    WaitFor("the new list", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "0"; });
    EXPECT_EQ("Win 3 battles", m_platform.TextOf("UITask/taskDailyRoot/txtTaskDescription"));
    EXPECT_EQ("0/3", m_platform.TextOf("UITask/taskDailyRoot/txtProgressPercent"));
    EXPECT_FALSE(m_platform.IsShown("UITask/treasureChestDailyRoot/iconNormalReach"));
    ExpectSameNews();
}

TEST_F(TaskVisit, EveryWayLeadsToItsScreen) {
    m_server->Do([](LocalServer::Game& game) {
        // Level, bounty level and three chapters of twelve stages, 510101 to 510312, are there so
        // that no way is refused because the player hasn't come far enough.
        game.m_player.m_level = 60;
        game.m_player.m_bountyLevel = 2;
        for (const int chapter : {510100, 510200, 510300})
            for (int stage = 1; stage <= 12; ++stage)
                game.m_player.m_stages[chapter + stage] = {3, 1};
    });
    EnterVillage();
    // Pairs the name of a jump with the screen it must open. Some names share a screen and differ
    // in the page or mode they choose, which the checks in the loop tell apart.
    struct Way {
        const char *m_jump, *m_screen;
    };
    const Way ways[] = {{"UIActivity", "UIActivity"},
                        {"UIBounty", "UIBounty"},
                        {"UIBountyTeam", "UIBounty"},
                        {"UICardAdvanced", "UICardAdvanced"},
                        {"UIChapter", "UIChapter"},
                        {"UIDrawCard", "UIDrawCard"},
                        {"UIFriends", "UIFriends"},
                        {"UIHeroRetreat", "UIHeroRetreat"},
                        {"UIHeroRetreatRetire", "UIHeroRetreat"},
                        {"UIItemPack", "UIItemPack"},
                        {"UIMailBox", "UIMailBox"},
                        {"UIMap", "UIMap"},
                        {"UIMateGroup", "UIMateGroup"},
                        {"UIMaze", "UIMaze"},
                        {"UIPVP", "UIPVP"},
                        {"UIPack", "UIPack"},
                        {"UIProfileSetting", "UIProfile"},
                        {"UIResourceChapter", "UIResourceChapter"},
                        {"UIRobotized", "UIRobotized"},
                        {"UIShop", "UIShop"},
                        {"UISpiritualLink", "UISpiritualLink"},
                        {"UISurvivalChallenge", "UISurvivalChallenge"},
                        {"UITask", "UITask"},
                        {"UITower", "UITower"},
                        {"UIVarietyStore", "UIVarietyStore"},
                        {"UIVarietyStoreMaze", "UIVarietyStore"},
                        {"UIPopupFastReward", "UIPopupFastReward"}};
    const auto tasks = GameKernel::Container().Resolve<UITaskController>();
    for (const Way& way : ways) {
        SCOPED_TRACE(way.m_jump);
        // The wait further down also ends when a hint is shown. A hint left over from the round
        // before would end it at once and hide the real result.
        WaitFor("the last hint's end", [&] { return !m_platform.IsShown("UITips"); });
        tasks->DoDump(way.m_jump);
        // A refused jump shows a hint instead of a screen. Accepting both here lets the check
        // below fail with the text of the hint rather than with a bare timeout.
        WaitFor(way.m_jump, [&] { return m_platform.IsShown(way.m_screen) || m_platform.IsShown("UITips"); });
        // A controller without a model has no open screen, so these checks apply just to the jumps
        // that lead there. The comparison goes through std::string because two plain character
        // pointers would be compared by address.
        if (const auto bounty = GameKernel::Container().Resolve<UIBountyController>()->Model()) {
            EXPECT_EQ(way.m_jump == std::string("UIBountyTeam"),
                      bounty->Mode == UIBountyViewModel::ModeEnum::team);
        }
        if (const auto gate = GameKernel::Container().Resolve<UIHeroRetreatController>()->Model()) {
            EXPECT_EQ(way.m_jump == std::string("UIHeroRetreatRetire"),
                      gate->Type == UIHeroRetreatViewModel::ShowTypeEnum::Retire);
        }
        // A single jump leads to the profile, so the page is fixed and needs no comparison with
        // the name.
        if (const auto profile = GameKernel::Container().Resolve<UIProfileController>()->Model()) {
            EXPECT_EQ(UIProfileViewModel::TypeEnum::setting, profile->PageType);
        }
        if (const auto store = GameKernel::Container().Resolve<UIVarietyStoreController>()->Model()) {
            EXPECT_EQ(way.m_jump == std::string("UIVarietyStoreMaze"),
                      store->StoreTypeProperty.Value() == Network::ShopType::Maze);
        }
        EXPECT_TRUE(m_platform.IsShown(way.m_screen)) << m_platform.TextOf("UITips");
        // Screens may still be changing when they are first shown, and going on to the next jump
        // has to wait until input is free again.
        WaitFor("rest", [] { return !UIViewManager::Instance()->IsBlock(); });
        // The loop runs over a copy, as closing a message box may take it out of the controller's
        // list.
        for (const auto& popup :
             std::vector(GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels()))
            popup->DialogResultProperty.Set(DialogResult::Close);
        // Back to the bare village, so the next jump starts from no open screen and can't pass on
        // the strength of the last one.
        tasks->DoDump("LobbyScene");
        WaitFor("the village", [] {
            return UIViewManager::Instance()->GetScreensCount() == 0 && !UIViewManager::Instance()->IsBlock();
        });
    }
    // With the space at its end the name fits no way. Nothing may open, and the half second gives
    // a wrong screen time to show up.
    tasks->DoDump("UITask ");
    m_platform.Run(0.5f);
    EXPECT_EQ(0, UIViewManager::Instance()->GetScreensCount());
}

// --- Events

class EventVisit : public TaskVisit {
protected:
    // A sign may stand in the tree without a model, so that is asked first. The same holds for
    // TapSign below.
    bool HasSign(UIActivityTypeEnum type) const {
        const auto signs = m_platform.Find("eventbox")->InChildren<UIActivityListItemView>();
        return std::ranges::any_of(signs, [type](const auto* sign) {
            return sign->Model() && sign->Model()->ActivityType() == type;
        });
    }
    // Also a new VIP level.
    void CloseGains() {
        CloseRewards();
        // Several levels may be gained at once, and their popups follow one another. The loop goes
        // on until none is left, with half a second for the tapped one to close and the next to
        // come.
        while (m_platform.IsShown("UIPopupVipLevelup")) {
            m_platform.Tap({540, 300});
            m_platform.Run(0.5f);
        }
    }
    // Taps the first sign of the type and is done. A missing sign is reported but doesn't end the
    // test, so the waits after it will fail as well.
    void TapSign(UIActivityTypeEnum type) {
        for (const auto* const sign : m_platform.Find("eventbox")->InChildren<UIActivityListItemView>())
            if (sign->Model() && sign->Model()->ActivityType() == type) return m_platform.Tap(sign->Object());
        ADD_FAILURE() << "no sign";
    }
};

TEST_F(EventVisit, TheFirstWeekLightsALampEachDay) {
    // The 25 calls are there so that the chosen day has something to collect, which the red dot
    // check at the end of the loop needs.
    m_server->Do([](LocalServer::Game& game) { game.CountDeed(Deed::Call, 25); });
    EnterVillage();
    struct Case {
        // The age is in days. Half a day lies in the first day and lights one lamp, 1.2 lies in
        // the second and lights two, 6.5 would be the seventh but there are five lamps, and after
        // 7.2 the event is over and none is lit.
        double m_age;
        int m_lamps, m_chosen;
    };
    for (const Case& c : {Case{0.5, 1, 1}, Case{1.2, 2, 2}, Case{6.5, 5, 5}, Case{7.2, 0, 0}}) {
        SCOPED_TRACE(c.m_age);
        // The age is counted back from now in milliseconds, so 0.5 puts the beginning half a day
        // ago. Client and server both get it, because the screen reckons with one and the rewards
        // with the other.
        const int64_t begin = TimerUtil::CurDateTimeUnix() - int64_t(c.m_age * TimerUtil::DAY2MS);
        Me::Instance()->PlayerInfo->RoleBuildTime = begin;
        m_server->Do([begin](LocalServer::Game& game) { game.m_player.m_createTime = begin; });
        OpenScreen("UIActivityRecruitTraining");
        WaitUntilShown("UIActivityRecruitTraining/btnBack");
        m_platform.Run(0.5f);
        for (int day = 1; day <= 5; ++day) {
            const auto* const lamp =
                m_platform.Find(Format("lamps/day{0}/tglDay", day))->Get<platform::Toggle>();
            EXPECT_EQ(day <= c.m_lamps, lamp->Interactable()) << day;
            EXPECT_EQ(day == c.m_chosen, lamp->IsOn()) << day;
        }
        // One lamp is looked at, and a second tap leaves it chosen.
        for (const int day : {1, c.m_chosen, c.m_chosen}) {
            // After the event the chosen day is 0, and there is no such lamp to tap.
            if (c.m_lamps == 0) break;
            m_platform.Tap(Format("lamps/day{0}/tglDay", day));
            for (int other = 1; other <= 5; ++other) {
                const auto* const lamp =
                    m_platform.Find(Format("lamps/day{0}/tglDay", other))->Get<platform::Toggle>();
                EXPECT_EQ(day == other, lamp->IsOn()) << day << ", " << other;
            }
        }
        // The lamp after the last lit one is still locked and must answer with the time left. With
        // five lit there is no such lamp, and with none the event is over.
        if (c.m_lamps > 0 && c.m_lamps < 5) {
            m_platform.Tap(Format("lamps/day{0}/tglDay", c.m_lamps + 1));
            WaitFor("a word", [&] {
                return m_platform.IsShown("UITips") && m_platform.TextOf("UITips").starts_with("Opens in ");
            });
        }
        // A chosen day has three tasks, while an event that is over lists none.
        EXPECT_EQ(c.m_lamps > 0 ? 3 : 0, m_platform.Find("UIActivityRecruitTraining/rows")->ChildCount());
        if (c.m_lamps > 0) {
            // The types of the dots follow one another by day, so day 2 is the first type plus 1.
            // Collecting one task must lower the count of that day by one.
            const NewNoticeType dot =
                NewNoticeType(int(NewNoticeType::RecruitTrainingTaskDay1) + c.m_chosen - 1);
            const int before = RedDots::Current().GetNewNoticeCount(dot);
            m_platform.Tap("UIActivityRecruitTraining/rows/btnOp");
            CloseRewards();
            EXPECT_EQ(before - 1, RedDots::Current().GetNewNoticeCount(dot));
            ExpectSameNews();
        } else {
            EXPECT_EQ("This event is over.", m_platform.TextOf("UIActivityRecruitTraining/timer"));
        }
        // The screen is left entirely, so the next case opens it anew with the next age.
        RevokeToBottom();
        WaitFor("the village", [] {
            return UIViewManager::Instance()->GetScreensCount() == 0 && !UIViewManager::Instance()->IsBlock();
        });
    }
}

TEST_F(EventVisit, ListAndLobbyShowTheSame) {
    EnterVillage();
    // Names may occur more than once and in any order on either side. A multiset ignores the order
    // but would still notice a doubled or missing one.
    std::multiset<std::string> signs, rows;
    // Offers hang among the signs but aren't in the list of events, so they are left out of the
    // comparison.
    for (const auto* const sign : m_platform.Find("eventbox")->InChildren<UIActivityListItemView>())
        if (sign->Model() && sign->Model()->ActivityType() != UIActivityTypeEnum::ValuePackage)
            signs.insert(sign->Model()->Name());
    m_platform.Tap("eventbox/events");
    WaitUntilShown("UIActivity/rows/textName");
    for (const auto* const row : m_platform.Find("UIActivity/rows")->InChildren<UIActivityListItemView>())
        rows.insert(row->Model()->Name());
    EXPECT_EQ(signs, rows);
    EXPECT_EQ(5u, rows.size());
}

TEST_F(EventVisit, SevenSignsLeaveTheHousesFree) {
    // Two offers come anew.
    m_server->Do([](LocalServer::Game& game) {
        auto& offers = game.m_player.m_offers;
        // Without its last two offers the player gets them anew on entering, and each one opens a
        // board. The player must have at least two, as the size is unsigned and would wrap around.
        offers.resize(offers.size() - 2);
    });
    EnterVillage();
    // Both boards carry the same button name. The pause after closing makes sure that the next
    // wait sees the second board and not the first on its way out.
    for (int offer = 0; offer < 2; ++offer) {
        WaitUntilShown("UIPopupActivityBoard/btnBuy");
        m_platform.Tap("UIPopupActivityBoard/btnClose");
        m_platform.Run(0.6f);
    }
    // Seven signs and one that opens the list of events make eight.
    EXPECT_EQ(8, m_platform.Find("eventbox/window/grid")->ChildCount()) << "with the way to all of them";
    for (const char* const button : {"Signs/forge", "Signs/inn", "Signs/post", "Lobby/lineup"}) {
        const SceneObject* const sign = m_platform.Find(button);
        ASSERT_TRUE(sign) << button;
        // Being shown isn't enough: the topmost thing at the sign's centre must be the sign or a
        // part of it, or else the row of events would swallow the tap.
        const SceneObject* const hit = platform::Input::TopmostAt(test::TestPlatform::CentreOf(sign));
        EXPECT_TRUE(hit && hit->IsUnder(sign)) << button;
    }
}

TEST_F(EventVisit, AHeroIsSharedAsAPicture) {
    EnterVillage();
    // The board is opened by request instead of by a sign, with the hero and the target of the
    // sharing filled in beforehand.
    OpenActivityBoard([](ActivityBoardRequest& board) {
        board.ActionTypeProperty.SetAndNotify(UIActivityTypeEnum::ShareHeroCapture);
        board.ShareHeroId = 103001;
        board.SharePlatform = "friends";
    });
    WaitFor("the picture", [&] { return m_platform.Sdk.CountOf("shareTo") > 0; });
    // The wait above guarantees that there is such a call, so the iterator may be used without a
    // check. Its first argument is the picture and its second the target.
    const auto call = std::ranges::find(m_platform.Sdk.Calls, "shareTo", &test::ScriptedSdk::Made::m_method);
    EXPECT_EQ("friends", std::get<std::string>(call->m_arguments[1]));
    // Decoding proves more than that something was sent: it must be a readable image, and of the
    // expected 720 by 1280.
    const auto picture =
        platform::DecodeImage(Codec::FromBase64(std::get<std::string>(call->m_arguments[0])));
    ASSERT_TRUE(picture);
    EXPECT_EQ(Int2(720, 1280), Int2(picture->width, picture->height));
    WaitFor("its end", [] { return !UIViewManager::Instance()->HasPopup(); });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(EventVisit, TodaysGiftIsCollectedOnce) {
    m_server->Do([](LocalServer::Game& game) {
        // The player is half a day old, so this is the first day, and six gifts are noted as
        // fetched. The one collected here is therefore the last, and its sign has to go.
        game.m_player.m_createTime = game.Now() - LocalServer::DAY_MS / 2;
        game.m_player.m_activityRewards = {{100302, 1}, {100303, 1}, {100304, 1},
                                           {100305, 1}, {100306, 1}, {100307, 1}};
    });
    EnterVillage();
    TapSign(UIActivityTypeEnum::LoginCheckIn);
    WaitUntilShown("UIPopupActivityBoard/taskColumn0/btnGet");
    m_platform.Tap("UIPopupActivityBoard/taskColumn0/btnGet");
    CloseRewards();
    EXPECT_FALSE(m_platform.IsShown("UIPopupActivityBoard/taskColumn0/btnGet"));
    m_platform.Tap("UIPopupActivityBoard/btnClose");
    m_platform.Run(0.6f);
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::LoginCheckIn)) << "that was the last one";
    EXPECT_EQ(0, RedDots::Current().GetNewNoticeCount(NewNoticeType::Activity_1003));

    // The client starts afresh, so what it knows now comes from the server and not from what it
    // remembered.
    Restart();
    EnterVillage();
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::LoginCheckIn));
    // This sign has to be there, as the absence of the other would prove nothing if no signs had
    // been loaded at all.
    EXPECT_TRUE(HasSign(UIActivityTypeEnum::FirstCharge));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(EventVisit, WhatWasReachedIsCollectedUntilTheEventCloses) {
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_spent = 50; });
    EnterVillage();
    // A reference, because the times changed below must reach the client's own list and not a
    // copy.
    auto& events = Me::Instance()->Events.OpenInfos;
    const auto event =
        std::ranges::find(events, Protocol::OperateTypeEnum::TotalChargeEvent, &EventInfo::OpenInfo::Type);
    ASSERT_NE(events.end(), event);
    // The event ended a second ago but hasn't closed yet. In between nothing more can be earned,
    // while what was reached may still be collected.
    event->OverTime = TimerUtil::CurDateTimeUnix() - 1000;
    TapSign(UIActivityTypeEnum::CumulativeRecharge);
    WaitUntilShown("UIPopupActivityBoard/taskRoot/btnGet");
    // The 50 spent are enough for more than one step. After a collection the same path finds the
    // button of the next one, so two rounds take two different rewards.
    for (int step = 0; step < 2; ++step) {
        m_platform.Tap("UIPopupActivityBoard/taskRoot/btnGet");
        WaitUntilShown("UIPopupReward");
        CloseRewards();
    }

    // Now the closing time has passed as well, and the tap must bring a word about it instead of a
    // reward.
    event->CloseTime = event->OverTime;
    m_platform.Tap("UIPopupActivityBoard/taskRoot/btnGet");
    WaitFor("a word about it", [&] { return m_platform.IsShown("UITips"); });
    EXPECT_EQ("This event is over.", m_platform.TextOf("UITips"));
}

// With a reward over it, which stays to be read.
TEST_F(EventVisit, ABoardClosesWithItsEvent) {
    EnterVillage();
    int64_t end = 0;
    m_server->Do([&end](const LocalServer::Game& game) {
        // The check-in runs for 30 days from the player's creation, and the end is reckoned here
        // from the server's own value.
        end = game.m_player.m_createTime + 30 * LocalServer::DAY_MS;
    });
    // Six seconds are left, in which the board must be opened and the gift collected. The eight
    // seconds that run afterwards carry the clock past the end while the reward is still on top.
    SetTime(end - 6000);
    TapSign(UIActivityTypeEnum::LoginCheckIn);
    WaitUntilShown("UIPopupActivityBoard/taskColumn0/btnGet");
    m_platform.Tap("UIPopupActivityBoard/taskColumn0/btnGet");
    WaitUntilShown("UIPopupReward");
    m_platform.Run(8);
    EXPECT_TRUE(m_platform.IsShown("UIPopupReward"));
    // The reward has to be closed by hand. The board under it must then be gone without a tap of
    // its own, and so must the sign.
    CloseRewards();
    m_platform.Run(0.6f);
    EXPECT_FALSE(UIViewManager::Instance()->HasPopup());
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::LoginCheckIn));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(EventVisit, AnOfferIsBoughtAndBringsTheGiftOfTheFirstPurchase) {
    // The scripted shop reports success as soon as a payment is asked for, with the pay id of the
    // one product bought here.
    m_platform.Sdk.On("paymentWithParameters", [this] {
        m_platform.Sdk.Answer("didPaymentSuccess", ConfigManager::Instance().FindShopTemplate(4101)->PayId);
    });
    m_server->Do([](LocalServer::Game& game) {
        // Stage and offer are both taken away, so that finishing the stage later is what brings
        // the offer and it isn't there from the start.
        game.m_player.m_stages.erase(510105);
        std::erase_if(game.m_player.m_offers, [](const auto& offer) { return offer.TimeLimitId == 1; });
    });
    EnterVillage();
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::ValuePackage));
    // The stage is finished on the server while the client stands in the village, so the offer has
    // to come to it without being asked for.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_stages[510105] = {3, 1}; });
    WaitFor("the offer", [&] { return m_platform.IsShown("UIPopupActivityBoard/btnBuy"); });
    m_platform.Run(0.9f);
    // Meant for something else.
    m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find("UIPopupActivityBoard/btnBuy")));
    // The board came up by itself under a finger that may have been aiming elsewhere. A tap so
    // soon after must not buy anything, so the button is still there.
    WaitUntilShown("UIPopupActivityBoard/btnBuy");
    m_platform.Tap("UIPopupActivityBoard/btnClose");
    m_platform.Run(0.6f);
    TapSign(UIActivityTypeEnum::ValuePackage);
    WaitUntilShown("UIPopupActivityBoard/btnBuy");
    m_platform.Tap("UIPopupActivityBoard/btnBuy");
    // A purchase may raise the VIP level besides bringing goods, and closing the rewards alone
    // would leave that popup in the way.
    CloseGains();
    WaitFor("the offer's end", [&] {
        return !UIViewManager::Instance()->HasPopup() && !HasSign(UIActivityTypeEnum::ValuePackage);
    });
    m_platform.Run(0.5f);

    TapSign(UIActivityTypeEnum::FirstCharge);
    WaitUntilShown("UIPopupActivityBoard/btnAction");
    // The button leads to the shop until the first purchase is known, so its text tells when the
    // gift is ready.
    WaitFor("the gift",
            [&] { return m_platform.TextOf("UIPopupActivityBoard/textButtonAction") == "Collect"; });
    m_platform.Tap("UIPopupActivityBoard/btnAction");
    WaitFor("its end", [&] { return !HasSign(UIActivityTypeEnum::FirstCharge); });

    // What was bought and collected has to stay so after a new start, when the signs are made from
    // the server's answers.
    Restart();
    EnterVillage();
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::FirstCharge));
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::ValuePackage));
    m_platform.Tap("eventbox/events");
    WaitUntilShown("UIActivity/rows/textName");
    EXPECT_EQ("Seven evenings", m_platform.TextOf("UIActivity/rows/textName"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(EventVisit, WhatAnOfferHasBroughtComesBeforeTheNextOffer) {
    m_platform.Sdk.On("paymentWithParameters", [this] {
        m_platform.Sdk.Answer("didPaymentSuccess", ConfigManager::Instance().FindShopTemplate(4101)->PayId);
    });
    // With no offers noted they come again on entering, one behind the other. After a purchase on
    // the first board its reward must be shown before the next offer pushes in.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_offers.clear(); });
    EnterVillage();
    WaitUntilShown("UIPopupActivityBoard/btnBuy");
    m_platform.Tap("UIPopupActivityBoard/btnBuy");
    WaitUntilShown("UIPopupReward");
}

TEST_F(EventVisit, TheFirstPurchaseInTheShopBringsItsGift) {
    // Nothing spent means that the first purchase is still to come, so the button below has to say
    // "Go".
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_spent = 0; });
    m_platform.Sdk.On("paymentWithParameters", [this] {
        // Answers with the first argument of the latest call, which is the call being answered.
        // Thus whatever product the test orders is reported as paid.
        m_platform.Sdk.Answer("didPaymentSuccess",
                              std::get<std::string>(m_platform.Sdk.Calls.back().m_arguments[0]));
    });
    EnterVillage();
    TapSign(UIActivityTypeEnum::FirstCharge);
    WaitUntilShown("UIPopupActivityBoard/btnAction");
    EXPECT_EQ("Go", m_platform.TextOf("UIPopupActivityBoard/textButtonAction"));
    // The level is lowered in the client to make the shop refuse, and kept so that it can be put
    // back before the second attempt, which must succeed.
    const int32_t level = Me::Instance()->Level();
    Me::Instance()->SetLevel(1);
    m_platform.Tap("UIPopupActivityBoard/btnAction");
    WaitFor("the reason", [this] { return m_platform.IsShown("UITips"); });
    // A screen that must stay away can be checked only after it has had time to come.
    m_platform.Run(1);
    EXPECT_FALSE(m_platform.IsShown("UIShop")) << "it opens later";
    Me::Instance()->SetLevel(level);
    TapSign(UIActivityTypeEnum::FirstCharge);
    WaitUntilShown("UIPopupActivityBoard/btnAction");
    m_platform.Tap("UIPopupActivityBoard/btnAction");
    WaitUntilShown("UIShop");
    OpenShop(UIShopSubTypeEnum::GemDeals);
    WaitUntilShown("UIShop/shopRoot/itemProduct");
    // The tap goes to a place on the screen rather than to the product itself. The tag lies on the
    // product there and must let the tap through.
    m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find("UIShop/shopRoot/itemProduct/tag")));
    WaitUntilShown("UIPopupShopItemShow/btnPurchase");
    m_platform.Tap("UIPopupShopItemShow/btnPurchase");
    CloseGains();
    // The gift isn't collected in the shop. The way leads back to the lobby, where the sign now
    // offers it.
    m_platform.Tap("Lobby/bar/lobby");
    WaitUntilShown("Signs/tasks");
    TapSign(UIActivityTypeEnum::FirstCharge);
    WaitFor("the gift", [&] {
        return m_platform.IsShown("UIPopupActivityBoard/btnAction") &&
               m_platform.TextOf("UIPopupActivityBoard/textButtonAction") == "Collect";
    });
    m_platform.Run(0.5f);
    m_platform.Tap("UIPopupActivityBoard/btnAction");
    WaitFor("its end", [&] { return !HasSign(UIActivityTypeEnum::FirstCharge); });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(EventVisit, WhoeverSharesAHeroWinsAnotherOne) {
    EnterVillage();
    // Counted before the sharing, so that the prize shows as exactly one hero more.
    const size_t heroes = Me::Instance()->GetDescendCardListByLevel().size();
    // The sharing is reported to the server directly, without the picture and the platform's
    // dialog, since here just its consequences matter.
    Network::ShareEvent(1030).Send();
    WaitFor("its dot",
            [] { return RedDots::Current().GetNewNoticeCount(NewNoticeType::Activity_1030) == 1; });
    TapSign(UIActivityTypeEnum::ShareHero);
    WaitUntilShown("UIPopupActivityBoard/btnAction");
    // The text names the hero to be won and may arrive after the board has opened, so it is waited
    // for before the tap.
    WaitFor("the prize", [&] {
        return m_platform.TextOf("UIPopupActivityBoard/textRules").find("Gryphe") != std::string::npos;
    });
    m_platform.Tap("UIPopupActivityBoard/btnAction");
    WaitFor("its end", [&] { return !HasSign(UIActivityTypeEnum::ShareHero); });
    EXPECT_EQ(heroes + 1, Me::Instance()->GetDescendCardListByLevel().size());
    EXPECT_EQ(0, RedDots::Current().GetNewNoticeCount(NewNoticeType::Activity_1030));
}

}  // namespace
}  // namespace VelmorGames
