/*
 * Runs the death of an actor as a small state machine that OnUpdate drives. StartDying sets the
 * actor down, plays what belongs to the death and enters Dying; when that time is up the actor
 * sinks in Falling, is recycled, and the node reports Done. Sleeping and Reviving are left to
 * subclasses, which can use Revive to finish.
 */
#include "battle/behaviours/DeathNode.h"

#include "battle/actors/ActorAppearance.h"
#include "battle/behaviours/ActorTools.h"
#include "framework/kernel/GameDefines.h"

namespace VelmorGames {

bool DeathNode::Init() {
    Reset();
    return true;
}

void DeathNode::Reset() {
    BehaviorNode::Reset();
    m_dyingTime = m_fallingTime = m_sleepingTime = m_revivingTime = 0;
    m_state = NodeState::Pending;
}

bool DeathNode::StartDying(bool bPlayAni) {
    const IActorLayer* const layered = m_master->GetLayered();
    // An actor in midair dies where it is; the others, also those without a layer, are set on the
    // ground first.
    if (!layered || layered->GetActorLayer() != ActorLayer::Midair) {
        MoveActor(*m_master, OnGround(*m_master, m_master->GetPosition()));
    }
    if (bPlayAni) {
        m_master->GetActorAppearance()->PlayDeathAnimation();
        OnAniStarted();
    }
    PlayDeathEffect();
    PlayDeathSound();
    m_dyingTime = DEFAULT_DYING_TIME;
    m_sleepingTime = DEFAULT_SLEEPING_TIME;
    m_state = NodeState::Dying;
    return true;
}

void DeathNode::OnUpdate(int time, int delta) {
    switch (m_state) {
        case NodeState::Falling:
            return OnStateFalling(time, delta);
        case NodeState::Dying:
            return OnStateDying(time, delta);
        case NodeState::Sleeping:
            return OnStateSleeping(time, delta);
        case NodeState::Reviving:
            return OnStateReviving(time, delta);
        case NodeState::Pending:
            return;
    }
}

// What a tick has too much is dropped, not carried over: 300 ms in ticks of 33 leave 3 after nine,
// and the tenth gives 0 and true.
bool DeathNode::RunsOut(int& left, int delta) {
    left -= delta;
    if (left >= 1) return false;
    left = 0;
    return true;
}

void DeathNode::OnStateDying(int /*time*/, int delta) {
    if (!RunsOut(m_dyingTime, delta)) return;
    m_state = NodeState::Falling;
    m_fallingTime = DEFAULT_FALLING_TIME;
    OnAniStopped();
}

// The sinking comes before the countdown, so the last tick moves the actor too: one tick of 33 ms
// sinks it 0.33 units and already ends the 20 ms.
void DeathNode::OnStateFalling(int /*time*/, int delta) {
    const float depth = static_cast<float>(delta) * 0.001f * DEFAULT_FALLING_SPEED;
    MoveActor(*m_master, m_master->GetPosition() - Vec3{0, depth, 0});
    if (!RunsOut(m_fallingTime, delta)) return;
    m_state = NodeState::Pending;
    // The node is still used after this call, so recycling must not destroy it.
    m_master->Recycle();
    OnNodeDone(NodeEnd::Done);
}

void DeathNode::Revive(int delta) {
    if (!RunsOut(m_revivingTime, delta)) return;
    m_master->OnActorRevived();
    m_state = NodeState::Pending;
    OnNodeDone(NodeEnd::Done);
}

void DeathNode::PlayDeathEffect() {
    PlayEffectThere(*m_master, GameDefines::EFFECT_CFGID_DEATH_MONSTER);
}

void DeathNode::PlayDeathSound() {
    const ActorType type = m_master->GetActorType();
    if (type == ActorType::Creep || type == ActorType::Boss) {
        PlayBattleSound(*m_master, "Play_audio_ui_monsterdead");
    }
}

}  // namespace VelmorGames
