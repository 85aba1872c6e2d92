#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "battle/actors/ActorCommands.h"
#include "battle/actors/ActorComponent.h"
#include "battle/behaviours/BehaviorNode.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

class AbilityNode;
class AttackNode;
class DeathNode;
class FlyNode;
class PassiveNode;
class PatrolNode;
class TeleportNode;
class TrackNode;
class TurnNode;
class WalkNode;

// What makes an actor act. Every 200 ms its kind decides what to do next; the node for that then runs, one
// step each tick, until it reports its end. Commands and what others do to the actor break it off before.
class ActorBehavior : public ActorComponent {
    VELMOR_CLASS(ActorBehavior);

    enum class BehaviorState { Pending = 0, Decision = 1, Acting = 2 };

    // A command of the level for this actor, and when it is due on the actor's own clock.
    struct DelayCommand {
        int Time = 0;  // ms
        ActorCommandPtr Command;
    };

    static constexpr int DEFAULT_DECISION_TIME = 200;  // ms

    explicit ActorBehavior(Actor* master);
    ~ActorBehavior() override;

    bool Init() override { return true; }
    void Shutdown() override;
    void Reset() override;
    void Start() override;
    void Stop() override;
    void OnFixedUpdate(int time, int delta) override;

    virtual void OnPlayReady();
    virtual void OnObjectLoaded(SceneObject* obj);
    virtual void OnRecvCmd(const ActorCommandPtr& cmd);
    virtual void DoDecision(int /*time*/, int /*delta*/) {}
    virtual void OnIdle(int /*time*/, int /*delta*/) {}
    virtual void OnActing(int /*time*/, int /*delta*/) {}
    virtual void OnSwitch(int time, int delta);
    virtual void OnCmdPutOn(const ActorPutOnCommand& command);
    virtual void OnCmdPutOff(const ActorPutOffCommand& command);
    virtual void OnActionMoving(BehaviorNode* /*childNode*/, const Vec3& /*pos*/) {}
    virtual void OnActionRotating(BehaviorNode* /*childNode*/, const Vec3& /*rot*/) {}
    virtual void OnActionDone(BehaviorNode* doneNode, NodeEnd end);
    virtual bool CanBeBroken(BreakType breakType, int param);
    virtual void Break(BreakType breakType, int param);
    virtual Actor* FindBestTarget();  // null when there is none, as below
    virtual Actor* FindTarget();
    virtual void OnEnterVision(Actor* /*target*/) {}
    virtual void OnLeaveVision(Actor* /*target*/) {}
    virtual void OnEnterCombat();
    virtual void OnLeaveCombat();
    // Makes `node` (or none) the active one. The caller then starts it and says what state follows.
    virtual void ActivateNode(BehaviorNode* node);
    virtual void OnWalkArrived() {}
    virtual bool StartReviving();
    virtual void StopDying();
    virtual bool InitDeathNode();
    // Speeds in units a second; the actor stays for `delatTime` ms after the slide.
    virtual bool StartBeKnockback(const Vec3& vTarget);
    virtual bool StartBeKnockback(const Vec3& vTarget, float initSpeed, float accelSpeed, int delatTime,
                                  bool needPlayAnim, int statusID = 0, uint64_t casterID = 0);
    virtual bool StartTeleport(const Vec3& target, int readyTime);

    // For kinds that fight. Each is true when something has begun, which the report then hears of.
    virtual bool TryAttack_01();
    virtual bool DoAttack(uint64_t targetId);
    virtual bool DoAbility(AbilityIndex index, uint64_t targetId);

    bool StartDying(bool playAnim);
    void SetTargetId(uint64_t targetId, bool /*isManual*/ = false) { m_targetId = targetId; }
    uint64_t GetTargetId() const { return m_targetId; }

    // Walking and turning come first: others take them as their children.
    bool InitAttackNode();
    bool InitAbilityNode();
    bool InitWalkNode();
    bool InitPatrolNode();
    bool InitTrackNode();
    bool InitTurnNode();
    bool InitFlyNode();
    bool InitPassiveNode();
    bool InitTeleportNode();

    // Null for kinds that have none.
    WalkNode* GetWalkNode() const { return m_walkNode; }
    PatrolNode* GetPatrolNode() const { return m_patrolNode; }
    TrackNode* GetTrackNode() const { return m_trackNode; }
    TurnNode* GetTurnNode() const { return m_turnNode; }
    DeathNode* GetDeathNode() const { return m_deathNode; }
    FlyNode* GetFlyNode() const { return m_flyNode; }
    PassiveNode* GetPassiveNode() const { return m_passiveNode; }
    BehaviorNode* GetActiveNode() const { return m_activeNode; }
    BehaviorState GetState() const { return m_state; }

protected:
    // Makes a node and initialises it.
    template <class Node, class Field>
    bool InitNode(Field*& field) {
        auto node = std::make_unique<Node>(m_master, this);
        field = node.get();
        m_listNode.push_back(std::move(node));
        return field->Init();
    }
    // Breaks off what runs and starts `node` instead. False, with nothing changed, when what runs doesn't
    // give way; without a node running when it doesn't start.
    template <class StartNode>
    bool Interrupt(BehaviorNode* node, BreakType breakType, StartNode start);
    // Breaks off what runs; false when it doesn't give way.
    bool MakeRoom(BreakType breakType, int param);

    // How a skill is used: on a target, at a point, or just so.
    struct AbilityUse {
        AbilityIndex m_index = AbilityIndex::Attack;
        std::optional<uint64_t> m_targetId{};
        std::optional<Vec3> m_point{};
        int16_t m_power = 1;
    };
    // Both leave the actor to its next decision when nothing is under way afterwards.
    bool RunAttack(uint64_t targetId);
    bool RunAbility(const AbilityUse& use);
    // As ordered from outside: breaks off what runs, unless the skill is instant. Dropped when that can't be.
    void RunCommand(const AbilityUse& use);
    // Whom the actor has to keep as its target, if anybody. `maySearch`: it may look for another one, because
    // it is free to, or because nobody can attack that one.
    Actor* GetHeldTarget(bool& maySearch) const;

    void GoDecision();
    // With what it is doing, else it decides.
    void GoOn();

    const DebugLogger m_logger{"ActorBehavior"};
    std::vector<std::unique_ptr<BehaviorNode>> m_listNode;
    BehaviorNode* m_activeNode = nullptr;
    AttackNode* m_attackNode = nullptr;
    AbilityNode* m_abilityNode = nullptr;
    WalkNode* m_walkNode = nullptr;
    FlyNode* m_flyNode = nullptr;
    PatrolNode* m_patrolNode = nullptr;
    DeathNode* m_deathNode = nullptr;
    TrackNode* m_trackNode = nullptr;
    TurnNode* m_turnNode = nullptr;
    PassiveNode* m_passiveNode = nullptr;
    TeleportNode* m_teleportNode = nullptr;
    BehaviorState m_state = BehaviorState::Pending;
    int m_decisionTime = DEFAULT_DECISION_TIME;
    int m_decisionLeft = 0;
    bool m_enable = false;
    bool m_ready = false;
    uint64_t m_targetId = 0;
    ActorCommandPtr m_cachedCmd;  // waits for the running node's end
    bool m_doCached = false;

private:
    template <class StartNode>
    bool Push(StartNode start);
    bool Use(const AbilityUse& use);
    void SettleNode(BehaviorNode* node, bool isRunning);
};

}  // namespace VelmorGames
