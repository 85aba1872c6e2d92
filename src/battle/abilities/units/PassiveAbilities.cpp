/*
 * Defines passive abilities as small subclasses of AbilityPassive that change a few of its steps
 * and leave the rest to it. CheckConditional decides whether an action of the level's table may
 * run, OnActionOnset counts the runs, and DoActionCustom takes in numbers that a class keeps for
 * later. Some classes work beside that path: they subscribe to events of other actors, or run a
 * clock in OnUpdate. Counters, clocks and subscriptions live in the ability object, so each object
 * has its own.
 */
#include <algorithm>
#include <map>

#include "battle/abilities/units/UnitAbilities.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Effect.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"

// Passives that ask for more than their table says: a condition, a limit, a clock, or somebody else's events.
namespace VelmorGames {

namespace {

// Gives 0 for a null actor or one without properties. None of the constants below is 0, so a
// missing actor fails the comparison and callers need no null check of their own.
int ProfessionOf(const Actor* actor) {
    return actor && actor->GetActorProperty() ? actor->GetActorProperty()->GetProfession() : 0;
}
constexpr int TANK = 1, GUARD = 2, FIREPOWER = 3, BLADE = 6;

// === Conditions

class AMiYa_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(AMiYa_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    // The using line above keeps the base's other CheckConditional overloads visible, which this
    // override would otherwise hide. The same holds for the similar lines in other classes.
    bool CheckConditional(const Action&, Actor* target) override {
        return target && !Actor::CheckEnemy(m_master, target) && ProfessionOf(target) == FIREPOWER;
    }
};
class MaoTouFaShi_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(MaoTouFaShi_Passive_01);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    bool CheckConditional(const Action&, Actor* target) override {
        return target && IsEnemyByRace(m_master, *target);
    }
};
class JiXieZhaoHuanShi_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(JiXieZhaoHuanShi_Passive_01);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    // An event that is not ActorPreHealTargetEvent leaves the profession at 0, which matches none
    // of the three, so the action is refused. What counts is the profession of the one being
    // healed.
    bool CheckConditional(const Action&, ActorEventBase& event) override {
        const auto* const heal = dynamic_cast<const ActorPreHealTargetEvent*>(&event);
        const int profession = heal ? ProfessionOf(heal->Target) : 0;
        return profession == TANK || profession == GUARD || profession == BLADE;
    }
};
class Kojiro_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(Kojiro_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    // The test for a slowed target applies to ActorPreHurtTargetEvent alone. Other events keep the
    // base's answer, so actions with other triggers are not blocked by it.
    bool CheckConditional(const Action& action, ActorEventBase& event) override {
        const auto* const hit = dynamic_cast<const ActorPreHurtTargetEvent*>(&event);
        return hit ? hit->Target && hit->Target->HasStatus(DebuffType::MoveSpeedDown)
                   : AbilityPassive::CheckConditional(action, event);
    }
};
class XingXing_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(XingXing_Passive_01);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    // The attacker needs a layer to be judged: without a Source, or when its GetLayered() gives
    // null, the answer is false.
    bool CheckConditional(const Action&, ActorEventBase& event) override {
        const auto* const hit = dynamic_cast<const ActorPostBeHurtEvent*>(&event);
        const IActorLayer* const source = hit && hit->Source ? hit->Source->GetLayered() : nullptr;
        return source && source->GetActorLayer() == ActorLayer::Aground;
    }
};
// Hits bring energy to a friend.
class XingXing_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(XingXing_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    // Guards the actions in the level's table. The energy takes a separate path through
    // OnMasterHurt, which therefore tests IsOrdinary() again.
    bool CheckConditional(const Action&, ActorEventBase& event) override {
        const Damage* const damage = DamageOf(event);
        return damage && damage->IsOrdinary();
    }
    void OnMasterHurt(Actor* source, Damage& damage) override {
        AbilityPassive::OnMasterHurt(source, damage);
        // The option is read at m_level - 1, so level 3 uses entry 2. An energy below 1 ends the
        // method before it looks for friends.
        const int energy = GetOptionSubInt("0", m_level - 1);
        if (!damage.IsOrdinary() || energy < 1 || !m_master) return;
        const auto friends = FindAllTarget(GetUseRange().Slots, [this](Int2, const Actor& other) {
            return &other != m_master && !IsInHand(other) && other.GetActorProperty() &&
                   other.GetActorRace() == m_master->GetActorRace();
        });
        DoActionAddEP(PickOne(friends, GetRandom()), energy);
    }
};

// === Limits

class Joan_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(Joan_Passive_02);
    static constexpr int MAX = 7;
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    using AbilityPassive::OnActionOnset;
    // Passes while m_times is 0 to 6. The seventh onset makes it 7, and the action is then refused
    // until OnMasterReset clears the count.
    bool CheckConditional(const Action&, ActorEventBase&) override { return m_times < MAX; }
    void OnActionOnset() override { ++m_times; }
    void OnMasterReset() override {
        AbilityPassive::OnMasterReset();
        m_times = 0;
    }

private:
    int m_times = 0;
};
class Lizardfolk_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(Lizardfolk_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    using AbilityPassive::OnActionOnset;
    // The limit holds for one stay in combat, since OnEnterCombat clears m_times. With a limit of
    // 2, counts of 0 and 1 pass and 2 is refused. The cast is tested first because Damage is read
    // through its result.
    bool CheckConditional(const Action&, ActorEventBase& event) override {
        const auto* const hit = dynamic_cast<const ActorPostBeHurtEvent*>(&event);
        return hit && hit->Damage->IsOrdinary() && m_times < GetTimesLimit();
    }
    void OnActionOnset() override { ++m_times; }
    void OnEnterCombat() override {
        AbilityPassive::OnEnterCombat();
        m_times = 0;
    }
    int GetTimesLimit() const { return GetOptionSubInt("0", m_level - 1, 1); }

private:
    int m_times = 0;
};
// Faster with each hit, until it pauses for too long.
class JingSuTianShi_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(JingSuTianShi_Passive_01);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    using AbilityPassive::OnActionOnset;
    void Reset(uint32_t uid) override {
        AbilityPassive::Reset(uid);
        // m_last is how long the bonus survives without a hit, in ms, and m_max is the most stacks
        // it can reach.
        m_last = GetOptionInt("0", 5000);
        m_max = GetOptionInt("1", 10);
    }
    void OnMasterBind() override {
        AbilityPassive::OnMasterBind();
        // Each hit by the master restarts the clock, even when m_times has reached m_max, so a
        // full bonus lasts as long as hits keep coming within m_last.
        Listen<ActorPostHurtTargetEvent>(*m_master, [this](auto&) { m_timer = m_last; });
    }
    bool CheckConditional(const Action& action, ActorEventBase& event) override {
        return m_times < m_max && AbilityPassive::CheckConditional(action, event);
    }
    void OnActionOnset() override { ++m_times; }
    void OnUpdate(int time, int delta) override {
        AbilityPassive::OnUpdate(time, delta);
        // Below 1 the clock is stopped. The bonus is therefore taken away once, in the update
        // where the time runs out, and the next hit starts the clock again.
        if (m_timer < 1) return;
        m_timer -= delta;
        if (m_timer > 0 || m_times == 0 || !m_levelTemplate || m_levelTemplate->Actions.empty()) return;
        const Action& stack = m_levelTemplate->Actions.front();
        // Takes back the stacks in one step by appending their negative sum: with Param3 at 8 and
        // m_times at 4 it appends -32. This relies on the first action in the table being the one
        // that gave the attack speed, so the order of the table matters.
        DoActionAppendProperty(m_master, PropertyType::AttackSpeed, stack.Param2, -stack.Param3 * m_times, 0);
        m_times = 0;
    }

private:
    int m_last = 5000, m_max = 10, m_times = 0, m_timer = 0;
};

// === Whom they reach

class JiXieWuShi_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(JiXieWuShi_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::FindActionTargets;
    std::vector<Actor*> FindActionTargets(const Action& action, Actor* mainTarget) override {
        constexpr int EVERYBODY = 100;
        // On entering combat the usual targets give way to a search of the use range with a count
        // of 100. Other triggers keep the base's choice.
        if (static_cast<TriggerTime>(action.TriggerTime) != TriggerTime::OnActorEnterCombat) {
            return AbilityPassive::FindActionTargets(action, mainTarget);
        }
        return FindTarget(GetUseRange().Slots, EVERYBODY, UsualFilter());
    }
};
class JingSuTianShi_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(JingSuTianShi_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::FindActionTargets;
    std::vector<Actor*> FindActionTargets(const Action&, Actor*) override {
        return FindTarget(GetUseRange().Slots, 10, UsualFilter());
    }
};

// === Listening to others

// While it fights, everybody hits harder at those who are held.
class ALaBoMoNv_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(ALaBoMoNv_Passive_02);
    using AbilityPassive::AbilityPassive;
    // The handlers capture a raw this, so the subscriptions must not outlive the object.
    ~ALaBoMoNv_Passive_02() override { Forget(); }
    void OnEnterCombat() override {
        AbilityPassive::OnEnterCombat();
        if (!GetActorManager()) return;
        // Heroes listed now are followed here, and later ones through OnGroupPutOn. Both ways lead
        // through Follow, so a hero met on both is still followed once.
        for (Hero* hero : GetActorManager()->GetHeroList())
            Follow(*hero);
    }
    void OnLeaveCombat() override {
        ExecuteAction(TriggerTime::OnActorLeaveCombat, m_master);
        Forget();
    }
    void OnGroupPutOn(Actor* actor) override {
        ExecuteAction(TriggerTime::OnGroupPutOn, actor);
        if (actor) Follow(*actor);
    }
    void OnGroupPutOff(Actor* actor) override {
        ExecuteAction(TriggerTime::OnGroupPutOff, actor);
        // Ends the subscription but leaves its entry in the map. Follow finds it ended and fills
        // it again if the actor returns.
        if (actor) m_listener[actor->GetActorId()].End();
    }

private:
    void Follow(Actor& actor) {
        platform::Subscription& following = m_listener[actor.GetActorId()];
        // A running subscription is kept as it is, since a second one would amplify the same hit
        // twice.
        if (!following.IsEnded()) return;
        following =
            actor.OnRecive<ActorPreHurtTargetEvent>([this](auto& event) { OnActorPreHurtTarget(event); });
    }
    void Forget() {
        for (auto& [id, following] : m_listener)
            following.End();
        m_listener.clear();
    }
    // Runs before a followed actor's hit is dealt, so a change to the event's Damage still counts.
    // Combat is tested here because OnGroupPutOn follows actors without asking whether the master
    // is fighting.
    void OnActorPreHurtTarget(ActorPreHurtTargetEvent& event) {
        const bool isHeld =
            event.Target && event.Target->HasStatus(StatusManager::COMMON_STATUS_ID_PROVOCATIVE);
        if (!m_master || !m_master->IsInCombat() || !isHeld || !m_levelTemplate) return;
        const Action* last = nullptr;
        // The loop does not stop at a match, so the last fitting action wins: with Param1 at 10 in
        // one and 20 in a later one, 20 is used.
        for (const Action& action : m_levelTemplate->Actions) {
            const bool isMeant =
                static_cast<TriggerTime>(action.TriggerTime) == TriggerTime::WaitingForTrigger &&
                static_cast<ActionType>(action.ActionType) == ActionType::DamageAmplify;
            if (isMeant) last = &action;
        }
        if (last) DoActionDamageAmplify(event.Target, *event.Damage, last->Param1, true);
    }
    std::map<uint64_t, platform::Subscription> m_listener;
};

// Answers what happens to its friends, while it fights itself.
class Anissa_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(Anissa_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    void OnEnterCombat() override {
        AbilityPassive::OnEnterCombat();
        if (!m_levelTemplate) return;
        for (Actor* actor : FindAllFriends(false, false)) {
            // Once for each friend and moment, however often it comes into combat.
            if (std::ranges::find(m_followed, actor->GetActorId()) != m_followed.end()) continue;
            m_followed.push_back(actor->GetActorId());
            std::vector<int> times;
            for (const Action& action : m_levelTemplate->Actions) {
                // Several actions can share a trigger time. Three actions with times 4, 4 and 7
                // need two subscriptions; a second one for time 4 would answer the same event
                // twice.
                if (std::ranges::find(times, action.TriggerTime) != times.end()) continue;
                times.push_back(action.TriggerTime);
                // The subscription is left to m_disposer and does not end when the master leaves
                // combat. That is why m_followed is not cleared and why CheckConditional must
                // refuse events outside combat.
                Subscribe(*actor, static_cast<TriggerTime>(action.TriggerTime)).EndWith(m_disposer);
            }
        }
    }
    bool CheckConditional(const Action&, ActorEventBase&) override {
        return m_master && m_master->IsInCombat();
    }

private:
    std::vector<uint64_t> m_followed;
};

// Softens hits on weakened heroes near it.
class MaoTouFaShi_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(MaoTouFaShi_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::ExecuteAction;
    void Reset(uint32_t uid) override {
        AbilityPassive::Reset(uid);
        m_threshold = GetOptionInt("0", 40);
    }
    void OnMasterStart() override {
        AbilityPassive::OnMasterStart();
        if (!GetActorManager()) return;
        // The heroes are taken from the list as it is now. Whether one is weak or near is judged
        // in Soften, at each hit, so nothing has to be updated as they move.
        for (Hero* hero : GetActorManager()->GetHeroList()) {
            Listen<ActorPreBeHurtEvent>(*hero, [this](auto& event) { Soften(event); });
        }
    }

private:
    void Soften(ActorPreBeHurtEvent& event) {
        const Actor* const hero = event.Sender;
        if (!hero || !m_levelTemplate || IsOblivious()) return;
        // The threshold itself is not weak enough: at 40, a hero with 39 percent is helped and one
        // with 40 is not.
        if (hero->GetActorProperty()->GetPercentHP() >= m_threshold || !InUseRange(hero, false)) return;
        // Takes the first DamageReduction action in the table, and without one the damage stays
        // unchanged.
        const auto action = std::ranges::find(
            m_levelTemplate->Actions, static_cast<int>(ActionType::DamageReduction), &Action::ActionType);
        if (action == m_levelTemplate->Actions.end()) return;
        DoActionDamageReduction(event.Sender, *event.Damage, action->Param1, action->Param2 == 2);
    }
    int m_threshold = 0;  // percent
};

// Energy for every death that it sees.
class JiXieZhaoHuanShi_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(JiXieZhaoHuanShi_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::ExecuteAction;
    ~JiXieZhaoHuanShi_Passive_02() override {
        for (auto& [id, watching] : m_map)
            watching.End();
    }
    void OnActorEnterVision(Actor* target) override {
        AbilityPassive::OnActorEnterVision(target);
        if (!target) return;
        platform::Subscription& watching = m_map[target->GetActorId()];
        // The map is keyed by actor id, so an actor that enters vision again while it is watched
        // keeps its one subscription, and its death is not paid for twice.
        if (watching.IsEnded()) watching = Subscribe(*target, TriggerTime::OnActorDied);
    }
    void OnActorLeaveVision(Actor* target) override {
        AbilityPassive::OnActorLeaveVision(target);
        const auto it = target ? m_map.find(target->GetActorId()) : m_map.end();
        if (it == m_map.end()) return;
        it->second.End();
        m_map.erase(it);
    }
    // The table's actions run first, then the energy is given. Other events end after the base
    // call, and so do deaths of actors that are not enemies by race.
    void ExecuteAction(TriggerTime time, ActorEventBase& event) override {
        // Taken before the base call and tested after it, ahead of the first read of a member.
        const Ref<Ability> self = this;
        AbilityPassive::ExecuteAction(time, event);
        const auto* const death = dynamic_cast<const ActorDiedEvent*>(&event);
        if (!self || !m_master || !death || !death->Sender || !IsEnemyByRace(m_master, *death->Sender))
            return;
        if (GetSelfEP() > 0) DoActionAddEP(m_master, GetSelfEP());
        if (GetFriendEP() > 0) {
            DoActionAddEP(PickOne(FindAllTarget(GetUseRange().Slots, UsualFilter()), GetRandom()),
                          GetFriendEP());
        }
    }
    // Each amount has its own option, read at m_level - 1. An amount of 0 switches off that half
    // and leaves the other working.
    int GetSelfEP() const { return GetOptionSubInt("0", m_level - 1); }
    int GetFriendEP() const { return GetOptionSubInt("1", m_level - 1); }

private:
    std::map<uint64_t, platform::Subscription> m_map;
};

// === Clocks

// An effect while it fights.
class GlowingPassive : public AbilityPassive {
public:
    // The subclass names the effect once, and the same id both starts and stops it, so the two
    // cannot drift apart.
    GlowingPassive(uint32_t uid, const Template::SkillTemplate& skill, int effect)
        : AbilityPassive(uid, skill), m_effect(effect) {}
    void OnEnterCombat() override {
        AbilityPassive::OnEnterCombat();
        AppendEffect(m_effect, m_master);
    }
    void OnLeaveCombat() override {
        AbilityPassive::OnLeaveCombat();
        if (EffectManager* const effects = m_master ? m_master->GetEffectManager() : nullptr)
            effects->StopEffect(m_effect);
    }

private:
    int m_effect;
};
class ShiXueSha_Passive_01 : public GlowingPassive {
    VELMOR_CLASS(ShiXueSha_Passive_01);
    ShiXueSha_Passive_01(uint32_t uid, const Template::SkillTemplate& skill)
        : GlowingPassive(uid, skill, 200190) {}
};
// Heals itself while it holds nobody.
class ShiXueSha_Passive_02 : public GlowingPassive {
    VELMOR_CLASS(ShiXueSha_Passive_02);
    static constexpr int INTERVAL = 1000;  // ms
    ShiXueSha_Passive_02(uint32_t uid, const Template::SkillTemplate& skill)
        : GlowingPassive(uid, skill, 200191) {}
    void OnUpdate(int time, int delta) override {
        GlowingPassive::OnUpdate(time, delta);
        // The timer starts at 0, so the first update already tries to heal. It also runs outside
        // combat, where TryHeal returns at once. Time past zero is dropped when it is set anew:
        // with a delta of 300 the tries come 1200 ms apart.
        m_timer -= delta;
        if (m_timer >= 1) return;
        m_timer = INTERVAL;
        TryHeal();
    }

private:
    void TryHeal() {
        if (!m_master || !m_master->IsInCombat()) return;
        const ActorCollision* const holding = m_master->GetActorCollision();
        // An actor without a collision part counts as holding nobody, so it is healed.
        if (holding && !holding->GetBlocked().empty()) return;
        if (const Action* const heal = FindTriggered(*this)) DoActionHeal(m_master, ArgsOf(*heal));
    }
    int m_timer = 0;
};

class XiaoTianShi_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(XiaoTianShi_Passive_01);
    using AbilityPassive::AbilityPassive;
    void OnEnterCombat() override {
        AbilityPassive::OnEnterCombat();
        // The action is looked up once and serves each friend. Without one, nobody is healed.
        const Action* const heal = FindTriggered(*this);
        if (!heal) return;
        for (Actor* actor : FindAllFriends(true, false))
            DoActionHeal(actor, ArgsOf(*heal));
    }
};
class XiaoTianShi_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(XiaoTianShi_Passive_02);
    static constexpr int INTERVAL = 1000;  // ms
    using AbilityPassive::AbilityPassive;
    void OnUpdate(int time, int delta) override {
        AbilityPassive::OnUpdate(time, delta);
        if (!m_master || !m_master->IsInCombat()) return;
        // Counts in combat alone and keeps the remainder, so uneven frames do not slow it down:
        // 900 plus a delta of 300 heals and leaves 200. One update heals at most once, and the
        // rest of a long delta is used up in the following ones.
        m_timer += delta;
        if (m_timer < INTERVAL) return;
        m_timer -= INTERVAL;
        DoHeal();
    }

private:
    void DoHeal() {
        int left = GetUseCount();
        for (Actor* actor : FindAllFriends(true, true)) {
            // Tested before the heal, so a use count of 2 heals two friends and returns at the
            // third, and 0 heals nobody.
            if (left-- <= 0) return;
            actor->Heal(Heal(), GetHealCalculateParam());
        }
    }
    int m_timer = 0;
};

// A halo: whoever is near is under it.
class WuRenJi_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(WuRenJi_Passive_01);
    static constexpr int HALO = 413025;
    // ENDLESS is finite, about 1000 seconds. A halo that did run out would be given again at the
    // next check, because Filter would let its bearer through.
    static constexpr int CHECK_INTERVAL = 200, ENDLESS = 999999;  // ms
    using AbilityPassive::AbilityPassive;
    void Reset(uint32_t uid) override {
        AbilityPassive::Reset(uid);
        m_amplify = GetOptionInt("0");
    }
    void OnUpdate(int time, int delta) override {
        AbilityPassive::OnUpdate(time, delta);
        m_checkTime -= delta;
        if (m_checkTime >= 1) return;
        m_checkTime = CHECK_INTERVAL;
        CheckHalo();
    }
    void OnMasterDie(Actor* killer) override {
        AbilityPassive::OnMasterDie(killer);
        // CheckHalo returns early for a dead master, so the halos must be taken off here.
        ReleaseAll();
    }
    // It may also reach the end of its lane.
    void OnMasterStop() override {
        AbilityPassive::OnMasterStop();
        ReleaseAll();
    }

private:
    // Brings m_friends up to date in two steps: first it drops those who are gone or out of range,
    // then it adds newcomers. While IsOblivious() holds, the first step drops everybody and the
    // second is skipped.
    void CheckHalo() {
        if (!m_master || !GetZoneManager() || m_master->IsActorDied()) return;
        const bool isOff = IsOblivious();
        // The predicate also acts: an entry that it removes loses its status as well. An empty Ref
        // is removed too, which Release allows.
        std::erase_if(m_friends, [&](const Ref<Actor>& actor) {
            if (actor && !isOff && InUseRange(actor.Get(), false)) return false;
            Release(actor.Get());
            return true;
        });
        if (isOff) return;
        const auto near =
            GetZoneManager()->FindInZone(m_master->GetZonePosition(), GetUseRange().Slots,
                                         [this](Int2, const Actor& target) { return Filter(target); });
        for (Actor* actor : near) {
            if (actor == m_master || !actor->GetActorStatus()) continue;
            const int params[] = {1, m_amplify};
            const bool isUnderIt =
                actor->GetActorStatus()->AddStatus(HALO, m_master, ENDLESS, 0, false, params);
            // One that lost it meanwhile is listed already.
            if (isUnderIt && std::ranges::find(m_friends, Ref<Actor>(actor)) == m_friends.end()) {
                m_friends.emplace_back(actor);
            }
        }
    }
    // Reads m_master without a test, so CheckHalo has to check it beforehand. Leaving out those
    // who have HALO keeps the status from being added again at each check, and one who got it
    // elsewhere is not listed here by this search.
    bool Filter(const Actor& target) const {
        const bool isUnit = dynamic_cast<const Creep*>(&target) || dynamic_cast<const Hero*>(&target);
        return isUnit && target.GetActorRace() == m_master->GetActorRace() && target.IsInCombat() &&
               !target.HasStatus(HALO);
    }
    static void Release(Actor* actor) {
        if (actor) actor->StopStatusByConfigId(HALO);
    }
    void ReleaseAll() {
        // The list is emptied before the first release, so the vector being walked cannot change
        // meanwhile. A second call, as when a stop follows a death, finds nothing left to do.
        for (const Ref<Actor>& actor : std::exchange(m_friends, {}))
            Release(actor.Get());
    }
    int m_amplify = 0, m_checkTime = 0;
    std::vector<Ref<Actor>> m_friends;
};

// === Told by other skills of the unit

// Its actions become likelier, for this unit alone.
class Joan_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(Joan_Passive_01);
    using AbilityPassive::AbilityPassive;
    void DoActionCustom(std::span<const int> args) override {
        if (args.empty() || !m_levelTemplate || m_levelTemplate->Actions.empty()) return;
        const int before = m_levelTemplate->Actions.front().Probability + m_more;
        // The bonus is kept here and not written into the level's template. Calls add up: 500 and
        // then 300 make 800.
        m_more += args[0];
        Trace(nullptr, "改变触发概率", "值={0}, 改变前={1}, 改变后={2}", args[0], before, before + args[0]);
    }
    bool CheckProbability(float probability) override {
        // Turns the stored units into a fraction: 500 adds 0.05, so a chance of 0.2 becomes 0.25.
        return AbilityPassive::CheckProbability(probability + static_cast<float>(m_more) * 0.0001f);
    }

private:
    int m_more = 0;  // in 1/10000
};

// A last stand: at little health it is healed once, and nothing kills it for a while.
class YiXing_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(YiXing_Passive_01);
    static constexpr int EFFECT_ID = 200145;
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    void OnMasterBind() override {
        AbilityPassive::OnMasterBind();
        Listen<ActorPreBeHurtEvent>(*m_master, [this](auto& event) { Limit(event); });
    }
    // A true answer also uses up the passive, so asking is not free of effect. It passes at 24
    // percent and not at 25. Once m_isUsed is set, Limit already works with the initial time and
    // rate, even before DoActionCustom replaces them.
    bool CheckConditional(const Action&, ActorEventBase& event) override {
        const bool isHit = dynamic_cast<const ActorPostBeHurtEvent*>(&event) != nullptr;
        if (!isHit || m_isUsed || m_master->GetActorProperty()->GetPercentHP() >= WEAK) return false;
        return m_isUsed = true;
    }
    void DoActionCustom(std::span<const int> args) override {
        if (args.size() < 3 || !m_master) return;
        // The first and third numbers come in hundredths and are cut to whole ones: 2550 heals 25,
        // and 2500 as the third sets a floor of 25 percent. The second is a time in ms.
        m_master->Heal(args[0] / 100);
        m_continueTime = args[1];
        m_minHpRate = args[2] / 100;
        m_master->AppendEffect(EFFECT_ID);
    }
    void OnUpdate(int time, int delta) override {
        AbilityPassive::OnUpdate(time, delta);
        if (!m_isUsed || m_continueTime < 1) return;
        // Stops at exactly 0, so the effect is ended once and later updates return early.
        m_continueTime = std::max(0, m_continueTime - delta);
        if (m_continueTime == 0) m_master->StopEffectByConfigId(EFFECT_ID);
    }

private:
    static constexpr int WEAK = 25;  // percent
    void Limit(ActorPreBeHurtEvent& event) const {
        if (!m_isUsed || m_continueTime <= 0) return;
        const ActorProperty& numbers = *m_master->GetActorProperty();
        const float floor = static_cast<float>(numbers.GetFinalMaxHp() * m_minHpRate) * 0.01f;
        // Caps the hit so that health stays at the floor. With a maximum of 2000 and a rate of 25
        // the floor is 500, and at 800 health the limit is 300. At or below the floor the limit is
        // 0.01, so it stays positive.
        event.Damage->DamageLimit = std::max(0.01f, static_cast<float>(numbers.GetFinalHp()) - floor);
    }
    bool m_isUsed = false;
    int m_minHpRate = 25;       // percent
    int m_continueTime = 3000;  // ms
};

// Gives back a part of what it cost, once it has stayed on the field for long enough.
class YiXing_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(YiXing_Passive_02);
    using AbilityPassive::AbilityPassive;
    // Begins to count, anew each time.
    void DoActionCustom(std::span<const int> args) override {
        if (args.size() < 2) return;
        runTime = args[0];
        returnCost = args[1];
        enterTime = 0;
        // Once the cost has been given back, a new call still stores its numbers but does not
        // start the count.
        m_isCounting = !isReturnCosted;
    }
    void OnLeaveCombat() override {
        AbilityPassive::OnLeaveCombat();
        // Stops the wait without marking it as paid. Time already served is lost, because the next
        // DoActionCustom starts from 0.
        m_isCounting = false;
    }
    void OnMasterReset() override {
        AbilityPassive::OnMasterReset();
        enterTime = 0;
        m_isCounting = isReturnCosted = false;
    }
    void OnUpdate(int time, int delta) override {
        AbilityPassive::OnUpdate(time, delta);
        if (!m_isCounting) return;
        enterTime += delta;
        if (enterTime < runTime) return;
        // Both flags change before OnChangeCost, so nothing that call sets off can lead to a
        // second payment.
        m_isCounting = false;
        isReturnCosted = true;
        if (m_master && !m_master->IsActorDied()) m_master->OnChangeCost(returnCost);
    }

private:
    int enterTime = 0, runTime = 0, returnCost = 0;
    bool m_isCounting = false;
    bool isReturnCosted = false;  // once a battle
};

}  // namespace

// The classes sit in an unnamed namespace, where other files cannot name them, so they are added
// to the registry here. GlowingPassive is left out: it is a shared base whose constructor also
// needs an effect id.
void RegisterPassiveAbilities() {
    auto& classes = AbilityClasses();
    classes.Add<AMiYa_Passive_02>();
    classes.Add<MaoTouFaShi_Passive_01>();
    classes.Add<JiXieZhaoHuanShi_Passive_01>();
    classes.Add<Kojiro_Passive_02>();
    classes.Add<XingXing_Passive_01>();
    classes.Add<XingXing_Passive_02>();
    classes.Add<Joan_Passive_02>();
    classes.Add<Lizardfolk_Passive_02>();
    classes.Add<JingSuTianShi_Passive_01>();
    classes.Add<JiXieWuShi_Passive_02>();
    classes.Add<JingSuTianShi_Passive_02>();
    classes.Add<ALaBoMoNv_Passive_02>();
    classes.Add<Anissa_Passive_02>();
    classes.Add<MaoTouFaShi_Passive_02>();
    classes.Add<JiXieZhaoHuanShi_Passive_02>();
    classes.Add<ShiXueSha_Passive_01>();
    classes.Add<ShiXueSha_Passive_02>();
    classes.Add<XiaoTianShi_Passive_01>();
    classes.Add<XiaoTianShi_Passive_02>();
    classes.Add<WuRenJi_Passive_01>();
    classes.Add<Joan_Passive_01>();
    classes.Add<YiXing_Passive_01>();
    classes.Add<YiXing_Passive_02>();
}

}  // namespace VelmorGames
