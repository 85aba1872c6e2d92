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
#include "battle/level/Spawner.h"
#include "battle/level/Trap.h"
#include "battle/level/Treasure.h"

namespace VelmorGames {

void RegisterBattle() {
    auto& actors = ActorClasses();
    if (!actors.Makers().IsEmpty()) return;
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
