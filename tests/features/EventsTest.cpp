/*
 * Checks the events: which are listed as open, when a paid offer goes away, how the first week is
 * counted, and how a single step shows its progress. The fixture pins the server's time to NOW, so
 * limits can be tested to the millisecond. Open events and offers are set directly in the player's
 * Events, while steps are made from a template row and get their numbers through Show.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/tasks/ActivityTaskItem.h"
#include "features/tasks/EventRow.h"
#include "features/tasks/UIActivityCumulativeRecharge.h"
#include "features/tasks/UIActivityRecruitTraining.h"
#include "features/tasks/UIActivityValuePackage.h"
#include "framework/services/TimerUtil.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"
#include "tables/players.h"

namespace VelmorGames {
namespace {

using Protocol::OperateTypeEnum;
using testing::ElementsAre;

// Both in milliseconds.
constexpr int64_t NOW = 1'700'000'000'000, DAY = 86'400'000;

class EventsTest : public RegistryTest {
protected:
    EventsTest() {
        using namespace Template;
        // 1001 has a shop, which keeps it off the list. 50 has a row as well, yet is not listed as
        // an event.
        Load<ActivityChapterTemplate>("ActivityChaptersConfig", {{.ChapterId = 1001, .ShopId = 1},
                                                                 {.ChapterId = 1002},
                                                                 {.ChapterId = 1003},
                                                                 {.ChapterId = 1020},
                                                                 {.ChapterId = 50}});
        Load<ShopTemplate>("ShopsConfig", {{.Id = 4101}, {.Id = 4102}});
        Load<GoodsPayIdTemplate>("GoodsPayIdsConfig",
                                 {{.ShopId = 4101, .PayID = "oak"}, {.ShopId = 4102, .PayID = "elm"}});
        Me::Create();
        Me::Instance()->Initialize();
        TimerUtil::SetServerTimeInfo(NOW, 0);
        // An old account, so the first week doesn't show up unless a test asks for it. PlayerInfo
        // is used only after Initialize.
        Me::Instance()->PlayerInfo->RoleBuildTime = NOW - 30 * DAY;
    }
    ~EventsTest() override {
        Me::Destroy();
        // The pinned time would otherwise stay for the tests that follow.
        TimerUtil::Reset();
    }
    static std::vector<int> Open() {
        std::vector<int> types;
        for (const EventItem& event : OpenEvents())
            types.push_back(int(event->ActivityType()));
        return types;
    }
    test::TestPlatform m_platform;
};

TEST_F(EventsTest, ThoseThatAreOpenAreListed) {
    const auto open = [](int type, int64_t close) {
        return EventInfo::OpenInfo{.Type = OperateTypeEnum(type), .OverTime = NOW + DAY, .CloseTime = close};
    };
    // 1020 closes at NOW and is still listed, while 1003 closed a millisecond earlier. 1030 has no
    // row in the chapters.
    Me::Instance()->Events.OpenInfos = {open(1020, NOW),     open(1003, NOW - 1),   open(1002, NOW + DAY),
                                        open(50, NOW + DAY), open(1001, NOW + DAY), open(1030, NOW + DAY)};
    EXPECT_THAT(Open(), ElementsAre(1020, 1002))
        << "closed, sold in the shop, none of the table, or no event at all";
    // This is 1002: a close time of 0 means closed, not endless.
    Me::Instance()->Events.OpenInfos[2].CloseTime = 0;
    EXPECT_THAT(Open(), ElementsAre(1020));

    Me::Instance()->PlayerInfo->RoleBuildTime = NOW - 7 * DAY;
    EXPECT_THAT(Open(), ElementsAre(1020, 2000)) << "the first week stands last";
    // Seven whole days still belong to the first week, one millisecond more doesn't.
    Me::Instance()->PlayerInfo->RoleBuildTime = NOW - 7 * DAY - 1;
    EXPECT_THAT(Open(), ElementsAre(1020));
}

TEST_F(EventsTest, AnOfferLeavesWithItsPayment) {
    auto& offers = Me::Instance()->Events.TimeLimitPackageItems;
    const auto offer = [&](int64_t end, int shopId) {
        // Offers are keyed by the time they end, so each needs a different one.
        offers[end] = std::make_shared<EventInfo::TimeLimitPackageInfo>();
        offers[end]->Item = {.ShopId = shopId, .EndTime = end};
    };
    offer(NOW + 1, 4101);
    offer(NOW + 2, 4102);
    EXPECT_TRUE(EventOf(*offers[NOW + 1]));
    int changes = 0;
    const Subscription heard =
        Me::Instance()->OnTimeLimitPackageItemChanged.Subscribe([&](const auto&) { ++changes; });
    // No goods are sold under this id, so nothing is removed and nobody is told.
    RemoveBoughtOffer("pine");
    EXPECT_EQ(0, changes);
    // "oak" leads to shop item 4101 and so to the offer that ends at NOW + 1.
    RemoveBoughtOffer("oak");
    EXPECT_EQ(1, changes);
    EXPECT_FALSE(offers.Contains(NOW + 1));
    EXPECT_TRUE(offers.Contains(NOW + 2));

    // An offer that ends at NOW is already over, unlike an event that closes at NOW.
    offer(NOW, 4101);   // over
    offer(NOW + 3, 9);  // no such goods
    EXPECT_FALSE(EventOf(*offers[NOW]));
    EXPECT_FALSE(EventOf(*offers[NOW + 3]));
}

TEST(FirstWeekTest, ADayBeginsWithEachWholeDay) {
    // Started days are rounded up, so 1.2 is day 2, but a whole 1 is still day 1. The very moment
    // of creation, a time before it and anything past seven days give 0.
    const std::pair<double, int> cases[] = {{0, 0},   {0.5, 1}, {1, 1},   {1.2, 2},
                                            {6.5, 7}, {7, 7},   {7.2, 0}, {-1, 0}};
    for (const auto& [days, number] : cases)
        EXPECT_EQ(number, FirstWeek::DayAt(NOW, NOW + int64_t(days * double(DAY)))) << days;
}

// --- Steps

std::vector<ActivityStep> StepsAt(double current, std::initializer_list<double> goals) {
    // Static, so that it is still there for the steps after they are returned.
    static const Template::ActivityTemplate ROW{.Limit = 1};
    std::vector<ActivityStep> steps;
    for (const double goal : goals) {
        steps.push_back(
            std::make_shared<UIActivityTaskItemViewModel>(ROW, UIActivityTypeEnum::CumulativeRecharge));
        steps.back()->Show({.CurrentValue = current, .FinishValue = goal});
    }
    return steps;
}

TEST_F(EventsTest, TheWayReachesAsFarAsWasSpent) {
    // The first segment is 104 long, those between are 80 and the last is 90.
    const RechargeWay way{80, 90};
    // 200 lies halfway between 100 and 300: 104 + 80 / 2 = 144. Below, 50 is half of the first
    // segment, 52, and 600 fills the way: 104 + 80 + 90 = 274.
    EXPECT_FLOAT_EQ(144, way.LengthAt(StepsAt(200, {100, 300, 600})));
    EXPECT_FLOAT_EQ(52, way.LengthAt(StepsAt(50, {100, 300, 600})));
    EXPECT_FLOAT_EQ(274, way.LengthAt(StepsAt(600, {100, 300, 600})));
    EXPECT_FLOAT_EQ(104, way.LengthAt(StepsAt(5, {5}))) << "the first segment, though it is the last as well";
    // Two equal goals leave a segment with no span. It counts as full once its goal is reached, so
    // the length is 104 + 80, and the last segment adds nothing.
    EXPECT_FLOAT_EQ(104, way.LengthAt(StepsAt(5, {5, 5, 6})) - 80) << "nothing is divided by nothing";
    EXPECT_FLOAT_EQ(0, way.LengthAt({}));
}

TEST_F(EventsTest, AStepIsPickedAsOftenAsItsLimitSays) {
    struct Case {
        int m_limit, m_picked;
        bool m_isPicked;
    };
    // A limit of 0 counts as used up from the start.
    for (const Case& c :
         {Case{1, 0, false}, Case{1, 1, true}, Case{3, 2, false}, Case{3, 3, true}, Case{0, 0, true}}) {
        const Template::ActivityTemplate row{.Limit = c.m_limit};
        UIActivityTaskItemViewModel step(row, UIActivityTypeEnum::CumulativeRecharge);
        // The goal is reached in all cases, so the light depends on the picks alone.
        step.Show({.CurrentValue = 1, .FinishValue = 1, .PickedCount = c.m_picked});
        EXPECT_EQ(c.m_isPicked, step.IsCompleteOrLockedProperty.Value()) << c.m_limit << " " << c.m_picked;
        EXPECT_EQ(!c.m_isPicked, step.IsHotPointLightProperty.Value());
    }
}

// The server's progress is the time of the question.
TEST_F(EventsTest, ADayOfTheCheckInComesWhileItIsLookedAt) {
    const Template::ActivityTemplate row{.Limit = 1};
    UIActivityTaskItemViewModel day(row, UIActivityTypeEnum::LoginCheckIn);
    day.SetReady();
    EXPECT_FALSE(day.IsReady()) << "the server hasn't told when";
    // One second is missing, so the day isn't ready by the server's numbers.
    day.Show({.CurrentValue = double(NOW), .FinishValue = double(NOW + 1000)});
    EXPECT_FALSE(day.IsReady());
    EXPECT_FALSE(day.IsHotPointLightProperty.Value());
    // With the times known, SetReady completes the day without another answer from the server.
    day.SetReady();
    EXPECT_TRUE(day.IsReady());
    EXPECT_TRUE(day.IsHotPointLightProperty.Value());
    day.SetPicked();
    EXPECT_FALSE(day.IsHotPointLightProperty.Value());
}

TEST_F(EventsTest, ProgressIsToldInParts) {
    using Row = Template::ActivityTemplate;
    const auto text = [](int condition, double param, UIActivityTypeEnum type) {
        Row row{.Limit = 1};
        row.FinishCondition = Row::FinishCondition_{.Type = condition, .Param = param};
        UIActivityTaskItemViewModel step(row, type);
        step.Show({.CurrentValue = 7, .FinishValue = 10});
        return step.ProcessText();
    };
    EXPECT_EQ("( 7/10 )", text(3, 2, UIActivityTypeEnum::CumulativeRecharge));
    // For condition type 2 the goal is divided by the parameter, 10 / 2 = 5, while the progress
    // stays at 7.
    EXPECT_EQ("( 7/5 )", text(2, 2, UIActivityTypeEnum::CumulativeRecharge));
    EXPECT_EQ("", text(4, 2, UIActivityTypeEnum::LoginCheckIn));
}

}  // namespace
}  // namespace VelmorGames
