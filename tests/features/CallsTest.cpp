/*
 * Checks what a call for heroes costs and how it is answered, how the chests fill up and how the
 * wish list changes. The packages and heroes come from the tables of the widget fixture, not from
 * rows made here. A package first gets its template; AnswerTo and CostOf then work from that and
 * the purse they are given.
 */
#include "features/draws/CardPackage.h"
#include "features/draws/DrawPopups.h"
#include "features/draws/RegisterDraws.h"
#include "features/draws/UIDrawCard.h"
#include "ui/WidgetFixture.h"

namespace VelmorGames {
namespace {

using Package = UICardpackageViewModel;
using Kind = Package::Answer::Kind;
using Type = Package::LotteryType;

class CallsTest : public WidgetTest {
protected:
    CallsTest() : WidgetTest(RegisterDraws) {}
};

TEST_F(CallsTest, ItemsPayThenGemsWhereTheyMay) {
    enum { ALL = 1, FRIENDS, PROFESSIONS };  // rows of the packages
    struct Case {
        const char* m_what;
        int m_package;
        bool m_isTen;
        CallPurse m_purse;
        Kind m_kind;
        // Stays at its default where no call comes about, and the answer must hold the same.
        Type m_type{};
        int m_price = 0;
    };
    // A purse holds items, gems and whether the bag is full. Items and gems are never mixed: with
    // nine items, ten calls still cost the full 2700 gems. The price is checked for refused calls
    // too, since the player sees it there as well.
    const Case cases[] = {
        {"an item", ALL, false, {1, 5000}, Kind::Call, Type::SummonBook, 1},
        {"ten items", ALL, true, {10, 5000}, Kind::Call, Type::SummonBookTen, 10},
        {"one for gems, without a question", ALL, false, {0, 300}, Kind::Call, Type::Diamond, 300},
        {"ten for gems, when asked", ALL, true, {9, 2700}, Kind::Question, Type::DiamondTen, 2700},
        {"too few gems", ALL, true, {9, 2699}, Kind::NotEnough, {}, 2700},
        {"friends take no gems", FRIENDS, false, {9, 5000}, Kind::NotEnough, {}, 10},
        {"friendship", FRIENDS, true, {100, 0}, Kind::Call, Type::FriendshipTen, 100},
        {"professions take no gems", PROFESSIONS, true, {9, 5000}, Kind::NotEnough, {}, 10},
        {"a letter", PROFESSIONS, false, {1, 0}, Kind::Call, Type::ProfessionSummonBook, 1},
        {"no room for ten comes before the price", ALL, true, {0, 0, true}, Kind::BagFull, {}, 2700},
        {"no room for one comes after it", ALL, false, {0, 0, true}, Kind::NotEnough, {}, 300},
        {"no room for one", ALL, false, {1, 0, true}, Kind::BagFull, {}, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Package package;
        package.SetPackageTemplate(
            ConfigManager::Instance().GetCardPackageTemplates()[static_cast<size_t>(c.m_package - 1)]);
        const Package::Answer answer = package.AnswerTo(c.m_isTen, c.m_purse);
        EXPECT_EQ(c.m_kind, answer.m_kind);
        EXPECT_EQ(c.m_type, answer.m_type);
        EXPECT_EQ(c.m_price, package.CostOf(c.m_isTen, c.m_purse).PriceOf(c.m_isTen));
    }
}

TEST_F(CallsTest, PackagesWithoutAPriceAreNotOffered) {
    // The package gets this row's address, so the row is declared first and is destroyed last.
    Template::CardPackageTemplate row{.OneDrawTypeId = 4, .TenDrawTypeId = 104, .IsUseCrystal = 1};
    Package package;
    package.SetPackageTemplate(&row);
    EXPECT_FALSE(package.DrawItemCost);
    // Gems are taken, and the tables have no price in them.
    row.OneDrawTypeId = 3;
    package.SetPackageTemplate(&row);
    // With an empty purse the first package above asks for 300 gems; here the item's price of 10
    // remains.
    EXPECT_EQ(10, package.CostOf(false, {}).OnePrice);
}

TEST_F(CallsTest, ChestsFollowTheServersCount) {
    const auto show = [](const CallProgress& progress) {
        std::string text;
        for (const ChestProgress& chest : progress.m_chests)
            text += Format("{0}{1} {2}% ", chest.m_isReached ? "+" : "", chest.m_total,
                           static_cast<int>(chest.m_share * 100));
        return text + Format("{0}/{1}", progress.m_called, progress.m_needed);
    };
    // Each count is the distance from the chest before, so the totals are 10, 30, 60 and 100. With
    // two chests reached and 5 more calls, 10 + 20 + 5 = 35 are done, and the third chest is at
    // 5/30, cut to 16%. Calls beyond the last chest still count: 103/100.
    const std::vector<int> counts{10, 20, 30, 40};
    EXPECT_EQ("10 0% 30 0% 60 0% 100 0% 0/100", show(CallProgress::Of(counts, 0, 0)));
    EXPECT_EQ("+10 100% +30 100% 60 16% 100 0% 35/100", show(CallProgress::Of(counts, 2, 5)));
    EXPECT_EQ("+10 100% +30 100% +60 100% +100 100% 103/100", show(CallProgress::Of(counts, 4, 3)));
}

TEST_F(CallsTest, OneHeroOfEachProfessionIsWishedFor) {
    UIPopupHeroWishListViewModel wishes;
    std::vector<std::vector<int>> sent;
    wishes.WishChangeCmd.Subscribe([&](const std::vector<int>& ids) { sent.push_back(ids); }).ForGood();
    // Neither the 0 nor the unknown 999999 is sent on later.
    wishes.WishCardList.Set({106002, 0, 103001, 999999});
    const auto& blades = wishes.Candidates(6);
    ASSERT_EQ(2u, blades.size());
    EXPECT_FALSE(wishes.Wish(*blades[1])) << "he is it already";
    EXPECT_TRUE(wishes.Wish(*blades[0]));
    EXPECT_TRUE(wishes.Wish(*wishes.Candidates(1)[0]));
    // The refused wish sent nothing. The others each sent the whole list in rising order; 106001
    // took the place of 106002, who is of the same profession.
    EXPECT_EQ((std::vector<std::vector<int>>{{103001, 106001}, {101001, 103001, 106001}}), sent);
}

}  // namespace
}  // namespace VelmorGames
