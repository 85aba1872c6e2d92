/*
 * Carries out a component's own requests by handing them to the runtime, which also frees it
 * later.
 */
#include "platform/object/Component.h"

#include "platform/object/Runtime.h"

namespace platform {

Component::~Component() = default;

void Component::SetEnabled(bool isEnabled) {
    m_isEnabled = isEnabled;
    if (m_object && !m_object->IsTemplate()) detail::Runtime::Get().RefreshEnabled(this);
}

Disposer& Component::Disposer() {
    if (!m_disposer) {
        m_disposer = std::make_unique<platform::Disposer>();
        // EndComponent won't pass by again after the end, so a late disposer is disposed here.
        if (m_hasEnded) m_disposer->Dispose();
    }
    return *m_disposer;
}

RoutineHandle Component::Start(Routine routine) {
    return detail::Runtime::Get().StartRoutine(this, std::move(routine));
}

void Component::StopRoutines() {
    if (m_hasRoutines) detail::Runtime::Get().StopRoutines(this);
}

void Component::Destroy() {
    if (IsDestroyed()) return;
    // Marked first: from here references read empty and a second call returns.
    MarkDestroyed();
    std::erase(m_object->m_components, this);
    m_object->MarkStructure();
    detail::Runtime::Get().Bury(this);
}

}  // namespace platform
