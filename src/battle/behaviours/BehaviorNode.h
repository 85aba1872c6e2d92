#pragma once

#include "battle/BattleTypes.h"
#include "framework/PlatformNames.h"

namespace VelmorGames {

class Actor;
class ActorBehavior;
class ZoneManager;

// How a node ends: at its goal, before it, or because somebody has other plans, who needn't be told.
enum class NodeEnd { Done, Aborted, Silent };

// One kind of thing that an actor does: walk, turn, attack, die. Made once with its ActorBehavior, which runs
// one node at a time; a node may run another as its child. What a child reports travels up to the behaviour.
// A missile drives its node alone, without a behaviour.
class BehaviorNode {
public:
    // `behavior` may be null.
    BehaviorNode(Actor* master, ActorBehavior* behavior) : m_master(master), m_behavior(behavior) {}
    BehaviorNode(const BehaviorNode&) = delete;
    BehaviorNode& operator=(const BehaviorNode&) = delete;
    virtual ~BehaviorNode() = default;

    // False when something is missing that the node needs, such as another node.
    virtual bool Init() = 0;
    virtual void Shutdown();
    virtual void Reset();
    virtual void OnUpdate(int time, int delta);
    virtual void OnRecycle();

    // Makes `node` (or none) the child that this one runs. It is not started by that.
    virtual void SetActive(BehaviorNode* node);
    // Without a parent it is the behaviour that runs the node.
    virtual void OnActivate(BehaviorNode* parent);
    virtual void OnDeactivate();

    virtual void Start();
    virtual bool CanBeBroken(BreakType breakType, int param);
    // True when the node gives way; whoever breaks it then deactivates it.
    virtual bool Break(BreakType breakType, int param);
    virtual void Play();
    virtual void Pause();
    virtual void Stop();
    virtual bool IsWorking() const { return true; }
    virtual bool IsChildNode() const { return m_parent != nullptr; }
    virtual void OnPlayOver() {}

    virtual void OnChildMoving(BehaviorNode* childNode, const Vec3& pos);
    virtual void OnChildRotating(BehaviorNode* childNode, const Vec3& rot);
    virtual void OnChildDone(BehaviorNode* doneNode, NodeEnd end);
    virtual void OnNodeMoving(const Vec3& pos);
    virtual void OnNodeRotating(const Vec3& rot);
    // A walking child asks before it ends. True when its parent has no further use for it.
    virtual bool PreWalkFinish() { return true; }

    // Tells whoever runs the node. It may run again, or another one in its place, when this returns.
    void OnNodeDone(NodeEnd end);
    // Null without one.
    ZoneManager* GetZoneManager() const;

protected:
    bool IsMasterAlive() const;
    bool IsMasterMovable() const;  // and alive

    Actor* m_master;
    ActorBehavior* m_behavior;
    BehaviorNode* m_parent = nullptr;
    BehaviorNode* m_active = nullptr;
    bool m_paused = false;
};

}  // namespace VelmorGames
