#pragma once

#include "framework/kernel/SystemService.h"

namespace VelmorGames {

enum class Gesture { SwipeUp, SwipeDown, SwipeLeft, SwipeRight, PanStart, PanEnd, Pinch, Stretch };

// Touches and keys as a few callbacks that all share. The first thing that the kernel updates in a
// frame. A touch that begins over the UI raises onClickUI and nothing else.
class InputManager : public SystemServiceComponent<InputManager> {
    VELMOR_CLASS(InputManager);

    // Positions are screen pixels from the bottom left.
    static inline Signal<Vec2> onClickUI;
    static inline Signal<Vec3> onMouseMove;
    static inline Signal<Vec3> onLButtonDown;  // one finger
    static inline Signal<Vec3> onLButtonUp;
    static inline Signal<Vec3> onRButtonDown;  // two fingers: the point between them
    static inline Signal<Vec3> onRButtonUp;
    static inline Signal<Gesture> onFingerGesture;
    static inline Signal<int> onMultiTouchBegin;  // a finger that stays for long
    static inline Signal<int> onMultiTouchEnd;

    // As if the player tapped there: down at once, up one frame later.
    void DoButtonClick(const Vec3& position);
    static void FireMouseMove(const Vec3& position) { onMouseMove.Raise(position); }

    void OnUpdate(int time, int delta) override;
};

}  // namespace VelmorGames
