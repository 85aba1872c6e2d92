/*
 * Reads the design tables from their binary assets into memory while a Tables object is
 * constructed. For each table a member initializer names an asset and mostly a key field:
 * ReadAsset fetches the bytes, the first Load splits them into rows and decodes these one by one,
 * and the second Load wraps the result in a Table that can be searched by that field. The recorded
 * fights come last, through LoadFights. An asset that can't be opened throws out of the
 * constructor, so no half-filled Tables is ever left behind.
 */
#include "server/Tables.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

#include "codec/Codec.h"

namespace VelmorGames::LocalServer {
namespace {

// The name comes without its extension: "ItemsConfig" in the folder "Tables" is read from
// "Tables/ItemsConfig.bytes".
Codec::Bytes ReadAsset(const std::string& folder, const char* name) {
    const std::string path = folder + "/" + name + ".bytes";
    // Binary mode matters where text mode translates line ends, which would change bytes inside
    // the records.
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("The table " + path + " can't be read.");
    // Stream buffer iterators take each byte as it is and skip no white space; the empty braces
    // are the end of the stream.
    return {std::istreambuf_iterator<char>(file), {}};
}

template <class T>
std::vector<T> Load(const std::string& folder, const char* name) {
    // The bytes have a variable of their own so that they outlive the row views, which are decoded
    // one after another in the loop.
    const Codec::Bytes asset = ReadAsset(folder, name);
    std::vector<T> rows;
    for (const Codec::ByteView row : Codec::SplitRows(asset))
        rows.push_back(Codec::Decode<T>(row));
    return rows;
}
template <class T>
Table<T> Load(const std::string& folder, const char* name, int32_t T::* key) {
    // The inner call passes no key and so picks the overload above. Callers needn't name T, as it
    // follows from the member pointer: &ItemTemplate::Id makes it ItemTemplate.
    return Table<T>(Load<T>(folder, name), key);
}

}  // namespace

using namespace Template;

// The names are those of the files, odd spellings included, so a changed letter looks for another
// file. The key need not be an id: level tables are found by their level, prices by a count. The
// global settings are one record and are decoded without being split into rows. Fights lie beside
// the given folder, not in it. The members are initialized in the order of their declaration in
// the struct, which this list follows.
Tables::Tables(const std::string& folder)
    : m_global(Codec::Decode<GlobalConfigTemplate>(ReadAsset(folder, "GlobalConfig"))),
      m_heroes(Load(folder, "HerosConfig", &HeroTemplate::Id)),
      m_heroClasses(Load(folder, "HeroClasssConfig", &HeroClassTemplate::Id)),
      m_heroLevels(Load(folder, "HeroLevelsConfig", &HeroLevelTemplate::Level)),
      m_heroGrowths(Load<HeroGrowthTemplate>(folder, "HeroGrowthsConfig")),
      m_items(Load(folder, "ItemsConfig", &ItemTemplate::Id)),
      m_gear(Load(folder, "EquipValuesConfig", &EquipValueTemplate::LevelId)),
      m_gearLevels(Load(folder, "EquipLevelsConfig", &EquipLevelTemplate::Id)),
      m_gearUpgrades(Load(folder, "EquipUpgratesConfig", &EquipUpgrateTemplate::Id)),
      m_artifacts(Load(folder, "ArtifactsConfig", &ArtifactTemplate::Id)),
      m_playerLevels(Load(folder, "PlayerLevelsConfig", &PlayerLevelTemplate::Level)),
      m_vipLevels(Load(folder, "VIPLevelsConfig", &VIPLevelTemplate::Level)),
      m_chapters(Load(folder, "ChaptersConfig", &ChapterTemplate::ID)),
      m_stages(Load(folder, "DuplicatesConfig", &DuplicateTemplate::ID)),
      m_treasures(Load(folder, "DuplicateTreasuresConfig", &DuplicateTreasureTemplate::TreasureId)),
      m_idleRewards(Load(folder, "HangUpsConfig", &HangUpTemplate::ID)),
      m_survivalTasks(Load(folder, "SurvivalDulicateTasksConfig", &SurvivalDulicateTaskTemplate::Id)),
      m_mazeRooms(Load(folder, "MazesConfig", &MazeTemplate::Id)),
      m_mazeDebuffs(Load(folder, "MazeDebuffsConfig", &MazeDebuffTemplate::Id)),
      m_arenaRewards(Load(folder, "PvpRankRewardsConfig", &PvpRankRewardTemplate::Id)),
      m_links(Load(folder, "MindlinksConfig", &MindlinkTemplate::Count)),
      m_mateGroups(Load(folder, "MateGroupsConfig", &MateGroupTemplate::Id)),
      m_draws(Load(folder, "DrawsConfig", &DrawTemplate::Id)),
      m_drawGroups(Load(folder, "DrawGroupsConfig", &DrawGroupTemplate::Id)),
      m_shops(Load(folder, "ShopsConfig", &ShopTemplate::Id)),
      m_goods(Load(folder, "GoodssConfig", &GoodsTemplate::GoodsId)),
      m_goodsContents(Load(folder, "GoodsContentsConfig", &GoodsContentTemplate::ContentId)),
      m_payIds(Load(folder, "GoodsPayIdsConfig", &GoodsPayIdTemplate::ShopId)),
      m_offers(Load(folder, "TimeLimitTriggersConfig", &TimeLimitTriggerTemplate::Id)),
      m_countPrices(Load(folder, "CountPricesConfig", &CountPriceTemplate::Count)),
      m_stores(Load(folder, "ExchangeStoresConfig", &ExchangeStoreTemplate::Id)),
      m_storeGoods(Load(folder, "ExchangeStoreDrawsConfig", &ExchangeStoreDrawTemplate::Id)),
      m_tasks(Load(folder, "TasksConfig", &TaskTemplate::ID)),
      m_taskBoxes(Load(folder, "TaskPointRewardsConfig", &TaskPointRewardTemplate::ID)),
      m_activities(Load(folder, "ActivitysConfig", &ActivityTemplate::Id)),
      m_activityChapters(Load(folder, "ActivityChaptersConfig", &ActivityChapterTemplate::ChapterId)),
      m_clubs(Load(folder, "BountyClubsConfig", &BountyClubTemplate::Id)),
      m_functions(Load(folder, "UnlockFunctionsConfig", &UnlockFunctionTemplate::Id)),
      m_bountyLevels(Load(folder, "BountyLevelsConfig", &BountyLevelTemplate::Level)),
      m_bounties(Load(folder, "BountyQuestsConfig", &BountyQuestTemplate::Id)),
      m_guides(Load(folder, "GuidesConfig", &GuideTemplate::Id)),
      m_fights(LoadFights(folder + "/../Fights")) {}

}  // namespace VelmorGames::LocalServer
