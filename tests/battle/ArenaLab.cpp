/*
 * Builds a two-sided arena battle from test options and moves its clock in fixed steps. The
 * constructor does the whole setup in order: tables and settings, the player, the grids of both
 * halves, the spawners, then either the recorded spawns or fresh heroes and waves, and last the
 * start of the game. Afterwards the Run methods all go through RunUntil, which alone advances
 * m_time, and the destructor stops the game at that time.
 */
#include "battle/ArenaLab.h"

#include "battle/RegisterBattle.h"
#include "battle/arena/ArenaBuilder.h"
#include "config/ConfigManager.h"
#include "session/model/Player.h"

namespace VelmorGames {

ArenaLab::ArenaLab(const Options& options) {
    LoadShippedTables();
    RegisterBattle();
    m_settings = std::make_shared<PVPSettings>();
    m_settings->BattleMode = BattleMode::PVPNormal;
    m_settings->BattleToken = options.m_token;
    m_settings->Player1Id = "me";
    for (const std::string& name : options.m_mine) {
        Protocol::PlayerHeroInfoExtProto& hero = m_settings->Player1HeroInfos.emplace_back();
        hero.IsHire = true;
        hero.PropertyBaseInfo = Protocol::PlayerHeroPropertyInfoProto{
            .Id = BattleLab::IdOf(name), .Level = options.m_level, .Quality = 3};
        for (const auto& skill : ConfigManager::Instance().FindHeroTemplate(BattleLab::IdOf(name))->Skills) {
            hero.Skills.push_back({.Id = skill.SkillId, .Level = 1});
        }
    }
    if (options.m_hasOpponent) {
        m_settings->Player2 = std::make_shared<Player>();
        m_settings->Player2Id = "other";
    }
    for (const std::string& name : options.m_others) {
        m_settings->Player2HeroInfos.push_back(
            {.HeroId = BattleLab::IdOf(name), .Level = options.m_otherLevel, .Quality = 3});
    }
    m_settings->Player1ReportData = options.m_record1;
    m_settings->Player2ReportData = options.m_record2;
    // Keeps each answer as well as returning it, so a test can count how often the result was
    // told.
    m_settings->AnswerResult = [this](bool isWin) {
        return m_results.emplace_back(Protocol::S2CPvpBattleEndAck{.IsWin = isWin});
    };
    // The last step before the player gets the settings, so a test can override what was filled in
    // above.
    if (options.m_changeSettings) options.m_changeSettings(*m_settings);
    m_player.SetSettings(m_settings);
    m_player.OnActivate();
    m_player.Preload();

    m_design = *LevelBuilder::Load("Levels/540111");
    // Changed before the mirroring below, so that both halves are built from the changed level.
    if (options.m_changeLevel) options.m_changeLevel(m_design);
    const auto theme = LevelTheme::Load(m_design.ThemePath);
    for (const bool isLower : {true, false}) {
        BattleSide* const half = m_player.GetHalf(isLower);
        const LevelDesign& design = isLower ? m_design : LevelBuilder::Mirrored(m_design, *theme);
        if (half) LevelBuilder::BuildGrid(*half->GetZoneManager(), design, *theme);
    }
    LevelBuilder::CopyCosts(m_design, *m_settings);
    for (const auto& [id, type] : {std::pair{0, SpawnType::Hero},
                                   {2, SpawnType::Monster},
                                   {3, SpawnType::Hero},
                                   {5, SpawnType::Monster}}) {
        Spawner* const spawner = m_player.SpawnSpawner(id, static_cast<int>(type));
        if (!spawner) continue;
        // Id and type are set before the spawner registers with the player.
        spawner->SpawnerId = id;
        spawner->SetSpawnType(type);
        spawner->RegisterToPlayer(m_player);
    }
    if (m_settings->IsReplayMode()) {
        for (RecordPlayer* const record : {m_player.GetRecorder1(), m_player.GetRecorder2()}) {
            // The work is done in the condition: SpawnNext is called until it returns false, and a
            // missing recorder is skipped.
            while (record && record->SpawnNext()) {
            }
        }
    } else {
        ArenaBuilder::SpawnHeroes(m_player);
        ArenaBuilder::SetWaveLevels(m_player, m_design);
        LevelBuilder::FillWaves(m_player, m_design, *m_settings);
        LevelBuilder::ApplyElementalBuffs(m_player);
        ArenaBuilder::CompleteSides(m_player, m_design);
    }
    m_player.OnGameStart(0, 0);
}
ArenaLab::~ArenaLab() {
    m_player.OnGameStop(m_time, 0);
    m_player.OnDeactivate();
}

Hero* ArenaLab::FindHero(PVPField& side, std::string_view name) {
    for (Hero* hero : side.GetHeroList()) {
        if (hero->GetAka() == name) return hero;
    }
    return nullptr;
}

void ArenaLab::Run(float seconds) {
    RunUntil([] { return false; }, seconds);
}
bool ArenaLab::RunUntil(const std::function<bool()>& condition, float seconds) {
    constexpr int STEP = 20;
    // Half a millisecond is added so that the cast rounds: 0.06 s becomes 60 ms, three steps. A
    // remainder costs a whole step, so 0.05 s also takes three. The condition is first asked after
    // a step, and with zero seconds not at all.
    for (int left = static_cast<int>(seconds * 1000 + 0.5f); left > 0; left -= STEP) {
        m_time += STEP;
        m_player.OnFixedUpdate(m_time, STEP);
        m_player.OnGamePlaying(m_time, STEP);
        if (condition()) return true;
    }
    return false;
}
void ArenaLab::Begin() {
    // Running out of the 4 seconds isn't reported here; a test that depends on the state has to
    // check it.
    RunUntil([this] { return m_player.GetBattleState() == BattleState::Playing; }, 4);
    Run(0.06f);  // the sides get ready by themselves
}
bool ArenaLab::RunToResult(float seconds) {
    return RunUntil([this] { return m_player.GetBattleState() == BattleState::Result; }, seconds);
}

}  // namespace VelmorGames
