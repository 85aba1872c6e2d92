/*
 * Prepares both sides of an arena fight from the player's PVPSettings. SpawnHeroes() creates the
 * heroes and keeps them off the field, SetWaveLevels() derives monster levels from the heroes'
 * average levels, and CompleteSides() adds team buffs and fills the second side's waves.
 * CompleteSides() reads the same LevelDesign that SetWaveLevels() changes, so the levels have to
 * be set first.
 */
#include "battle/arena/ArenaBuilder.h"

#include <algorithm>
#include <cstdlib>

#include "battle/BattleNumbers.h"
#include "battle/arena/PVPPlayer.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/LevelBuilder.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "config/ConfigManager.h"
#include "session/model/Me.h"

namespace VelmorGames {

namespace {
constexpr const char* SECOND_TEST_PLAYER = "002";
constexpr int HAND = 8;
constexpr int COUNTED_HEROES = 6;

// Rounds up, for a of 0 or more and b above 0: 7 by 2 gives 4.
int DivideUp(int a, int b) {
    return (a + b - 1) / b;
}
// Of the first ones, rounded up; 0 for nobody.
template <class Infos, class LevelOf>
int AverageLevel(const Infos& infos, LevelOf levelOf) {
    const int count = std::min(static_cast<int>(infos.size()), COUNTED_HEROES);
    int sum = 0;
    for (int i = 0; i < count; ++i)
        sum += levelOf(infos[static_cast<size_t>(i)]);
    return count > 0 ? DivideUp(sum, count) : 0;
}

// Start and current placement are both set, so that a return to the start also ends off the field;
// the appearance is synced last, to follow them.
void PlaceAside(Hero* hero) {
    if (!hero) return;
    hero->GetActorProperty()->SetStartPosition(OFF_THE_FIELD);
    hero->GetActorProperty()->SetStartRotation({});
    hero->SetPosition(OFF_THE_FIELD);
    hero->SetRotation({});
    hero->SyncAppearance();
}
template <class Infos>
void SpawnAll(PVPField* field, const Infos& infos, bool mayBeOwn) {
    if (!field) return;
    for (const auto& info : infos)
        PlaceAside(field->SpawnHero(info));
    // Only a side without any listed heroes falls back on the local player's own cards, and only
    // where allowed.
    const auto me = infos.empty() && mayBeOwn ? Me::Instance() : nullptr;
    for (int id = 0; me && id < HAND; ++id) {
        if (const auto card = me->GetCardByLocalId(id)) PlaceAside(field->SpawnHero(card));
    }
}

void AddTeamBuffs(PVPField* field, const PVPSettings::TeamBuffs& buffs) {
    if (!field) return;
    for (const auto& [profession, modifiers] : buffs) {
        for (const PropertyModifier& buff : modifiers) {
            field->AddLevelBuff(profession, static_cast<int>(buff.PropertyType), buff.ModifyType, buff.Value);
        }
    }
}
}  // namespace

void ArenaBuilder::SpawnHeroes(PVPPlayer& player) {
    const PVPSettings& settings = *player.GetPVPSettings();
    SpawnAll(player.GetBattleField(true), settings.Player1HeroInfos, true);
    SpawnAll(player.GetBattleField(false), settings.Player2HeroInfos,
             settings.Player2Id == SECOND_TEST_PLAYER);
}

// Levels 20 and 43 start at 63 / 2, rounded up to 32, and rise by 23 / 10, rounded up to 3. Equal
// levels still rise by 1.
ArenaBuilder::Levels ArenaBuilder::LevelsFor(int myLevel, int targetLevel) {
    return {DivideUp(myLevel + targetLevel, 2), std::max(1, DivideUp(std::abs(myLevel - targetLevel), 10))};
}
void ArenaBuilder::SetWaveLevels(const PVPPlayer& player, LevelDesign& design) {
    static const DebugLogger s_logger{"PVPLoader"};
    const PVPSettings& settings = *player.GetPVPSettings();
    const int mine = AverageLevel(settings.Player1HeroInfos, [](const auto& hero) {
        return hero.PropertyBaseInfo ? hero.PropertyBaseInfo->Level : 0;
    });
    const int target = AverageLevel(settings.Player2HeroInfos, [](const auto& hero) { return hero.Level; });
    const auto* const global = ConfigManager::Global();
    if (!global || mine + target == 0) return;  // the document's own levels
    auto [level, step] = LevelsFor(mine, target);
    s_logger.LogFormat("竞技场：我方等级={0}，对方等级={1}，初始波次={2}，初始等级={3}，波次递增等级={4}",
                       mine, target, global->PvpBaseLevelWaveCount, level, step);
    for (WaveSetting& wave : design.WaveSettings) {
        // The level adds up in list order: from 32 with a step of 3, the first wave at or past the
        // base count gets 35, the next 38. The limit caps what a wave gets, not the running level.
        if (wave.WaveId >= global->PvpBaseLevelWaveCount) level += step;
        wave.MonsterLevel = std::min(level, global->PvpMonsterLevelLimit);
    }
}

void ArenaBuilder::CompleteSides(PVPPlayer& player, const LevelDesign& design) {
    const PVPSettings& settings = *player.GetPVPSettings();
    AddTeamBuffs(player.GetBattleField(true), settings.Player1Buffs);
    PVPField* const blue = player.GetBattleField(false);
    // The first side has its buffs by now, so a missing second field costs it nothing.
    if (!blue) return;
    LevelBuilder::FillWaves(*blue, design, {});  // the stage's restrictions are the red side's
    AddTeamBuffs(blue, settings.Player2Buffs);
    LevelBuilder::ApplyElementalBuffs(*blue);
}

}  // namespace VelmorGames
