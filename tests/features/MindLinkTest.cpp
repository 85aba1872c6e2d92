/*
 * Checks the seats that heroes can be linked to, on two screens and in the rules behind them. The
 * fixture gives the player nine heroes; a test then fills the screens from a server reply, and
 * Tell() shortens the seats to a line of text. Both screens must tell the same line for the same
 * reply when the second one sorts by slot. Prices and the choice of heroes are asked of
 * MindLinkRules directly, or of the popup that sells a seat.
 */
#include "features/draws/MindLinkPopups.h"
#include "features/draws/MindLinkRules.h"
#include "features/draws/RegisterDraws.h"
#include "features/draws/UICardMindLink.h"
#include "features/draws/UISpiritualLink.h"
#include "ui/WidgetFixture.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace VelmorGames {
namespace {

using Info = Protocol::S2CPlayerMindlinkInfoAck;

// A player with nine heroes, of whom number 1 is the best and number 9 sits in a seat.
class MindLinkTest : public WidgetTest {
protected:
    MindLinkTest() : WidgetTest(RegisterDraws) {
        Me& me = *Me::Instance();
        me.Initialize();
        std::vector<Protocol::ItemChangeProto> changes;
        for (int i = 1; i <= 9; ++i) {
            Protocol::PlayerHeroInfoProto hero;
            // Odd numbers get template 103001 and even ones 101001, so several heroes share a
            // template and only the Index tells them apart.
            hero.PropertyBaseInfo =
                Protocol::PlayerHeroPropertyInfoProto{.Id = 101001 + i % 2 * 2000, .Index = i};
            // Levels fall from 59 for hero 1 to 51 for hero 9, which makes the number the rank as
            // well.
            hero.PropertyBaseInfo->Level = 60 - i;
            changes.push_back({.Type = Protocol::ItemChangeProto::ItemType::Hero,
                               .Id = hero.PropertyBaseInfo->Id,
                               .Index = i,
                               .Count = 1,
                               .HeroInfo = hero});
        }
        me.ApplyChangeItems(changes);
        // Works only after the changes are applied, since the card doesn't exist before. The link
        // level keeps hero 9 out of the candidates in the last test.
        me.GetCardByLocalId(9)->SetMindLinkLevel(54);
    }
    // "taken 9, rests, free, for sale, locked, …", each state that repeats only once.
    template <class Slots, class Say>
    static std::string Tell(const Slots& slots, const Say& say) {
        std::string text, last;
        for (const auto& slot : slots) {
            const std::string now = say(*slot);
            // Only a change of state is written: three free seats, one for sale and 46 locked ones
            // become "free, for sale, locked".
            if (now != last) text += (text.empty() ? "" : ", ") + now;
            last = now;
        }
        return text;
    }
    static std::string Tell(const UISpiritualLinkViewModel& screen) {
        // Indexed by the value of the state. The other screen's enum numbers the same states in
        // another order, so each table must follow its own enum.
        static constexpr const char* STATES[] = {"?", "locked", "for sale", "free", "rests", "taken"};
        return Tell(screen.ItemCollection.Items(), [](const UISpiritualLinkPackItemViewModel& seat) {
            const std::string state = STATES[static_cast<int>(seat.SlotStateProperty.Value())];
            // With the hero's number in the text, two neighbouring seats with different heroes
            // stay two entries.
            return seat.CardProperty.Value() ? Format("{0} {1}", state, seat.CardProperty.Value()->LocalId)
                                             : state;
        });
    }
    static std::string Tell(const UICardMindLinkViewModel& screen) {
        static constexpr const char* STATES[] = {"?", "taken", "free", "rests", "for sale", "locked"};
        return Tell(screen.Sorted(), [](const UICardMindLinkSlotViewModel& slot) {
            const std::string state = STATES[static_cast<int>(slot.slotState)];
            return slot.card ? Format("{0} {1}", state, slot.card->LocalId) : state;
        });
    }
};

TEST_F(MindLinkTest, BothScreensFollowTheServersSeats) {
    struct Case {
        const char* m_what;
        Info m_info;
        const char* m_seats;
    };
    const auto info = [](int count, std::vector<Protocol::MindlinkInfoProto> seats) {
        Info reply{.Count = count, .Infos = std::move(seats)};
        reply.MindCrystalBuyCount = 2;
        reply.DiamondBuyCount = 1;
        return reply;
    };
    const Case cases[] = {
        {"none taken", info(3, {}), "free, for sale, locked"},
        {"in any order", info(4, {{.Slot = 3, .CooldownTime = NOW + 1}, {.Slot = 1, .HeroIndex = 9}}),
         "taken 9, free, rests, free, for sale, locked"},
        {"a hero whom the player lacks", info(2, {{.Slot = 1, .HeroIndex = 77}}), "free, for sale, locked"},
        {"the last but one", info(49, {}), "free, for sale"},
        {"all of them", info(50, {}), "free"},
        {"more than there are", info(2'000'000'000, {}), "free"},
    };
    // In the second row seat 1 is taken, 2 is free, 3 rests until its cooldown ends, 4 is free, 5
    // is for sale and the others are locked. A hero whom the player lacks leaves the seat free,
    // and a count above 50 is cut to 50.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        UISpiritualLinkViewModel link;
        for (int i = 0; i < 2; ++i) {  // sorted twice in a row
            link.Show(c.m_info, 50);
            EXPECT_EQ(c.m_seats, Tell(link));
            EXPECT_EQ(50, link.ItemCollection.Count());
        }
        UICardMindLinkViewModel manor;
        manor.Fill(c.m_info);
        // Left alone, this list sorts by element, and its text would not be comparable with the
        // other screen's.
        manor.sortState = UICardMindLinkViewModel::SortState::kSortBySlot;
        EXPECT_EQ(c.m_seats, Tell(manor));
        // Purchases holds the number of the next purchase, so two bought for crystals give 3 and
        // one for diamonds gives 2.
        EXPECT_EQ(3, manor.Purchases.m_mindCrystal);
        EXPECT_EQ(2, manor.Purchases.m_diamond);
        EXPECT_EQ(6, manor.CardLinkSource.Count());
    }
}

TEST_F(MindLinkTest, TheManorsListSortsItself) {
    UICardMindLinkViewModel manor;
    Info reply{.Count = 6};
    reply.Infos = {{.Slot = 2, .CooldownTime = NOW + 9},
                   {.Slot = 3, .HeroIndex = 8},
                   {.Slot = 4, .HeroIndex = 7},
                   {.Slot = 6, .CooldownTime = NOW + 5}};
    manor.Fill(reply);
    Me::Instance()->GetCardByLocalId(7)->SetQuality(7);
    EXPECT_EQ("taken 8, taken 7, free, rests, for sale, locked", Tell(manor)) << "by element";
    manor.sortState = UICardMindLinkViewModel::SortState::kSortByQuality;
    EXPECT_EQ("taken 7, taken 8, free, rests, for sale, locked", Tell(manor));
    // Taken seats 3 and 4 come first, then the free ones 1 and 5. Seat 6 rests until NOW + 5 and
    // so stands before seat 2, which rests until NOW + 9.
    EXPECT_EQ(6, manor.Sorted()[4]->slotIndex) << "who is ready first";
    // Opens the seats up to 8, which means 7 as well, and puts 9 up for sale. Here kUnlock means
    // that a seat can be bought, not that it is open.
    manor.Unlock(8, false);
    EXPECT_EQ("taken 7, taken 8, free, rests, for sale, locked", Tell(manor));
    EXPECT_EQ(9, manor.Find(9)->slotIndex);
    EXPECT_EQ(UICardMindLinkSlotViewModel::SlotState::kUnlock, manor.Find(9)->slotState);
    EXPECT_EQ(3, manor.Purchases.m_mindCrystal) << "two were sold";
}

TEST_F(MindLinkTest, SeatsCostWhatTheirPurchaseCosts) {
    const auto offer = [](int bought, int crystals, int most) {
        const MindLinkRules::Offer found =
            MindLinkRules::FindOffer({.m_mindCrystal = bought + 1}, crystals, most);
        return Format("{0} for {1}", found.m_seats, found.m_price);
    };
    // The first three seats cost 60, 80 and 100. So 59 buys none, 339 buys three for 240, and with
    // one seat bought 179 pays for the second but falls one short of the 180 for two.
    EXPECT_EQ("0 for 0", offer(0, 59, 9));
    EXPECT_EQ("3 for 240", offer(0, 339, 9));
    EXPECT_EQ("2 for 140", offer(0, 339, 2)) << "there are no more seats";
    EXPECT_EQ("1 for 80", offer(1, 179, 9)) << "seats bought for gems don't count";

    UIPopupMindLinkUnlockViewModel one;
    one.SetPurchases({.m_mindCrystal = 48, .m_diamond = 49});
    EXPECT_EQ(1000, one.MindCrystalPrice());
    EXPECT_EQ(std::nullopt, one.DiamondPrice()) << "no such row";

    constexpr int64_t MINUTE = 60'000;
    const auto rest = [](int64_t minutes) {
        return MindLinkRules::CoolDownPrice(NOW + minutes * MINUTE, NOW);
    };
    // The figures fit 200 for 24 hours, counted in whole hours and rounded down: five hours and a
    // half make 41, and 59 minutes make nothing. A rest that is over costs nothing either.
    EXPECT_EQ((std::vector{200, 41, 0, 0}),
              (std::vector{rest(24 * 60), rest(5 * 60 + 30), rest(59), rest(-1)}));
}

TEST_F(MindLinkTest, TheBestTeachAndTheFreeSitDown) {
    const auto names = [](int skipped) {
        std::string text;
        for (const auto& hero :
             MindLinkRules::Candidates(skipped, [](const Card& card) { return card.MindLinkLevel() < 1; }))
            text += std::to_string(hero->CardLocalId);
        return text;
    };
    // The six best are skipped, and of the three left hero 9 is already linked. Skipping more
    // heroes than there are gives an empty list.
    EXPECT_EQ("78", names(6));
    EXPECT_EQ("678", names(5));
    EXPECT_EQ("", names(20));
}

}  // namespace
}  // namespace VelmorGames
