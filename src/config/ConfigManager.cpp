/*
 * Reads the game's tables into records and indexes them by key. A pass runs from BeginLoad through
 * LoadAsset for each table to EndLoad, which runs the delayed initialisers if nothing failed. The
 * maps hold bare pointers, while m_kept owns the rows behind them, so a row that was taken stays
 * at its address until Renew. Most tables go the common way through LoadRows. Chapters, stages and
 * waves refer to each other and may come in any order, so stages and waves are held back until
 * what they belong to is there.
 */
#include "config/ConfigManager.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <utility>

#include "config/GeneratorUtility.h"
#include "config/Kinds.h"

namespace VelmorGames {

using namespace Template;
using ConfigGenerator::GeneratorConfig;
using ConfigGenerator::GeneratorUtility;

namespace {

// Tables of which no row was taken, as in a second load. The initialisers that wait for the end of the pass
// still point to them.
std::vector<std::shared_ptr<void>> s_unused;

}  // namespace

ConfigHost ConfigManager::s_noHost;

std::unique_ptr<ConfigManager> ConfigManager::s_instance;

// Makes the registry on first use. The reference holds until the next Renew.
ConfigManager& ConfigManager::Instance() {
    if (!s_instance) Renew();
    return *s_instance;
}

// The waiting initialisers point to rows, so they are dealt with before s_unused and the old
// registry let go of those rows. Pointers to rows of the old registry must not be used afterwards.
void ConfigManager::Renew() {
    GeneratorConfig::ReStarInvokeDelayInitAction();
    s_unused.clear();
    s_instance.reset(new ConfigManager);
}

// Moving a vector leaves its elements where they are, so pointers to them stay good. Callers point
// into the result, so nothing may be added to it later.
template <class T>
std::vector<T>& ConfigManager::Keep(std::vector<T>&& records) {
    auto kept = std::make_shared<std::vector<T>>(std::move(records));
    m_kept.push_back(kept);
    return *kept;
}

// Serves every record type with one body: the table says how to make, read, key and free its rows,
// and this code sees them as plain memory.
void ConfigManager::LoadRows(IdIndex& map, const Table& table, Codec::ByteView bytes) {
    const std::vector<Codec::ByteView> rows = Codec::SplitRows(bytes);
    // The deleter knows the real type, so the array is freed properly even though the pointer is
    // void, also when Read throws.
    std::shared_ptr<void> records(table.m_make(rows.size()), table.m_drop);
    GeneratorUtility::Read(table.m_row, records.get(), rows);
    map.Reserve(map.Size() + rows.size());
    // Growth of the map tells whether a row was taken. One is enough to keep the whole block,
    // since the rows share it. When a second load brings 100 known keys, the size stays the same
    // and the block goes to s_unused, where it lives until the initialisers have run.
    const size_t before = map.Size();
    for (size_t i = 0; i < rows.size(); ++i) {
        const void* const record = static_cast<char*>(records.get()) + i * table.m_row.m_size;
        map.TryAdd(table.m_key(record), record);
    }
    (map.Size() > before ? m_kept : s_unused).push_back(std::move(records));
}

// Only the type of the key function is used: Key() makes a new one inside a lambda without
// captures. So a function passed here can't capture anything either.
template <class T, class Key>
void ConfigManager::LoadTemplate(IdMap<const T>& map, Codec::ByteView bytes, Key) {
    static constexpr Table TABLE = {
        GeneratorUtility::ROW_TYPE<T>,
        [](size_t count) -> void* { return new T[count]; },
        [](void* records) { delete[] static_cast<T*>(records); },
        [](const void* record) { return Key()(*static_cast<const T*>(record)); },
    };
    LoadRows(map, TABLE, bytes);
}

// The map is a template argument, so each instance has the plain signature that Loaders needs.
template <auto MAP>
void ConfigManager::LoadTable(Codec::ByteView bytes) {
    LoadTemplate(this->*MAP, bytes, [](const auto& record) { return record.RegistryKey(); });
}

// Table names with the method that reads each. The names have to match those given to LoadAsset
// letter by letter, odd spellings included, because an unknown name is passed over without a
// message. A table gets a method of its own when it needs another key or work after loading.
const std::unordered_map<std::string_view, ConfigManager::Loader>& ConfigManager::Loaders() {
    using C = ConfigManager;
    static const std::unordered_map<std::string_view, Loader> loaders = {
        {"GlobalConfig", &C::LoadGlobalConfig},
        {"HerosConfig", &C::LoadTable<&C::m_heroMap>},
        {"HeroClasssConfig", &C::LoadHeroClasssConfig},
        {"AssignHerosConfig", &C::LoadTable<&C::m_assignHeroMap>},
        {"ElementalRestraintsConfig", &C::LoadTable<&C::m_realmRestraintMap>},
        {"MonstersConfig", &C::LoadTable<&C::m_monsterMap>},
        {"MonsterLevelsConfig", &C::LoadTable<&C::m_monsterLevelMap>},
        {"SkillsConfig", &C::LoadTable<&C::m_skillMap>},
        {"BuffsConfig", &C::LoadTable<&C::m_buffMap>},
        {"EffectsConfig", &C::LoadTable<&C::m_effectMap>},
        {"HeroLevelsConfig", &C::LoadTable<&C::m_heroLevelMap>},
        {"HeroGrowthsConfig", &C::LoadHeroGrowthsConfig},
        {"ItemsConfig", &C::LoadTable<&C::m_itemMap>},
        {"SkillLevelsConfig", &C::LoadTable<&C::m_skillLevelMap>},
        {"AttributesConfig", &C::LoadTable<&C::m_attributeMap>},
        {"TextsConfig", &C::LoadTable<&C::m_textMap>},
        {"EquipsConfig", &C::LoadTable<&C::m_equipMap>},
        {"ElementalsConfig", &C::LoadTable<&C::m_factionMap>},
        {"ProfessionsConfig", &C::LoadTable<&C::m_professionMap>},
        {"TasksConfig", &C::LoadTable<&C::m_taskMap>},
        {"TaskPointRewardsConfig", &C::LoadTable<&C::m_taskPointRewardMap>},
        {"ShopsConfig", &C::LoadTable<&C::m_shopMap>},
        {"GoodssConfig", &C::LoadTable<&C::m_goodsMap>},
        {"GoodsPayIdsConfig", &C::LoadGoodsPayIdsConfig},
        {"GoodsContentsConfig", &C::LoadTable<&C::m_goodsContentMap>},
        {"EquipDisplaysConfig", &C::LoadTable<&C::m_equipDisplayMap>},
        {"EquipLevelsConfig", &C::LoadTable<&C::m_equipLevelMap>},
        {"EquipValuesConfig", &C::LoadTable<&C::m_equipValueMap>},
        {"EquipUpgratesConfig", &C::LoadTable<&C::m_equipUpgrateMap>},
        {"ChaptersConfig", &C::LoadChaptersConfig},
        {"DuplicatesConfig", &C::LoadDuplicatesConfig},
        {"WaveConfig", &C::LoadWaveConfig},
        {"DuplicateDesignsConfig", &C::LoadTable<&C::m_duplicateDesignMap>},
        {"DuplicateTreasuresConfig", &C::LoadTable<&C::m_duplicateTreasureMap>},
        {"TrainningDuplicatesConfig", &C::LoadTable<&C::m_trainningDuplicateMap>},
        {"TrainningHerosConfig", &C::LoadTable<&C::m_trainningHeroMap>},
        {"StorysConfig", &C::LoadStorysConfig},
        {"PlayerLevelsConfig", &C::LoadTable<&C::m_playerLevelMap>},
        {"HangUpsConfig", &C::LoadTable<&C::m_hangUpMap>},
        {"MindlinksConfig", &C::LoadTable<&C::m_mindLinkMap>},
        {"CardPackagesConfig", &C::LoadTable<&C::m_cardPackageMap>},
        {"TrapsConfig", &C::LoadTable<&C::m_trapMap>},
        {"DrawsConfig", &C::LoadTable<&C::m_drawTemplateMap>},
        {"GuidesConfig", &C::LoadTable<&C::m_guideMap>},
        {"ExchangeStoresConfig", &C::LoadTable<&C::m_exchangeStoreMap>},
        {"ExchangeStoreDrawsConfig", &C::LoadTable<&C::m_exchangeStoreDrawMap>},
        {"ActivityChaptersConfig", &C::LoadTable<&C::m_activtiyChapterMap>},
        {"ActivitysConfig", &C::LoadTable<&C::m_activtiyMap>},
        {"CountPricesConfig", &C::LoadTable<&C::m_countPriceMap>},
        {"BountyClubsConfig", &C::LoadTable<&C::m_bountyClubMap>},
        {"PvpsConfig", &C::LoadTable<&C::m_pvpMap>},
        {"PvpRankRewardsConfig", &C::LoadTable<&C::m_pvpRankRewardMap>},
        {"PvpTeamBuffsConfig", &C::LoadTable<&C::m_pvpTeamBuffMap>},
        {"VIPLevelsConfig", &C::LoadTable<&C::m_vipLevelMap>},
        {"TimeLimitTriggersConfig", &C::LoadTable<&C::m_timeLimitTriggerMap>},
        {"BountyQuestsConfig", &C::LoadTable<&C::m_bountyQuestMap>},
        {"BountyLevelsConfig", &C::LoadTable<&C::m_bountyLevelMap>},
        {"MateGroupsConfig", &C::LoadTable<&C::m_mateGroupMap>},
        {"MailTextsConfig", &C::LoadTable<&C::m_mailTextMap>},
        {"DrawGroupsConfig", &C::LoadTable<&C::m_drawGroupMap>},
        {"MazesConfig", &C::LoadTable<&C::m_mazeMap>},
        {"MazeDebuffsConfig", &C::LoadTable<&C::m_mazeDebuffMap>},
        {"ArtifactsConfig", &C::LoadTable<&C::m_artifactMap>},
        {"ArtifactEffectsConfig", &C::LoadTable<&C::m_artifactEffectMap>},
        {"SurvivalDulicateTasksConfig", &C::LoadTable<&C::m_survivalDulicateTaskMap>},
        {"UnlockFunctionsConfig", &C::LoadTable<&C::m_unlockFunctionMap>},
        {"PvpAIsConfig", &C::LoadTable<&C::m_pvpAIMap>},
        {"ElementalBuffsConfig", &C::LoadTable<&C::m_elementalBuffMap>},
        {"NPCsConfig", &C::LoadTable<&C::m_npcMap>},
        {"TipsConfig", &C::LoadTable<&C::m_tipMap>},
    };
    return loaders;
}

void ConfigManager::BeginLoad() {
    // Rows of a pass that failed stay, so what they wait for is still to come.
    if (!GeneratorConfig::DelayInitAction) {
        // Opens the list that initialisers are added to. No earlier one is waiting here, so the
        // unused rows can go.
        GeneratorConfig::ReStarInvokeDelayInitAction();
        s_unused.clear();
    }
    m_hasFailed = false;
    // These flags tell what this pass has brought, not what the maps hold. Stages therefore wait
    // for the chapter table even if an earlier pass filled m_chapterMap, as the new table may add
    // the chapters they need.
    m_hasChapters = false;
    m_hasDuplicates = false;
    m_heldDuplicates.clear();
    m_heldWaves.clear();
}

// A table that can't be read doesn't stop the others: the error is logged and remembered, and
// EndLoad then refuses the whole pass.
void ConfigManager::LoadAsset(std::string_view name, Codec::ByteView bytes) {
    const auto loader = Loaders().find(name);
    if (loader == Loaders().end()) return;
    try {
        (this->*loader->second)(bytes);
    } catch (const std::exception& problem) {
        m_hasFailed = true;
        m_host->Log(ConfigHost::LogLevel::Error, std::string(name) + " can't be read: " + problem.what());
    }
}

// On false, the initialisers and the unused rows they point to are left for the next pass. On
// success the order matters: first the indexes are completed, then the initialisers run over
// finished maps, and only then the unused rows are freed.
bool ConfigManager::EndLoad(bool hasContentArrived) {
    if (!hasContentArrived || m_hasFailed) return false;
    // Tables that the content hasn't got at all: what waited for them goes by those of an earlier pass.
    IndexDuplicates();
    IndexWaves();
    GeneratorConfig::InvokeDelayInitAction();
    s_unused.clear();
    return true;
}

// Unlike rows in the maps, a later record replaces the earlier one. The earlier one stays in
// m_kept, so pointers to it remain good, and a failed read leaves m_globalConfig as it was.
void ConfigManager::LoadGlobalConfig(Codec::ByteView bytes) {
    const std::shared_ptr<GlobalConfigTemplate> record =
        GeneratorUtility::LoadSingle<GlobalConfigTemplate>(bytes);
    m_kept.push_back(record);
    m_globalConfig = record.get();
}

void ConfigManager::LoadHeroClasssConfig(Codec::ByteView bytes) {
    LoadTable<&ConfigManager::m_heroClassMap>(bytes);
    // Counted anew over the whole map, so classes of earlier passes take part; an empty map gives
    // 0.
    m_heroMaxQulity = 0;
    for (const auto& [id, heroClass] : m_heroClassMap)
        m_heroMaxQulity = std::max(m_heroMaxQulity, id);
}

void ConfigManager::LoadHeroGrowthsConfig(Codec::ByteView bytes) {
    // Rows without a LevelRange all get key 0, so at most one of them is found in the map.
    LoadTemplate(m_heroGrowthMap, bytes,
                 [](const HeroGrowthTemplate& row) { return row.LevelRange ? row.RegistryKey() : 0; });
}

void ConfigManager::LoadGoodsPayIdsConfig(Codec::ByteView bytes) {
    // Rows of all other channels share one key, so the map keeps a single one for them.
    LoadTemplate(m_goodsPayIdMap, bytes, [](const GoodsPayIdTemplate& row) {
        return row.Channel == "Official_iOS" ? row.ShopId : OTHER_CHANNEL;
    });
}

void ConfigManager::LoadStorysConfig(Codec::ByteView bytes) {
    LoadTable<&ConfigManager::m_stroyMap>(bytes);
    std::vector<const StoryTemplateExt*> steps;
    for (const auto& [id, step] : m_stroyMap)
        steps.push_back(step);
    // Brings the steps of a story together in the order of their actions. Gaps don't matter:
    // orders 1, 2 and 5 are linked 1 to 2 to 5, and 5 ends with null. All steps in the map are
    // linked again, since a new one may belong between two old ones.
    std::ranges::stable_sort(steps, [](const StoryTemplateExt* a, const StoryTemplateExt* b) {
        return std::pair(a->StoryID, a->ActionOrder) < std::pair(b->StoryID, b->ActionOrder);
    });
    for (size_t i = 0; i < steps.size(); ++i) {
        const bool isLast = i + 1 == steps.size() || steps[i + 1]->StoryID != steps[i]->StoryID;
        steps[i]->NextTempate = isLast ? nullptr : steps[i + 1];
    }
}

void ConfigManager::LoadChaptersConfig(Codec::ByteView bytes) {
    std::vector<ChapterTemplate> rows = *GeneratorUtility::Load<ChapterTemplate>(bytes);
    std::vector<ChapterTemplateX> chapters;
    for (ChapterTemplate& row : rows) {
        // A known chapter keeps its record, and with it the stages gathered in dictMission.
        if (!m_chapterMap.Has(row.ID)) chapters.emplace_back(std::move(row));
    }
    if (!chapters.empty()) {
        for (const ChapterTemplateX& chapter : Keep(std::move(chapters)))
            m_chapterMap.TryAdd(chapter.ID, &chapter);
    }
    // Whichever of chapters and stages comes second in a pass starts the indexing.
    m_hasChapters = true;
    if (m_hasDuplicates) IndexDuplicates();
}

void ConfigManager::LoadDuplicatesConfig(Codec::ByteView bytes) {
    m_heldDuplicates = *GeneratorUtility::Load<DuplicateTemplate>(bytes);
    m_hasDuplicates = true;
    if (m_hasChapters) IndexDuplicates();
}

void ConfigManager::LoadWaveConfig(Codec::ByteView bytes) {
    // Waves that come before their stages stay here, and IndexDuplicates passes on to IndexWaves
    // when it is done.
    m_heldWaves = *GeneratorUtility::Load<WaveTemplate>(bytes);
    if (m_hasChapters && m_hasDuplicates) IndexWaves();
}

// Puts the held stages into their chapters, then rebuilds m_duplicateMap and the links between
// stages from all chapters. Stages of an unknown chapter are dropped. With nothing held it goes
// straight on to the waves.
void ConfigManager::IndexDuplicates() {
    std::vector<DuplicateTemplateX> stages;
    stages.reserve(m_heldDuplicates.size());
    // Taking the rows out leaves the member empty, so a second call doesn't add them again.
    for (DuplicateTemplate& row : std::exchange(m_heldDuplicates, {})) {
        if (m_chapterMap.Has(row.Chapter)) stages.emplace_back(std::move(row));
    }
    // Each return to the entry loads the same ones again.
    std::unordered_map<int32_t, const DuplicateTemplate*> last;
    for (const DuplicateTemplateX& stage : stages)
        last[stage.ID] = &stage;
    const auto isKnown = [this](const auto& stage) {
        // Compared as DuplicateTemplate, so what DuplicateTemplateX adds to a row doesn't count.
        const DuplicateTemplate* const known = m_duplicateMap.Find(stage.first);
        return known && *known == *stage.second;
    };
    // If nothing has changed, the present records stay, along with their links and waves, and
    // m_kept doesn't grow.
    if (std::ranges::all_of(last, isKnown)) return IndexWaves();

    // The last row of a stage wins, at the place of the first.
    for (const DuplicateTemplateX& stage : Keep(std::move(stages)))
        m_chapterMap.Find(stage.Chapter)->dictMission.Set(stage.ID, &stage);

    // Filled again from the chapters, which also still hold stages that this table didn't bring. A
    // replaced stage is no longer found here, but its record lives on in m_kept.
    m_duplicateMap = {};
    for (const auto& [chapterId, chapter] : m_chapterMap) {
        std::unordered_map<int32_t, const DuplicateTemplateX*> raids;  // by Order
        // All raids of the chapter are collected before any link is set, since a raid may come
        // after the stage it belongs to. For one Order the first raid counts.
        for (const auto& [id, stage] : chapter->dictMission) {
            m_duplicateMap.TryAdd(id, stage);
            if (stage->Type == MissionTypeEnum::Pounce) raids.try_emplace(stage->Order, stage);
        }
        for (const auto& [id, stage] : chapter->dictMission) {
            if (stage->Type == MissionTypeEnum::Constraint || stage->Type == MissionTypeEnum::Teach ||
                stage->Type == MissionTypeEnum::Pounce)
                continue;
            const auto raid = raids.find(stage->Order);
            // A stage of Order 3 gets the Pounce stage of Order 3 in its chapter. Null is written
            // too, because a stage from an earlier pass may still point to a raid that has since
            // changed.
            stage->TuxiDuplicateTemplate = raid == raids.end() ? nullptr : raid->second;
        }
    }
    IndexWaves();
}

// Hands the held waves to their stages. A stage for which no wave is held keeps those it has.
void ConfigManager::IndexWaves() {
    std::vector<WaveTemplate> waves = std::exchange(m_heldWaves, {});
    if (waves.empty()) return;
    // Has to come first: below, the result of Find is used without a check.
    const size_t lost = std::erase_if(
        waves, [this](const WaveTemplate& wave) { return !m_duplicateMap.Has(wave.Duplicate); });
    if (lost) {
        m_host->Log(ConfigHost::LogLevel::Warning,
                    "WaveConfig: " + std::to_string(lost) + " waves of stages that don't exist");
    }
    std::unordered_map<int32_t, std::vector<const WaveTemplate*>> byStage;
    for (const WaveTemplate& wave : waves)
        byStage[wave.Duplicate].push_back(&wave);
    // A stage of an earlier pass has its waves already, unless they are others by now.
    std::set<int32_t> complete;
    for (const auto& [id, now] : byStage) {
        std::vector<const WaveTemplate*>& known = m_duplicateMap.Find(id)->waveList;
        const auto isSame = [](const WaveTemplate* a, const WaveTemplate* b) { return *a == *b; };
        // Order counts as well. If a stage has waves A and B and the table brings A and C, its
        // list is emptied and both new rows go in, so old and new never mix.
        if (std::ranges::equal(known, now, isSame)) {
            complete.insert(id);
        } else {
            known.clear();
        }
    }
    // Erasing shifts the rows, so the pointers in byStage are worthless from here on. That is why
    // complete holds ids, and why the lists get their pointers only after Keep.
    std::erase_if(waves, [&complete](const WaveTemplate& wave) { return complete.contains(wave.Duplicate); });
    if (waves.empty()) return;
    for (const WaveTemplate& wave : Keep(std::move(waves)))
        m_duplicateMap.Find(wave.Duplicate)->waveList.push_back(&wave);
}

// Takes ownership in either case. If the Id is taken already, the present hero stays and the new
// one is freed on return, so the caller must not go on using a pointer to it.
void ConfigManager::AddHeroTemplate(std::unique_ptr<HeroTemplateX> hero) {
    const std::shared_ptr<HeroTemplateX> record = std::move(hero);
    if (m_heroMap.TryAdd(record->Id, record.get())) m_kept.push_back(record);
}

}  // namespace VelmorGames
