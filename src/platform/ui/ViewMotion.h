#pragma once

#include <string_view>

#include "platform/motion/MovingComponent.h"
#include "platform/rx/Signal.h"

namespace platform {

// Shows and hides a view with a motion. A hidden view stays active and laid out, but is neither drawn nor
// touched.
class ViewMotion : public MovingComponent {
public:
    // Each call ends in exactly one ShowFinished or HideFinished, also when the view already is in that
    // state: inside the call when instant, when the animation is off or the object is inactive, else in a
    // later frame. A new call first completes the running one, event included.
    void Show(bool isInstant = false);
    void Hide(bool isInstant = false);
    Signal<> ShowFinished, HideFinished;

    // False from the call of Hide on.
    bool IsShown() const { return m_isShown; }
    bool IsMoving() const { return m_isMoving; }

    // Hidden from creation on, without event. Set later, it hides the view at once, without event.
    bool StartHidden() const { return m_startsHidden; }
    void SetStartHidden(bool isHidden);

    bool IsShowAnimated() const { return m_isShowAnimated; }
    void SetShowAnimated(bool isOn) { m_isShowAnimated = isOn; }
    bool IsHideAnimated() const { return m_isHideAnimated; }
    void SetHideAnimated(bool isOn) { m_isHideAnimated = isOn; }

    // "Slide": "FromLeft" and "FromRight" for showing, "ToLeft" and "ToRight" for hiding. False, with a
    // warning, for an unknown one.
    bool LoadPreset(std::string_view category, std::string_view name);

    void Describe(Description& d) override;

private:
    void Move(TimeSpan delta) override;

    bool m_startsHidden = false, m_isShowAnimated = true, m_isHideAnimated = true;
    bool m_isShown = true, m_isMoving = false;
};

}  // namespace platform
