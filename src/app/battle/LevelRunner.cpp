/*
 * Plays a single level over and over with a player made up on the spot. Once the configuration is
 * loaded, StartLevel reads the level's design, builds the player anew and opens either a stage or
 * an arena fight, depending on the design's scene. The runner offers itself as the SceneFlow, so
 * requests for the entry or the lobby lead back to StartLevel. Results are answered by small
 * functions in the settings instead of a server.
 */
#include "app/battle/LevelRunner.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "battle/arena/PVPPlayer.h"
#include "battle/flow/LevelBuilder.h"
#include "battle/flow/PVEPlayer.h"
#include "codec/Base64.h"
#include "codec/Codec.h"
#include "config/ConfigManager.h"
#include "config/service/ConfigService.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameManager.h"
#include "platform/app/Application.h"
#include "platform/data/Records.h"
#include "platform/store/Store.h"
#include "session/model/Artifact.h"
#include "session/model/Card.h"
#include "session/model/Me.h"
#include "session/model/Skill.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {

namespace {
constexpr const char* PLAYER_ID = "001";
constexpr const char* OPPONENT_ID = "002";
constexpr int RECORD_SPEED = 6;  // there is little to do but to wait for its end
constexpr std::string_view ARENA_SCENES[] = {GameDefines::SCENE_PVP, "SC_PVP"};
// One of each profession.
constexpr int USUAL_HEROES[] = {101001, 102001, 103001, 104001, 105001, 106001};

struct TestCards {
    std::vector<LevelRunner::CardData> CardDatas;
    void Describe(Description& d) { d.Field("CardDatas", CardDatas); }
};

// Keeps a name from the settings to one step of a path, so that ReadReport stays in its folder. An
// empty name, as when the setting is missing, fails too.
bool IsPlainName(const std::string& name) {
    return !name.empty() && name != "." && name != ".." && name.find_first_of("/\\") == std::string::npos;
}
}  // namespace

void LevelRunner::CardData::Describe(Description& d) {
    // These names are the keys in the stored JSON, so the spelling of SycnSkillLevel has to stay
    // as it is for stored cards to be understood.
    d.Field("Id", Id).Field("Level", Level).Field("Quality", Quality).Field("SycnSkillLevel", SycnSkillLevel);
    d.Field("SkillsLevel", SkillsLevel).Field("SyncEquip", SyncEquip).Field("EquipsQuality", EquipsQuality);
    d.Field("EquipsStar", EquipsStar).Field("RelicId", RelicId).Field("RelicStar", RelicStar);
}
void LevelRunner::AddCard(int id, int level) {
    CardData& card = m_card.emplace_back();
    card.Id = id;
    card.Level = level;
}

const std::vector<PropertyModifier>* LevelRunner::GetPropertyModifiers(int cardId) const {
    const auto it = m_propertyModifiers.find(cardId);
    return it == m_propertyModifiers.end() ? nullptr : &it->second;
}

void LevelRunner::OnCreated() {
    SceneFlow::Provide(this);
    OnEvent<ConfigLoadedEvent>()
        .Subscribe([this](const ConfigLoadedEvent& event) {
            // After a failed load no level is started, since everything below relies on the
            // tables.
            if (!event.HasError) StartLevel();
        })
        .EndWith(Disposer());
}
void LevelRunner::OpenEntry() {
    // With the tables already there the level starts at once. Otherwise only loading is begun, and
    // the subscription in OnCreated starts the level when ConfigLoadedEvent arrives. The cast
    // gives both branches the type void.
    ConfigManager::Global() ? StartLevel()
                            : static_cast<void>(Start(ConfigService::Instance()->LoadAllConfigs()));
}
void LevelRunner::OpenLobby(const std::string& /*screen*/) {
    UIViewManager::Instance()->ShowLoading([this] { StartLevel(); });
}

void LevelRunner::StartLevel() {
    // A level set by SetLevel goes before the stored one; 510103 leads to "Levels/510103".
    const std::string level = m_level.empty() ? platform::Store::GetText(TEST_LEVEL, "") : m_level;
    const std::string path = "Levels/" + level;
    const std::shared_ptr<LevelDesign> design = LevelBuilder::Load(path);
    if (!design) return;
    // Has to come before the fight is opened, because StartArena takes Me as its first player. A
    // design without a recommended level still gives heroes of level 1.
    BuildPlayer(std::max(design->RecommendedLevel, 1));
    std::ranges::count(ARENA_SCENES, design->SceneName) ? StartArena(*design, path)
                                                        : StartStage(*design, path);
}

// Fills in what stage and arena settings have in common. A design that names no scene gets a
// fallback, and the stored speed is raised to at least 1.
template <class Settings>
std::shared_ptr<Settings> LevelRunner::MakeSettings(const LevelDesign& design, const std::string& path) {
    const auto settings = std::make_shared<Settings>();
    settings->Name = design.SceneName.empty() ? "SC_Chapter01" : design.SceneName;
    settings->LevelDesignPath = path;
    settings->DuplicateId = design.DuplicateID;
    settings->Template = ConfigManager::Instance().FindDuplicateTemplate(design.DuplicateID);
    settings->PlaySpeed = std::max(platform::Store::GetInt(GameDefines::PREFS_PLAYER_BATTLE_SPEED, 1), 1);
    settings->SetNeedLoadSceneObject(true);
    return settings;
}
void LevelRunner::StartStage(const LevelDesign& design, const std::string& path) {
    const auto settings = MakeSettings<PVESettings>(design, path);
    settings->BattleMode = BattleMode::PVENormal;
    // A report that could be read turns the stage into a replay, fought automatically at
    // RECORD_SPEED. Without one the player fights at the stored speed.
    settings->ReportData = ReadReport();
    settings->IsAutoFight = !settings->ReportData.empty();
    if (settings->IsAutoFight) settings->PlaySpeed = RECORD_SPEED;
    settings->AnswerResult = [](bool isWin) {
        return Protocol::S2CDuplicateBattleEndAck{
            .Code = Protocol::S2CDuplicateBattleBeginAck::ResultCode::Success,
            .IsWin = isWin,
            .Star = isWin ? 3 : 0};
    };
    GameManager::Instance()->OpenPlayer<PVEPlayer>(settings);
}
// Against the same heroes.
void LevelRunner::StartArena(const LevelDesign& design, const std::string& path) {
    const auto settings = MakeSettings<PVPSettings>(design, path);
    settings->BattleMode = BattleMode::PVPNormal;
    // The count goes up with every fight, giving "test-1", then "test-2", so that no two fights of
    // this runner share a token.
    settings->BattleToken = "test-" + std::to_string(++m_fights);
    settings->Player1 = Me::Instance()->shared_from_this();
    settings->Player1Id = settings->WatchPlayerId = PLAYER_ID;
    settings->Player2 = std::make_shared<Player>();
    settings->Player2->ID = settings->Player2Id = OPPONENT_ID;
    settings->AnswerResult = [](bool isWin) {
        return Protocol::S2CPvpBattleEndAck{.Code = Protocol::S2CPvpBattleBeginAck::ResultCode::Success,
                                            .IsWin = isWin};
    };
    GameManager::Instance()->OpenPlayer<PVPPlayer>(settings);
}

// --- The player

void LevelRunner::BuildPlayer(int level) {
    // Each start begins with a fresh Me; otherwise the cards of the last round would still be
    // there and be given again.
    Me::Destroy();
    Me& me = *Me::Instance();
    me.Initialize();
    me.ID = PLAYER_ID;
    std::vector<CardData> cards = m_card;
    try {
        TestCards stored;
        if (const std::string text = platform::Store::GetText(TEST_CARDS, ""); !text.empty()) {
            platform::FromJson(text, stored);
        }
        // Reached only if the whole text could be read. After a format error none of the stored
        // cards are taken, while those from AddCard stay.
        cards.insert(cards.end(), stored.CardDatas.begin(), stored.CardDatas.end());
    } catch (const platform::FormatError& error) {
        m_logger.ErrorFormat("{0}: {1}", TEST_CARDS, error.what());
    }
    // The level handed in is meant for these stand-by heroes alone; cards from AddCard or the
    // settings keep their own.
    if (cards.empty()) {
        for (const int id : USUAL_HEROES) {
            CardData& card = cards.emplace_back();
            card.Id = id;
            card.Level = level;
        }
    }
    for (const CardData& card : cards)
        GiveCard(me, card);
}

void LevelRunner::GiveCard(Me& me, const CardData& data) const {
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(data.Id, me.shared_from_this());
    // An id without a template is passed over, and the other cards are still given.
    if (!card) return;
    const ConfigManager& config = ConfigManager::Instance();
    // The card isn't in the list yet, so the count before adding serves as its number: 0 for the
    // first, 1 for the next.
    card->LocalId = me.CardList().Count();
    card->SetLevel(std::max(1, data.Level));
    // Quality is only ever raised; a hero whose template starts higher keeps that.
    if (card->Quality() < data.Quality) card->SetQuality(data.Quality);
    if (data.SycnSkillLevel) {
        card->SetLevelAndRefreshSkills(card->Level());
    } else {
        const auto& skills = card->Template()->Skills;
        // Numbers and skills are paired by position, and the shorter list sets the end: three
        // numbers for five skills set the first three only.
        for (size_t i = 0; i < std::min(data.SkillsLevel.size(), skills.size()); ++i) {
            const std::shared_ptr<Skill> skill = Skill::CreateFromTemplate(skills[i].SkillId);
            if (!skill) {
                m_logger.ErrorFormat("找不到技能[{0}]", skills[i].SkillId);
                continue;
            }
            skill->SetLevel(data.SkillsLevel[i]);
            card->EquipSkill(skill);
        }
    }
    // Looks up the piece for the hero's profession. A missing row is logged only where the level
    // table promised one; for hand-written numbers the slot silently stays empty.
    const auto equip = [&](int slot, int quality, int star, bool isExpected) {
        const auto* const row = config.FindEquipValueTemplate(card->Profession(), slot, quality, star);
        if (row) {
            card->EquipEquipment(Equip::Create(row->RegistryKey()));
        } else if (isExpected) {
            m_logger.ErrorFormat("找不到装备，职业：{0}，部位：{1}，品质：{2}，星级：{3}", card->Profession(),
                                 slot, quality, star);
        }
    };
    if (data.SyncEquip) {
        const auto* const row = config.FindHeroLevelTemplate(data.Level);
        // Every slot gets the class and star that the table gives for this level. Without a row,
        // or with one that has no equipment, the loop doesn't run at all.
        for (int slot = 1; row && row->Equipment && slot <= Card::CARD_EQUIP_COUNT; ++slot) {
            equip(slot, row->Equipment->ClassId, row->Equipment->Star, true);
        }
    } else {
        // Index 0 is slot 1. Qualities 3, 0, 4 with stars 1, 0, 2 fill slot 1 with quality 3 and
        // star 1, skip slot 2, and fill slot 3 with quality 4 and star 2.
        for (size_t i = 0; i < std::min(data.EquipsQuality.size(), data.EquipsStar.size()); ++i) {
            if (data.EquipsQuality[i] != 0)
                equip(static_cast<int>(i) + 1, data.EquipsQuality[i], data.EquipsStar[i], false);
        }
    }
    // An artifact's id is the relic's id plus its star: 2000 with star 3 asks for 2003. If nothing
    // comes back, the hero goes without.
    if (const auto artifact = Artifact::Create(data.RelicId + data.RelicStar)) card->EquipArtifact(artifact);
    // Comes after level, quality, skills, equipment and artifact are set, so that the refresh
    // finds them all in place before the card joins the player.
    card->RefreshPropertyData();
    me.AddCard(card);
}

std::vector<uint8_t> LevelRunner::ReadReport() {
    const std::string folder = platform::Store::GetText(TEST_RECORD_DIR, "");
    const std::string name = platform::Store::GetText(TEST_RECORD_NAME, "");
    // An empty result means that there is no report, and StartStage then leaves the fight to the
    // player. Text that can't be decoded ends the same way.
    if (!IsPlainName(folder) || !IsPlainName(name)) return {};
    std::ifstream file(platform::Application::DataFolder() + "/logs/" + folder + "/" + name + ".txt");
    std::stringstream text;
    text << file.rdbuf();
    try {
        return Codec::FromBase64(text.str());
    } catch (const Codec::CodecError&) {
        return {};
    }
}

}  // namespace VelmorGames
