/*
 * Keeps the list of components in motion and moves each of them once a frame. Enabling adds a
 * component, disabling or destroying takes it out, and MoveAll walks the list in the order of
 * joining, handing each the delta that fits its settings. The list holds plain pointers, so every
 * way out of life must go through Remove. Since Move can run arbitrary handlers, entries are
 * blanked during the walk and erased only after it.
 */
#include "platform/motion/MovingComponent.h"

#include <utility>

#include "platform/app/Frame.h"
#include "platform/log/Log.h"
#include "platform/object/SceneObject.h"

namespace platform {

// Those who come or go while others move are heeded: an effect's end may destroy anything.
class MotionList {
public:
    static void Add(MovingComponent* component) {
        // Enabling and playing may both add the same component; a second entry would move it twice
        // a frame.
        if (component->m_isListed) return;
        component->m_isListed = true;
        s_components.push_back(component);
    }

    static void Remove(MovingComponent* component) {
        if (!component->m_isListed) return;
        component->m_isListed = false;
        for (MovingComponent*& entry : s_components) {
            // Blanked instead of erased, so that the indices of a walk in progress still fit.
            if (entry == component) entry = nullptr;
        }
        s_hasGaps = true;
    }

    static void MoveAll() {
        const size_t count = s_components.size();  // who comes now moves in the next frame
        for (size_t i = 0; i < count; ++i) {
            // Read by index each time, because a component added meanwhile can make the vector
            // reallocate.
            MovingComponent* const component = s_components[i];
            if (!component || component->IsDestroyed()) continue;
            if (!component->IsActiveAndEnabled() && !component->m_movesWhileInactive) continue;
            // The delta covers time before the start, so a component started in this very frame
            // gets none of it.
            const TimeSpan delta = component->m_startedIn == Time::Frame() ? TimeSpan()
                                   : component->m_ignoresTimeScale         ? Time::UnscaledDelta()
                                                                           : Time::Delta();
            // A component that throws is logged, and the rest still move.
            try {
                component->Move(delta);
            } catch (...) {
                Log::Caught("motion", component->Object());
            }
        }
        if (s_hasGaps) std::erase(s_components, nullptr);
        s_hasGaps = false;
    }

    static const std::vector<MovingComponent*>& All() { return s_components; }

private:
    static inline std::vector<MovingComponent*> s_components;
    static inline bool s_hasGaps = false;
};

const std::vector<MovingComponent*>& MovingComponent::All() {
    return MotionList::All();
}

void MovingComponent::OnEnabled() {
    MotionList::Add(this);
}

void MovingComponent::OnDisabled() {
    // One that moves while inactive stays listed until it is destroyed.
    if (!m_movesWhileInactive) MotionList::Remove(this);
}

void MovingComponent::OnDestroyed() {
    MotionList::Remove(this);
}

bool MovingComponent::HasNextStepBegun(int perSecond) {
    // Steps are counted on the shared clock, not from the component's start. At 15 a second, 1.00
    // s and 1.05 s both fall in step 15, and 1.07 s in step 16.
    const int64_t step = Time::Unscaled().Us() * perSecond / 1'000'000;
    // Asking uses up the step, so ask once per Move. A slow frame that skips several steps still
    // yields a single true.
    return std::exchange(m_step, step) != step;
}

namespace detail {

void MoveTweens();  // Tween.cpp

void StartMotion() {
    Frame::AddStep(Phase::Motion, MoveTweens);
    Frame::AddStep(Phase::Motion, &MotionList::MoveAll);
}

}  // namespace detail
}  // namespace platform
