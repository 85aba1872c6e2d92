/*
 * Checks which heroes each tab of the retreat view model offers, and what the refund functions
 * promise for them. The fixture loads a few heroes, costs and rewards and creates Me; Give adds
 * cards to it, and ListHeroes picks and sorts them for the chosen tab. The refund functions are
 * handed the cards themselves. Their goods are turned into one short text, so that kind, number
 * and order are compared together.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/cards/retreat/UIHeroRetreat.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ShowType = UIHeroRetreatViewModel::ShowTypeEnum;

constexpr int BEAR = 101, WOLF = 102,
              RECRUIT = 109;  // the recruit is the common hero of the bear's profession

class RetreatTest : public RegistryTest {
protected:
    RetreatTest() {
        using namespace Template;
        Load<HeroTemplate>("HerosConfig",
                           {{.Id = BEAR, .Elemental = 1, .DefaultClass = 5, .Profession = 1},
                            {.Id = WOLF, .Elemental = 4, .DefaultClass = 5, .Profession = 2},
                            {.Id = RECRUIT, .Elemental = 2, .DefaultClass = 1, .Profession = 1}});
        // Quality 9 takes a copy of quality 8, for whom others were given before.
        Load<HeroClassTemplate>(
            "HeroClasssConfig",
            {{.Id = 7,
              .BaseUpdateClassCosts = {{.Id = 5, .Type = 1, .Num = 2}},
              .UpdateClassCosts = {{.Id = 6, .Type = 1, .Num = 1}}},
             {.Id = 8,
              .BaseUpdateClassCosts = {{.Id = 5, .Type = 4, .Num = 1}, {.Id = 5, .Type = 3, .Num = 1}}},
             {.Id = 9,
              .BaseUpdateClassCosts = {{.Id = 8, .Type = 1, .Num = 2}, {.Id = 9, .Type = 1, .Num = 1}}}});
        Load<HeroLevelTemplate>("HeroLevelsConfig",
                                {{.Level = 1, .GoldCost = 1},
                                 {.Level = 2, .GoldCost = 10, .ExpCost = 5},
                                 {.Level = 3, .GoldCost = 100, .ExpCost = 50, .LevelCrystalCost = 7}});
        Load<EquipValueTemplate>("EquipValuesConfig",
                                 {{.LevelId = 310101, .Class = 1, .Professional = 1, .Position = 1}});
        // Profession 1 has a common hero to give back; profession 2, the wolf's, has no entry.
        Config().LoadAsset("GlobalConfig", Codec::Encode(GlobalConfigTemplate{
                                               .HeroDismissedRewards = {{.ItemId = 601008, .Num = 10}},
                                               .HeroBackNormalHeros = {{.ClasId = 1, .HeroId = RECRUIT}}}));
        Me::Create();
    }
    ~RetreatTest() override { Me::Destroy(); }

    // The test picks the local id, and the expected lists name cards by it.
    static std::shared_ptr<Card> Give(int localId, int hero, int quality, int level = 1) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(hero);
        card->LocalId = localId;
        card->SetQuality(quality);
        card->SetLevel(level);
        Me::Instance()->AddCard(card);
        return card;
    }
    static std::vector<int> IdsOf(const Cards& cards) {
        std::vector<int> ids;
        for (const auto& card : cards)
            ids.push_back(card->LocalId);
        return ids;
    }
    // A new view model for each question keeps a filter or a kept hero from reaching the next one.
    static std::vector<int> Offered(ShowType type, CardFilter filter = {}, std::vector<int> kept = {}) {
        UIHeroRetreatViewModel model;
        model.Type = type;
        model.ListFilter = filter;
        model.KeptHeroes = std::move(kept);
        return IdsOf(model.ListHeroes());
    }
    // "101:6" is a hero of that quality, "601001x5" a thing with its number.
    static std::string TextOf(const std::vector<Goods>& goods) {
        // Each entry ends with a space, the last one too. A hero's Count isn't printed, so two
        // equal heroes show only as two entries.
        std::string text;
        for (const Goods& thing : goods) {
            const bool isHero = thing.Type == Protocol::ItemChangeProto::ItemType::Hero;
            text += isHero ? Format("{0}:{1} ", thing.Id, thing.Quality)
                           : Format("{0}x{1} ", thing.Id, thing.Count);
        }
        return text;
    }

    test::TestPlatform m_platform;
};

TEST_F(RetreatTest, EachTabOffersItsOwnHeroes) {
    Give(1, BEAR, 3, 9);
    Give(2, RECRUIT, 2, 8);
    Give(3, RECRUIT, 1, 7)->SetMindLinkLevel(20);
    Give(4, RECRUIT, 1, 1);
    Give(5, WOLF, 2, 1);
    // Cards 4 and 5 are missing as they are still at level 1. Card 3 counts with its own level 7;
    // the mind link level of 20 doesn't bring it to the front.
    EXPECT_THAT(Offered(ShowType::Reset), ElementsAre(1, 2, 3));
    // The bear at quality 3 is left out and the wolf at 2 is not, though both have DefaultClass 5.
    // Card 3 is out because of its mind link: card 2 shows that a raised level alone is no
    // hindrance.
    EXPECT_THAT(Offered(ShowType::Retire), ElementsAre(2, 5, 4));  // 5 has the better quality
    EXPECT_THAT(Offered(ShowType::Retire, {}, {2}), ElementsAre(5, 4));
    EXPECT_THAT(Offered(ShowType::Retire, {.m_faction = 4}), ElementsAre(5));
    EXPECT_THAT(Offered(ShowType::Retire, {.m_profession = 1}), ElementsAre(2, 4));
    EXPECT_THAT(Offered(ShowType::Retreat), IsEmpty());
}

TEST_F(RetreatTest, OnlyLesserCopiesGoBack) {
    Give(1, BEAR, 9, 5);
    Give(2, BEAR, 8, 9);
    Give(3, BEAR, 7, 3);
    Give(4, BEAR, 7, 4);
    Give(5, BEAR, 6, 3);
    Give(6, WOLF, 8, 1);
    Give(7, WOLF, 8, 2);
    Give(8, RECRUIT, 10, 2);
    // Card 1 is the best bear and stays; card 5, at quality 6, is too low. The wolves are equal in
    // quality, so neither is the lesser one despite their levels, and the recruit has no copy. The
    // order is by rising quality, then rising level, the reverse of the Retire tab's.
    EXPECT_THAT(Offered(ShowType::Retreat), ElementsAre(3, 4, 2));
}

TEST_F(RetreatTest, TellsBeforehandWhatComesBack) {
    const std::shared_ptr<Card> bear = Give(1, BEAR, 7, 3);
    // All levels up to the hero's own are paid back, the first included: gold 1 + 10 + 100 = 111,
    // experience 5 + 50 = 55, crystals 7.
    EXPECT_EQ("601001x111 602001x55 602002x7 ", TextOf(ResetRefund(*bear)));
    bear->SetLevel(1);
    Me::Instance()->AddEquip({.Id = 310101, .Index = 5, .Number = 1});
    Me::Instance()->GetEquipByLocalId(5)->EquipTo(bear);
    EXPECT_EQ("601001x1 310101x1 ", TextOf(ResetRefund(*bear)));
    EXPECT_EQ("601001x1 ", TextOf(ResetRefund(*bear, false)));  // he keeps it on

    // The two of quality 5 are the cost of quality 7, and 101:6 is the bear himself as he was
    // before that step.
    EXPECT_EQ("601001x1 101:5 101:5 101:6 310101x1 ", TextOf(RetreatRefund(*bear)));
    bear->SetQuality(8);
    // The steps add up: quality 8 puts one recruit in front of what quality 7 gave.
    EXPECT_EQ("601001x1 109:5 101:5 101:5 101:6 310101x1 ", TextOf(RetreatRefund(*bear)));
    bear->SetQuality(9);  // with two of quality 8 inside it
    // The bear's own steps give one recruit and two bears of quality 5, and each copy inside gives
    // the same again: 3 and 6 in all. The copies add no further 101:6.
    EXPECT_EQ("601001x1 109:5 109:5 109:5 101:5 101:5 101:5 101:5 101:5 101:5 101:6 310101x1 ",
              TextOf(RetreatRefund(*bear)));
    // No quality 5 here: the list fits UpdateClassCosts, one copy of quality 6, plus the wolf
    // himself at 6.
    EXPECT_EQ("601001x1 102:6 102:6 ", TextOf(RetreatRefund(*Give(2, WOLF, 7))));
    // Goods of the same kind are summed over the heroes: 2 x 10 of the reward, and gold 111 + 1 =
    // 112.
    EXPECT_EQ("601008x20 601001x112 602001x55 602002x7 ",
              TextOf(RetireRewards({Give(3, RECRUIT, 1, 3), Give(4, RECRUIT, 1, 1)})));
}

}  // namespace
}  // namespace VelmorGames
