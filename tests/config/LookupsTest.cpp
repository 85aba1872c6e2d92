/*
 * Fills a registry with small hand-made tables and checks what the lookups of ConfigManager make
 * of them. The Lookups fixture loads the rows and ends the load before a test body runs. The tests
 * then set each answer beside its expected value in an array of cases and compare them in a loop,
 * with records reduced to their keys. Many rows are out of order, tied or incomplete, and several
 * cases share a table, so changing a row can shift more than one answer. The last test works
 * without the fixture, on an empty registry.
 */
#include <gmock/gmock.h>

#include "config/ConfigManager.h"
#include "config/Tables.h"

namespace VelmorGames {
namespace {

using namespace Template;

// Turns a missing record into 0, so that a failed lookup fits the same column as a number. A row
// whose key is 0 could not be told from none.
template <class T>
int64_t Id(const T* record) {
    return record ? record->RegistryKey() : 0;
}

// Keeps the order and the gaps of a list: a null record becomes a 0 in its place.
template <class T>
std::vector<int64_t> Ids(const RecordList<T>& records) {
    std::vector<int64_t> ids;
    for (const T* record : records)
        ids.push_back(Id(record));
    return ids;
}

class Lookups : public RegistryTest {
protected:
    Lookups() {
        // Keys are the skill times 100 plus the level, so skill 1001 has 100101 to 100112. Twelve
        // levels are loaded, yet the expected maximum is 9. Skill 2147483647 times 100 does not
        // fit 32 bits, and that lookup must find nothing.
        for (int level = 1; level <= 12; ++level)
            Load<SkillLevelTemplate>("SkillLevelsConfig", {{.Id = 100100 + level}});
        // The one row of profession 2 has level 5, yet for position 4 and class 3 both professions
        // are expected to answer 3, the highest level among the rows of profession 1. The class 4
        // row must not count.
        Load<EquipValueTemplate>(
            "EquipValuesConfig",
            {{.LevelId = 320354, .Class = 3, .Level = 5, .Professional = 2, .Position = 4},
             {.LevelId = 310324, .Class = 3, .Level = 2, .Professional = 1, .Position = 4},
             {.LevelId = 310334, .Class = 3, .Level = 3, .Professional = 1, .Position = 4},
             {.LevelId = 310445, .Class = 4, .Level = 4, .Professional = 1, .Position = 4}});
        // The key is the attacker times ten plus the defender, here 31. The pair has a direction,
        // so 1 against 3 finds nothing.
        Load<ElementalRestraintTemplate>("ElementalRestraintsConfig",
                                         {{.AttackerElemental = 3, .DefenderElemental = 1}});
        // Chapter 15 times 100 plus type 2 gives the key 1502; the Id plays no part in it.
        Load<MailTextTemplate>("MailTextsConfig", {{.Id = 1, .Type = 2, .ChapterId = 15}});
        // The middle row has no LevelRange and must be passed over. Level 21 is the first of the
        // second band, whose key is 21 * 1000 + 40 = 21040.
        Load<HeroGrowthTemplate>("HeroGrowthsConfig", {{.LevelRange = {{.MinLevel = 1, .MaxLevel = 20}}},
                                                       {},
                                                       {.LevelRange = {{.MinLevel = 21, .MaxLevel = 40}}}});
        // The lowest level with the equipment is 7, though 9 stands first and level 1 has no
        // Equipment. The range from 7 to 9 leaves out its lower end and keeps the order of the
        // rows, giving 9, 8.
        Load<HeroLevelTemplate>("HeroLevelsConfig", {{.Level = 9, .Equipment = {{.ClassId = 2, .Star = 1}}},
                                                     {.Level = 7, .Equipment = {{.ClassId = 2, .Star = 1}}},
                                                     {.Level = 8, .Equipment = {{.ClassId = 2, .Star = 1}}},
                                                     {.Level = 1}});
        // For part 1 the highest level is 4; the 9 belongs to part 2. Row 4 sets no Level, which
        // makes it the one piece that hero 101 starts with.
        Load<EquipTemplate>("EquipsConfig", {{.Id = 1, .HeroId = 101, .Part = 1, .Class = 1, .Level = 2},
                                             {.Id = 2, .HeroId = 101, .Part = 1, .Class = 1, .Level = 4},
                                             {.Id = 3, .HeroId = 101, .Part = 2, .Class = 1, .Level = 9},
                                             {.Id = 4, .HeroId = 101, .Part = 2, .Class = 1}});
        // Class 2 costs 7 + 8 = 15, although its rows are not next to each other.
        Load<EquipLevelTemplate>("EquipLevelsConfig",
                                 {{.Id = 201, .Class = 2, .Level = 1, .MaterialCost = 7},
                                  {.Id = 105, .Class = 1, .Level = 5, .MaterialCost = 1},
                                  {.Id = 202, .Class = 2, .Level = 2, .MaterialCost = 8},
                                  {.Id = 106, .Class = 1, .Level = 6, .MaterialCost = 1},
                                  {.Id = 301, .Class = 3, .Level = 1, .MaterialCost = 9}});
        // Of 150 points, 100 pay for level 2 and 50 remain. Exactly 100 points stay whole at level
        // 1, as a level needs more than its cost. Of 1000, two levels take 200 and 800 remain at
        // level 3.
        Load<PlayerLevelTemplate>("PlayerLevelsConfig",
                                  {{.Level = 1}, {.Level = 2, .EXP = 100}, {.Level = 3, .EXP = 100}});
        // Costs count from the first seat not yet unlocked. With one seat and 250 diamonds, seats
        // 2 and 3 cost 100 + 150 = 250. With two seats and 11 crystal, seats 3 and 4 cost 10 and
        // the last 1 buys nothing.
        Load<MindlinkTemplate>("MindlinksConfig", {{.Count = 1, .MindCrystal = 5, .Diamond = 50},
                                                   {.Count = 2, .MindCrystal = 5, .Diamond = 100},
                                                   {.Count = 3, .MindCrystal = 5, .Diamond = 150},
                                                   {.Count = 4, .MindCrystal = 5, .Diamond = 200},
                                                   {.Count = 5, .MindCrystal = 5, .Diamond = 0}});
        Load<ShopTemplate>("ShopsConfig",
                           {{.Id = 1, .Order = 8, .Group = 2}, {.Id = 2, .Order = 9, .Group = 2}});
        Load<GoodsTemplate>("GoodssConfig", {{.GoodsId = 21, .ShopId = 2}});
        // The payment id leads to a shop through ShopId, so the answer is 2 and not this row's Id.
        Load<GoodsPayIdTemplate>("GoodsPayIdsConfig",
                                 {{.Id = 1, .ShopId = 2, .PayID = "coins", .Channel = "Official_iOS"}});
        Load<CountPriceTemplate>("CountPricesConfig", {{.Count = 3}, {.Count = 10}, {.Count = 5}});
        Load<PvpTemplate>("PvpsConfig", {{.Id = 4, .DuplicateId = 40}, {.Id = 5, .DuplicateId = 50}});
        // Rows 2 and 3 both cover rank 10, the last of their band, and Type decides for row 3.
        Load<PvpRankRewardTemplate>("PvpRankRewardsConfig",
                                    {{.Id = 1, .RankHigh = 1, .RankLow = 1, .Type = 1},
                                     {.Id = 2, .RankHigh = 2, .RankLow = 10, .Type = 2},
                                     {.Id = 3, .RankHigh = 2, .RankLow = 10, .Type = 1}});
        // The rows of AI 1 come back ordered by Sort, and equal ones keep their order here: 2 and
        // 4, then 1.
        Load<PvpAITemplate>("PvpAIsConfig", {{.Id = 1, .AI = 1, .Sort = 2},
                                             {.Id = 2, .AI = 1, .Sort = 1},
                                             {.Id = 3, .AI = 2, .Sort = 1},
                                             {.Id = 4, .AI = 1, .Sort = 1}});
        // Both conditions must hold. The values 8 and 5 meet the team condition of level 3 but
        // miss its 9 for the person, so level 2 is the answer.
        Load<BountyLevelTemplate>("BountyLevelsConfig",
                                  {{.Level = 3, .PersonCondition = 9, .TeamCondition = 2},
                                   {.Level = 2, .PersonCondition = 4, .TeamCondition = 1},
                                   {.Level = 1}});
        // The answer for 301 comes from row 303. Row 302 has the same Star and is not taken, nor
        // are the rows with Star 9, which have no effects.
        Load<ArtifactTemplate>("ArtifactsConfig", {{.Id = 301, .Star = 1},
                                                   {.Id = 303, .Star = 3, .Effectss = {8, 9}},
                                                   {.Id = 302, .Star = 3, .Effectss = {7}},
                                                   {.Id = 399, .Star = 9},
                                                   {.Id = 400, .Star = 9}});
        // Effect 9 has no row, so its place in the answer is a null record, shown as 0.
        Load<ArtifactEffectTemplate>("ArtifactEffectsConfig", {{.Id = 8}, {.Id = 7}});
        // The campaign's first chapter stands behind another mode's; both have a stage 15.
        Load<ChapterTemplate>("ChaptersConfig", {{.ID = 30, .Type = 3},
                                                 {.ID = 10, .PreCharpts = {30, 30}, .Type = 1},
                                                 {.ID = 20, .PreCharpts = {10, 30}, .Type = 1}});
        // A lookup of id 15 gives the first such row, of chapter 30, while the list of all stages
        // keeps both.
        Load<DuplicateTemplate>("DuplicatesConfig",
                                {{.ID = 31, .Chapter = 30, .Order = 1, .Type = 5},
                                 {.ID = 15, .Chapter = 30, .Order = 2, .Type = 3},
                                 {.ID = 11, .Chapter = 10, .Order = 1, .Type = 1},
                                 {.ID = 15, .Chapter = 10, .Order = 2, .PreDuplicates = {11}, .Type = 1},
                                 {.ID = 21, .Chapter = 20, .Order = 1, .Type = 1}});
        Config().EndLoad(true);
    }
};

TEST_F(Lookups, WorkOutTheirAnswer) {
    ConfigManager& config = Config();
    // Packs two results into one number: 25002 means 250 spent on 2 seats. This reads back
    // correctly while the count stays below 100, and the 64-bit factor keeps the product from
    // overflowing.
    const auto price = [&](int32_t have, int32_t unlocked, bool isDiamond) {
        int32_t count = 0;
        const int32_t sum = config.FIndMindLinkTemplateCost(have, unlocked, isDiamond, count);
        return sum * int64_t{100} + count;
    };
    const auto experience = [&](int64_t total) {
        int32_t level = 0;
        const int64_t rest = config.GetCurRemainPlayerExp(total, level);
        return rest * 100 + level;
    };
    // Not a row of the table but a question to it: its hero, part and class match rows 1 and 2.
    const EquipTemplate ring{.Id = 9, .HeroId = 101, .Part = 1, .Class = 1, .Level = 3};
    // The answers are worked out while the array is built, so a null record in the last case would
    // crash the test before any comparison.
    const struct {
        const char* m_what;
        int64_t m_answer, m_expected;
    } cases[] = {
        {"skill 1001 at level 3", Id(config.FindSkillLevelTemplate(1001, 3)), 100103},
        {"a skill that is none", Id(config.FindSkillLevelTemplate(2147483647, 3)), 0},
        {"levels of a skill, nine at most", config.FindSKillMaxLevel(1001), 9},
        {"levels of skill 0", config.FindSKillMaxLevel(0), 0},
        {"value of a piece", Id(config.FindEquipValueTemplate(2, 4, 3, 5)), 320354},
        {"highest level of a piece", config.GetEquipMaxLevel(1, 4, 3), 3},
        {"the same for every profession", config.GetEquipMaxLevel(2, 4, 3), 3},
        {"a piece that is none", config.GetEquipMaxLevel(1, 9, 3), 0},
        {"highest of a hero's pieces", config.GetEquipMaxLevel(ring), 4},
        {"material of a class", config.GetEquipLevelCountMaterialCost(2), 15},
        {"element 3 against 1", Id(config.FindRestraintTemplate(3, 1)), 31},
        {"element 1 against 3", Id(config.FindRestraintTemplate(1, 3)), 0},
        {"mail 2 of chapter 15", Id(config.FindMailTextTemplate(2, 15)), 1502},
        {"growth band", Id(config.FindHeroGrowthTemplate(21)), 21040},
        {"above all bands", Id(config.FindHeroGrowthTemplate(41)), 0},
        {"lowest hero level for a piece", Id(config.FindHeroLevelTemplate4Equip(2, 1)), 7},
        {"within level 2", experience(150), 5002},
        {"exactly enough stays below", experience(100), 10001},
        {"beyond the last level", experience(1000), 80003},
        {"seats that diamonds buy", price(250, 1, true), 25002},
        {"seats that crystal buys", price(11, 2, false), 1002},
        {"order of a shop's group", config.GetShopOrderByGroup(2), 8},
        {"order of no group", config.GetShopOrderByGroup(0), 0},
        {"shop by payment id", Id(config.FindShopTemplate("coins")), 2},
        {"number by payment id", config.FindShopId("coins"), 2},
        {"number of an unknown one", config.FindShopId("notes"), 0},
        {"highest count with a price", config.GetCountPriceMax(), 10},
        {"first arena", Id(config.FindPvpTemplate()), 4},
        {"arena of a stage", Id(config.FindPvpTemplateByDuplicateId(50)), 5},
        {"reward of rank 10", Id(config.FindPvpRankRewardTemplate(10, 1)), 3},
        {"reward of rank 11", Id(config.FindPvpRankRewardTemplate(11, 1)), 0},
        {"bounty level", config.GetBountyLevel(8, 5), 2},
        {"place of a chapter in the campaign", config.GetAccumulativeChapterById(20), 2},
        {"place of another mode's", config.GetAccumulativeChapterById(30), 0},
        {"place of a stage", config.GetAccumulativeDuplicateById(21), 4},
        {"place of an uncommon one", config.GetAccumulativeDuplicateById(31), 0},
        {"place of half a stage", config.GetAccumulativeDuplicateById(20.5), 0},
        {"place of no stage", config.GetAccumulativeDuplicateById(-1), 0},
        {"a stage of two chapters", config.FindDuplicateTemplateXById(15)->Chapter, 30},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_what);
        EXPECT_EQ(c.m_answer, c.m_expected);
    }
}

TEST_F(Lookups, ListRowsInTheTablesOrder) {
    using List = std::vector<int64_t>;
    ConfigManager& config = Config();
    // Chapter 10 names 30 twice among its preconditions and is therefore listed twice; repeats are
    // not merged.
    const std::vector<int32_t> next = config.FinishGetNextChapters(30);
    const struct {
        const char* m_what;
        List m_rows, m_expected;
    } cases[] = {
        {"levels from 7 up to 9", Ids(config.GetHeroLevelTemplates(7, 9)), {9, 8}},
        {"steps that a piece has taken", Ids(config.GetEquipLevelTemplates(1, 5, 2)), {201, 105}},
        {"what a hero starts with", Ids(config.GetDefaultHeroEquips(101)), {4}},
        {"every shop", Ids(config.GetShopTemplates(-1)), {1, 2}},
        {"no shop", Ids(config.GetShopTemplates(5)), {}},
        {"orders of an AI", Ids(config.GetPvpAIsTemplate(1)), {2, 4, 1}},
        {"all stages", Ids(config.GetDuplicateTemplates()), {31, 15, 11, 15, 21}},
        {"the best artifact's effects", Ids(config.FindArtifactFullEffectTemplate(301)), {8, 0}},
        {"chapters that one opens", List(next.begin(), next.end()), {10, 10, 20}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_what);
        EXPECT_EQ(c.m_rows, c.m_expected);
    }
}

TEST(LookupsOfAnEmptyRegistry, FindNothing) {
    // Without the fixture, the test itself must replace the registry that earlier tests may have
    // filled.
    ConfigManager::Renew();
    const ConfigManager& config = ConfigManager::Instance();
    int32_t level = 0;
    EXPECT_EQ(ConfigManager::Global(), nullptr);
    // One sum covers three lookups; as long as none is negative, 0 means that each gave 0.
    EXPECT_EQ(config.HeroMaxQulity() + config.GetCountPriceMax() + config.GetEquipMaxLevel(1, 1, 1), 0);
    // With no levels to pay for, the points come back whole.
    EXPECT_EQ(config.GetCurRemainPlayerExp(70, level), 70);
    EXPECT_EQ(config.FindPvpTemplate(), nullptr);
    EXPECT_EQ(config.GetRandomTipTemplate([](int32_t) { return 0; }), nullptr);
    EXPECT_EQ(config.GetDictDuplicateTemplateByChapterId(1), nullptr);
}

}  // namespace
}  // namespace VelmorGames
