/*
 * Takes the actor away after a countdown and sets it down elsewhere. Both StartTeleport overloads
 * go through Begin into Ready; OnUpdate counts down there and moves on to Go, and a tick later
 * OnGo sets the position. StopTeleport ends this with a call of OnNodeDone, while Stop and Break
 * end it without one.
 */
#include "battle/behaviours/TeleportNode.h"

#include <utility>

#include "battle/actors/ActorManager.h"
#include "battle/actors/ActorProxy.h"
#include "battle/behaviours/ActorTools.h"
#include "framework/kernel/GameDefines.h"

namespace VelmorGames {

bool TeleportNode::Init() {
    Reset();
    return true;
}

void TeleportNode::Reset() {
    BehaviorNode::Reset();
    m_targetId = 0;
    m_targetPos = {};
    m_readyTime = 0;
    m_eMode = TeleportMode::ToSite;
    m_state = TeleportState::Pending;
}

bool TeleportNode::Break(BreakType /*breakType*/, int /*param*/) {
    Stop();
    return true;
}

void TeleportNode::Stop() {
    // The state goes back to Pending before anything else, so a second Stop does nothing and the
    // animation plays once.
    if (std::exchange(m_state, TeleportState::Pending) == TeleportState::Pending) return;
    m_master->SyncAppearance();
    if (ActorProxy* const proxy = GetProxy()) proxy->PlayForwardBirthAnimation({});
}

bool TeleportNode::StartTeleport(const Vec3& targetPos, int readyTime) {
    m_eMode = TeleportMode::ToSite;
    m_targetPos = targetPos;
    return Begin(readyTime);
}

bool TeleportNode::StartTeleport(uint64_t targetId, int readyTime) {
    m_eMode = TeleportMode::ToUnit;
    m_targetId = targetId;
    return Begin(readyTime);
}

bool TeleportNode::Begin(int readyTime) {
    m_readyTime = readyTime;
    m_state = TeleportState::Ready;
    OnStarted();
    return true;
}

void TeleportNode::StopTeleport(NodeEnd end) {
    if (m_state == TeleportState::Pending) return;
    Stop();
    OnNodeDone(end);
}

void TeleportNode::OnUpdate(int /*time*/, int delta) {
    if (m_state == TeleportState::Ready) {
        OnReady(delta);
    } else if (m_state == TeleportState::Go) {
        OnGo();
    }
}

void TeleportNode::OnReady(int delta) {
    if (!IsMasterAlive()) {
        StopTeleport(NodeEnd::Aborted);
        return;
    }
    if (m_eMode == TeleportMode::ToUnit) {
        const Actor* const target = m_master->GetActorManager()->FindActor(m_targetId);
        if (!target || target->IsActorDied()) {
            StopTeleport(NodeEnd::Aborted);
            return;
        }
        // Taken anew on each Ready tick, so the jump goes where the target stood when the time ran
        // out.
        m_targetPos = target->GetPosition();
    }
    m_readyTime -= delta;
    // With a readyTime of 100 and ticks of 40 the rest is 60, 20, then -20, which sets Go; the
    // fourth tick jumps.
    if (m_readyTime <= 0) m_state = TeleportState::Go;
}

void TeleportNode::OnGo() {
    m_master->SetPosition(m_targetPos);
    // This comes after SetPosition, as the effect is played with the actor already at its new
    // place.
    OnStoped();
    StopTeleport(NodeEnd::Done);
}

ActorProxy* TeleportNode::GetProxy() const {
    const SceneObject* const model = m_master->GetActorObject();
    return model ? model->Get<ActorProxy>() : nullptr;
}

void TeleportNode::OnStarted() {
    PlayEffectThere(*m_master, GameDefines::EFFECT_CFGID_GO01);
    if (ActorProxy* const proxy = GetProxy()) proxy->PlayBackwardsBirthAnimation({});
}

void TeleportNode::OnStoped() {
    PlayEffectThere(*m_master, GameDefines::EFFECT_CFGID_BIRTH01);
}

}  // namespace VelmorGames
