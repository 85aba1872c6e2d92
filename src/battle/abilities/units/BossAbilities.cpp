/*
 * Gives bosses their special rules, such as refusing debuffs, pausing on their way and growing
 * until they must sleep, and gives another unit its explosion. Passives act through listeners and
 * hooks set up when the master is bound, using options that Reset has read. The queen's active
 * hands its options to her behaviour, while her attacks choose their own target and one of them
 * waits for an outside call to start its cooldown. As with other attacks, anything that hurts
 * actors tests its Refs again before going on.
 */
#include <algorithm>
#include <limits>

#include "battle/abilities/units/UnitAbilities.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/AbilityHooks.h"
#include "battle/behaviours/Boss.h"
#include "battle/behaviours/Hero.h"
#include "battle/level/ZoneManager.h"

// What makes bosses special, and the bomb of those that blow themselves up.
namespace VelmorGames {

namespace {

// Statuses that others can't put on it.
void Refuse(ActorPreAddStatusEvent& event, const Actor* master, std::initializer_list<DebuffType> refused) {
    // What the boss casts on itself passes, and so does anything that isn't a debuff. SubType is
    // read as a DebuffType only after MainType has said so.
    if (event.Caster == master || event.MainType != MainType::Debuff) return;
    if (std::ranges::find(refused, static_cast<DebuffType>(event.SubType)) != refused.end())
        event.CanBeAdd = false;
}

// Stops at cells of its way for a while.
class StoppingBossPassive : public AbilityPassive, public IWalkStops {
public:
    static constexpr int STANDING_STATUS = 411020;
    using AbilityPassive::AbilityPassive;

    // Option 0 is the stay in ms, option 2 the health value for the behaviour, and 3 to 8 are
    // cells as x and y. The list is refilled, so stops already used come back.
    void Reset(uint32_t uid) override {
        AbilityPassive::Reset(uid);
        m_stayTime = GetOptionInt("0", 5000);
        m_hurtHealth = GetOptionInt("2", 1);
        m_stopPos.clear();
        for (const char* key : {"3", "4", "5", "6", "7", "8"}) {
            const Int2 cell{GetOptionSubInt(key, 0), GetOptionSubInt(key, 1)};
            // A cell named twice is entered once, so it makes one stop.
            if (std::ranges::find(m_stopPos, cell) == m_stopPos.end()) m_stopPos.push_back(cell);
        }
    }
    void OnMasterBind() override {
        AbilityPassive::OnMasterBind();
        // Goes through the virtual OnPreAddStatus, where the derived boss names what it refuses.
        Listen<ActorPreAddStatusEvent>(*m_master, [this](auto& event) { OnPreAddStatus(event); });
        if (auto* const boss = dynamic_cast<BossBehavior*>(m_master->GetActorBehavior())) {
            // Passes on what Reset has read; without a Reset before binding, the behaviour would
            // get the default of 1.
            boss->SetHurtHealth(m_hurtHealth);
        }
    }
    // Once for each cell.
    void OnWalkArrived(Int2 pos) override {
        const auto stop = std::ranges::find(m_stopPos, pos);
        if (stop == m_stopPos.end()) return;
        // Removed before anything else, so the stop is used up even if there is no player and the
        // boss walks on.
        m_stopPos.erase(stop);
        if (!m_master || !m_master->GetPlayer()) return;
        const auto command = std::make_shared<ActorStandByCommand>();
        command->ActorId = m_master->GetActorId();
        // Duration is unsigned: without the clamp a stay of -1 would turn into 4294967295 ms.
        command->Duration = static_cast<uint32_t>(std::max(m_stayTime, 0));
        m_master->OnRecvCmd(command);
        // Lasts as long as the standing by, so that status and pause end together.
        if (m_master->GetActorStatus())
            m_master->GetActorStatus()->AddStatus(STANDING_STATUS, m_master, m_stayTime);
    }

protected:
    virtual void OnPreAddStatus(ActorPreAddStatusEvent& event) = 0;

private:
    // Cells still to stop at; each is erased on arrival.
    std::vector<Int2> m_stopPos;
    int m_stayTime = 0;  // ms
    int m_hurtHealth = 1;
};

class BossKuangShuQiShi_Passive_01 : public StoppingBossPassive {
    VELMOR_CLASS(BossKuangShuQiShi_Passive_01);
    using StoppingBossPassive::StoppingBossPassive;

protected:
    void OnPreAddStatus(ActorPreAddStatusEvent& event) override {
        Refuse(event, m_master, {DebuffType::Silence, DebuffType::Oblivion});
    }
};
class BossKuangShuQiShi_Passive_03 : public AbilityPassive {
    VELMOR_CLASS(BossKuangShuQiShi_Passive_03);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    // Lets the action reach those who aren't enemies and don't yet have the status whose id is in
    // Param1, so nobody gets it twice.
    bool CheckConditional(const Action& action, Actor* target) override {
        return target && !IsEnemyByRace(m_master, *target) && !target->HasStatus(action.Param1);
    }
};

// Ever stronger and faster, until it has to sleep.
class BossSiZuJiQiRen_Passive_01 : public StoppingBossPassive {
    // Counts its own gains in attack and attack speed. When the attack count reaches m_max it
    // falls asleep, loses what it gained and starts again from zero.
    VELMOR_CLASS(BossSiZuJiQiRen_Passive_01);
    static constexpr int SLEEP_STATUSES[] = {422015, 423023};
    using StoppingBossPassive::CheckConditional;
    using StoppingBossPassive::OnActionOnset;
    using StoppingBossPassive::StoppingBossPassive;

    void Reset(uint32_t uid) override {
        StoppingBossPassive::Reset(uid);
        m_sleepTime = GetOptionInt("1", 20000);
        m_max = GetOptionInt("9", 20);
    }
    bool CheckConditional(const Action& action, ActorEventBase& event) override {
        // For counted properties the counter alone decides and the base isn't asked. With a
        // maximum of 20, the 20th gain passes at a count of 19 and the next is held back.
        if (const int* const count = CounterOf(action)) return *count < m_max;
        return StoppingBossPassive::CheckConditional(action, event);
    }
    // The base carries out the action first and the count follows, so Sleep takes back the latest
    // gain too. The speed count alone doesn't bring on sleep.
    void OnActionOnset(const Action& action, ActorEventBase& event) override {
        StoppingBossPassive::OnActionOnset(action, event);
        if (int* const count = CounterOf(action)) ++*count;
        if (m_attackUpTimes >= m_max) Sleep();
    }

protected:
    void OnPreAddStatus(ActorPreAddStatusEvent& event) override {
        Refuse(event, m_master,
               {DebuffType::MoveSpeedDown, DebuffType::Stun, DebuffType::Silence, DebuffType::Oblivion});
    }

private:
    // Null for an action that isn't counted. Checking, counting and undoing all go through here,
    // so they agree on which actions matter.
    int* CounterOf(const Action& action) {
        if (static_cast<ActionType>(action.ActionType) != ActionType::ChangeProperty) return nullptr;
        switch (static_cast<PropertyType>(action.Param1)) {
            case PropertyType::AttackSpeed:
                return &m_speedUpTimes;
            case PropertyType::Attack:
                return &m_attackUpTimes;
            default:
                return nullptr;
        }
    }
    void Sleep() {
        // The master is the caster, so Refuse lets these through even if their kind is on its own
        // list.
        for (const int status : SLEEP_STATUSES) {
            if (m_master->GetActorStatus())
                m_master->GetActorStatus()->AddStatus(status, m_master, m_sleepTime);
        }
        for (const Action& action : m_levelTemplate->Actions) {
            const int* const count = CounterOf(action);
            if (!count || *count == 0) continue;
            // Takes back the gains in one step: 20 gains with a Param3 of 50 are undone by -50 *
            // 20 = -1000.
            DoActionAppendProperty(m_master, static_cast<PropertyType>(action.Param1), action.Param2,
                                   -action.Param3 * *count, action.Param4);
        }
        // Cleared after the loop, which still needs the counts to know how much to take back.
        m_attackUpTimes = m_speedUpTimes = 0;
    }
    int m_sleepTime = 0;  // ms
    int m_max = 20;
    int m_attackUpTimes = 0, m_speedUpTimes = 0;
};

// --- The spider queen
class BossZhiZhuNvWang_Active : public AbilityActive, public ISummoning {
    VELMOR_CLASS(BossZhiZhuNvWang_Active);
    using AbilityActive::AbilityActive;
    using AbilityActive::UseAbility;
    // Copies the options into her behaviour, which uses them from there. With another kind of
    // behaviour nothing is set. Negative times become 0 because the fields are unsigned.
    void OnMasterBind() override {
        AbilityActive::OnMasterBind();
        auto* const queen =
            m_master ? dynamic_cast<BossZhiZhuNvWang_Behavior*>(m_master->GetActorBehavior()) : nullptr;
        if (!queen) return;
        queen->HpThreshold = GetOptionInt("0");
        queen->FirstStandTime = static_cast<uint32_t>(std::max(GetOptionInt("1"), 0));
        queen->HidingTime = static_cast<uint32_t>(std::max(GetOptionInt("2"), 0));
        queen->MoveSpeedFactor = GetOptionFloat("3");
        queen->FirstStandPos = {GetOptionSubInt("4", 0), GetOptionSubInt("4", 1)};
        queen->SetHurtHealth(GetOptionInt("5", 1));
    }
    // The cooldown is held here and set through this interface; until then it is 0.
    void SetCooldownTime(int time) override { m_cdTime = time; }
    int GetCooldownTime() const override { return m_cdTime; }
    UseResult UseAbility(int count) override {
        // Started before the use, so it runs whatever the base returns.
        StartCooldown();
        return AbilityActive::UseAbility(count);
    }

private:
    int m_cdTime = 0;  // ms
};

// At whoever has fought for the longest.
class LongestInCombatAttack : public AbilityFarAttack {
public:
    using AbilityFarAttack::AbilityFarAttack;
    // The longest time wins and a tie goes to the earlier hero: 3, 8, 8 picks the second. As the
    // search starts at 0, a hero whose time is still 0 isn't chosen, and null comes back if nobody
    // qualifies.
    Actor* FindBestTarget() override {
        Actor* longest = nullptr;
        float time = 0;
        for (Hero* hero : GetActorManager() ? GetActorManager()->GetHeroList() : std::vector<Hero*>()) {
            const ActorProperty* const numbers = hero->GetActorProperty();
            if (!numbers || hero->IsActorDied() || !hero->IsInCombat() || !numbers->IsAttackable()) continue;
            if (numbers->GetInCombatTime() <= time) continue;
            longest = hero;
            time = numbers->GetInCombatTime();
        }
        return longest;
    }
};
class BossZhiZhuNvWang_Attack_01 : public LongestInCombatAttack, public IReturning {
    VELMOR_CLASS(BossZhiZhuNvWang_Attack_01);
    static constexpr int NOT_YET = 999999;  // ms
    using LongestInCombatAttack::LongestInCombatAttack;
    void OnMasterBind() override {
        LongestInCombatAttack::OnMasterBind();
        if (!m_master) return;
        // Tied to m_disposer, so that the listener, which captures this, ends with it.
        m_master
            ->OnRecive<ActorPreAddStatusEvent>(
                [this](auto& event) { Refuse(event, m_master, {DebuffType::Silence, DebuffType::Oblivion}); })
            .EndWith(m_disposer);
    }
    void OnEnterCombat() override {
        LongestInCombatAttack::OnEnterCombat();
        // Set after the base call so that it has the last word. The rest of 999999 ms, over 16
        // minutes, holds the attack back until RestartCooldown is called.
        m_cooldownRest = NOT_YET;
    }
    void RestartCooldown() override { StartCooldown(); }
};
// Shares the choice of target, but keeps the usual cooldown.
class BossZhiZhuNvWang_Attack_02 : public LongestInCombatAttack {
    VELMOR_CLASS(BossZhiZhuNvWang_Attack_02);
    using LongestInCombatAttack::LongestInCombatAttack;
};

// --- The bomb
class ZiBaoJiQiRen_Passive_01 : public AbilityPassive, public IExplosive {
    VELMOR_CLASS(ZiBaoJiQiRen_Passive_01);
    using AbilityPassive::AbilityPassive;
    // Strikes those in the use range around the master's cell with one shared param. If nobody is
    // near, or the ability or master is gone partway through, no sound is played.
    void Explode() override {
        if (!m_master || !GetZoneManager()) return;
        const auto near = GetZoneManager()->FindInZone(
            m_master->GetZonePosition(), GetUseRange().Slots,
            [this](Int2, const Actor& t) { return IsStruckByRace(m_master, t); });
        if (near.empty()) return;
        HurtCalculateParam param = GetHurtCalculateParam();
        param.Prompt = m_template->DamageNum == 1;
        const Ref<Ability> self = this;
        // Refs, as a hit may remove others in the list or the master itself.
        for (const Ref<Actor>& target : RefsOf(near)) {
            if (target) target->Hurt(Damage(), param);
            if (!self || !m_master) return;
        }
        if (m_master->GetAssets()) m_master->GetAssets()->PlaySound({}, "Play_special_audio_201323");
    }
};

}  // namespace

// The classes above can't be named outside this unnamed namespace, so a new boss ability has to be
// added here.
void RegisterBossAbilities() {
    auto& classes = AbilityClasses();
    classes.Add<BossKuangShuQiShi_Passive_01>();
    classes.Add<BossKuangShuQiShi_Passive_03>();
    classes.Add<BossSiZuJiQiRen_Passive_01>();
    classes.Add<BossZhiZhuNvWang_Active>();
    classes.Add<BossZhiZhuNvWang_Attack_01>();
    classes.Add<BossZhiZhuNvWang_Attack_02>();
    classes.Add<ZiBaoJiQiRen_Passive_01>();
}

}  // namespace VelmorGames
