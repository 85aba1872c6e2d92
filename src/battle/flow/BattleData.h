#pragma once

#include <map>
#include <memory>
#include <vector>

#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Effect.h"
#include "battle/actors/Status.h"
#include "battle/flow/BattleApparatus.h"
#include "battle/flow/BattleSide.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "battle/report/BattleReport.h"

namespace VelmorGames {

// For the kinds of sides alone.
struct BattleSide::Battle {
    std::shared_ptr<SystemContext> Context;
    ZoneManager Zones;  // outlives the actors, who stand in it
    BattleApparatus Apparatus;
    std::shared_ptr<VelmorGames::BattleReport> Report;
    ActorManager Actors;

    BattleState State = BattleState::Pending;
    VelmorGames::BattleMode Mode = VelmorGames::BattleMode::Unknow;
    VelmorGames::BattleResult Result = VelmorGames::BattleResult::Unknown;
    bool IsQuit = false;
    bool IsHeld = false;  // a story is being told
    int ReadyTime = 0;    // ms, like those below
    int SettlementTime = 0;
    int GameTime = 0;
    float TotalCost = 0;
    float CostGrowSpeed = 1000;
    int CrystalHealth = 0;
    int HeroLimit = 0;
    int HeroCount = 0;  // on the field
    int KilledMonsters = 0;
    std::map<int, int> Treasures;  // taken ones, by kind
    Ref<Spawner> HeroSpawner;
    Ref<Spawner> MonsterSpawner;
    std::vector<ActorCommandPtr> Commands;
    std::vector<std::shared_ptr<const WaveSetting>> ManualWaves;
    std::map<uint64_t, Int2> Cells;  // who holds which
    platform::Disposer Listeners;
};

}  // namespace VelmorGames
