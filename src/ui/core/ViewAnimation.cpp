/*
 * Keeps the callbacks of shows and of hides in separate lists, and answers a whole list when the
 * motion reports that kind of end.
 */
#include "ui/core/ViewAnimation.h"

#include <utility>

namespace VelmorGames {

void ViewAnimation::Attach(platform::SceneObject* object) {
    m_motion = object->GetOrAdd<platform::ViewMotion>();
    m_motion->SetStartHidden(true);
    m_motion->ShowFinished.Subscribe([this] { Finish(m_showing); }).ForGood();
    m_motion->HideFinished.Subscribe([this] { Finish(m_hiding); }).ForGood();
}

void ViewAnimation::Show(Callback finished, bool isInstant) {
    // Queued before the motion starts, so it is already waiting should the end be reported within
    // the call.
    m_showing.push_back(std::move(finished));
    m_motion->Show(isInstant);
}

void ViewAnimation::Hide(Callback finished, bool isInstant) {
    m_hiding.push_back(std::move(finished));
    m_motion->Hide(isInstant);
}

void ViewAnimation::Finish(std::vector<Callback>& waiting) {
    // The list is emptied before the first call, so a callback may show or hide again without
    // changing the list being walked.
    for (const Callback& finished : std::exchange(waiting, {}))
        finished();
}

}  // namespace VelmorGames
