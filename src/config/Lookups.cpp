/*
 * Answers questions about the loaded tables, either by a key worked out from several columns and
 * looked up in the index, or by a walk over a whole table. Most walks go through a few shared
 * templates and follow the order in which IdMap got its records, so the order of a table decides
 * which of several matches comes first. The lists hold pointers to the records, not copies.
 * Nothing here changes a table, so the methods can be called in whatever order once the tables are
 * filled. A miss comes back as null, zero or something empty.
 */
#include <algorithm>
#include <cmath>

#include "config/ConfigManager.h"
#include "config/Kinds.h"

namespace VelmorGames {

using namespace Template;

namespace {

// Keep gets each record by reference, so the table must hold no null pointers. The rows stay in
// table order.
template <class T, class Keep>
RecordList<T> Rows(const IdMap<const T>& table, Keep keep) {
    RecordList<T> rows;
    for (const auto& [id, row] : table) {
        if (keep(*row)) rows.push_back(row);
    }
    return rows;
}

template <class T>
RecordList<T> AllRows(const IdMap<const T>& table) {
    return Rows(table, [](const T&) { return true; });
}

template <class T, class Match>
const T* FirstRow(const IdMap<const T>& table, Match match) {
    for (const auto& [id, row] : table) {
        if (match(*row)) return row;
    }
    return nullptr;
}

// The search starts from zero, so an empty table or one with nothing but negative numbers gives 0.
// Callers use this and answer 0 for rows that shouldn't count.
template <class T, class Number>
int32_t Highest(const IdMap<const T>& table, Number number) {
    int32_t highest = 0;
    for (const auto& [id, row] : table)
        highest = std::max(highest, number(*row));
    return highest;
}

constexpr int32_t CHOICE = 9;  // order of the contents that the player may choose from

// The tables' numbers have 32 bits; what is worked out from a wild one wraps.
int32_t Key(int64_t number) {
    return static_cast<int32_t>(number);
}

}  // namespace

const SkillLevelTemplate* ConfigManager::FindSkillLevelTemplate(int32_t id, int32_t level) const {
    // Skill 1203 at level 4 is row 120304. The product is made in 64 bits, so it can't overflow
    // before Key cuts it down. Levels must stay below 100: level 100 of skill 12 would be read as
    // level 0 of skill 13.
    return m_skillLevelMap.Find(Key(id * int64_t{100} + level));
}

const ElementalRestraintTemplate* ConfigManager::FindRestraintTemplate(int32_t attacker,
                                                                       int32_t defender) const {
    // Attacker 2 against defender 3 is row 23. The defender has one digit only, since 1 against 13
    // would give 23 as well.
    return m_realmRestraintMap.Find(Key(attacker * int64_t{10} + defender));
}

const EquipValueTemplate* ConfigManager::FindEquipValueTemplate(int32_t profession, int32_t slot,
                                                                int32_t quality, int32_t level) const {
    // Profession 2, quality 5, level 3 and slot 4 give 300000 + 20000 + 500 + 30 + 4 = 320534.
    // Level and slot have one digit each: level 10 would run into the next quality at level 0.
    return FindEquipValueTemplate(
        Key(300000 + profession * int64_t{10000} + quality * int64_t{100} + level * int64_t{10} + slot));
}

const MailTextTemplate* ConfigManager::FindMailTextTemplate(int32_t type, int32_t activeChapterId) const {
    // The type takes the last two digits: type 3 in chapter 12 is row 1203, and with chapter 0 the
    // key is the bare type.
    return m_mailTextMap.Find(Key(activeChapterId * int64_t{100} + type));
}

const std::string& ConfigManager::FindShopPayId(int32_t shopId) const {
    // The result is a reference, so the empty answer needs a string that outlives the call.
    static const std::string NONE;
    const GoodsPayIdTemplate* row = m_goodsPayIdMap.Find(shopId);
    return row ? row->PayID : NONE;
}

const IdMap<const DuplicateTemplateX>* ConfigManager::GetDictDuplicateTemplateByChapterId(
    int32_t chapterId) const {
    const ChapterTemplateX* chapter = m_chapterMap.Find(chapterId);
    // Null means an unknown chapter; a chapter without stages gives an empty map instead. The
    // pointer leads into the chapter's record and lives no longer than that.
    return chapter ? &chapter->dictMission : nullptr;
}

RecordList<HeroLevelTemplate> ConfigManager::GetHeroLevelTemplates() const {
    return AllRows(m_heroLevelMap);
}
RecordList<HeroGrowthTemplate> ConfigManager::GetHeroGrowthTemplates() const {
    return AllRows(m_heroGrowthMap);
}
RecordList<HeroClassTemplate> ConfigManager::GetHeroClassTemplates() const {
    return AllRows(m_heroClassMap);
}
RecordList<CardPackageTemplate> ConfigManager::GetCardPackageTemplates() const {
    return AllRows(m_cardPackageMap);
}
RecordList<StoryTemplateExt> ConfigManager::GetStoryTemplates() const {
    return AllRows(m_stroyMap);
}
RecordList<ShopTemplateX> ConfigManager::GetPayIdTemplates() const {
    return AllRows(m_shopMap);
}
RecordList<ActivityChapterTemplate> ConfigManager::GetActivityChapter() const {
    return AllRows(m_activtiyChapterMap);
}
RecordList<PvpTeamBuffTemplate> ConfigManager::GetPvpTeamBuffTemplates() const {
    return AllRows(m_pvpTeamBuffMap);
}
RecordList<MindlinkTemplate> ConfigManager::GetMindLinkTemplate() const {
    return AllRows(m_mindLinkMap);
}

RecordList<DuplicateTemplateX> ConfigManager::GetDuplicateTemplates() const {
    RecordList<DuplicateTemplateX> stages;
    // The stages come chapter by chapter, and within one in the order of its own map, so the list
    // as a whole needn't be sorted by id.
    for (const auto& [chapterId, chapter] : m_chapterMap) {
        for (const auto& [id, stage] : chapter->dictMission)
            stages.push_back(stage);
    }
    return stages;
}

RecordList<HeroTemplateX> ConfigManager::GetExposeHeroTemplates() const {
    return Rows(m_heroMap, [](const auto& row) { return row.IsExpose == 1; });
}

RecordList<DrawTemplate> ConfigManager::GetWishDrawTemplates() const {
    return Rows(m_drawTemplateMap, [](const auto& row) { return row.WishList == 1; });
}

RecordList<HeroLevelTemplate> ConfigManager::GetHeroLevelTemplates(int32_t oldLevel,
                                                                   int32_t nextLevel) const {
    // The old level is left out and the new one is included: from 10 to 12 gives the rows of 11
    // and 12. Equal levels give an empty list.
    return Rows(m_heroLevelMap,
                [=](const auto& row) { return oldLevel < row.Level && row.Level <= nextLevel; });
}

RecordList<EquipTemplate> ConfigManager::GetDefaultHeroEquips(int32_t heroId) const {
    return Rows(m_equipMap,
                [=](const auto& row) { return row.HeroId == heroId && row.Level == 0 && row.Class == 1; });
}

RecordList<EquipLevelTemplate> ConfigManager::GetEquipLevelTemplates(int32_t level, int32_t maxLevel,
                                                                     int32_t classLevel) const {
    // Lower classes count up to maxLevel, the class itself only up to the given level. With class
    // 3, level 5 and maxLevel 20, that is classes 1 and 2 up to level 20 and class 3 up to level
    // 5.
    return Rows(m_equipLevelMap, [=](const auto& row) {
        return (row.Class < classLevel && row.Level <= maxLevel) ||
               (row.Class == classLevel && row.Level <= level);
    });
}

RecordList<EquipUpgrateTemplate> ConfigManager::GetEquipUpgrateTemplate(int32_t profession,
                                                                        int32_t quality) const {
    // The quality is an upper bound, so the rows of lower classes come along.
    return Rows(m_equipUpgrateMap,
                [=](const auto& row) { return row.Profession == profession && row.Class <= quality; });
}

RecordList<StoryTemplateExt> ConfigManager::GetStoryTemplates(int32_t storyId) const {
    return Rows(m_stroyMap, [=](const auto& row) { return row.StoryID == storyId; });
}

RecordList<ExchangeStoreTemplate> ConfigManager::FindExchangeStoreTemplatesByType(int32_t type) const {
    return Rows(m_exchangeStoreMap, [=](const auto& row) { return row.Type == type; });
}

RecordList<TaskTemplate> ConfigManager::GetTaskTemplates(int32_t type) const {
    return Rows(m_taskMap, [=](const auto& row) { return row.Type == type; });
}

RecordList<TaskPointRewardTemplate> ConfigManager::GetTaskPointRewardTemplates(int32_t type) const {
    return Rows(m_taskPointRewardMap, [=](const auto& row) { return row.Type == type; });
}

RecordList<ShopTemplateX> ConfigManager::GetShopTemplates(int32_t group) const {
    // A group below 1 switches the filter off and gives the whole table.
    return Rows(m_shopMap, [=](const auto& row) { return group < 1 || row.Group == group; });
}

RecordList<ActivityTemplate> ConfigManager::GetActivities(int32_t chapterId) const {
    return Rows(m_activtiyMap, [=](const auto& row) { return chapterId < 1 || row.ChapterId == chapterId; });
}

RecordList<GuideTemplate> ConfigManager::FindGuideChildTemplates(int32_t parentId) const {
    return Rows(m_guideMap, [=](const auto& row) { return row.ParentId == parentId; });
}

RecordList<GoodsTemplate> ConfigManager::GetGoodsTemplates(int32_t shopId) const {
    return Rows(m_goodsMap, [=](const auto& row) { return row.ShopId == shopId; });
}

RecordList<GoodsContentTemplate> ConfigManager::FindContentTemplateByGoodsId(int32_t goodsId) const {
    return Rows(m_goodsContentMap,
                [=](const auto& row) { return row.GoodsId == goodsId && row.Order == CHOICE; });
}

RecordList<BountyClubTemplate> ConfigManager::FindBountyClubTemplateByActivityChapterId(int32_t chapterId,
                                                                                        int32_t level) const {
    return Rows(m_bountyClubMap,
                [=](const auto& row) { return row.ChapterId == chapterId && row.Level == level; });
}

RecordList<PvpRankRewardTemplate> ConfigManager::FindPvpRankRewardTemplateByType(int32_t type) const {
    return Rows(m_pvpRankRewardMap, [=](const auto& row) { return row.Type == type; });
}

RecordList<BountyQuestTemplate> ConfigManager::GetBountyQuestTemplate(int32_t type) const {
    return Rows(m_bountyQuestMap, [=](const auto& row) { return row.Type == type; });
}

RecordList<SurvivalDulicateTaskTemplate> ConfigManager::GetSurvivalDulicateTaskTemplate(
    int32_t duplicateId) const {
    return Rows(m_survivalDulicateTaskMap, [=](const auto& row) { return row.DulicateId == duplicateId; });
}

RecordList<PvpAITemplate> ConfigManager::GetPvpAIsTemplate(int32_t ai) const {
    RecordList<PvpAITemplate> rows = Rows(m_pvpAIMap, [=](const auto& row) { return row.AI == ai; });
    // The table needn't be in the order of Sort. The sort is stable, so rows with the same number
    // stay in table order.
    std::ranges::stable_sort(rows, {}, &PvpAITemplate::Sort);
    return rows;
}

std::vector<int32_t> ConfigManager::FinishGetNextChapters(int32_t chapterId) const {
    std::vector<int32_t> next;
    // The count is how often the chapter stands among the other's PreCharpts: with 0 nothing is
    // inserted, and a chapter that names it twice appears twice in the result.
    for (const auto& [id, chapter] : m_chapterMap)
        next.insert(next.end(), std::ranges::count(chapter->PreCharpts, chapterId), id);
    return next;
}

const HeroGrowthTemplate* ConfigManager::FindHeroGrowthTemplate(int32_t level) const {
    // Both ends of the range belong to it. A row without a range never matches, and the test for
    // it has to come before its limits are read.
    return FirstRow(m_heroGrowthMap, [=](const auto& row) {
        return row.LevelRange && row.LevelRange->MinLevel <= level && level <= row.LevelRange->MaxLevel;
    });
}

const HeroLevelTemplate* ConfigManager::FindHeroLevelTemplate4Equip(int32_t equipQuality,
                                                                    int32_t equipStar) const {
    const HeroLevelTemplate* lowest = nullptr;
    // Several levels can ask for the same equipment, so the walk goes to the end and keeps the
    // lowest. It sets the map's key against the Level column of the best row so far, which needs
    // both to be the same number.
    for (const auto& [level, row] : m_heroLevelMap) {
        const bool isMatch =
            row->Equipment && row->Equipment->ClassId == equipQuality && row->Equipment->Star == equipStar;
        if (isMatch && (!lowest || level < lowest->Level)) lowest = row;
    }
    return lowest;
}

const EquipTemplate* ConfigManager::FindEquipTemplate(int32_t roleID, int32_t part, int32_t quality,
                                                      int32_t level) const {
    return FirstRow(m_equipMap, [=](const auto& row) {
        return row.HeroId == roleID && row.Part == part && row.Class == quality && row.Level == level;
    });
}

const EquipDisplayTemplate* ConfigManager::FindEquipDisplayTemplate(int32_t profession,
                                                                    int32_t position) const {
    return FirstRow(m_equipDisplayMap, [=](const auto& row) {
        return row.Profession == profession && row.Position == position;
    });
}

const StoryTemplateExt* ConfigManager::FindStoryTemplateFirst(int32_t storyId) const {
    return FirstRow(m_stroyMap,
                    [=](const auto& row) { return row.StoryID == storyId && row.ActionOrder == 1; });
}

const ShopTemplateX* ConfigManager::FindShopTemplate(std::string_view payId) const {
    return FirstRow(m_shopMap, [=](const auto& row) { return row.PayId == payId; });
}

// The way back from FindShopPayId. That one goes straight by key, while this walks the table and
// takes the first row with the text; an unknown one gives 0.
int32_t ConfigManager::FindShopId(std::string_view payId) const {
    const GoodsPayIdTemplate* found =
        FirstRow(m_goodsPayIdMap, [=](const auto& row) { return row.PayID == payId; });
    return found ? found->ShopId : 0;
}

int32_t ConfigManager::GetShopOrderByGroup(int32_t group) const {
    // Here a group below 1 means no group, unlike in GetShopTemplates, where it means all of them.
    if (group < 1) return 0;
    const ShopTemplateX* found = FirstRow(m_shopMap, [=](const auto& row) { return row.Group == group; });
    return found ? found->Order : 0;
}

const PvpTemplate* ConfigManager::FindPvpTemplate() const {
    // Access by place has no bounds check, so the empty table must be caught first.
    return m_pvpMap.IsEmpty() ? nullptr : m_pvpMap[0].m_record;
}

const PvpTemplate* ConfigManager::FindPvpTemplateByDuplicateId(int32_t duplicateId) const {
    return FirstRow(m_pvpMap, [=](const auto& row) { return row.DuplicateId == duplicateId; });
}

const PvpRankRewardTemplate* ConfigManager::FindPvpRankRewardTemplate(int32_t rank, int32_t type) const {
    // RankHigh is the smaller number, as rank 1 is the best: a row with RankHigh 11 and RankLow 20
    // covers 11 to 20, both included.
    return FirstRow(m_pvpRankRewardMap, [=](const auto& row) {
        return row.RankHigh <= rank && rank <= row.RankLow && row.Type == type;
    });
}

int32_t ConfigManager::GetBountyLevel(int32_t personalNum, int32_t teamNum) const {
    // Both conditions must hold, and the first row that passes decides, whatever its Level. If
    // several fit, the order of the table settles which level comes out.
    const BountyLevelTemplate* found = FirstRow(m_bountyLevelMap, [=](const auto& row) {
        return personalNum >= row.PersonCondition && teamNum >= row.TeamCondition;
    });
    return found ? found->Level : 0;
}

// Rows are numbered skill * 100 + level. A skill whose number divides another's would count those levels
// too: the tables' numbers keep clear of that.
int32_t ConfigManager::FindSKillMaxLevel(int32_t id) const {
    // This is zero for skill 0, and a remainder by zero is undefined, so the row number itself is
    // compared in that case.
    const int32_t rows = Key(id * int64_t{100});
    int32_t count = 0;
    // For skill 12 the divisor is 1200: row 1203 leaves 3 and counts, row 1301 leaves 101 and
    // doesn't. Rows are counted rather than levels compared, so the result is the highest level
    // only if they run from 1 without gaps and stay below 10.
    for (const auto& [rowId, row] : m_skillLevelMap)
        count += (rows ? rowId % rows : rowId) < 10;
    return count;
}

int32_t ConfigManager::GetEquipMaxLevel(int32_t, int32_t slot, int32_t quality) const {
    // Rows that don't fit answer 0, which can't raise the result. The levels are read from the
    // rows with Professional 1.
    return Highest(m_equipValueMap, [=](const auto& row) {
        return row.Professional == 1 && row.Position == slot && row.Class == quality ? row.Level : 0;
    });
}

int32_t ConfigManager::GetEquipMaxLevel(const EquipTemplate& equip) const {
    const int32_t highest = Highest(m_equipMap, [&](const auto& row) {
        const bool isSame = row.HeroId == equip.HeroId && row.Part == equip.Part && row.Class == equip.Class;
        return isSame ? row.Level : 0;
    });
    // The piece's own level is the floor, so the answer never lies below what it already has, even
    // if the table has no row for it.
    return std::max(highest, equip.Level);
}

int32_t ConfigManager::GetEquipLevelCountMaterialCost(int32_t classId) const {
    int32_t cost = 0;
    for (const auto& [id, row] : m_equipLevelMap) {
        if (row->Class == classId) cost += row->MaterialCost;
    }
    return cost;
}

int64_t ConfigManager::GetCurRemainPlayerExp(int64_t expTotal, int32_t& level) const {
    level = 1;
    // A row's EXP is the price of the step up to its level. With 100 for level 2 and 200 for level
    // 3, a total of 350 leaves 250 and then 50 at level 3, while 300 stops at level 2 with 200
    // left. A missing row ends the climb, so the last level keeps all that remains. The double is
    // exact up to 2^53.
    double rest = static_cast<double>(expTotal);
    // Exactly enough stays in the lower level.
    for (const PlayerLevelTemplate* next; (next = FindPlayerLevelTemplate(level + 1)) && rest > next->EXP;
         ++level)
        rest -= next->EXP;
    return static_cast<int64_t>(rest);
}

// Buys places one after another as far as the money goes. With 250 in hand, two places unlocked
// and a price of 100 each, it takes places 3 and 4: count is 2 and the result 200. The balance is
// a copy, so the caller still has to pay the sum.
int32_t ConfigManager::FIndMindLinkTemplateCost(int32_t have, int32_t unlockCount, bool isDiamond,
                                                int32_t& count) const {
    count = 0;
    int32_t sum = 0;
    for (const auto& [place, row] : m_mindLinkMap) {
        if (place <= unlockCount) continue;
        const int32_t price = isDiamond ? row->Diamond : row->MindCrystal;
        // The first place that is too dear ends the run, even if a later one is cheaper, so no
        // place is skipped. This relies on the table listing the places in ascending order.
        if (have < price) break;
        have -= price;
        sum += price;
        ++count;
    }
    return sum;
}

const TipTemplate* ConfigManager::GetRandomTipTemplate(const std::function<int32_t(int32_t)>& random) const {
    if (m_tipMap.IsEmpty()) return nullptr;
    // The function gets the number of rows and must answer from 0 up to one less, as the access
    // isn't checked.
    return m_tipMap[random(static_cast<int32_t>(m_tipMap.Size()))].m_record;
}

int32_t ConfigManager::GetCountPriceMax() const {
    return Highest(m_countPriceMap, [](const auto& row) { return row.Count; });
}

int32_t ConfigManager::GetAccumulativeChapterById(int32_t id) const {
    int32_t place = 0;
    for (const auto& [chapterId, chapter] : m_chapterMap) {
        // Other chapters neither count nor match, so asking for one of them gives 0. If a supply
        // chapter lies between two campaign chapters, the second still has place 2.
        if (chapter->Type != ChapterType::Campaign) continue;
        ++place;
        if (chapterId == id) return id > 0 ? place : 0;
    }
    return 0;
}

int32_t ConfigManager::GetAccumulativeDuplicateById(double id) const {
    // Written as a negation so that NaN ends here too. A number with a fraction passes but equals
    // no stage id, and so gives 0.
    if (!(id > 0)) return 0;
    int32_t place = 0;
    for (const auto& [chapterId, chapter] : m_chapterMap) {
        for (const auto& [stageId, stage] : chapter->dictMission) {
            // Only the types from Constraint to Teach count. The number runs on across chapters:
            // after ten such stages in the first, the third one in the second has place 13. A
            // stage of a later type gives 0 when asked for.
            if (stage->Type >= MissionTypeEnum::Pounce) continue;
            ++place;
            if (stageId == id) return place;
        }
    }
    return 0;
}

RecordList<ArtifactEffectTemplate> ConfigManager::FindArtifactFullEffectTemplate(int32_t id) const {
    // Artifact 10203 belongs to family 10200, whose members are 10201 to 10298; the bounds below
    // leave out both 10200 and 10299.
    const int32_t family = id / 100 * 100;
    const ArtifactTemplate* best = nullptr;
    for (const auto& [artifactId, row] : m_artifactMap) {
        const bool isFamily = family < artifactId && artifactId < family + 99;
        // Only a higher Star replaces the best so far, so the first of equals stays.
        if (isFamily && (!best || row->Star > best->Star)) best = row;
    }
    RecordList<ArtifactEffectTemplate> effects;
    if (!best) return effects;
    // One result for each number in the list, in its order, with repeats kept.
    for (int32_t effect : best->Effectss)
        effects.push_back(FindArtifactEffectTemplate(effect));
    return effects;
}

}  // namespace VelmorGames
