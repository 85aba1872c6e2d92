/*
 * Puts traps, barriers and treasures on a small field and checks how long they last, what they do
 * to creeps and when their cell is free again. Put brings a prop into the battle: it is started,
 * registered, given its cell and moved there, and then the lab runs for a moment. Stand pins
 * creeps beside or inside it. Most results are read from the lab's story of events, and weak
 * references tell when a prop is gone.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/ActorManager.h"
#include "battle/level/Barrier.h"
#include "battle/level/Trap.h"
#include "battle/level/Treasure.h"
#include "config/ConfigManager.h"

// What lies on the field: traps, barriers, and treasures that run along the lanes.
namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::Not;

class PropsTest : public testing::Test {
protected:
    BattleLab m_lab{"> . . . . . . x\n . . . . . . . ."};

    void SetUp() override { m_lab.Begin(); }
    template <class Prop>
    Ref<Prop> Put(Prop* prop, Int2 cell) {
        // PutOn claims the cell and SetPosition moves the prop into it; both are done before the
        // lab runs. The 0.02 s at the end count towards the prop's life, so a trap is that old
        // when Put returns.
        prop->Start();
        m_lab.m_player.RegisterActor(prop);
        EXPECT_TRUE(m_lab.m_player.PutOn(prop, cell, AreaType::Terrian));
        prop->SetPosition(m_lab.m_player.GetZoneManager()->ZoneToWorld(cell));
        m_lab.Run(0.02f);
        return prop;
    }
    Ref<Barrier> PutBarrier(Int2 cell) {
        Barrier* const barrier = m_lab.m_player.SpawnBarrier();
        barrier->SetActorRace(ActorRace::Red);
        return Put(barrier, cell);
    }
    Creep& Stand(const char* name, Int2 cell) {
        Creep& creep = *m_lab.Send(name, 20);
        creep.GetActorProperty()->SetMovable(false);
        creep.SetPosition(m_lab.m_player.GetZoneManager()->ZoneToWorld(cell));
        return creep;
    }
    // Anything but a clean fit for one cell counts as a wall, whatever the reason.
    bool IsWall(Int2 cell) { return m_lab.m_player.GetZoneManager()->Fits(cell, {1, 1}) != FitStatus::Fits; }
};

TEST_F(PropsTest, ATrapStrikesAtEvenTimesAndFreesItsCell) {
    Stand("Gourd", {3, 1});
    // Three cells along and one across are about 3.16 from the trap, so an ImpactRange of 6 is not
    // a radius in cells.
    Stand("Block", {6, 1});  // beyond its reach
    Trap* const trap = m_lab.m_player.SpawnTrap();
    TrapParam param;
    param.SourceRace = ActorRace::Red;
    param.PersistTime = 2100;
    param.CheckInterval = 1000;
    param.ImpactRange = 6;
    param.AttackType = Trap::STRIKES_AREA;
    param.Debuffs.emplace_back().Id = 422005;
    // Shorter than the interval, so the first debuff is over by the next strike and Gourd gets it
    // anew.
    param.Debuffs.back().Duration = 500;
    trap->SetParam(nullptr, param);
    const Ref<Trap> lying = Put(trap, {3, 0});
    EXPECT_TRUE(IsWall({3, 0}));
    m_lab.Forget();
    // With the 0.02 s from Put the trap is now 0.92 s old, just short of its first strike. The
    // next run brings it to 1.02 s.
    m_lab.Run(0.9f);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("gets")));
    m_lab.Run(0.1f);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Gourd gets 422005"));
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("Block gets")));
    // The story is emptied so that the first strike cannot pass for the second.
    m_lab.Forget();
    m_lab.Run(1);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Gourd gets 422005"));
    EXPECT_TRUE(lying);
    // At 2.02 s it was still there; now it is 2.16 s old and its 2100 ms are over.
    m_lab.Run(0.14f);
    EXPECT_FALSE(lying);
    EXPECT_FALSE(IsWall({3, 0}));
}

TEST_F(PropsTest, WhomTheFirePotReachesBurnsOnWhenItIsGone) {
    const Creep& gourd = Stand("Gourd", {3, 1});
    const int health = gourd.GetActorProperty()->GetFinalHp();
    Trap* const pot = m_lab.m_player.SpawnTrap();
    pot->SetParam(nullptr, *TrapParam::Of(*ConfigManager::Instance().FindTrapTemplate(1)));
    const Ref<Trap> lying = Put(pot, {3, 0});
    m_lab.Run(2);
    EXPECT_FALSE(lying);
    m_lab.Run(4);
    // Multiplied before it is divided, so whole numbers lose little: of 1005 the limit is 904.
    EXPECT_LT(gourd.GetActorProperty()->GetFinalHp(), health * 9 / 10);
}

TEST_F(PropsTest, ABarrierIsTornDownByWhoStandsInItAndThenTheWayIsFree) {
    // Gourd is in the cell before the barrier comes. Being pinned he cannot step out of it, so he
    // has to strike at it.
    Creep& gourd = Stand("Gourd", {3, 1});
    const Ref<Barrier> barrier = PutBarrier({3, 1});
    EXPECT_TRUE(IsWall({3, 1}));
    m_lab.Run(2);
    EXPECT_LT(barrier->GetActorProperty()->GetFinalHp(), barrier->GetActorProperty()->GetFinalMaxHp());
    // Whatever it had begun when the barrier falls: it goes on.
    barrier->Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = 1e6f}, {});
    m_lab.Run(0.1f);
    EXPECT_FALSE(barrier);
    EXPECT_FALSE(IsWall({3, 1}));
    // Until now he could not have left even through a free cell. Let go, he must take up his lane
    // again and reach the crystal.
    gourd.GetActorProperty()->SetMovable(true);
    m_lab.Run(15);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Gourd takes 1 off the crystal"));
}

TEST_F(PropsTest, WhoeverWalksTowardsANewBarrierTurnsAside) {
    const Ref<Creep> gourd = m_lab.Send("Gourd", 20);
    // He is in cell 2 and no more than 0.3 from the next one, so the way he had chosen leads
    // straight into the new barrier.
    ASSERT_TRUE(m_lab.RunUntil([&] { return gourd->GetPosition().x > 2.7f; }, 15));
    const Ref<Barrier> barrier = PutBarrier({3, 1});
    // False is the good answer: for 5 s he neither vanished nor set foot in the barrier's cell.
    // The empty reference is tested first, as the position could not be asked then.
    EXPECT_FALSE(m_lab.RunUntil([&] { return !gourd || gourd->GetZonePosition() == Int2{3, 1}; }, 5));
    EXPECT_GT(gourd->GetPosition().x, 4) << "past it";
    // Turning aside means leaving it whole, not beating a way through.
    EXPECT_EQ(barrier->GetActorProperty()->GetFinalHp(), barrier->GetActorProperty()->GetFinalMaxHp());
}

TEST_F(PropsTest, ATreasureRunsOutOrPaysAndNeverHurtsTheCrystal) {
    Spawner& spawner = *m_lab.m_player.GetMonsterSpawner();
    const auto send = [&](int aliveTime) {
        ZoneManager& zones = *m_lab.m_player.GetZoneManager();
        Treasure* const treasure =
            spawner.SpawnTreasure(BattleLab::IdOf("Runaway Purse"), 1, {}, zones.ZoneToWorld({0, 1}), {});
        // Set before Start, so that it holds from the first moment the treasure is in the battle.
        treasure->AliveTime = aliveTime;
        treasure->Start();
        m_lab.m_player.RegisterActor(treasure);
        return Ref<Treasure>(treasure);
    };
    int deaths = 0;
    const Ref<Treasure> brief = send(2000);
    // The subscription has to be kept in a variable, as dropping it would end the listening and
    // leave the count at 0 for the wrong reason.
    const Subscription listener = brief->OnRecive<ActorDiedEvent>([&](auto&) { ++deaths; });
    m_lab.Run(1.9f);
    EXPECT_TRUE(brief);
    // From 1.9 s to 2.5 s, across the end of its 2000 ms. Running out of time is not a death, so
    // nobody is told of one.
    m_lab.Run(0.6f);
    EXPECT_FALSE(brief);
    EXPECT_EQ(deaths, 0);

    const Ref<Treasure> lasting = send(0);
    m_lab.Run(20);
    EXPECT_FALSE(lasting) << "it is at the end of its lane";
    // Unlike a creep it costs the crystal nothing when it leaves, and the battle is still
    // undecided.
    EXPECT_EQ(m_lab.m_player.BattleResult(), BattleResult::Unknown);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("crystal")));
}

}  // namespace
}  // namespace VelmorGames
