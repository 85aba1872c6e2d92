#include "app/Visit.h"
#include "features/tasks/EventRow.h"
#include "server/Game.h"
#include "server/Records.h"
#include "session/interfaces/RedDots.h"

namespace VelmorGames {
namespace {

using LocalServer::Deed;
using testing::IsEmpty;

class TaskVisit : public Road {
protected:
    // The red dots are what the server counts.
    void ExpectSameNews() {
        m_platform.Run(0.5f);
        std::map<int32_t, int32_t> news;
        m_server->Do([&news](const LocalServer::Game& game) { news = LocalServer::CountNews(game); });
        for (const NewNoticeType type : {NewNoticeType::Task, NewNoticeType::TaskDaily,
                                         NewNoticeType::TaskWeekly, NewNoticeType::TaskGuide})
            EXPECT_EQ(news[int32_t(type)], RedDots::Current().GetNewNoticeCount(type)) << int(type);
    }
    void OpenTasks() {
        m_platform.Tap("Signs/tasks");
        WaitUntilShown("UITask/btnOp");
    }
};

TEST_F(TaskVisit, AWonBattleIsCollectedAndItsPointsOpenABox) {
    m_server->Do([](LocalServer::Game& game) {
        for (LocalServer::Hero& hero : game.m_player.m_heroes)
            hero.m_level = 60;
        game.m_player.m_day.m_counts[int32_t(Deed::BattleWon)] = 2;  // of three
    });
    EnterVillage();
    const int before = RedDots::Current().GetNewNoticeCount(NewNoticeType::TaskDaily);
    const int stage = Me::Instance()
                          ->PVE.GetPVEChapter(Me::Instance()->GetCurrentChapterId())
                          ->GetLastOpenLevel()
                          ->DuplicateId;
    EnterChapter();
    GoToBattle(stage);
    Defend();
    WaitFor("the result", [&] { return m_platform.IsShown("UIGameFinished/btnBack"); });
    m_platform.Run(2);
    WaitUntilShown("UIGameFinished/btnBack");
    m_platform.Tap("UIGameFinished/btnBack");
    WaitUntilShown("UIChapter/btnBack");
    EXPECT_EQ(before + 1, RedDots::Current().GetNewNoticeCount(NewNoticeType::TaskDaily));
    RevokeToBottom();
    WaitUntilShown("Signs/tasks");

    OpenTasks();
    EXPECT_EQ("0", m_platform.TextOf("UITask/txtDailyTotalPoint"));
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    WaitFor("the points", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "20"; });
    EXPECT_TRUE(m_platform.IsShown("UITask/taskDailyRoot/objDisableMask"));
    ExpectSameNews();
    m_platform.Tap("UITask/treasureChestDailyRoot/itemTreasureBox");
    CloseRewards();
    EXPECT_TRUE(m_platform.IsShown("UITask/treasureChestDailyRoot/iconGet"));
    EXPECT_EQ("Open a daily box", m_platform.TextOf("UITask/taskDailyRoot/txtTaskDescription"))
        << "it can be collected now";
    ExpectSameNews();

    // There and back.
    m_platform.Tap("UITask/tabToggleWeekly");
    WaitUntilShown("UITask/taskWeeklyRoot/btnOp");
    EXPECT_EQ("Go", m_platform.TextOf("UITask/taskWeeklyRoot/txtButton"));
    m_platform.Tap("UITask/taskWeeklyRoot/btnOp");
    WaitUntilShown("UIMap/chapters/item");
    EXPECT_FALSE(m_platform.IsShown("UITask"));
    m_platform.Tap("Lobby/bar/lobby");
    WaitUntilShown("Signs/tasks");
    OpenTasks();
    WaitFor("the points again", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "20"; });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(TaskVisit, ANewDayAndALostAnswerShowAtOnce) {
    m_server->Do([](LocalServer::Game& game) {
        game.CountDeed(Deed::BattleWon, 3);
        game.CountDeed(Deed::Call);
    });
    EnterVillage();
    OpenTasks();
    // Paid out, but the player never heard of it.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_day.m_fetched.push_back(2001); });
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    WaitFor("the points", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "20"; });
    EXPECT_EQ("Call a hero", m_platform.TextOf("UITask/taskDailyRoot/txtTaskDescription"));
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_day.m_counts.clear();
        game.m_player.m_day.m_fetched.clear();
    });
    m_server->DropConnections();
    WaitFor("the new list", [&] { return m_platform.TextOf("UITask/txtDailyTotalPoint") == "0"; });
    EXPECT_EQ("Win 3 battles", m_platform.TextOf("UITask/taskDailyRoot/txtTaskDescription"));
    EXPECT_EQ("0/3", m_platform.TextOf("UITask/taskDailyRoot/txtProgressPercent"));
    EXPECT_FALSE(m_platform.IsShown("UITask/treasureChestDailyRoot/iconNormalReach"));
    ExpectSameNews();
}

// --- Events

class EventVisit : public TaskVisit {
protected:
    bool HasSign(UIActivityTypeEnum type) const {
        const auto signs = m_platform.Find("eventbox")->InChildren<UIActivityListItemView>();
        return std::ranges::any_of(signs, [type](const auto* sign) {
            return sign->Model() && sign->Model()->ActivityType() == type;
        });
    }
    void TapSign(UIActivityTypeEnum type) {
        for (const auto* const sign : m_platform.Find("eventbox")->InChildren<UIActivityListItemView>())
            if (sign->Model() && sign->Model()->ActivityType() == type) return m_platform.Tap(sign->Object());
        ADD_FAILURE() << "no sign";
    }
};

TEST_F(EventVisit, TodaysGiftIsCollectedOnce) {
    m_server->Do([](LocalServer::Game& game) {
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

    Restart();
    EnterVillage();
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::LoginCheckIn));
    EXPECT_TRUE(HasSign(UIActivityTypeEnum::FirstCharge));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(EventVisit, AnOfferIsBoughtAndBringsTheGiftOfTheFirstPurchase) {
    m_platform.Sdk.On("paymentWithParameters", [this] {
        m_platform.Sdk.Answer("didPaymentSuccess", ConfigManager::Instance().FindShopTemplate(4101)->PayId);
    });
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_stages.erase(510105);
        std::erase_if(game.m_player.m_offers, [](const auto& offer) { return offer.TimeLimitId == 1; });
    });
    EnterVillage();
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::ValuePackage));
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_stages[510105] = {3, 1}; });
    WaitUntilShown("UIPopupActivityBoard/btnBuy");
    m_platform.Tap("UIPopupActivityBoard/btnClose");
    m_platform.Run(0.6f);
    TapSign(UIActivityTypeEnum::ValuePackage);
    WaitUntilShown("UIPopupActivityBoard/btnBuy");
    m_platform.Tap("UIPopupActivityBoard/btnBuy");
    CloseRewards();
    WaitUntilShown("UIPopupVipLevelup");
    const auto popups = GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
    for (const auto& popup : popups)
        popup->DialogResultProperty.Set(DialogResult::Close);
    WaitFor("the offer's end", [&] {
        return !UIViewManager::Instance()->HasPopup() && !HasSign(UIActivityTypeEnum::ValuePackage);
    });
    m_platform.Run(0.5f);

    TapSign(UIActivityTypeEnum::FirstCharge);
    WaitUntilShown("UIPopupActivityBoard/btnAction");
    WaitFor("the gift",
            [&] { return m_platform.TextOf("UIPopupActivityBoard/textButtonAction") == "Collect"; });
    m_platform.Tap("UIPopupActivityBoard/btnAction");
    WaitFor("its end", [&] { return !HasSign(UIActivityTypeEnum::FirstCharge); });

    Restart();
    EnterVillage();
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::FirstCharge));
    EXPECT_FALSE(HasSign(UIActivityTypeEnum::ValuePackage));
    m_platform.Tap("eventbox/events");
    WaitUntilShown("UIActivity/rows/textName");
    EXPECT_EQ("Seven evenings", m_platform.TextOf("UIActivity/rows/textName"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
