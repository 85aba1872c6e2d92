#pragma once

#include <functional>
#include <string>

#include "platform/render/Style.h"
#include "platform/text/TextLayout.h"

namespace platform {

class Component;
class UiPainter;

// The caption that a widget writes on itself: one text in the middle, smaller if it has to be. Kept until
// something about it changes.
class WidgetText {
public:
    void Paint(UiPainter& paint, const Rect& rect, const std::string& text, const TextStyle& style);

private:
    std::string m_text;
    Vec2 m_box;
    TextStyle m_style;
    TextLayout m_layout;
};

// Hands over the key's text in the player's language, now and whenever it reads differently. No key, no text.
void FollowKey(Component& widget, const std::string& key,
               const std::function<void(const std::string&)>& setText);

}  // namespace platform
