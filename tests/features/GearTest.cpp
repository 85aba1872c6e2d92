/*
 * Checks the rules for forging, melting and choosing gear and for listing and enhancing artifacts,
 * against small tables written into the fixture. The constructor loads the tables, creates the
 * global player Me and adds two heroes with the local ids 1 and 2; the destructor destroys Me
 * again. Tests give the player swords or artifacts and compare the results of the rules with
 * numbers that can be worked out by hand from those tables. A change to a table row therefore
 * moves expected values in several tests.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/cards/artifacts/UIArtifactEnhance.h"
#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "features/cards/artifacts/UIPopupArtifactList.h"
#include "features/cards/gear/ForgeRules.h"
#include "features/cards/gear/UIPopupEquipList.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

constexpr int DUST = 602003, IRON = 602007, GOLD = 601001;

// Swords of profession 1 in the qualities 1 to 3, with three levels each: at quality q they cost q times 100,
// 200 and 300. Dust is worth 100, iron 1000.
class GearTest : public RegistryTest {
protected:
    // Level and slot take one decimal digit each, so both must stay below 10: quality 2, level 1,
    // slot 1 gives 310211.
    static int SwordId(int quality, int level, int slot = 1) {
        return 310000 + quality * 100 + level * 10 + slot;
    }

    GearTest() {
        using namespace Template;
        Load<HeroTemplate>("HerosConfig", {{.Id = 101, .DefaultClass = 1, .Profession = 1}});
        const auto value = [](int quality, int level, int slot) {
            return EquipValueTemplate{.LevelId = SwordId(quality, level, slot),
                                      .Class = quality,
                                      .Level = level,
                                      .Professional = 1,
                                      .Position = slot};
        };
        // Slot 2 exists in quality 2 alone. Level 2 has no row here in any quality; what the
        // levels cost comes from the table below.
        Load<EquipValueTemplate>("EquipValuesConfig", {value(1, 0, 1), value(1, 3, 1), value(2, 0, 1),
                                                       value(2, 1, 1), value(2, 3, 1), value(3, 0, 1),
                                                       value(3, 3, 1), value(2, 0, 2), value(2, 3, 2)});
        const auto step = [](int quality, int level) {
            return EquipLevelTemplate{.Id = quality * 100 + level,
                                      .Class = quality,
                                      .Level = level,
                                      .MaterialCost = quality * level * 100};
        };
        Load<EquipLevelTemplate>("EquipLevelsConfig",
                                 {step(1, 1), step(1, 2), step(1, 3), step(2, 1), step(2, 2), step(2, 3),
                                  step(3, 1), step(3, 2), step(3, 3)});
        // Advancing to quality 2 takes two dust, to quality 3 one of item 7. Row 202 is for
        // another profession, so item 8 must never turn up in what melting returns.
        Load<EquipUpgrateTemplate>(
            "EquipUpgratesConfig",
            {{.Id = 201, .Class = 2, .Profession = 1, .TextIds = {{.Id = DUST, .Num = 2}}},
             {.Id = 301, .Class = 3, .Profession = 1, .TextIds = {{.Id = 7, .Num = 1}}},
             {.Id = 202, .Class = 2, .Profession = 2, .TextIds = {{.Id = 8, .Num = 1}}}});
        // Dust and iron give 601004, which counts as experience for gear. Item 9 has the same
        // effect type but gives gold, so it is worth nothing as material.
        Load<ItemTemplate>(
            "ItemsConfig",
            {{.Id = DUST, .Type = 3, .ItemEffects = {{.Type = 5, .Param1 = 601004, .Num = 100}}},
             {.Id = IRON, .Type = 3, .ItemEffects = {{.Type = 5, .Param1 = 601004, .Num = 1000}}},
             {.Id = 9, .Type = 3, .ItemEffects = {{.Type = 5, .Param1 = 601001, .Num = 50}}}});
        // 700101 to 700103 are one artifact with one to three stars. The costs of a step stand in
        // the row of the star that is reached: the 10 gold at 700102 are paid to enhance 700101.
        Load<ArtifactTemplate>(
            "ArtifactsConfig",
            {{.Id = 700101, .Star = 1, .Effectss = {1}},
             {.Id = 700102, .Star = 2, .Costs = {{.Id = GOLD, .Num = 10}}, .Effectss = {1, 2}},
             {.Id = 700103, .Star = 3, .Effectss = {4, 3}},
             {.Id = 700201, .Star = 1},
             {.Id = 700301, .Star = 1}});
        // Effects 2 and 4 share text 12, so 4 is a later form of 2 and not a new line.
        Load<ArtifactEffectTemplate>(
            "ArtifactEffectsConfig",
            {{.Id = 1, .Text = 11}, {.Id = 2, .Text = 12}, {.Id = 3, .Text = 13}, {.Id = 4, .Text = 12}});
        // Quality 2 is the one quality with an energy value; GetSingeExp gives 0 for a piece of
        // quality 3.
        Config().LoadAsset(
            "GlobalConfig",
            Codec::Encode(GlobalConfigTemplate{.EquipmentEnergys = {{.Class = 2, .Energy = 30}}}));
        // Me has to exist before heroes can be added, and the hero table has to be loaded before
        // they can be created.
        Me::Create();
        for (const int localId : {1, 2}) {
            const std::shared_ptr<Card> hero = Card::CreateFromTemplate(101);
            hero->LocalId = localId;
            Me::Instance()->AddCard(hero);
        }
    }
    ~GearTest() override { Me::Destroy(); }

    static std::shared_ptr<Card> Hero(int localId) { return Me::Instance()->GetCardByLocalId(localId); }
    // The piece is read back from Me by its local id, and that is the object a hero puts on. A
    // wearer of 0 means nobody. The growth test calls this repeatedly with local id 1 and relies
    // on getting a piece with the new experience.
    static std::shared_ptr<Equip> Give(int localId, int id, int exp = 0, int wearer = 0) {
        Me::Instance()->AddEquip({.Id = id, .Index = localId, .Exp = exp, .Number = 1});
        const std::shared_ptr<Equip> piece = Me::Instance()->GetEquipByLocalId(localId);
        if (wearer) piece->EquipTo(Hero(wearer));
        return piece;
    }
    template <class Items>
    static std::vector<int> IdsOf(const Items& items) {
        std::vector<int> ids;
        for (const auto& item : items)
            ids.push_back(item->LocalId);
        return ids;
    }

    // As a member it is built before the constructor's body and outlives the destructor's body, so
    // it is there for as long as Me is.
    test::TestPlatform m_platform;
};

TEST_F(GearTest, GrowsLevelByLevelAndPaysForNothingBeyondTheLast) {
    // Quality 2 needs 200, 400 and 600. From 0, adding 650 pays for 200 and 400 and leaves 50 at
    // level 2. From 100, adding 5000 needs 1100 more to reach the last level, so 1100 are charged
    // and 3900 are left over. Below the last level the whole addition is charged, and what is left
    // is progress towards the next level.
    const struct {
        const char* m_what;
        int m_exp;
        int64_t m_added;
        int m_level;
        int64_t m_left, m_charged;
    } cases[] = {
        {"nothing chosen", 50, 0, 0, 50, 0},           {"some of a level", 50, 100, 0, 150, 100},
        {"exactly one level", 50, 150, 1, 0, 150},     {"two levels and a rest", 0, 650, 2, 50, 650},
        {"exactly the last one", 0, 1200, 3, 0, 1200}, {"far too much", 100, 5000, 3, 3900, 1100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_what);
        const Forging forging = CheckEquipExp(*Give(1, SwordId(2, 0), c.m_exp), c.m_added);
        EXPECT_EQ(c.m_level, forging.Level);
        EXPECT_EQ(c.m_left, forging.Exp);
        EXPECT_EQ(c.m_charged, forging.Charged);
    }
}

TEST_F(GearTest, MaterialsAreWorthWhatWentIntoThem) {
    // The worth is that of a single piece: the stack of five doesn't multiply it.
    EXPECT_EQ(100, GetSingeExp(PackItem(DUST, 5, 1)));
    EXPECT_EQ(0, GetSingeExp(PackItem(9, 5, 1)));
    // 200 for the level reached, 40 collected since and 30 energy for quality 2.
    EXPECT_EQ(200 + 40 + 30, GetSingeExp(*Give(1, SwordId(2, 1), 40)));
    EXPECT_EQ(0, GetSingeExp(*Give(2, SwordId(3, 0))));  // no energy for that quality
}

TEST_F(GearTest, MeltingGivesBackAllLevelsAndAdvances) {
    const auto returns = [](std::vector<int> slots) {
        std::string text;
        for (const Goods& goods : BackEquipmentItems(*Hero(1), slots))
            text += Format("{0}x{1} ", goods.Id, goods.Count);
        return text;
    };
    Give(1, SwordId(3, 0), 50, 1);  // 600 for the first quality, 1200 for the second
    // 600, 1200 and 50 make 1850. That gives one iron for 1000 and eight dust for 800, and the
    // last 50 are too little for another dust. Two more dust and item 7 come from the two
    // advances. Gold is 100 for each point, the 50 included.
    EXPECT_EQ("602007x1 602003x10 601001x185000 7x1 ", returns({1}));
    Give(2, SwordId(2, 0, 2), 0, 1);
    // 600 for the first quality gives six dust, and the advance to quality 2 adds two.
    EXPECT_EQ("602003x8 601001x60000 ", returns({2}));
    // Pieces are converted one by one and then added up. Together their 2450 would have given two
    // irons; apart they give one iron and 10 plus 8 dust. Naming slot 2 first doesn't change the
    // order of the goods.
    EXPECT_EQ("602007x1 602003x18 601001x245000 7x1 ", returns({2, 1}));
    EXPECT_EQ("", returns({}));
    // Takes slot 1 from the first sword. At quality 1 and level 0 its 70 points are less than one
    // dust is worth, and nothing comes back, not even gold.
    Give(3, SwordId(1, 0), 70, 1);
    EXPECT_EQ("", returns({1}));
}

TEST_F(GearTest, TheBestThatFitsComesFirst) {
    Give(1, SwordId(2, 0));
    Give(2, SwordId(2, 1), 0, 1);
    Give(3, SwordId(3, 0), 0, 2);
    Give(4, SwordId(2, 1));
    Give(5, SwordId(2, 0, 2));
    Give(6, SwordId(1, 3));
    // Quality goes before level, so 6 is last in spite of its level 3. Of the equal swords 4 and
    // 2, the one nobody wears comes first. A sword worn by the other hero is listed too, while 5
    // belongs to another slot.
    EXPECT_THAT(IdsOf(GearThatFits(1, 1, 0)), ElementsAre(3, 4, 2, 1, 6));
    // The last argument is the local id of a piece to leave out, and 0 leaves out none.
    EXPECT_THAT(IdsOf(GearThatFits(1, 1, 3)), ElementsAre(4, 2, 1, 6));
}

TEST_F(GearTest, ArtifactsAreSortedByStarsAndMissingOnesByKind) {
    Me& me = *Me::Instance();
    me.ApplyArtifact(700101, 1, -1);
    me.ApplyArtifact(700102, 2, 2);
    me.ApplyArtifact(700101, 3, 1);
    me.ApplyArtifact(700301, 4, -1);
    // Two stars come first. Among those with one star, 3 leads because it was given to hero 1, for
    // whom the list is made.
    EXPECT_THAT(IdsOf(OwnedArtifacts(*Hero(1))), ElementsAre(2, 3, 1, 4));
    std::vector<int> missing;
    for (const auto& artifact : MissingArtifacts())
        missing.push_back(artifact->Id);
    // Owning one star of an artifact is enough for its other stars not to be missing, so 700103
    // isn't listed.
    EXPECT_THAT(missing, ElementsAre(700201));
}

TEST_F(GearTest, AnArtifactTellsWhatEachStarAdds) {
    std::string lines;
    for (const ArtifactEffectLine& line : EffectsOf(*Artifact::Create(700102)))
        lines += Format("{0}:{1}{2} ", line.m_effect->Id, line.m_star, line.m_isActive ? "" : "?");
    // The effects the artifact has now carry its own star, 2, even effect 1 that came with the
    // first. Of the third star's effects, 4 repeats the text of 2 and is dropped, and 3 is marked
    // as not active yet.
    EXPECT_EQ("1:2 2:2 3:3? ", lines);
}

TEST_F(GearTest, OnlyWhatCanBePaidIsAdvised) {
    const auto isAdvised = [](int id) {
        return UIArtifactEnhanceController::CheckEnhanceable(*Artifact::Create(id));
    };
    EXPECT_FALSE(isAdvised(700101));
    // Exactly the price of the next star, so having just enough counts as enough.
    Me::Instance()->PlayerInfo->SetGold(10);
    EXPECT_TRUE(isAdvised(700101));
    EXPECT_FALSE(isAdvised(700102));  // without costs
    EXPECT_FALSE(isAdvised(700103));  // the last star
}

}  // namespace
}  // namespace VelmorGames
