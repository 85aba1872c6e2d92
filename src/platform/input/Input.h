#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/input/Key.h"
#include "platform/math/Vec.h"
#include "platform/object/Ref.h"

namespace platform {

class Component;
class SceneObject;

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended };

struct Touch {
    int finger = 0;  // the left mouse button is 0
    Vec2 position;   // screen pixels from the bottom left
    Vec2 movement;   // since the last frame
    TouchPhase phase = TouchPhase::Began;
};

// Where keys and text go while somebody writes.
class IKeyTaker {
public:
    virtual ~IKeyTaker() = default;
    virtual void OnText(std::string_view text) = 0;  // UTF-8
    virtual void OnKeyTaken(const KeyEvent& event) = 0;
    virtual void OnFocusLost() = 0;
    // On the screen, for the input method's own window.
    virtual Rect WritingPlace() const { return {}; }
};

// Devices as they are in this frame; all values hold until the next one. What happens between frames is
// delivered in the input phase, in order.
class Input {
public:
    static const std::vector<Touch>& Touches();
    static Vec2 PointerPosition();  // of the mouse, or of the newest finger
    static bool IsButtonDown(int button);
    static bool ButtonWentDown(int button);
    static bool ButtonWentUp(int button);
    static bool IsKeyDown(Key key);
    static float Wheel();

    // All UI at the point that takes touches, topmost first.
    static std::vector<SceneObject*> HitTest(Vec2 point);
    static SceneObject* TopmostAt(Vec2 point);  // or null
    static bool IsOverUi(int finger);
    static bool IsOverUi(Vec2 point) { return TopmostAt(point) != nullptr; }
    // Below the present or last touch; null when there was nothing.
    static SceneObject* CurrentTouchTarget();

    // The component must be an IKeyTaker. Another one that writes is told that it lost the focus; null ends
    // it.
    static void SetFocus(Component* taker);
    static Component* Focus();

    // --- Devices: the window, or a test. They count from the next input phase on.
    static void SendPointerMove(Vec2 position);
    static void SendButton(int button, bool isDown, Vec2 position);
    static void SendWheel(float amount);
    static void SendTouch(int finger, TouchPhase phase, Vec2 position);
    static void SendKey(const KeyEvent& event);
    static void SendText(std::string text);
    // Lets go of everything that is down, without a click.
    static void LoseAll();

    // The frame's input phase.
    static void RunPhase();
    // With the platform's start.
    static void Reset();
};

}  // namespace platform
