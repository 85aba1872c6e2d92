/*
 * Fills the registries from which battle objects are made by class: components of level templates
 * first, then actors, effects, statuses and abilities. The registries are shared and reached
 * through functions such as ActorClasses() and EffectClasses(), so nothing is returned here. The
 * first call does all the work; a later one finds actors registered and leaves at once. It has to
 * run before anything is looked up in them.
 */
#include "battle/RegisterBattle.h"

#include "battle/abilities/RegisterAbilities.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Effect.h"
#include "battle/actors/StatusCatalogue.h"
#include "battle/behaviours/Boss.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/behaviours/Missile.h"
#include "battle/behaviours/Model.h"
#include "battle/level/Barrier.h"
#include "battle/level/Hint.h"
#include "battle/level/PathIndicator.h"
#include "battle/level/Placement.h"
#include "battle/level/SceneMarkers.h"
#include "battle/level/SlotRenderer.h"
#include "battle/level/Spawner.h"
#include "battle/level/Trap.h"
#include "battle/level/Treasure.h"
#include "framework/RegisterFramework.h"

namespace VelmorGames {

namespace {
// What the templates of levels and battle scenes carry.
void RegisterLevelParts() {
    using namespace LevelContents;
    RegisterComponent<Slot>();
    // The namespace is spelled out because the using directive above makes a plain Barrier
    // ambiguous with the actor class of that name, which RegisterBattle adds below.
    RegisterComponent<LevelContents::Barrier>();
    RegisterComponent<BigBox>();
    RegisterComponent<LevelContents::Crystal>();
    RegisterComponent<Blank>();
    RegisterComponent<Decoration>();
    RegisterComponent<Teleport>();
    RegisterComponent<Lane>();
    RegisterComponent<SlotModifier>();
    RegisterComponent<Obstacle>();
    RegisterComponent<Simple>();
    RegisterComponent<IWall>();
    RegisterComponent<LevelRule>();
    RegisterComponent<Hint>();
    RegisterComponent<HintLight>();
    RegisterComponent<PlacementArea>();
    RegisterComponent<PlacementTile>();
    RegisterComponent<ZoneProxy>();
    RegisterComponent<ZoneProxy2>();
    // The key carries the namespace, which keeps this class apart from the PlacementArea
    // registered above; whatever names it must use the same string.
    platform::Classes::Add<Placement::PlacementArea>(
        "Placement.PlacementArea");  // levels have one of that name
    RegisterComponent<Placement::PlacementGrid>();
    RegisterComponent<Placement::PlacementActor>();
    RegisterComponent<Placement::PlacementObstacle>();
    RegisterComponent<PathIndicator>();
    RegisterComponent<PathSpark>();
    RegisterComponent<ArrowLine>();
    RegisterComponent<SlotRenderer>();
    RegisterComponent<SpawnerProxy>();
    RegisterComponent<TrackProxy>();
    RegisterComponent<LaneProxy>();
    RegisterComponent<HeroSpawner>();
    RegisterComponent<TrapBehavior>();
    RegisterComponent<ModelPrefabCache>();
}
}  // namespace

void RegisterBattle() {
    auto& actors = ActorClasses();
    // The actor registry stands for all of them. Adding an actor elsewhere before this call would
    // make it return here and leave level parts, effects, statuses and abilities unregistered.
    if (!actors.Makers().IsEmpty()) return;
    RegisterLevelParts();
    // Each call names one class, so a new kind of actor needs a line of its own.
    actors.Add<Actor>();
    actors.Add<Hero>();
    actors.Add<HeroJiXieWuShi>();
    actors.Add<HeroJiXieZhaoHuanShi>();
    actors.Add<HeroSunWuKong>();
    actors.Add<Creep>();
    actors.Add<Creep_201011>();
    actors.Add<Creep_202011>();
    actors.Add<Creep_203011>();
    actors.Add<CreepKongJiangBin>();
    actors.Add<CreepYouLing>();
    actors.Add<CreepZiBaoJiQiRen>();
    actors.Add<Boss>();
    actors.Add<BossKuangShuQiShi>();
    actors.Add<BossSiZuJiQiRen>();
    actors.Add<BossZhiZhuNvWang>();
    actors.Add<Missile>();
    actors.Add<Trap>();
    actors.Add<Barrier>();
    actors.Add<Treasure>();
    actors.Add<Spawner>();
    actors.Add<MonsterSpawner>();
    actors.Add<Model>();

    EffectClasses().Add<EffectGeneral>();
    EffectClasses().Add<EffectAnimation>();
    RegisterStatuses();
    RegisterAbilities();
}

}  // namespace VelmorGames
