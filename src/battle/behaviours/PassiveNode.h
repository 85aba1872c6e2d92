#pragma once

#include "battle/behaviours/BehaviorNode.h"

namespace VelmorGames {

// What others do to an actor: it is pushed, dragged, thrown, or held. Gives way to nothing but death; another
// push begins it anew.
class PassiveNode : public BehaviorNode {
public:
    static constexpr float MOVE_SPEED_MIN = 1;
    static constexpr float MAX_MOVE_STEP = 8;  // of one tick
    static constexpr float MOVE_SUB_STEP = 0.25f;
    static constexpr float FALL_START_HEIGHT = 0.55f;
    static constexpr float FALL_ACCEL_SPEED = 0.04f;  // a ms
    static constexpr float FALL_SPEED_MAX = 512;
    static constexpr float FALL_SPEED_MIN = -512;
    static constexpr float FALL_HEIGHT_MIN = 0;
    static constexpr float JUMP_UP_SPEED = 14;
    static constexpr float JUMP_TO_SPEED = 14;
    static constexpr int STATUS_ID = 21100;  // airborne
    static constexpr int DEFAULT_HANG_TIME = 0;

    using BehaviorNode::BehaviorNode;

    bool Init() override { return true; }
    void Shutdown() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void OnPlayOver() override;
    void Start() override { m_bPaused = false; }
    void Play() override { m_bPaused = false; }
    void Pause() override { m_bPaused = true; }
    void Stop() override { StopNode(NodeEnd::Silent); }
    bool IsWorking() const override { return m_bActive; }
    bool CanBeBroken(BreakType breakType, int param) override;
    bool Break(BreakType breakType, int param) override;

    // Speeds are in units a second, times in ms. False when the actor is at the target already. `needPlayAnim`,
    // `effectID` and `bCanAtk` change nothing.
    bool StartKnockback(const Vec3& vTarget);
    bool StartKnockback(const Vec3& vTarget, float initSpeed, float accelSpeed, int delatTime,
                        bool needPlayAnim, int statusID = 0, uint64_t casterID = 0);
    // With a recoil it then slides to `recoilPos`.
    bool StartDragTo(const Vec3& vTarget, float fSpeed, float accelSpeed, bool bNeedRecoil = false,
                     const Vec3& recoilPos = {}, int effectID = 0);
    bool StartBlowTo(const Vec3& vTarget);
    bool StartBlowUp(int nDelayTime = 0);
    // Hangs still at the top for `nHangTime`.
    bool StartBlowUp(int nHangTime, float upSpeed, float changeSpeed, bool bCanAtk = true);
    bool StartBeStruck(int nTime);

private:
    Vec3 KeepOnField(const Vec3& target) const;
    bool MoveTo(const Vec3& vTo);
    bool JumpTo(const Vec3& vTarget);
    void JumpUp(float fSpeed);
    void BlowUp(float fSpeed);
    void DoMoving(int delta);
    void DoFallAccel(int delta);
    void DoFalling(int delta);
    void StopNode(NodeEnd end);
    void OnFallEnd();
    void AddStatus();
    void Place(const Vec3& pos);

    bool m_bActive = false;
    bool m_bPaused = false;

    bool m_isMoving = false;
    Vec3 m_moveTarget;
    Vec3 m_moveVector;  // level, of length 1
    float m_moveDistance = 0;
    float m_moveSpeed = 0;
    float m_moveAccel = 0;  // what it loses in a second; below 0 it gains

    bool m_isFalling = false;  // or rising
    float m_fallSpeed = 0;     // upwards
    float m_fallAccelSpeed = FALL_ACCEL_SPEED;
    int m_hangTime = DEFAULT_HANG_TIME;
    int m_nJumpStartTime = 0, m_nJumpDelayTime = 0;

    bool m_bStricking = false;
    int m_nStruckTime = 0;
    bool m_bNeedRecoil = false;
    Vec3 m_RecoilPos;

    int m_nStartTime = -1;  // since the movement ended; -1 while it lasts
    int m_nDelayTime = 0;   // how long the node stays after it
    bool m_bContinueDying = false;
    uint32_t m_nStatusFly = 0;
    int m_nStopStatusID = 0;
    uint64_t m_nStopCasterID = 0;
};

}  // namespace VelmorGames
