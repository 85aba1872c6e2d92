/*
 * Checks which heroes the album shows, how strong it makes them and how its detail page steps from
 * one to the next. The fixture loads a small set of linked tables and then creates the player,
 * whose HandbookDisplayOrder the detail page follows. HandbookHeroes and HeroAtHisBest work from
 * the tables alone.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/cards/album/UIHandbookComponent.h"
#include "features/cards/album/UIHandbookDetails.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

class AlbumTest : public RegistryTest {
protected:
    AlbumTest() {
        using namespace Template;
        const auto hero = [](int id, int rank, int profession, int isShown = 1) {
            return HeroTemplate{.Id = id,
                                .Type = rank,
                                .DefaultClass = 1,
                                .Profession = profession,
                                .IsExpose = isShown,
                                .BaseAttack = 100,
                                .Skills = {{.SkillId = 10}, {.SkillId = 11}, {.SkillId = 17}}};
        };
        // Loaded against the expected order, so only sorting can give 2, 3, 4, 5. Hero 1 isn't
        // exposed and must not appear.
        Load<HeroTemplate>("HerosConfig",
                           {hero(5, 3, 1), hero(4, 1, 2), hero(3, 1, 1), hero(2, 1, 1), hero(1, 1, 1, 0)});
        Load<HeroClassTemplate>("HeroClasssConfig", {{.Id = 1, .LevelLimit = 20, .BaseHeroClassRate = 1},
                                                     {.Id = 11, .LevelLimit = 120, .BaseHeroClassRate = 2}});
        Load<SkillTemplate>("SkillsConfig",
                            {{.Id = 10}, {.Id = 11, .AbilityIndex = 1}, {.Id = 17, .AbilityIndex = 7}});
        Load<SkillLevelTemplate>("SkillLevelsConfig", {{.Id = 1101, .Level = 1}, {.Id = 1102, .Level = 2}});
        // A single message, not a list of rows, so it is encoded without TableOf.
        Config().LoadAsset(
            "GlobalConfig",
            Codec::Encode(GlobalConfigTemplate{.HeroUpgradeLimit = {{.Green = 1, .Blue = 8, .Purple = 11}}}));
        Me::Create();
    }
    ~AlbumTest() override { Me::Destroy(); }

    // A member exists before the constructor's body and after the destructor's, so the player
    // lives wholly within the platform's lifetime.
    test::TestPlatform m_platform;
};

TEST_F(AlbumTest, ShowsAllWhoCanJoinByRankAndProfession) {
    std::vector<int> ids;
    for (const auto& hero : HandbookHeroes())
        ids.push_back(hero->Id);
    EXPECT_THAT(ids, ElementsAre(2, 3, 4, 5));
}

TEST_F(AlbumTest, AHeroIsShownAsFarAsHisRankCanGet) {
    const std::shared_ptr<Card> best = HeroAtHisBest(2), common = HeroAtHisBest(5);
    // Rank 1 ends at the Purple limit, 11, and class row 11 allows level 120. Hero 5 has rank 3
    // and stops at Green, 1, with level 20.
    EXPECT_EQ(11, best->Quality());
    EXPECT_EQ(120, best->Level());
    EXPECT_EQ(1, common->Quality());
    EXPECT_EQ(20, common->Level());
    EXPECT_EQ(2, best->GetSkill(1)->Level());
    EXPECT_FALSE(HeroAtHisBest(99));
}

TEST_F(AlbumTest, StepsGoNoFurtherThanItsEnds) {
    Me::Instance()->HandbookDisplayOrder = {2, 3, 99, 5};
    UIHandbookDetailsViewModel page;
    EXPECT_TRUE(page.ShowHero(2));
    EXPECT_EQ(0, page.Neighbour(-1));
    EXPECT_TRUE(page.ShowHero(page.Neighbour(1)));
    EXPECT_EQ(3, page.Id);
    // After 3 comes 99, which has no row: ShowHero refuses it and the page stays on 3.
    EXPECT_FALSE(page.ShowHero(page.Neighbour(1)));
    EXPECT_EQ(3, page.Id);
    EXPECT_TRUE(page.ShowHero(5));
    EXPECT_EQ(0, page.Neighbour(1));
}

}  // namespace
}  // namespace VelmorGames
