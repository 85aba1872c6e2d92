#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "config/ConfigHost.h"
#include "config/IdMap.h"
#include "config/ServerInfo.h"
#include "config/Templates.h"
#include "tables/global.h"
#include "tables/items.h"
#include "tables/modes.h"
#include "tables/skills.h"

namespace VelmorGames {

template <class T>
using RecordList = std::vector<const T*>;

// The registry of all design data: every table, the links between them, and the lookups that the game asks.
//
//     const Template::ItemTemplate* item = ConfigManager::Instance().FindItemTemplate(id);
//
// A lookup answers null, 0 or an empty list for what it doesn't find, and nothing logs. Lists are in table
// order. Records stay where they are as long as the process lives, also across a second load. Main thread
// only.
class ConfigManager {
public:
    static ConfigManager& Instance();
    // Forgets everything, records included: tests begin with it.
    static void Renew();
    // The design constants. Null until they are loaded.
    static const Template::GlobalConfigTemplate* Global() { return Instance().m_globalConfig; }

    ConfigManager(const ConfigManager&) = delete;
    ConfigManager& operator=(const ConfigManager&) = delete;

    // The host must outlive the registry, or be taken out again with null.
    void SetHost(ConfigHost* host) { m_host = host ? host : &s_noHost; }
    ConfigHost& Host() const { return *m_host; }

    // --- Loading. One pass: BeginLoad, LoadAsset for every asset in any order, EndLoad.
    void BeginLoad();
    // An asset that isn't a table of ours is passed over. A damaged one is logged and fails the pass.
    void LoadAsset(std::string_view name, Codec::ByteView bytes);
    // True when everything has arrived and could be read. Only then monsters become heroes and shops take
    // their prices; what could be read stays in either case.
    bool EndLoad(bool hasContentArrived);

    // The highest hero quality.
    int32_t HeroMaxQulity() const { return m_heroMaxQulity; }
    // Nothing happens if there is a hero of that number.
    void AddHeroTemplate(std::unique_ptr<Template::HeroTemplateX> hero);

    // --- One record by its number; the record's type is in the name.
    auto FindHeroTemplate(int32_t id) const { return m_heroMap.Find(id); }
    auto FindHeroClassTemplate(int32_t id) const { return m_heroClassMap.Find(id); }
    auto FindHeroLevelTemplate(int32_t level) const { return m_heroLevelMap.Find(level); }
    auto FindMonsterLevelTemplate(int32_t id) const { return m_monsterLevelMap.Find(id); }
    auto FindAttributeTemplate(int32_t id) const { return m_attributeMap.Find(id); }
    auto FindSkillTemplate(int32_t id) const { return m_skillMap.Find(id); }
    auto FindBuffTemplate(int32_t id) const { return m_buffMap.Find(id); }
    auto FindEffectTemplate(int32_t id) const { return m_effectMap.Find(id); }
    auto FindItemTemplate(int32_t id) const { return m_itemMap.Find(id); }
    auto FindTextTemplate(int32_t id) const { return m_textMap.Find(id); }
    auto FindFactionTemplate(int32_t id) const { return m_factionMap.Find(id); }
    auto FindProfessionTemplate(int32_t id) const { return m_professionMap.Find(id); }
    auto FindEquipTemplate(int32_t id) const { return m_equipMap.Find(id); }
    auto FindEquipLevelTemplate(int32_t id) const { return m_equipLevelMap.Find(id); }
    auto FindEquipValueTemplate(int32_t levelId) const { return m_equipValueMap.Find(levelId); }
    auto FindEquipUpgrateTemplate(int32_t id) const { return m_equipUpgrateMap.Find(id); }
    auto FindChapterTemplateX(int32_t id) const { return m_chapterMap.Find(id); }
    auto GetChapterTemplate(int32_t id) const { return m_chapterMap.Find(id); }
    auto FindDuplicateDesignTemplate(int32_t id) const { return m_duplicateDesignMap.Find(id); }
    auto FindDuplicateTreasureTemplate(int32_t id) const { return m_duplicateTreasureMap.Find(id); }
    auto FindTrainningDuplicateTemplate(int32_t id) const { return m_trainningDuplicateMap.Find(id); }
    auto FindTrainningHeroTemplate(int32_t id) const { return m_trainningHeroMap.Find(id); }
    auto FindStoryTemplate(int32_t id) const { return m_stroyMap.Find(id); }
    auto FindPlayerLevelTemplate(int32_t level) const { return m_playerLevelMap.Find(level); }
    auto FindHangUpTemplate(int32_t id) const { return m_hangUpMap.Find(id); }
    auto FindMindLinkTemplate(int32_t count) const { return m_mindLinkMap.Find(count); }
    auto FindTaskTemplate(int32_t id) const { return m_taskMap.Find(id); }
    auto FindTaskPointRewardTemplate(int32_t id) const { return m_taskPointRewardMap.Find(id); }
    auto FindShopTemplate(int32_t shopId) const { return m_shopMap.Find(shopId); }
    auto FindGoodsTemplate(int32_t goodsId) const { return m_goodsMap.Find(goodsId); }
    auto FindContentTemplate(int32_t contentId) const { return m_goodsContentMap.Find(contentId); }
    auto FindExchangeStoreTemplate(int32_t id) const { return m_exchangeStoreMap.Find(id); }
    auto FindExchangeStoreDrawTemplate(int32_t id) const { return m_exchangeStoreDrawMap.Find(id); }
    auto GetActivityChapter(int32_t chapterId) const { return m_activtiyChapterMap.Find(chapterId); }
    auto FindActivityTemplate(int32_t id) const { return m_activtiyMap.Find(id); }
    auto FindCountPriceTemplate(int32_t count) const { return m_countPriceMap.Find(count); }
    auto FindAssignHeroTemplate(int32_t id) const { return m_assignHeroMap.Find(id); }
    auto FindGuideTemplate(int32_t id) const { return m_guideMap.Find(id); }
    auto FindTrapTemplate(int32_t id) const { return m_trapMap.Find(id); }
    auto FindFunctionTemplate(Template::UnlockFunctionType type) const {
        return m_unlockFunctionMap.Find(static_cast<int32_t>(type));
    }
    auto FindBountyClubTemplate(int32_t id) const { return m_bountyClubMap.Find(id); }
    auto FindBountyQuestTemplate(int32_t taskId) const { return m_bountyQuestMap.Find(taskId); }
    auto FindBountyLevelTemplate(int32_t level) const { return m_bountyLevelMap.Find(level); }
    auto FindPvpRankRewardTemplate(int32_t id) const { return m_pvpRankRewardMap.Find(id); }
    auto FindVIPLevelTemplate(int32_t level) const { return m_vipLevelMap.Find(level); }
    auto FindTimeLimitTriggerTemplate(int32_t id) const { return m_timeLimitTriggerMap.Find(id); }
    auto FindMateGroupTemplate(int32_t id) const { return m_mateGroupMap.Find(id); }
    auto FindDrawGroupTemplate(int32_t id) const { return m_drawGroupMap.Find(id); }
    auto FindMazeTemplate(int32_t id) const { return m_mazeMap.Find(id); }
    auto FindMazeDebuffTemplate(int32_t id) const { return m_mazeDebuffMap.Find(id); }
    auto FindArtifactTemplate(int32_t id) const { return m_artifactMap.Find(id); }
    auto FindArtifactEffectTemplate(int32_t id) const { return m_artifactEffectMap.Find(id); }
    auto GetElementalBuffTemplate(int32_t num) const { return m_elementalBuffMap.Find(num); }
    auto GetNPCTemplate(int32_t id) const { return m_npcMap.Find(id); }

    // --- One record by several numbers.
    const Template::SkillLevelTemplate* FindSkillLevelTemplate(int32_t id, int32_t level) const;
    const Template::ElementalRestraintTemplate* FindRestraintTemplate(int32_t attacker,
                                                                      int32_t defender) const;
    const Template::EquipValueTemplate* FindEquipValueTemplate(int32_t profession, int32_t slot,
                                                               int32_t quality, int32_t level) const;
    const Template::MailTextTemplate* FindMailTextTemplate(int32_t type, int32_t activeChapterId) const;
    // Empty when the shop has none.
    const std::string& FindShopPayId(int32_t shopId) const;

    // --- Whole tables.
    const IdMap<const Template::AttributeTemplate>& GetAttributeTemplate() const { return m_attributeMap; }
    const IdMap<const Template::ItemTemplate>& GetItemTemplateMap() const { return m_itemMap; }
    const IdMap<const Template::ChapterTemplateX>& GetChapterTemplates() const { return m_chapterMap; }
    // Null for an unknown chapter.
    const IdMap<const Template::DuplicateTemplateX>* GetDictDuplicateTemplateByChapterId(
        int32_t chapterId) const;
    RecordList<Template::HeroLevelTemplate> GetHeroLevelTemplates() const;
    RecordList<Template::HeroGrowthTemplate> GetHeroGrowthTemplates() const;
    RecordList<Template::HeroClassTemplate> GetHeroClassTemplates() const;
    RecordList<Template::CardPackageTemplate> GetCardPackageTemplates() const;
    RecordList<Template::StoryTemplateExt> GetStoryTemplates() const;
    RecordList<Template::ShopTemplateX> GetPayIdTemplates() const;
    RecordList<Template::ActivityChapterTemplate> GetActivityChapter() const;
    RecordList<Template::PvpTeamBuffTemplate> GetPvpTeamBuffTemplates() const;
    RecordList<Template::MindlinkTemplate> GetMindLinkTemplate() const;
    // Chapter by chapter.
    RecordList<Template::DuplicateTemplateX> GetDuplicateTemplates() const;

    // --- Some rows of a table.
    RecordList<Template::HeroTemplateX> GetExposeHeroTemplates() const;
    RecordList<Template::DrawTemplate> GetWishDrawTemplates() const;
    // Above the old level, up to the next one.
    RecordList<Template::HeroLevelTemplate> GetHeroLevelTemplates(int32_t oldLevel, int32_t nextLevel) const;
    RecordList<Template::EquipTemplate> GetDefaultHeroEquips(int32_t heroId) const;
    // The steps that a piece of this level and class has already taken.
    RecordList<Template::EquipLevelTemplate> GetEquipLevelTemplates(int32_t level, int32_t maxLevel,
                                                                    int32_t classLevel) const;
    RecordList<Template::EquipUpgrateTemplate> GetEquipUpgrateTemplate(int32_t profession,
                                                                       int32_t quality) const;
    RecordList<Template::StoryTemplateExt> GetStoryTemplates(int32_t storyId) const;
    RecordList<Template::ExchangeStoreTemplate> FindExchangeStoreTemplatesByType(int32_t type) const;
    RecordList<Template::TaskTemplate> GetTaskTemplates(int32_t type) const;
    RecordList<Template::TaskPointRewardTemplate> GetTaskPointRewardTemplates(int32_t type) const;
    // Every shop for a group below 1.
    RecordList<Template::ShopTemplateX> GetShopTemplates(int32_t group) const;
    // Every activity for a chapter below 1.
    RecordList<Template::ActivityTemplate> GetActivities(int32_t chapterId) const;
    RecordList<Template::GuideTemplate> FindGuideChildTemplates(int32_t parentId) const;
    RecordList<Template::GoodsTemplate> GetGoodsTemplates(int32_t shopId) const;
    // What the player may choose from.
    RecordList<Template::GoodsContentTemplate> FindContentTemplateByGoodsId(int32_t goodsId) const;
    RecordList<Template::BountyClubTemplate> FindBountyClubTemplateByActivityChapterId(int32_t chapterId,
                                                                                       int32_t level) const;
    RecordList<Template::PvpRankRewardTemplate> FindPvpRankRewardTemplateByType(int32_t type) const;
    RecordList<Template::BountyQuestTemplate> GetBountyQuestTemplate(int32_t type) const;
    RecordList<Template::SurvivalDulicateTaskTemplate> GetSurvivalDulicateTaskTemplate(
        int32_t duplicateId) const;
    // In the order of Sort.
    RecordList<Template::PvpAITemplate> GetPvpAIsTemplate(int32_t ai) const;
    // The chapters that this one opens; one that names it twice comes twice.
    std::vector<int32_t> FinishGetNextChapters(int32_t chapterId) const;

    // --- The first row that matches.
    const Template::HeroGrowthTemplate* FindHeroGrowthTemplate(int32_t level) const;
    // The lowest hero level that goes with such a piece.
    const Template::HeroLevelTemplate* FindHeroLevelTemplate4Equip(int32_t equipQuality,
                                                                   int32_t equipStar) const;
    const Template::EquipTemplate* FindEquipTemplate(int32_t roleID, int32_t part, int32_t quality,
                                                     int32_t level) const;
    const Template::EquipDisplayTemplate* FindEquipDisplayTemplate(int32_t profession,
                                                                   int32_t position) const;
    const Template::StoryTemplateExt* FindStoryTemplateFirst(int32_t storyId) const;
    const Template::ShopTemplateX* FindShopTemplate(std::string_view payId) const;
    int32_t FindShopId(std::string_view payId) const;
    int32_t GetShopOrderByGroup(int32_t group) const;
    const Template::PvpTemplate* FindPvpTemplate() const;
    const Template::PvpTemplate* FindPvpTemplateByDuplicateId(int32_t duplicateId) const;
    const Template::PvpRankRewardTemplate* FindPvpRankRewardTemplate(int32_t rank, int32_t type) const;
    int32_t GetBountyLevel(int32_t personalNum, int32_t teamNum) const;
    auto FindDuplicateTemplateXById(int32_t id) const { return m_duplicateMap.Find(id); }
    auto FindDuplicateTemplate(int32_t id) const { return m_duplicateMap.Find(id); }

    // --- Worked out.
    // Levels of a skill, of which the tables may have nine.
    int32_t FindSKillMaxLevel(int32_t id) const;
    // Every profession has the levels of the first. 0 when there is no such piece.
    int32_t GetEquipMaxLevel(int32_t profession, int32_t slot, int32_t quality) const;
    int32_t GetEquipMaxLevel(const Template::EquipTemplate& equip) const;
    int32_t GetEquipLevelCountMaterialCost(int32_t classId) const;
    // From all the experience that a player has: the level, and what is left within it.
    int64_t GetCurRemainPlayerExp(int64_t expTotal, int32_t& level) const;
    // What the next mind-link seats cost as far as `have` goes, and how many those are.
    int32_t FIndMindLinkTemplateCost(int32_t have, int32_t unlockCount, bool isDiamond, int32_t& count) const;
    // `random(n)` gives a number from 0 to below n.
    const Template::TipTemplate* GetRandomTipTemplate(const std::function<int32_t(int32_t)>& random) const;
    int32_t GetCountPriceMax() const;
    // Place among the campaign's chapters and among all common stages, from 1; 0 when it isn't one.
    int32_t GetAccumulativeChapterById(int32_t id) const;
    int32_t GetAccumulativeDuplicateById(double id) const;
    // What an artifact of this family does at its highest star; null for an unknown effect.
    RecordList<Template::ArtifactEffectTemplate> FindArtifactFullEffectTemplate(int32_t id) const;

    // --- Game servers.
    // The first one of an id stays.
    void AddServer(ServerInfo item);
    // In the order added.
    std::vector<const ServerInfo*> GetServerList() const;
    const ServerInfo* GetServerByRealmId(int32_t realmId) const;
    // Where to log in unless the player chooses: that realm, else the server nearest to the device's offset
    // from UTC in whole hours. Null without servers.
    const ServerInfo* GetCommandServer(int32_t realmId, int32_t userZone) const;

    // --- Prices in the player's own currency, asked of the store twenty at a time.
    void TryGetGoodsLocalInfo();
    // Asks for all at once.
    void GetGoodsLocalInfo();
    // Every frame, with its scaled time.
    void UpdateGoodsLocalInfo(float seconds);

private:
    static constexpr int32_t OTHER_CHANNEL = -1;  // payment ids of stores that we don't sell in

    ConfigManager() = default;
    static std::unique_ptr<ConfigManager> s_instance;

    using Loader = void (ConfigManager::*)(Codec::ByteView);
    static const std::unordered_map<std::string_view, Loader>& Loaders();

    // How the rows of a table are read, made, dropped and numbered, whatever their type.
    struct Table {
        const ConfigGenerator::RowType& m_row;
        void* (*m_make)(size_t count);
        void (*m_drop)(void* records);
        int32_t (*m_key)(const void* record);
    };
    // The first row of a key stays.
    void LoadRows(IdIndex& map, const Table& table, Codec::ByteView bytes);

    template <class T>
    std::vector<T>& Keep(std::vector<T>&& records);
    template <class T, class Key>
    void LoadTemplate(IdMap<const T>& map, Codec::ByteView bytes, Key key);
    template <auto MAP>
    void LoadTable(Codec::ByteView bytes);

    void LoadGlobalConfig(Codec::ByteView bytes);
    void LoadHeroClasssConfig(Codec::ByteView bytes);
    void LoadHeroGrowthsConfig(Codec::ByteView bytes);
    void LoadGoodsPayIdsConfig(Codec::ByteView bytes);
    void LoadStorysConfig(Codec::ByteView bytes);
    void LoadChaptersConfig(Codec::ByteView bytes);
    void LoadDuplicatesConfig(Codec::ByteView bytes);
    void LoadWaveConfig(Codec::ByteView bytes);
    void IndexDuplicates();
    void IndexWaves();

    static ConfigHost s_noHost;
    ConfigHost* m_host = &s_noHost;

    // Whatever was loaded, by any pass: the maps point into it.
    std::vector<std::shared_ptr<void>> m_kept;
    bool m_hasFailed = false;

    // Stages wait for their chapters, and waves for their stages.
    bool m_hasChapters = false;
    bool m_hasDuplicates = false;
    std::vector<Template::DuplicateTemplate> m_heldDuplicates;
    std::vector<Template::WaveTemplate> m_heldWaves;

    const Template::GlobalConfigTemplate* m_globalConfig = nullptr;
    int32_t m_heroMaxQulity = 0;

    IdMap<const Template::HeroTemplateX> m_heroMap;
    IdMap<const Template::HeroClassTemplate> m_heroClassMap;
    IdMap<const Template::AssignHeroTemplate> m_assignHeroMap;
    IdMap<const Template::ElementalRestraintTemplate> m_realmRestraintMap;
    IdMap<const Template::MonsterTemplateX> m_monsterMap;
    IdMap<const Template::MonsterLevelTemplate> m_monsterLevelMap;
    IdMap<const Template::SkillTemplate> m_skillMap;
    IdMap<const Template::BuffTemplate> m_buffMap;
    IdMap<const Template::EffectTemplate> m_effectMap;
    IdMap<const Template::HeroLevelTemplate> m_heroLevelMap;
    IdMap<const Template::HeroGrowthTemplate> m_heroGrowthMap;
    IdMap<const Template::ItemTemplate> m_itemMap;
    IdMap<const Template::SkillLevelTemplate> m_skillLevelMap;
    IdMap<const Template::AttributeTemplate> m_attributeMap;
    IdMap<const Template::TextTemplate> m_textMap;
    IdMap<const Template::EquipTemplate> m_equipMap;
    IdMap<const Template::ElementalTemplate> m_factionMap;
    IdMap<const Template::ProfessionTemplate> m_professionMap;
    IdMap<const Template::TaskTemplate> m_taskMap;
    IdMap<const Template::TaskPointRewardTemplate> m_taskPointRewardMap;
    IdMap<const Template::ShopTemplateX> m_shopMap;
    IdMap<const Template::GoodsTemplate> m_goodsMap;
    IdMap<const Template::GoodsPayIdTemplate> m_goodsPayIdMap;
    IdMap<const Template::GoodsContentTemplate> m_goodsContentMap;
    IdMap<const Template::EquipDisplayTemplate> m_equipDisplayMap;
    IdMap<const Template::EquipLevelTemplate> m_equipLevelMap;
    IdMap<const Template::EquipValueTemplate> m_equipValueMap;
    IdMap<const Template::EquipUpgrateTemplate> m_equipUpgrateMap;
    IdMap<const Template::ChapterTemplateX> m_chapterMap;
    IdMap<const Template::DuplicateTemplateX>
        m_duplicateMap;  // of all chapters; the first that holds a number
    IdMap<const Template::DuplicateDesignTemplate> m_duplicateDesignMap;
    IdMap<const Template::DuplicateTreasureTemplateX> m_duplicateTreasureMap;
    IdMap<const Template::TrainningDuplicateTemplate> m_trainningDuplicateMap;
    IdMap<const Template::TrainningHeroTemplate> m_trainningHeroMap;
    IdMap<const Template::StoryTemplateExt> m_stroyMap;
    IdMap<const Template::PlayerLevelTemplate> m_playerLevelMap;
    IdMap<const Template::HangUpTemplate> m_hangUpMap;
    IdMap<const Template::MindlinkTemplate> m_mindLinkMap;
    IdMap<const Template::CardPackageTemplate> m_cardPackageMap;
    IdMap<const Template::TrapTemplate> m_trapMap;
    IdMap<const Template::DrawTemplate> m_drawTemplateMap;
    IdMap<const Template::GuideTemplate> m_guideMap;
    IdMap<const Template::ExchangeStoreTemplate> m_exchangeStoreMap;
    IdMap<const Template::ExchangeStoreDrawTemplate> m_exchangeStoreDrawMap;
    IdMap<const Template::ActivityChapterTemplate> m_activtiyChapterMap;
    IdMap<const Template::ActivityTemplate> m_activtiyMap;
    IdMap<const Template::CountPriceTemplate> m_countPriceMap;
    IdMap<const Template::BountyClubTemplate> m_bountyClubMap;
    IdMap<const Template::PvpTemplate> m_pvpMap;
    IdMap<const Template::PvpRankRewardTemplate> m_pvpRankRewardMap;
    IdMap<const Template::PvpTeamBuffTemplate> m_pvpTeamBuffMap;
    IdMap<const Template::VIPLevelTemplate> m_vipLevelMap;
    IdMap<const Template::TimeLimitTriggerTemplate> m_timeLimitTriggerMap;
    IdMap<const Template::BountyQuestTemplate> m_bountyQuestMap;
    IdMap<const Template::BountyLevelTemplate> m_bountyLevelMap;
    IdMap<const Template::MateGroupTemplate> m_mateGroupMap;
    IdMap<const Template::MailTextTemplate> m_mailTextMap;
    IdMap<const Template::DrawGroupTemplate> m_drawGroupMap;
    IdMap<const Template::MazeTemplate> m_mazeMap;
    IdMap<const Template::MazeDebuffTemplate> m_mazeDebuffMap;
    IdMap<const Template::ArtifactTemplate> m_artifactMap;
    IdMap<const Template::ArtifactEffectTemplate> m_artifactEffectMap;
    IdMap<const Template::SurvivalDulicateTaskTemplate> m_survivalDulicateTaskMap;
    IdMap<const Template::UnlockFunctionTemplateX> m_unlockFunctionMap;
    IdMap<const Template::PvpAITemplate> m_pvpAIMap;
    IdMap<const Template::ElementalBuffTemplate> m_elementalBuffMap;
    IdMap<const Template::NPCTemplate> m_npcMap;
    IdMap<const Template::TipTemplate> m_tipMap;

    IdMap<const ServerInfo> m_serverInfoMap;
    bool m_goodsLocalStart = false;
    float m_goodsLocalTimer = 0;
};

}  // namespace VelmorGames
