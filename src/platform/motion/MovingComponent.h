#pragma once

#include <cstdint>
#include <vector>

#include "platform/object/Component.h"
#include "platform/time/Time.h"

namespace platform {

// Base of all that keeps its own time in the frame's motion phase, headless as well. It moves while
// active, in order of activation.
class MovingComponent : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // All that are in motion, for whoever draws them; null where one has just gone.
    static const std::vector<MovingComponent*>& All();

protected:
    // `delta` is zero in the frame in which it was started, so that a length means the same here as
    // in a routine's wait.
    virtual void Move(TimeSpan delta) = 0;
    void StartTime() { m_startedIn = Time::Frame(); }
    // What never ends takes fewer steps than there are pictures, so that a screen at rest stays cheap. All take
    // theirs in the same frames; they are steps of real time, so that slow motion is smooth. True when another
    // one has begun since this was asked last.
    bool HasNextStepBegun(int perSecond = 15);

    bool m_ignoresTimeScale = false;
    bool m_movesWhileInactive = false;  // once it was active

private:
    friend class MotionList;
    int64_t m_startedIn = -1;
    int64_t m_step = 0;
    bool m_isListed = false;
};

}  // namespace platform
