/*
 * Throws random orders, damage, statuses, knockbacks and barriers at a running battle, then checks
 * that nothing lasting came of it. One generator per seed supplies the test's own choices, and the
 * trace names the seed that failed. Of six hundred turns, each draws a hero and perhaps some other
 * unit, does one thing picked by a roll and lets a tenth of a second pass. After that the error
 * log must be empty, the field is cleared, and the heroes come back one at a time to show that
 * they can still hit or heal.
 */
#include <gmock/gmock.h>

#include <random>

#include "battle/BattleLab.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/level/Barrier.h"
#include "battle/level/Trap.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// Callers pass 1e9 where the actor is to die and a share of its health where it is only to be
// wounded.
void Strike(Actor& actor, float value) {
    actor.Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = value}, {});
}

// Whatever happens to units, in whatever order: afterwards each of them can do what it could before.
TEST(ChaosTest, NobodyIsLeftHalfDone) {
    // Config ids for the status case below. The roll takes its range from std::size, so the list
    // can grow without another change.
    constexpr int STATUSES[] = {412001, 412002, 412004, 412009, 413011, 413019, 413022, 422001,
                                422005, 422009, 422015, 422025, 422027, 423023, 411020, 413025};
    const char* const heroes[] = {"Bruna", "Mossback", "Brock",  "Gryphe", "Leandro", "Horace",
                                  "Odile", "Arla",     "Isolde", "Elowen", "Vesper",  "Corvin"};
    for (uint32_t seed = 1; seed <= 6; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 dice(seed);
        // Gives 0 to sides - 1, so roll(3) is 0, 1 or 2. Sides must not be 0, as the remainder
        // would be undefined; a list that is rolled over must therefore have an entry.
        const auto roll = [&](size_t sides) { return static_cast<size_t>(dice()) % sides; };
        // The crystal has to outlast all six hundred turns, because its fall would end the battle
        // and the later turns would test nothing.
        BattleLab lab(
            "> . . . . . . . x\n . . . . . . . . .\n > . . . . . . . x",
            {.m_seed = static_cast<int>(seed), .m_cost = 9999, .m_crystal = 99999, .m_heroLevel = 60});
        std::vector<Hero*> lineup;
        for (const char* hero : heroes)
            lineup.push_back(lab.Recruit(hero));
        lab.Begin();
        // Draws once and does not try again: a barrier, another kind of actor or a unit being
        // recycled gives null. The cases that use the result have to check for that, and such a
        // turn then simply does less.
        const auto anybody = [&]() -> Actor* {
            const std::vector<Actor*> all = lab.m_player.GetActorManager()->GetUpdateList();
            Actor* const actor = all[roll(all.size())];
            const bool isUnit = dynamic_cast<Hero*>(actor) || dynamic_cast<Creep*>(actor);
            return isUnit && !actor->IsRecycling() ? actor : nullptr;
        };
        for (int i = 0; i < 600; ++i) {
            Hero* const hero = lineup[roll(lineup.size())];
            Actor* const one = anybody();
            // Cases that share a body come up twice as often as the single ones. Killing needs a 3
            // here and then a 0 from roll(3), which is one turn in 36, or about 17 in 600, and
            // fewer still when no unit was drawn.
            switch (roll(12)) {
                case 0:
                case 1:
                    if (!hero->IsInCombat() && !hero->IsActorDied()) {
                        // The cell may be taken or unsuitable and the answer is ignored, since a
                        // refusal is a fair outcome here. Braces evaluate from left to right, so
                        // the column is always rolled before the row.
                        lab.Place(hero, {static_cast<int>(roll(9)), static_cast<int>(roll(3))});
                        // Runs for 0, 0.1 or 0.2 s, less than the half second a deployment takes,
                        // so the withdrawal below can catch the hero while it is still arriving.
                        lab.Run(0.1f * static_cast<float>(roll(3)));
                        if (roll(3) == 0) hero->PutOff(false);  // before it fights
                        // Half a second more lets a deployment that was not broken off come to its
                        // end before the next turn.
                        if (!hero->IsInCombat()) lab.Run(0.5f);
                    }
                    break;
                case 2:
                    // This withdrawal goes through the player, while the one above asks the hero
                    // itself, so both ways get their share of disorder.
                    if (hero->IsInCombat()) lab.m_player.PutOff(hero, false);
                    break;
                case 3:
                    if (one && roll(3) == 0) Strike(*one, 1e9f);
                    break;
                case 4:
                case 5: {
                    const auto& [id, name] = BattleLab::Monsters()[roll(BattleLab::Monsters().size())];
                    if (name != "Runaway Purse") lab.Send(id, 40, static_cast<int>(roll(2)) + 1);
                    break;
                }
                case 6:
                case 7: {
                    // Full energy first, so that an order is not turned down merely for want of
                    // it.
                    hero->GetActorProperty()->SetFinalEP(hero->GetActorProperty()->GetFinalMaxEP());
                    const auto order = std::make_shared<ActorUseAbilityCommand>();
                    order->ActorId = hero->GetActorId();
                    // Index 0 to 3 and flag 0 to 2 are rolled independently, so many orders will
                    // not suit the ability they name. Those must come to nothing without harm.
                    order->Index = static_cast<AbilityIndex>(roll(4));
                    order->UseFlag = static_cast<AbilityUseFlag>(roll(3));
                    // With no unit drawn the order still goes out, with a fixed id that need not
                    // belong to a fitting target.
                    order->TargetId = one ? one->GetActorId() : 7;
                    lab.m_player.OnRecvCmd(order);
                    // Half the time the same order arrives twice with no time in between, like a
                    // double tap.
                    if (roll(2)) lab.m_player.OnRecvCmd(order);
                    break;
                }
                case 8:
                case 9:
                    // The hero named as the source is not checked, so it may be dead or off the
                    // field when its status lands.
                    if (one && one->GetActorStatus() && one->IsInCombat()) {
                        const int params[] = {2, 1000};
                        one->GetActorStatus()->AddStatus(STATUSES[roll(std::size(STATUSES))], hero, 2000, 0,
                                                         false, params);
                    }
                    break;
                case 10:
                    // The cast of a null pointer gives null, so this also covers a turn without a
                    // unit.
                    if (auto* const creep = dynamic_cast<Creep*>(one)) {
                        creep->GetActorBehavior()->StartBeKnockback(creep->GetPosition() + Vec3{0.4f, 0, 0});
                    }
                    break;
                case 11: {
                    const Int2 cell{static_cast<int>(roll(9)), static_cast<int>(roll(3))};
                    // A cell that does not fit ends the turn without a further roll. Of those that
                    // fit, two in three are passed over, which keeps barriers from filling the
                    // field.
                    if (lab.m_player.GetZoneManager()->Fits(cell, {1, 1}) != FitStatus::Fits || roll(3))
                        break;
                    Barrier* const barrier = lab.m_player.SpawnBarrier();
                    barrier->SetActorRace(ActorRace::Red);
                    barrier->Start();
                    lab.m_player.RegisterActor(barrier);
                    lab.m_player.PutOn(barrier, cell, AreaType::Terrian);
                    // The world position comes from the same cell that PutOn was given, so the two
                    // agree.
                    barrier->SetPosition(lab.m_player.GetZoneManager()->ZoneToWorld(cell));
                    break;
                }
            }
            lab.Run(0.1f);
        }
        EXPECT_THAT(lab.m_platform.Log.Lines(platform::LogKind::Error), IsEmpty());

        // The heroes go home, the barriers fall, and no monster is stuck on its way.
        for (Hero* hero : lineup) {
            if (hero->IsInCombat()) hero->PutOff(false);
        }
        for (Actor* actor : lab.m_player.GetActorManager()->GetUpdateList()) {
            if (dynamic_cast<Barrier*>(actor)) Strike(*actor, 1e9f);
        }
        // The reference has to follow the spawner's own list, as the condition below waits for
        // that list to become empty. The name in the message is looked up only on failure, when
        // there is still a front entry.
        const std::vector<uint64_t>& underWay = lab.m_player.GetMonsterSpawner()->GetSpawnedList();
        EXPECT_TRUE(lab.RunUntil([&] { return underWay.empty(); }, 200))
            << lab.NameOf(lab.m_player.FindActor(underWay.front()));

        // Then each hero comes again; those who fell have slept it off.
        lab.Run(60);
        for (Hero* hero : lineup) {
            SCOPED_TRACE(hero->GetAka());
            // A dead hero could not be placed, so the test stops here instead of reporting the
            // errors that would follow.
            ASSERT_FALSE(hero->IsActorDied());
            const ActorProperty& numbers = *hero->GetActorProperty();
            // A status that ended without giving back what it took would show in one of these
            // flags.
            EXPECT_TRUE(numbers.IsMovable() && numbers.IsAttackable() && numbers.IsAbilityable());
            EXPECT_TRUE(numbers.IsAssailable() && numbers.IsGainable() && !numbers.IsOblivious());
            // The heroes use this cell in turn, so one who did not free it on leaving makes the
            // next placement fail.
            ASSERT_TRUE(lab.Place(hero, {4, 2}));
            lab.Run(1);
            // Drops what was told during the chaos. An old hit by the same hero would otherwise
            // satisfy the check below.
            lab.Forget();
            // Takes a fifth of full health, 200 of 1000 for instance, so that somebody needs
            // healing.
            Strike(*hero, 0.2f * static_cast<float>(numbers.GetFinalMaxHp()));  // for healers
            lab.Send("Gourd", 40, 1);
            lab.Run(12);
            const std::string name(hero->GetAka());
            const bool heals = name == "Isolde" || name == "Elowen";
            EXPECT_THAT(lab.Story(), HasSubstr(heals ? name + " heals" : name + " hits Gourd"));
            hero->PutOff(false);
            for (Actor* actor : lab.m_player.GetActorManager()->GetUpdateList()) {
                // Clears away what is left of the Gourd, so that the next hero meets one of its
                // own.
                if (dynamic_cast<Creep*>(actor)) Strike(*actor, 1e9f);
            }
            lab.Run(1);
        }
    }
}

}  // namespace
}  // namespace VelmorGames
