#pragma once

#include <functional>
#include <vector>

#include "platform/object/SceneObject.h"
#include "platform/ui/ViewMotion.h"

namespace VelmorGames {

// The motion with which a view comes and goes. Every call is answered once, in order, also when a newer one
// cuts it short.
class ViewAnimation {
public:
    using Callback = std::function<void()>;

    // Hidden from now on. Adds the motion where the template has none.
    void Attach(platform::SceneObject* object);
    void Prepare() { m_motion->SetStartHidden(true); }
    void Show(Callback finished, bool isInstant);
    void Hide(Callback finished, bool isInstant);

    platform::ViewMotion* Motion() const { return m_motion.Get(); }

private:
    static void Finish(std::vector<Callback>& waiting);

    platform::Ref<platform::ViewMotion> m_motion;
    std::vector<Callback> m_showing, m_hiding;
};

}  // namespace VelmorGames
