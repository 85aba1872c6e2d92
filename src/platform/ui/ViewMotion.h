#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "platform/math/Vec.h"
#include "platform/motion/MovingComponent.h"
#include "platform/rx/Signal.h"
#include "platform/template/FieldType.h"

namespace platform {

// By which side a view comes and goes; it grows and fades in its place otherwise.
enum class MotionWay { Grow, Left, Right };
std::span<const EnumName<MotionWay>> EnumNames(MotionWay);

// Shows and hides a view with a motion: it grows or shrinks a little while it fades, or it slides. A hidden
// view stays active and laid out, but is neither drawn nor touched.
class ViewMotion : public MovingComponent {
public:
    ViewMotion() { m_ignoresTimeScale = m_movesWhileInactive = true; }

    // Each call ends in exactly one ShowFinished or HideFinished, also when the view already is in that
    // state: inside the call when instant, when the animation is off or the object is inactive, else in a
    // later frame. A new call first completes the running one, event included.
    void Show(bool isInstant = false);
    void Hide(bool isInstant = false);
    Signal<> ShowFinished, HideFinished;

    // False from the call of Hide on.
    bool IsShown() const { return m_isShown; }

    // Hidden from creation on, without event. Set later, it hides the view at once, without event.
    void SetStartHidden(bool isHidden);

    void SetHideAnimated(bool isOn) { m_isHideAnimated = isOn; }

    // Its object is destroyed after HideFinished, unless a listener showed it again.
    void DestroyWhenHidden() { m_goesWhenHidden = true; }

    // "Slide": "FromLeft" and "FromRight" for showing, "ToLeft" and "ToRight" for hiding. False, with a
    // warning, for an unknown one.
    bool LoadPreset(std::string_view category, std::string_view name);

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    void Move(TimeSpan delta) override;
    void Begin(bool isShowing, bool isInstant);
    void Finish();
    void SetHidden(bool isHidden);
    // How much of the view is there, from 0 to 1.
    void Pose(float share);

    // A value that belongs to the view and is changed for the motion alone. Whoever sets it meanwhile is
    // heeded.
    template <class T>
    struct Borrowed {
        T m_own{}, m_written{};
        bool m_isBorrowed = false;

        const T& Own(const T& present) {
            if (!m_isBorrowed || !(present == m_written)) m_own = present;
            m_isBorrowed = true;
            return m_own;
        }
    };

    bool m_startsHidden = false, m_isShowAnimated = true, m_isHideAnimated = true;
    MotionWay m_showWay = MotionWay::Grow, m_hideWay = MotionWay::Grow;
    bool m_isShown = true, m_isMoving = false;
    bool m_hasEntered = false;  // a view that was never shown comes in, even if it could be seen already
    bool m_goesWhenHidden = false;
    bool m_isStill = false;  // only the event is due
    int64_t m_calledIn = 0;  // frame
    TimeSpan m_passed;
    Borrowed<Vec2> m_place;
    Borrowed<Vec3> m_scale;
    Borrowed<float> m_alpha;
};

}  // namespace platform
