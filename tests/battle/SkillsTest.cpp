/*
 * Plays units with the skills of their own tables at level 100 and checks what those skills do to
 * them, their friends and their foes. The SkillsTest fixture keeps one battle per test: Field puts
 * a hero in, Stand a monster that stays, Cast fills the energy and sends the player's order, and
 * Run lets it happen. The two table tests build a new battle for each unit instead, so that no
 * status or story carries over from one to the next.
 */
#include <gmock/gmock.h>

#include <map>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/ActorTools.h"

// Heroes and monsters with their own skills, all of them unlocked.
namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::Not;

// Hardly to be killed.
Creep& Toughen(Creep& creep) {
    for (const PropertyType type : {PropertyType::MaxHp, PropertyType::Hp}) {
        creep.GetActorProperty()->ChangeFinalFactor(type, 100);
    }
    return creep;
}

class SkillsTest : public testing::Test {
protected:
    BattleLab m_lab{"> . . . . . . x\n . . . . . . . .", {.m_heroLevel = 100}};

    // Fighting already.
    Hero& Field(const char* name, Int2 cell) {
        Hero* const hero = m_lab.Place(name, cell);
        // Thrown rather than asserted, as a fatal gtest assertion can only stand in a function
        // that returns nothing.
        if (!hero) throw std::runtime_error("no place there");
        m_lab.Run(0.5f);
        return *hero;
    }
    // A monster that stays beside the heroes.
    Creep& Stand(const char* name, float x) {
        Creep& creep = Toughen(*m_lab.Send(name, 60));
        creep.GetActorProperty()->SetMovable(false);
        creep.SetPosition(x, 0, 1.5f);
        return creep;
    }
    static void Charge(Hero& hero) {
        hero.GetActorProperty()->SetFinalEP(hero.GetActorProperty()->GetFinalMaxEP());
    }
    // Energy is filled before the order is asked for. A failed assertion leaves only this helper,
    // so the test that called it still goes on.
    void Cast(Hero& hero) {
        Charge(hero);
        const auto order = OrderActiveAbility(hero);
        ASSERT_TRUE(order) << hero.GetAka();
        m_lab.m_player.OnRecvCmd(order);
    }
    // Real damage, not Physical, and with no caster. Passives may answer the two kinds
    // differently: on Brock this one brings no energy, so tests that need the other kind call Hurt
    // themselves.
    static void Strike(Actor& actor, float value) {
        actor.Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = value},
                   {});
    }
};

// While Gryphe's skill runs, the hero can't gain energy. That block has to be lifted in four
// different ways of ending, and a way that forgot it would leave the hero without energy for good.
TEST_F(SkillsTest, WhatASkillHoldsBackItGivesBackHoweverItEnds) {
    Creep& gourd = Stand("Gourd", 3.5f);
    const auto useAnother = [&](Hero& hero) {
        Teach(hero, {.m_slot = AbilityIndex::Ability4});
        const auto order = std::make_shared<ActorUseAbilityCommand>();
        order->ActorId = hero.GetActorId();
        order->Index = AbilityIndex::Ability4;
        order->UseFlag = AbilityUseFlag::ToUnit;
        order->TargetId = gourd.GetActorId();
        m_lab.m_player.OnRecvCmd(order);
    };
    const std::pair<const char*, std::function<void(Hero&)>> ends[] = {
        {"finished", [&](Hero&) { m_lab.Run(9); }},
        {"broken off for another", useAnother},
        {"withdrawn", [](Hero& hero) { hero.PutOff(false); }},
        {"killed", [](Hero& hero) { Strike(hero, 1e9f); }},
    };
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        Hero& gryphe = Field("Gryphe", {3, 0});
        Cast(gryphe);
        m_lab.Run(1);
        // Checked while the skill is still running; without this, the check after the end would
        // also pass if nothing had been held back.
        EXPECT_FALSE(gryphe.GetActorProperty()->IsGainable());
        end(gryphe);
        // A moment for the battle to deal with the end before the state is read.
        m_lab.Run(0.1f);
        EXPECT_TRUE(gryphe.GetActorProperty()->IsGainable());
        // A dead hero has left the field already, so only a living one is withdrawn before the
        // next round places Gryphe again.
        if (!gryphe.IsActorDied()) gryphe.PutOff(false);
        m_lab.Run(0.1f);
    }
}

TEST_F(SkillsTest, TwoOrdersOfOneTickCastOnceAndThatToItsEnd) {
    Stand("Gourd", 3.5f);
    Hero& leandro = Field("Leandro", {3, 0});
    // With the normal attack off, a hit on Gourd can only come from the skill. The three seconds
    // below let a blow already under way land before the story is cleared.
    leandro.GetActorAbility()->GetAbilityByIndex(AbilityIndex::Attack)->SetLevel(0);
    m_lab.Run(3);
    Charge(leandro);
    // No time runs between the two, so both orders are waiting when the next tick begins. If the
    // second broke off the first, the story would show a cast but no hit.
    for (int i = 0; i < 2; ++i)
        m_lab.m_player.OnRecvCmd(OrderActiveAbility(leandro));
    m_lab.Forget();
    m_lab.Run(2);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Leandro casts"));
    EXPECT_THAT(m_lab.Story(), HasSubstr("Leandro hits Gourd"));
}

TEST_F(SkillsTest, MossbackGivesBackCostOnceAfterHalfAMinuteOnTheField) {
    Hero& mossback = *m_lab.Recruit("Mossback");
    int refunds = 0;
    // Listens from before the first placing, and for as long as this variable lives, so refunds of
    // all three stays are counted.
    const Subscription listener = mossback.OnRecive<ActorChangeCostEvent>([&](auto&) { ++refunds; });
    Field("Mossback", {3, 0});
    // The stay of 20.5 seconds, with the half second in Field, must not count towards the next
    // one, nor may the 20 seconds away.
    m_lab.Run(20);
    mossback.PutOff(false);
    m_lab.Run(20);
    EXPECT_EQ(refunds, 0) << "he was away";
    Field("Mossback", {3, 0});
    // With Field's half second this makes 29.5 on the field, just short of thirty; the next 1.2
    // bring it to 30.7 and the refund falls due. Time carried over from the first stay would have
    // brought it earlier.
    m_lab.Run(29);
    EXPECT_EQ(refunds, 0);
    m_lab.Run(1.2f);
    EXPECT_EQ(refunds, 1);
    mossback.PutOff(false);
    Field("Mossback", {3, 0});
    // Longer than the half minute again, yet the count stays at 1: the refund comes once, not once
    // for each stay.
    m_lab.Run(31);
    EXPECT_EQ(refunds, 1);
}

TEST_F(SkillsTest, MossbackIsSavedOnceFromLittleHealth) {
    Hero& mossback = Field("Mossback", {3, 0});
    const ActorProperty& numbers = *mossback.GetActorProperty();
    const auto health = static_cast<float>(numbers.GetFinalMaxHp());
    // Leaves at most 30% without setting off the rescue, so the next blow is the one that does.
    Strike(mossback, 0.7f * health);
    EXPECT_LE(numbers.GetPercentHP(), 30) << "not little enough yet";
    const auto blow = [&](float value) {
        mossback.Hurt(
            {.DamageType = DamageType::Physical, .DamageResult = DamageResult::Normal, .Value = value}, {});
    };
    // Takes at most a tenth, so without healing the health would be no higher than 30% afterwards.
    // More than 35% shows that the rescue has come.
    blow(0.1f * health);
    EXPECT_GT(numbers.GetPercentHP(), 35) << "healed";
    // Ten times the full health would kill at once, so surviving it shows a protection that
    // outlasts the heal. Five seconds later the same blow kills, as the protection has run out and
    // no second rescue comes.
    blow(10 * health);
    EXPECT_FALSE(mossback.IsActorDied());
    m_lab.Run(5);
    blow(10 * health);
    EXPECT_TRUE(mossback.IsActorDied());
}

TEST_F(SkillsTest, HitsOnBrockGiveEnergyToAFriendNearHim) {
    Hero& brock = Field("Brock", {3, 0});
    Hero& bruna = Field("Bruna", {4, 0});
    Hero& horace = Field("Horace", {7, 0});
    const auto energy = [](const Hero& hero) { return hero.GetActorProperty()->GetFinalEP(); };
    // Set to 0 with no time run before the check, so energy that comes by itself can't mix in. One
    // physical hit gives Bruna, in the next cell, 3 points, kept as 3000; had the second blow
    // counted, it would be 6000. Horace stands four cells away and gets none.
    for (Hero* hero : {&brock, &bruna, &horace})
        hero->GetActorProperty()->SetFinalEP(0);
    brock.Hurt({.DamageType = DamageType::Physical, .DamageResult = DamageResult::Normal, .Value = 1}, {});
    Strike(brock, 1);  // of the other kind: it brings nothing
    EXPECT_EQ(energy(bruna), 3000);
    EXPECT_EQ(energy(brock) + energy(horace), 0);
}

TEST_F(SkillsTest, AHealUnderWayWhenItsHealerHasGoneHurtsNobody) {
    Creep& patient = Stand("Gourd", 5.5f);
    Creep& healer = Stand("Snicker", 1.5f);
    // The heal flies from 1.5 to 5.5 at a speed of 2, so it needs about two seconds. After 0.6 it
    // is still on its way when the healer is killed, and the five seconds that follow are ample
    // for it to arrive.
    Teach(healer, {.m_script = "AbilityFarAttack",
                   .m_useFlag = AbilityUseFlag::ToUnit,
                   .m_useTarget = AbilityUseTarget::Friend,
                   .m_range = 20,
                   .m_prepare = 0,
                   .m_bulletSpeed = 2,
                   .m_damageType = 3,
                   .m_way = AbilityType::ParticleEffect});
    ASSERT_TRUE(healer.GetActorBehavior()->DoAttack(patient.GetActorId()));
    m_lab.Run(0.6f);
    Strike(healer, 1e9f);
    m_lab.Forget();
    m_lab.Run(5);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("hits Gourd")));
}

// --- Each skill by what it is there for

TEST(UnitSkillsTest, EverySkillTakesEffect) {
    struct Case {
        const char* m_hero;
        std::vector<const char*> m_story;
    };
    const Case cases[] = {
        {"Bruna", {"Bruna gets 412002 from Bruna"}},
        {"Mossback", {"Mossback hits Gourd"}},
        // Bruna heals herself while she holds nobody.
        {"Brock", {"Brock gets 412001 from Brock", "Brock gets 412004 from Brock", "nobody heals Bruna"}},
        {"Gryphe", {"Gryphe hits Gourd", "Gryphe gets 412001 from Gryphe"}},
        {"Leandro", {"Leandro hits Gourd"}},
        {"Horace", {"Gourd gets 422009 from Horace"}},
        {"Odile", {"Odile gets 412004 from Odile", "Bruna gets 412004 from Odile"}},
        {"Arla", {"Arla gets 412009 from Arla", "Arla gets 412006 from Arla"}},
        {"Isolde", {"Isolde heals"}},
        {"Elowen", {"Elowen heals", "gets 412007 from Elowen"}},
        {"Vesper", {"Gourd gets 422005 from Vesper", "Vesper gets 412006 from Vesper"}},
        {"Corvin", {"Corvin gets 412001 from Corvin", "Gourd gets 422015 from Corvin"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_hero);
        BattleLab lab("> . . . . . . x\n . . . . . . . .", {.m_heroLevel = 100});
        // Somebody besides the tested hero, to be healed or strengthened. Brock stands in when
        // Bruna is the one under test, since the same hero can't take both places.
        lab.Place(std::string_view(c.m_hero) == "Bruna" ? "Brock" : "Bruna", {4, 1});
        lab.Run(1);
        Creep& gourd = Toughen(*lab.Send("Gourd", 60));
        // The hero comes in when the monster has reached cell 3, or after ten seconds at the
        // latest, so the skill finds a target beside it.
        lab.RunUntil([&] { return gourd.GetZonePosition().x >= 3; }, 10);
        Hero* const hero = lab.Place(c.m_hero, {3, 1});
        lab.Run(1);
        // One point of damage from the monster, so that the hero isn't at full health and a heal
        // has somebody to go to.
        hero->Hurt({.DamageResult = DamageResult::Normal, .Value = 1}, {.CasterId = gourd.GetActorId()});
        lab.PlayToTheEnd(40);
        // The lines may come in whatever order; what counts is that they are somewhere in the
        // story.
        for (const char* line : c.m_story)
            EXPECT_THAT(lab.Story(), HasSubstr(line));
    }
}

// Those that change numbers, or hits and heals on their way.
TEST(UnitSkillsTest, EveryPassiveChangesWhatItShould) {
    struct Seen {
        BattleLab m_lab{"> . . . . . . x\n . . . . . . . .", {.m_heroLevel = 100}};
        Hero* m_hero = nullptr;
        Creep* m_foe = nullptr;
        std::map<PropertyType, int> m_before;  // off the field
        Damage m_taken, m_dealt;               // the last ones
        Heal m_heal;
        // Compares with the value from before the hero was placed. A type that isn't in WATCHED
        // has no entry, and at() throws, so a new case on another property needs adding there
        // first.
        int Change(PropertyType type) const {
            return m_hero->GetActorProperty()->GetFinalProperty(type) - m_before.at(type);
        }
    };
    constexpr PropertyType WATCHED[] = {PropertyType::MaxHp, PropertyType::Attack, PropertyType::Defence,
                                        PropertyType::AttackSpeed};
    struct Case {
        const char* m_hero;
        const char* m_what;
        std::function<bool(Seen&)> m_isSo;
    };
    const auto grows = [](PropertyType type) { return [type](Seen& s) { return s.Change(type) > 0; }; };
    const Case cases[] = {
        {"Bruna", "takes less", [](Seen& s) { return s.m_taken.DamageScaleCut > 0; }},
        {"Gryphe", "hardens", grows(PropertyType::Defence)},
        {"Leandro", "is stronger", grows(PropertyType::Attack)},
        {"Horace", "is stronger", grows(PropertyType::Attack)},
        {"Odile", "gets faster", grows(PropertyType::AttackSpeed)},
        {"Arla", "is faster", grows(PropertyType::AttackSpeed)},
        {"Isolde", "heals more", [](Seen& s) { return s.m_heal.ScaleGrow > 0; }},
        {"Vesper", "hits harder", [](Seen& s) { return s.m_dealt.DamageScaleGrow > 0; }},
        {"Corvin", "hits harder", [](Seen& s) { return s.m_dealt.DamageScaleGrow > 0; }},
        {"Fenn", "is tougher", grows(PropertyType::MaxHp)},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.m_hero) + " " + c.m_what);
        Seen seen;
        BattleLab& lab = seen.m_lab;
        seen.m_hero = lab.Recruit(c.m_hero);
        // Read while the hero is still off the field, so what the passive adds on arrival shows up
        // as a difference.
        for (const PropertyType type : WATCHED) {
            seen.m_before[type] = seen.m_hero->GetActorProperty()->GetFinalProperty(type);
        }
        seen.m_foe = &Toughen(*lab.Send("Gourd", 60));
        seen.m_foe->GetActorProperty()->SetMovable(false);
        seen.m_foe->SetPosition(3.3f, 0, 1.5f);
        // These write into seen by reference. They are declared after it and so are destroyed
        // before it, which keeps them from writing into something that has gone.
        const Subscription listeners[] = {
            seen.m_hero->OnRecive<ActorPostBeHurtEvent>([&](auto& event) { seen.m_taken = *event.Damage; }),
            seen.m_foe->OnRecive<ActorPostBeHurtEvent>([&](auto& event) { seen.m_dealt = *event.Damage; }),
            seen.m_hero->OnRecive<ActorPreBeHealEvent>([&](auto& event) { seen.m_heal = *event.Heal; }),
        };
        lab.Place(seen.m_hero, {3, 1});
        lab.Run(2);
        // The hero takes a blow that a passive can cut down, and is left with a wound that can be
        // healed.
        seen.m_hero->Hurt({.DamageResult = DamageResult::Normal, .Value = 100},
                          {.CasterId = seen.m_foe->GetActorId()});
        lab.Run(2);
        EXPECT_TRUE(c.m_isSo(seen)) << lab.Story();
    }
}

// --- Monsters

TEST_F(SkillsTest, MumbleStrengthensWhoIsNearUntilItFallsOrArrives) {
    constexpr int HALO = 413025;
    // A pointer, because the loop below puts a new Mumble in place of the one that fell or
    // arrived.
    Creep* mumble = &Stand("Mumble", 2.5f);
    Creep& near = Stand("Gourd", 3.5f);
    Creep& far = Stand("Snicker", 6.5f);
    m_lab.Run(0.5f);
    EXPECT_TRUE(near.HasStatus(HALO));
    EXPECT_FALSE(far.HasStatus(HALO));
    m_lab.Forget();
    m_lab.Run(1);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("gets"))) << "it has it already";
    // The two change places: Snicker is now one step from Mumble at 2.5 and Gourd four away, so
    // the halo has to move from one to the other.
    far.SetPosition(1.5f, 0, 1.5f);
    near.SetPosition(6.5f, 0, 1.5f);
    m_lab.Run(0.5f);
    EXPECT_FALSE(near.HasStatus(HALO));
    EXPECT_TRUE(far.HasStatus(HALO));
    for (const bool arrives : {false, true}) {
        if (arrives) {
            mumble->OnActorArrived();
        } else {
            Strike(*mumble, 1e9f);
        }
        m_lab.Run(0.1f);
        EXPECT_FALSE(far.HasStatus(HALO));
        // The new one must bring the halo back to Snicker, who hasn't moved. So its loss came from
        // Mumble going, and the next round has a halo to lose.
        mumble = &Stand("Mumble", 2.5f);
        m_lab.Run(0.5f);
        EXPECT_TRUE(far.HasStatus(HALO));
    }
}

}  // namespace
}  // namespace VelmorGames
