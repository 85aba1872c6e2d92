/*
 * Hands pushes to a logged in SessionGame and checks where they end up. The first test sends one
 * push per table row through a single game and reads the result from the player model or the red
 * dots. The second follows a payment through everyone who hears of it, checks their order and
 * finds the age from which it counts as late. Listeners stands in for the reward queue, the shop
 * and the guides.
 */
#include <gmock/gmock.h>

#include "protocol/arena.h"
#include "protocol/heroes.h"
#include "protocol/modes.h"
#include "protocol/shop.h"
#include "session/SessionGame.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/ShopPayments.h"
#include "session/interfaces/Tutorial.h"

namespace VelmorGames {
namespace {

using namespace Protocol;
using testing::ElementsAre;

constexpr int32_t MAGIC_CRYSTALS = 602002;

ItemChangeProto Gain(int count) {
    return {.Type = ItemChangeProto::ItemType::Item, .Id = MAGIC_CRYSTALS, .Count = count};
}

// Whoever else hears of pushes writes down what.
struct Listeners : RewardQueue, ShopPayments, Guides {
    // All three interfaces write to one list, so the order between them can be checked too.
    Listeners() {
        RewardQueue::Provide(this);
        ShopPayments::Provide(this);
        Guides::Provide(this);
    }
    void PushRewardList(const std::vector<std::shared_ptr<Item>>&, bool) override {
        m_heard.push_back("rewards");
    }
    void PopAction() override { m_heard.push_back("shown"); }
    void OnPaymentSuccess(const std::string& payId) override { m_heard.push_back("paid " + payId); }
    void RefreshGuideList(const std::vector<int32_t>& ids, bool) override {
        m_heard.push_back("guides " + std::to_string(ids.size()));
    }
    std::vector<std::string> m_heard;
};

TEST(Pushes, ReachThePlayerModel) {
    struct Case {
        const char* m_what;
        std::function<void(SessionGame&)> m_push;
        std::function<int64_t()> m_read;
        int64_t m_expected;
    };
    // The message is copied into the function, as the one in the table row is a temporary that is
    // gone before the push is sent.
    const auto push = [](auto message) { return [message](SessionGame& game) { game.Receive(message); }; };
    // The table is built before the game, so the rows hold functions: Instance() is called only
    // when a row runs.
    const Case cases[] = {
        {"properties", push(S2CPlayerPropertyInfoChangeNtf{.Property = PlayerPropertyInfoProto{.Gold = 7}}),
         [] { return Me::Instance()->PlayerInfo->Gold(); }, 7},
        {"items", push(S2CItemsChangeNtf{.Changes = {Gain(3)}}),
         [] { return int64_t{Me::Instance()->PlayerInfo->MagicCrystal()}; }, 3},
        {"energy", push(S2CResDuplicateChangeNtf{.Energy = 9, .LastUpdateTime = 1}),
         [] { return int64_t{Me::Instance()->PlayerInfo->Energy()}; }, 9},
        {"an event", push(S2CEventOpenNtf{.Info = EventProto::OpenInfoProto{.OverTime = 5}}),
         [] { return int64_t(Me::Instance()->Events.OpenInfos.size()); }, 1},
        {"handbook", push(S2CPlayerHeroArchiveNtf{.HeroArchiveInfo = {{.HeroId = 1}, {.HeroId = 2}}}),
         [] { return int64_t{NewNoticeManager::Instance()->GetNewNoticeCount(NewNoticeType::CardHandbook)}; },
         2},
        {"a red dot", push(S2CNewNoticeNtf{.Notice = {{.Type = NewNoticeProto::TypeEnum::Mail, .Count = 4}}}),
         [] { return int64_t{NewNoticeManager::Instance()->GetNewNoticeCount(NewNoticeType::Mail)}; }, 4},
        {"friends",
         push(S2CFriendNoticeNtf{.Notice = FriendNoticeProto{.Summary = PlayerSummaryInfoProto()}}),
         [] { return int64_t(Me::Instance()->FriendsInfo.AddNotices.size()); }, 1},
        {"the arena's season", push(S2CPvpInfoChangeNtf{.NormalSeasonEndTime = 8}),
         [] { return *Me::Instance()->RefreshInfo.Find(RefreshInfo::RefreshTypeEnum::Arena); }, 8},
    };
    SessionGame game;
    game.Login();
    std::vector<int64_t> refreshes;
    NetNotifyManager::Instance()->OnRefreshTime.Subscribe(
        [&](auto, int64_t time) { refreshes.push_back(time); });
    // All rows run in one game, so none may touch what a later one reads: another gain of crystals
    // before "items" would spoil its 3.
    for (const Case& c : cases) {
        c.m_push(game);
        EXPECT_EQ(c.m_expected, c.m_read()) << c.m_what;
    }
    // Of all these pushes only the arena's season tells of a refresh time, and only once.
    EXPECT_THAT(refreshes, ElementsAre(8));
    // Made after the loop, so nothing the pushes above set off is in its list.
    Listeners listeners;
    game.Receive(S2CGuideComplateAck{.GuideIds = {1, 2}});
    EXPECT_THAT(listeners.m_heard, ElementsAre("guides 2"));
}

TEST(Pushes, APaymentBringsItsGoodsAndSaysIfItTookLong) {
    struct Case {
        int64_t m_age;  // ms since the payment
        std::vector<ItemChangeProto> m_goods;
        std::vector<std::string> m_heard;
    };
    // The limit itself is late: 9999 ms is in time, 10000 isn't. Without goods the reward queue
    // hears nothing, but the charge is still told.
    const Case cases[] = {
        {9999, {Gain(5)}, {"paid gems", "rewards", "shown", "charged"}},
        {10000, {Gain(5)}, {"paid gems", "rewards", "shown", "charged late"}},
        {10000, {}, {"paid gems", "charged late"}},
    };
    for (const Case& c : cases) {
        // A new game for each row lets the crystals start from 0 again, which the last row relies
        // on.
        SessionGame game;
        game.Login();
        Listeners listeners;
        NetNotifyManager::Instance()->OnCharge.Subscribe([&](const std::string&, bool isLate) {
            // The goods must be in the model before OnCharge is told, so that its listeners can
            // read them.
            EXPECT_EQ(c.m_goods.empty() ? 0 : 5, Me::Instance()->PlayerInfo->MagicCrystal());
            listeners.m_heard.push_back(isLate ? "charged late" : "charged");
        });
        // Handled in the next frame, 20 ms from now.
        const int64_t arrival = TimerUtil::CurDateTimeUnix() + 20;
        // The age has to be exact when the push is handled: paid at now + 20 - 9999 and handled at
        // now + 20 makes 9999. Without the 20 the first row would be 10019 ms old, and late.
        game.Receive(
            S2CChargeSuccessNtf{.PayId = "gems", .PayTime = arrival - c.m_age, .Changes = c.m_goods});
        game.Run(100);
        EXPECT_EQ(c.m_heard, listeners.m_heard);
        EXPECT_EQ(c.m_age >= 10000 ? 1 : 0, game.m_around.m_popups);
    }
}

}  // namespace
}  // namespace VelmorGames
