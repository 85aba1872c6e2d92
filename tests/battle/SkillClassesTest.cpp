/*
 * Runs skill scripts in a small battle and checks whom they reach and how hard. A test puts heroes
 * and standing monsters on the field, teaches a script with Teach, then sets it off by a player's
 * order, by a blow dealt by hand or by letting time pass. Results are read from damage events,
 * return values, energy, statuses or the lab's story. The helpers take normal attacks and armour
 * out of play, so the numbers left over belong to the taught skill.
 */
#include <gmock/gmock.h>

#include <array>
#include <map>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/level/Barrier.h"

// The kinds of skills that no unit of the tables has yet, taught to somebody who fights with them.
namespace VelmorGames {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

constexpr AbilityIndex SKILL = AbilityIndex::Ability4;

class SkillClassesTest : public testing::Test {
protected:
    BattleLab m_lab{"> . . . . . . x\n . . . . . . . .", {.m_cost = 9999}};

    // Does nothing unless it is told to.
    Hero& Field(const char* name, Int2 cell) {
        Hero& hero = *m_lab.Recruit(name);
        Calm(hero);
        m_lab.Place(&hero, cell);
        m_lab.Run(0.6f);
        return hero;
    }
    // Neither strikes, walks nor wears armour.
    Creep& Stand(const char* name, float x) {
        Creep& creep = *m_lab.Send(name, 60);
        Calm(creep);
        ActorProperty& numbers = *creep.GetActorProperty();
        numbers.SetMovable(false);
        for (const PropertyType type : {PropertyType::MaxHp, PropertyType::Hp})
            numbers.ChangeFinalFactor(type, 100);
        SetArmour(creep, 0);
        creep.SetPosition(x, 0, 1.5f);
        return creep;
    }
    // Level 0 keeps the attack from being used. Teach fills the same slot at level 1, so a calmed
    // actor strikes again once it is taught an attack.
    static void Calm(Actor& actor) {
        if (Ability* const attack = actor.GetAbilityByIndex(AbilityIndex::Attack)) attack->SetLevel(0);
    }
    static void SetArmour(Actor& actor, int value) {
        ActorProperty& numbers = *actor.GetActorProperty();
        // Adds the gap to the wanted value, not the value itself: from a defence of 30, asking for
        // 0 adds -30, and asking for 50 afterwards adds 50. So it can be called again on the same
        // actor.
        numbers.ChangeFinalExtra(PropertyType::Defence,
                                 value - numbers.GetFinalProperty(PropertyType::Defence));
    }
    // The skill must have been taught into SKILL before this. The four seconds cover the windup, a
    // missile's flight and the hit, so a caller can check the result at once.
    void Use(Hero& hero, const Actor& target) {
        const auto order = std::make_shared<ActorUseAbilityCommand>();
        order->ActorId = hero.GetActorId();
        order->Index = SKILL;
        order->UseFlag = AbilityUseFlag::ToUnit;
        order->TargetId = target.GetActorId();
        m_lab.m_player.OnRecvCmd(order);
        m_lab.Run(4);
    }
    // What is left of it when it arrives.
    static float Strike(Actor& actor, float value, const Actor* by = nullptr) {
        // The result holds the value after the passives have changed it: 100 comes back as 50 or
        // 150 in the tests below. Without a striker the caster id is 0.
        return actor
            .Hurt({.DamageType = DamageType::Physical, .DamageResult = DamageResult::Normal, .Value = value},
                  {.CasterId = by ? by->GetActorId() : 0})
            .Value;
    }
    static void Give(Actor& actor, int status, std::array<int, 2> params = {}) {
        actor.GetActorStatus()->AddStatus(status, &actor, 60000, 0, false, params);
    }
    // Energy is kept in thousandths, and the division is between integers, so a part of a point is
    // dropped: 3000 gives 3, and so does 3999.
    static int EnergyOf(const Hero& hero) {
        return static_cast<int>(hero.GetActorProperty()->GetFinalEP()) / 1000;
    }
};

// Three in a row: the first is struck, the second stands beside it, the third doesn't.
TEST_F(SkillClassesTest, AttacksReachWhomTheyShould) {
    constexpr auto MISSILE = AbilityType::ParticleEffect, BLADE = AbilityType::Melee;
    // This helper and status below only build the step; it runs on the hero when its case has its
    // turn.
    const auto passive = [](AbilityIndex slot, const char* script, const char* options) {
        return [=](Hero& hero) { Teach(hero, {.m_slot = slot, .m_script = script, .m_options = options}); };
    };
    Hero& hero = Field("Leandro", {3, 0});
    const auto attack = static_cast<float>(hero.GetActorProperty()->GetFinalAttack());
    const auto status = [](int id, int a = 0, int b = 0) {
        return [=](Hero& hero) { Give(hero, id, {a, b}); };
    };
    struct Case {
        const char* m_script;
        AbilityType m_way;
        const char* m_options;
        std::function<void(Hero&)> m_prepare;
        float m_armour;               // of the first, in attacks
        std::array<float, 3> m_hits;  // in attacks
    };
    // With 1:0.5 in the options the neighbour gets half of the blow. The HuiHou passive adds 1000,
    // so the first takes 1 + 1000 / attack and the neighbour half of that. Armour of half an
    // attack leaves 0.5 of a plain blow; 0:0.5 passes by half of that armour, so 1 - 0.25 = 0.75
    // arrives, and the AMiYa passive with 0:1 passes by the whole of it. Status 413011 brings in
    // the neighbour where the same script otherwise strikes one alone.
    const Case cases[] = {
        {"ALaBoMoNv_Attack_01", MISSILE, "0:6&1:0.5", {}, 0, {1, 0.5f, 0}},
        {"ALaBoMoNv_Attack_02", MISSILE, "0:6&1:0.5", {}, 0, {1, 0.5f, 0}},
        {"ALaBoMoNv_Attack_01", MISSILE, "0:6", {}, 0, {1, 0, 0}},
        {"HuiHou_Attack_01", MISSILE, "0:6&1:0.5", {}, 0, {1, 0.5f, 0}},
        {"HuiHou_Attack_01",
         MISSILE,
         "0:6&1:0.5",
         passive(AbilityIndex::Passive2, "HuiHou_Passive_02", "0:1000"),
         0,
         {1 + 1000 / attack, 0.5f + 500 / attack, 0}},
        {"XiaoEMo_Attack_01", MISSILE, "0:6&1:0.5", {}, 0, {1, 0.5f, 0}},
        {"XiaoEMo_Attack_01", BLADE, "0:6&1:0.5", {}, 0, {1, 0.5f, 0}},
        {"SiZuHuoPao_Attack_01", MISSILE, "", {}, 0, {1, 1, 0}},
        {"Kojiro_Attack_02", MISSILE, "", {}, 0.5f, {0.5f, 0.5f, 0}},
        {"DianZiYanJuJiShou_Attack_01", MISSILE, "0:0.5", {}, 0.5f, {0.75f, 0, 0}},
        {"ZhiZhuNvWang_Attack_01", BLADE, "0:0.5", {}, 0.5f, {0.75f, 0, 0}},
        {"JiXieWuShi_Attack_01", BLADE, "", {}, 0, {1, 0, 0}},
        {"JiXieWuShi_Attack_01", BLADE, "", status(413011), 0, {1, 1, 0}},
        {"JiXieWuShi_Attack_02", MISSILE, "", {}, 0, {0.8f, 0, 0}},
        {"JiXieWuShi_Attack_02", MISSILE, "", status(413011), 0, {1, 1, 0}},
        {"Lizardfolk_Attack_02", MISSILE, "", {}, 0, {2, 0, 0}},
        {"Lizardfolk_Attack_02", MISSILE, "", status(413019, 1, 6), 0, {2, 14, 0}},
        {"HuoPaoJiQiRen_Attack_02", MISSILE, "", {}, 0, {1, 0, 0}},
        {"TieQuanShaoNv_Attack_01", BLADE, "", {}, 0, {1, 0, 0}},
        {"GeDouWa_Attack_01", BLADE, "", {}, 0, {1, 0, 0}},
        {"AMiYa_Attack_01", BLADE, "", {}, 0.5f, {0.5f, 0, 0}},
        {"AMiYa_Attack_01",
         BLADE,
         "",
         passive(AbilityIndex::Passive1, "AMiYa_Passive_01", "0:1"),
         0.5f,
         {1, 0, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.m_script) + " " + c.m_options);
        // A new row, since the last one is killed at the end of the loop. The gaps are 1 and 2,
        // which tells a neighbour from somebody further off.
        const std::array<Creep*, 3> row{&Stand("Gourd", 4.5f), &Stand("Gourd", 5.5f), &Stand("Gourd", 7.5f)};
        SetArmour(*row[0], static_cast<int>(c.m_armour * attack));
        if (c.m_prepare) c.m_prepare(hero);
        std::array<float, 3> hits{};
        std::array<Subscription, 3> listeners;
        for (size_t i = 0; i < row.size(); ++i) {
            // Adds up, in case a skill hits the same monster twice. It writes into hits by
            // reference, so it must not outlive this round of the loop.
            listeners[i] = row[i]->OnRecive<ActorPostBeHurtEvent>(
                [&hits, i](auto& event) { hits[i] += event.Damage->Value; });
        }
        Teach(hero, {.m_slot = SKILL,
                     .m_script = c.m_script,
                     .m_range = 16,
                     .m_bulletSpeed = 8,
                     .m_way = c.m_way,
                     .m_options = c.m_options});
        Use(hero, *row[0]);
        for (size_t i = 0; i < row.size(); ++i)
            EXPECT_NEAR(hits[i] / attack, c.m_hits[i], 0.02f) << i << m_lab.Story();
        m_lab.Forget();
        // Ended before the killing blows, which would otherwise be added to hits as well.
        for (Subscription& listener : listeners)
            listener.End();
        for (Creep* creep : row)
            Strike(*creep, 1e9f);
        // Left on the hero, 413011 would let later cases reach the neighbour too.
        hero.GetActorStatus()->StopStatusByConfigId(413011);
        hero.GetActorStatus()->StopStatusByConfigId(413019);
        m_lab.Run(5);
    }
}

// Both scripts depend on whom the hero blocks. The first is ordered against Gourd alone, yet must
// hit the blocked Snicker as well and leave out Mumble, who stands free. The second must hit while
// somebody is held and stop once nobody is.
TEST_F(SkillClassesTest, SomeStrikeEverybodyTheyHoldAndSomeNobodyElse) {
    Hero& hero = Field("Bruna", {3, 1});
    Creep& held = Stand("Gourd", 3.9f);
    Creep& other = Stand("Snicker", 3.2f);
    Stand("Mumble", 4.8f);
    m_lab.Run(0.5f);
    ASSERT_EQ(hero.GetActorCollision()->GetBlocked().size(), 2u);
    Teach(hero, {.m_slot = SKILL, .m_script = "XingXing_Attack_02"});
    m_lab.Forget();
    Use(hero, held);
    EXPECT_THAT(m_lab.Story(), AllOf(HasSubstr("Bruna hits Gourd"), HasSubstr("Bruna hits Snicker"),
                                     Not(HasSubstr("Bruna hits Mumble"))));
    // Without a slot given, it takes the place of the attack that Field switched off, so it
    // strikes without an order.
    Teach(hero, {.m_script = "GeDouWa_Attack_02"});
    m_lab.Forget();
    m_lab.Run(3);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Bruna hits Gourd"));
    for (Creep* creep : {&held, &other})
        creep->GetActorProperty()->SetBlockable(false);
    // These 13 seconds pass before the story is cleared, so hits still to come when the two were
    // let go don't count.
    m_lab.Run(13);
    m_lab.Forget();
    m_lab.Run(3);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("Bruna hits")));
}

// --- Passives

Ability::Action Act(TriggerTime time, ActionType type, std::array<int, 4> params) {
    // The tests rely on the action taking place, so the probability is the full 10000. Parameters
    // not listed are 0: {3} becomes 3, 0, 0, 0.
    return {.TriggerTime = static_cast<int>(time),
            .ActionType = static_cast<int>(type),
            .Probability = 10000,
            .Param1 = params[0],
            .Param2 = params[1],
            .Param3 = params[2],
            .Param4 = params[3]};
}

// One knows them all: what befalls others changes while it is on the field, and only then.
TEST_F(SkillClassesTest, SomePassivesAnswerWhatHappensToOthers) {
    Hero& bruna = *m_lab.Recruit("Bruna");
    Hero& leandro = *m_lab.Recruit("Leandro");
    Hero& vesper = *m_lab.Recruit("Vesper");
    for (Hero* hero : {&bruna, &leandro, &vesper})
        Calm(*hero);
    Teach(vesper, {.m_script = "AbilityNearAttack", .m_damageRate = 0});  // sees as far as it reaches
    Teach(vesper, {.m_slot = AbilityIndex::Passive2,
                   .m_script = "Anissa_Passive_02",
                   .m_actions = {Act(TriggerTime::OnActorPostBeHurt, ActionType::AddEP, {3})}});
    Teach(vesper,
          {.m_slot = AbilityIndex::Ability5,
           .m_script = "MaoTouFaShi_Passive_02",
           .m_actions = {Act(TriggerTime::WaitingForTrigger, ActionType::DamageReduction, {5000, 2})}});
    Teach(vesper, {.m_slot = AbilityIndex::Ability6,
                   .m_script = "ALaBoMoNv_Passive_02",
                   .m_actions = {Act(TriggerTime::WaitingForTrigger, ActionType::DamageAmplify, {5000})}});
    Teach(vesper, {.m_slot = AbilityIndex::Ability7,
                   .m_script = "JiXieZhaoHuanShi_Passive_02",
                   .m_useTarget = AbilityUseTarget::Friend,
                   .m_options = "0:4&1:2"});
    m_lab.Place(&bruna, {3, 1});
    m_lab.Run(0.6f);
    Creep& held = Stand("Gourd", 3.9f);
    Creep& passer = Stand("Snicker", 5.5f);
    m_lab.Run(0.5f);

    const auto full = static_cast<float>(bruna.GetActorProperty()->GetFinalMaxHp());
    for (const bool isThere : {false, true, false, true}) {
        SCOPED_TRACE(isThere);
        if (isThere) m_lab.Place(&vesper, {4, 0});
        m_lab.Run(0.6f);
        // Healed first, so that the rounds don't build on each other. The blow of half the health
        // arrives whole; the next takes Bruna lower, and only then is a blow of 100 halved by the
        // 5000 of DamageReduction.
        bruna.Heal(100);
        bruna.GetActorProperty()->SetFinalEP(0);
        EXPECT_EQ(Strike(bruna, 0.5f * full), 0.5f * full);
        // Read after a single blow, so one gain of 3 is counted. No time has run since the reset,
        // so energy gained over time can't mix in.
        EXPECT_EQ(EnergyOf(bruna), isThere ? 3 : 0);
        Strike(bruna, 0.15f * full);
        EXPECT_EQ(Strike(bruna, 100), isThere ? 50 : 100);
        // The 5000 of DamageAmplify adds half, but only against the monster that Bruna holds; the
        // passer, struck the same way, stays at 100.
        EXPECT_EQ(Strike(held, 100, &leandro), isThere ? 150 : 100);
        EXPECT_EQ(Strike(passer, 100, &leandro), 100);
        if (isThere) vesper.PutOff(false);
    }

    m_lab.Place(&vesper, {4, 0});
    m_lab.Run(1);
    // Emptied right before the blow, so what is found afterwards comes from the death: 4 for
    // Vesper and 2 for Bruna, the two numbers in the passive's options.
    for (Hero* hero : {&bruna, &vesper})
        hero->GetActorProperty()->SetFinalEP(0);
    Strike(held, 1e9f);
    EXPECT_EQ(EnergyOf(vesper), 4);
    EXPECT_EQ(EnergyOf(bruna), 2);
}

TEST_F(SkillClassesTest, SomePassivesChooseForWhomTheyAre) {
    constexpr int GIFT = 412001;
    const struct {
        const char* m_script;
        TriggerTime m_time;
        bool m_isLast;  // comes when the others are there
        // In the order of collecting, heroes first and Gourd last, with a space after each name.
        const char* m_reached;
    } cases[] = {
        {"AMiYa_Passive_02", TriggerTime::OnGroupPutOn, false, "Leandro "},  // firepower
        {"MaoTouFaShi_Passive_01", TriggerTime::OnEnterVision, false, "Gourd "},
        {"JiXieWuShi_Passive_02", TriggerTime::OnActorEnterCombat, true, "Bruna Leandro "},
    };
    Hero& isolde = *m_lab.Recruit("Isolde");
    std::vector<std::pair<Hero*, Int2>> others;
    for (const auto& [name, x] : {std::pair("Bruna", 3), std::pair("Leandro", 5), std::pair("Odile", 7)}) {
        others.emplace_back(m_lab.Recruit(name), Int2{x, 0});
        Calm(*others.back().first);
    }
    Calm(isolde);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_script);
        Ability& passive =
            Teach(isolde, {.m_slot = AbilityIndex::Passive2,
                           .m_script = c.m_script,
                           .m_useTarget = AbilityUseTarget::Friend,
                           .m_actions = {Act(c.m_time, ActionType::AppendStatus, {GIFT, 60000})}});
        // Isolde comes first where the passive answers the arrival of others, and last where it
        // looks for those already there.
        if (!c.m_isLast) m_lab.Place(&isolde, {4, 0});
        m_lab.Run(0.6f);
        for (const auto& [hero, cell] : others)
            m_lab.Place(hero, cell);
        Creep& gourd = Stand("Gourd", 4.5f);
        m_lab.Run(0.6f);
        if (c.m_isLast) m_lab.Place(&isolde, {4, 0});
        m_lab.Run(0.6f);

        std::string reached;
        const auto collect = [&](Actor& actor) {
            // Stopping the status tells whether it was there and also removes it, so the next case
            // starts without gifts.
            if (actor.StopStatusByConfigId(GIFT)) reached += std::string(actor.GetAka()) + " ";
        };
        for (const auto& [hero, cell] : others) {
            collect(*hero);
            hero->PutOff(false);
        }
        collect(gourd);
        EXPECT_EQ(reached, c.m_reached);
        isolde.PutOff(false);
        passive.Unbind();
        Strike(gourd, 1e9f);
        m_lab.Run(5);
    }
}

// Healed, a guard gets more than others; slowed, a foe takes more.
TEST_F(SkillClassesTest, SomePassivesHelpOnlyWithSomebody) {
    Hero& bruna = Field("Bruna", {3, 0});
    Hero& leandro = Field("Leandro", {5, 0});
    Teach(bruna, {.m_slot = AbilityIndex::Passive2,
                  .m_script = "JiXieZhaoHuanShi_Passive_01",
                  .m_actions = {Act(TriggerTime::OnActorPreHealTarget, ActionType::HealAmplify, {1, 5000})}});
    // Bruna is the healer both times, so the difference between 150 and 100 comes from who is
    // healed.
    const auto healed = [&](Hero& hero) {
        return hero.Heal({.HealResult = HealResult::Normal, .Value = 100}, {.CasterId = bruna.GetActorId()})
            .FinalValue();
    };
    EXPECT_EQ(healed(bruna), 150);
    EXPECT_EQ(healed(leandro), 100);

    Teach(bruna, {.m_slot = AbilityIndex::Ability5,
                  .m_script = "Kojiro_Passive_02",
                  .m_actions = {Act(TriggerTime::OnActorPreHurtTarget, ActionType::DamageAmplify, {5000})}});
    Creep& gourd = Stand("Gourd", 4.5f);
    EXPECT_EQ(Strike(gourd, 100, &bruna), 100);
    Give(gourd, 422005);
    EXPECT_EQ(Strike(gourd, 100, &bruna), 150);
}

// Each blow makes it stronger and faster, until it has to sleep and all of that is gone.
TEST_F(SkillClassesTest, ABossThatGrowsTooStrongFallsAsleep) {
    constexpr int STUN = 422015;
    Creep& boss = Stand("Gourd", 1.5f);
    const ActorProperty& numbers = *boss.GetActorProperty();
    const auto strength = [&] {
        return std::pair(numbers.GetFinalProperty(PropertyType::Attack),
                         numbers.GetFinalProperty(PropertyType::AttackSpeed));
    };
    const auto before = strength();
    Teach(boss, {.m_slot = AbilityIndex::Passive1,
                 .m_script = "BossSiZuJiQiRen_Passive_01",
                 .m_options = "1:2000&9:3",
                 .m_actions = {Act(TriggerTime::OnActorPostBeHurt, ActionType::ChangeProperty, {16, 2, 1000}),
                               Act(TriggerTime::OnActorPostBeHurt, ActionType::ChangeProperty, {2, 1, 10})}});
    // Two blows add 10 each to the attack, which makes 20. The third one below is one too many: it
    // takes the growth back and puts the boss to sleep.
    for (int i = 0; i < 2; ++i)
        Strike(boss, 1);
    EXPECT_EQ(strength().first, before.first + 20);
    EXPECT_GT(strength().second, before.second);
    Give(*m_lab.Recruit("Bruna"), STUN);
    EXPECT_FALSE(boss.GetActorStatus()->AddStatus(STUN, m_lab.Find("Bruna"), 1000))
        << "nobody else puts it to sleep";
    Strike(boss, 1);
    EXPECT_EQ(strength().first, before.first);
    EXPECT_NEAR(strength().second, before.second, 1);
    EXPECT_TRUE(boss.HasStatus(STUN));
    m_lab.Run(2.1f);
    EXPECT_FALSE(boss.HasStatus(STUN));
    // Awake again, it grows from nothing: this blow adds 10 to the first value, not to the 20
    // reached before.
    Strike(boss, 1);
    EXPECT_EQ(strength().first, before.first + 10);
}

// In place of its attack, on everybody about it, for as long as its active skill would last.
TEST_F(SkillClassesTest, ASkillThatIsAimedAtItsUserStrikesWhoIsNear) {
    constexpr int OTHER_ATTACK = 411020;
    Hero& hero = Field("Leandro", {3, 0});
    // The range stays at the default, the nine cells about the hero in cell 3. Gourd at 2.5 and
    // Snicker at 4.5 are one cell away, Mumble at 5.5 is two.
    Ability& about = Teach(
        hero,
        {.m_slot = AbilityIndex::Ability7, .m_script = "MaoTouFaShi_Attack_02", .m_hits = 3, .m_between = 1});
    about.AddUseCount(1);
    Stand("Gourd", 2.5f);
    Stand("Snicker", 4.5f);
    Stand("Mumble", 5.5f);
    // With this status the hero uses the skill without an order. Field has switched off the normal
    // attack, so the hits in the story come from this skill.
    Give(hero, OTHER_ATTACK);
    m_lab.Forget();
    m_lab.Run(3);
    EXPECT_THAT(m_lab.Story(), AllOf(HasSubstr("Leandro hits Gourd"), HasSubstr("Leandro hits Snicker"),
                                     Not(HasSubstr("Leandro hits Mumble"))));
}

}  // namespace
}  // namespace VelmorGames
