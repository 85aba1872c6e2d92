#pragma once

#include "battle/behaviours/BehaviorNode.h"

namespace VelmorGames {

class ActorProxy;

// The actor vanishes, and appears elsewhere after a while.
class TeleportNode : public BehaviorNode {
public:
    enum class TeleportMode { ToUnit = 0, ToSite = 1 };
    enum class TeleportState { Pending = 0, Ready = 1, Go = 2 };

    using BehaviorNode::BehaviorNode;

    bool Init() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    bool CanBeBroken(BreakType /*breakType*/, int /*param*/) override { return true; }
    bool Break(BreakType breakType, int param) override;
    // Whoever was about to leave is seen again, wherever it stands.
    void Stop() override;

    // `readyTime`: ms until it jumps.
    bool StartTeleport(const Vec3& targetPos, int readyTime);
    bool StartTeleport(uint64_t targetId, int readyTime);
    void StopTeleport(NodeEnd end);
    void OnStarted();
    void OnStoped();

private:
    bool Begin(int readyTime);
    void OnReady(int delta);
    void OnGo();
    ActorProxy* GetProxy() const;

    uint64_t m_targetId = 0;
    Vec3 m_targetPos;
    int m_readyTime = 0;
    TeleportMode m_eMode = TeleportMode::ToSite;
    TeleportState m_state = TeleportState::Pending;
};

}  // namespace VelmorGames
