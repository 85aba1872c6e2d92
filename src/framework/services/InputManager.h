#pragma once

#include "framework/kernel/SystemService.h"
#include "platform/input/Input.h"

namespace platform {
class Camera;
}

namespace VelmorGames {

enum class Gesture { SwipeUp, SwipeDown, SwipeLeft, SwipeRight, PanStart, PanEnd, Pinch, Stretch };

// Orders to look around a scene, and what goes with them.
enum class InputCommand {
    Unknow,
    ZoomIn,
    ZoomOut,
    RotationUp,
    RotationDown,
    RotationLeft,
    RotationRight,
    PanStart,
    PanEnd,
    TogglePause,
};
struct InputCommandParams {
    int Param1 = 0;
    int Param2 = 0;
    uint64_t Param3 = 0;
    Vec3 ScenePos, WorldPos;
    Vec2 DragDelta;

    static const InputCommandParams DefaultEmptyCMDParams;
};
inline const InputCommandParams InputCommandParams::DefaultEmptyCMDParams;

// Touches and keys as a few callbacks that all share. The first thing that the kernel updates in a
// frame. While the first finger is over the UI, only onClickUI is raised.
class InputManager : public SystemServiceComponent<InputManager> {
    VELMOR_CLASS(InputManager);

    using MoveDelegate = std::function<void(Vec3 position)>;
    using VoidDelegate = std::function<void()>;
    using BoolDelegate = std::function<void(bool isOn)>;
    using ObjectDelegate = std::function<void(SceneObject* object)>;

    // Positions are screen pixels from the bottom left; of two fingers the point between them.
    static inline Signal<Vec2> onClickUI;
    static inline Signal<Vec3> onMouseMove;    // each frame of one finger, or of two that go the same way
    static inline Signal<Vec3> onLButtonDown;  // one finger
    static inline Signal<Vec3> onLButtonUp;    // not after a long press
    static inline Signal<Vec3> onRButtonDown;  // two fingers
    static inline Signal<Vec3> onRButtonUp;
    static inline Signal<const KeyEvent&> onKeyDown;
    static inline Signal<const KeyEvent&> onKeyUp;
    static inline Signal<Gesture> onFingerGesture;  // a swipe at the end of every touch, even of a tap
    static inline Signal<int> onMultiTouchBegin;    // a finger that stays for long
    static inline Signal<int> onMultiTouchEnd;
    // Nothing raises these two yet: the game is played by touch.
    static inline Signal<Vec3> onMouseRotation;
    static inline Signal<float> onMouseWheel;

    // As if the player tapped there: down at once, up one frame later.
    void DoButtonClick(const Vec3& position);
    static void FireMouseMove(const Vec3& position) { onMouseMove.Raise(position); }

    // Where the pointer was at the last Reset.
    const Vec3& GetMousePosition() const { return m_mousePosition; }
    const Vec3& GetSuperPosition() const { return m_superPosition; }
    // Also forgets that the UI was hit.
    void Reset();
    void OnHitUI(bool isHit, platform::Camera* /*camera*/) { m_isOnHitUi = isHit; }
    // No scene takes these orders yet.
    static void FireInputCmd(InputCommand /*command*/, const InputCommandParams& /*params*/) {}
    static void FireInputCmd(InputCommand /*command*/, int /*param1*/, int /*param2*/) {}

    // The kernel updates it before all others, and once is enough.
    bool IgnoreUpdate() const override { return true; }
    void OnUpdate(int time, int delta) override;
    void OnKey(const KeyEvent& event) override;

private:
    void InterruptByUi(Vec2 position) const;
    void ProcessTouch(int time);
    void ProcessTwo(const Touch& first, const Touch& second);
    void ProcessOne(const Touch& touch, int time);

    Vec3 m_mousePosition, m_superPosition;
    bool m_isOnHitUi = false;
    Vec2 m_touchStart, m_touchPosition;  // where one finger began, and its last sample
    int m_sampledAt = 0;                 // kernel time of that sample
    int m_samples = 0;                   // since it began
    Vec2 m_firstStart, m_secondStart;    // of two fingers
    float m_fingerDistance = -1;         // when it last counted as pinched or stretched; -1 without two
    bool m_waitsForAllFingers = false;   // after two fingers a single one counts for nothing
};

// What lies under a point of the screen.
struct EventSystemX {
    static bool IsPointerOverGameObject(Vec2 position) { return Input::IsOverUi(position); }
};

}  // namespace VelmorGames
