#pragma once

#include "battle/behaviours/Creep.h"
#include "battle/behaviours/CreepBehavior.h"

namespace VelmorGames {

struct WaveSetting;

class Boss : public Creep {
    VELMOR_CLASS(Boss);
    using Creep::Creep;

    int GetHurtHealth() const override;
};

class BossBehavior : public CreepBehavior {
    VELMOR_CLASS(BossBehavior);
    using CreepBehavior::CreepBehavior;

    // What the crystal loses when the boss arrives; set by the boss's ability.
    int HurtHealth() const { return m_health; }
    void SetHurtHealth(int health) { m_health = health; }

protected:
    // If its passive says so.
    void StopHere();

private:
    int m_health = 1;
};

// --- Doesn't die at first: it transforms, and then walks to the crystal whatever happens.
class BossKuangShuQiShi : public Boss {
    VELMOR_CLASS(BossKuangShuQiShi);
    using Boss::Boss;

    // 1 at first, then 2.
    int GetMorphStatus() const { return m_morphStatus; }

    float GetBlockRadius() const override { return 0.3f; }
    bool PreActorDied() override { return m_morphStatus == 2; }
    void StartReviving() override;
    void OnActorRevived() override;

protected:
    bool InitBehavior() override;
    bool InitAppearance() override;

private:
    int m_morphStatus = 1;
    bool m_isTransforming = false;
};

class BossKuangShuQiShi_Behavior : public BossBehavior {
    VELMOR_CLASS(BossKuangShuQiShi_Behavior);
    using BossBehavior::BossBehavior;

    void DoDecision(int time, int delta) override;
    Actor* FindBestTarget() override;
    void OnWalkArrived() override;
    bool InitDeathNode() override;

private:
    bool IsTransformed() const;
};

class BossKuangShuQiShi_Appearance : public CreepAppearance {
    VELMOR_CLASS(BossKuangShuQiShi_Appearance);
    static constexpr std::string_view NODE_MECHA = "Object014";
    static constexpr std::string_view NODE_MISSILE = "Object015";
    using CreepAppearance::CreepAppearance;

    void OnObjectLoaded(SceneObject* obj) override;
    void OnMasterRevived() override;

private:
    Ref<SceneObject> m_objMecha, m_objMissile;
};

class BossKuangShuQiShi_DeathNode : public DeathNode {
public:
    static constexpr int REVIVING_TIME = 2000;

    using DeathNode::DeathNode;

    bool StartReviving() override;
    void OnStateReviving(int /*time*/, int delta) override { Revive(delta); }
    void PlayDeathSound() override;
};

// --- Stops at some cells for a special attack.
class BossSiZuJiQiRen : public Boss {
    VELMOR_CLASS(BossSiZuJiQiRen);
    using Boss::Boss;

    float GetBlockRadius() const override { return 0.3f; }

protected:
    bool InitBehavior() override;
};

class BossSiZuJiQiRen_Behavior : public BossBehavior {
    VELMOR_CLASS(BossSiZuJiQiRen_Behavior);
    using BossBehavior::BossBehavior;

    void OnWalkArrived() override;
};

// --- The spider queen. At one cell of her lane she goes back, hides, calls in the monsters of a spare wave,
// hides again and begins her lane anew, faster.
class BossZhiZhuNvWang : public Boss {
    VELMOR_CLASS(BossZhiZhuNvWang);
    using Boss::Boss;

protected:
    bool InitBehavior() override;
    bool InitProperty() override;
};

class BossZhiZhuNvWang_Behavior : public BossBehavior {
    VELMOR_CLASS(BossZhiZhuNvWang_Behavior);
    using BossBehavior::BossBehavior;

    // Set by her active skill.
    int HpThreshold = 0;              // percent
    uint32_t FirstStandTime = 25000;  // ms
    Int2 FirstStandPos;
    uint32_t HidingTime = 10000;  // ms
    float MoveSpeedFactor = 0;

    void OnRecvCmd(const ActorCommandPtr& cmd) override;
    bool TryAttack_02() override;
    void OnWalkArrived() override;
    void OnCmdTeleport(const ActorTeleportCommand& command) override;
    void OnMasterHurted(Actor* source, Damage& damage) override;
    bool CheckAbility1() override;

protected:
    // Not while she hides off the grid.
    bool TryPatrol() override;

private:
    template <class Command>
    std::shared_ptr<Command> Order();
    void OrderStandBy(int64_t duration);
    void OrderTeleport(const Int2& cell, float yaw);
    void OrderSummons();

    bool m_isActive = false;                           // told to summon
    std::shared_ptr<const WaveSetting> m_waveSetting;  // whose monsters come
    int m_waveCount = 0;                               // how many have come
    bool m_used = false;                               // the script runs once
};

}  // namespace VelmorGames
