#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/input/Key.h"
#include "platform/math/Vec.h"

namespace platform {

struct WindowEvent {
    enum class Kind : uint8_t {
        PointerMoved,
        PointerDown,
        PointerUp,
        Wheel,      // `position` is how far it turned
        TouchDown,  // of a finger, numbered from 1; the mouse never sends these
        TouchMoved,
        TouchUp,
        Key,
        Text,
        Resized,
        Minimised,
        Restored,
        FocusLost,  // keys and buttons that are down will not be heard of again
        CloseAsked,
    };

    Kind kind = Kind::PointerMoved;
    Vec2 position;   // pixels from the bottom left
    int button = 0;  // 0 left, 1 right, 2 middle
    int finger = 0;
    KeyEvent key;
    std::string text;  // UTF-8
};

// The window on the player's desktop, with its OpenGL context.
class Window {
public:
    // Null, with the reason logged, where there is no display or no OpenGL 3.3. One that `fits` is smaller in the
    // same shape where the screen has too little room.
    static std::unique_ptr<Window> Open(const std::string& title, Int2 size, bool fits);
    virtual ~Window() = default;

    // What happened since the last call, in order.
    virtual std::vector<WindowEvent> TakeEvents() = 0;
    // In pixels, which may be finer than the desktop's units.
    virtual Int2 PixelSize() const = 0;
    // Nobody can see a minimised one.
    virtual bool IsMinimised() const = 0;
    // Shows the renderer's last picture: `onlyNew` may leave out what the window shows already.
    virtual void Present(bool onlyNew) = 0;
    // Text arrives only while somebody writes. `place` is where, for the input method's own window.
    virtual void SetTextInput(bool isOn, const Rect& place = {}) = 0;
    virtual void SetTitle(const std::string& title) = 0;
    virtual void SetKeepsAwake(bool isAwake) = 0;
};

}  // namespace platform
