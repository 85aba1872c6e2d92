#pragma once

#include <cstdint>

namespace platform {

// Keys that do something of their own; all others arrive as text, or as Character with their letter.
enum class Key : uint8_t {
    None,
    Back,  // Escape
    Enter,
    Tab,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    Character,  // see KeyEvent::character
};

struct KeyEvent {
    Key key = Key::None;
    char character = 0;  // 'a' to 'z', '0' to '9' and the like
    bool isDown = true;
    bool isRepeat = false, withShift = false, withControl = false;
};

}  // namespace platform
