#pragma once

#include "battle/behaviours/BehaviorNode.h"

namespace VelmorGames {

class WalkNode;

// Walks after another actor until it is within reach.
class TrackNode : public BehaviorNode {
public:
    static constexpr int TRACK_CHECK_INTERVAL = 100;  // ms
    static constexpr float DEFAULT_TRACK_RADIUS = 2;
    static constexpr float DEFAULT_DEST_SPACE = 0.8f;   // it never aims closer to the target
    static constexpr float CHECK_DEST_OFFSET = 0.1f;    // but this much within reach
    static constexpr float RETRY_CENTER_OFFSET = 2.0f;  // how far the target may go before it aims anew

    using BehaviorNode::BehaviorNode;

    bool Init() override;
    void Shutdown() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void OnPlayOver() override;
    void OnChildDone(BehaviorNode* doneNode, NodeEnd end) override;
    bool PreWalkFinish() override;

    // False when nothing starts, also because the target is within reach.
    virtual bool StartTrack(uint64_t targetId) { return StartTrack(targetId, DEFAULT_TRACK_RADIUS); }
    virtual bool StartTrack(uint64_t targetId, float radius);
    void StopTrack();

private:
    const Actor* FindTarget() const;  // alive, or null
    bool CheckRange(const Actor& target) const;
    bool CheckCenter(const Actor& target) const;
    bool RetryTrack(const Actor& target);
    Vec3 FindSpace(const Actor& target) const;
    bool Finish();
    void End(NodeEnd end);

    WalkNode* m_walkNode = nullptr;
    uint64_t m_targetId = 0;
    Vec3 m_trackCenter;  // where the target was when it last aimed
    Vec3 m_trackDest;
    float m_trackRadius = 0;
    int m_checkLeft = 0;
};

}  // namespace VelmorGames
