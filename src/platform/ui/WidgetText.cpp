/*
 * Draws a widget's caption from a layout that is kept between frames, and keeps a text in step
 * with the chosen language.
 */
#include "platform/ui/WidgetText.h"

#include <algorithm>

#include "platform/local/Localisation.h"
#include "platform/object/Component.h"
#include "platform/render/UiPainter.h"

namespace platform {

void WidgetText::Paint(UiPainter& paint, const Rect& rect, const std::string& text, const TextStyle& style) {
    if (text.empty()) return;
    const Vec2 box = rect.Size();
    if (text != m_text || box != m_box || !(style == m_style)) {
        m_text = text;
        m_box = box;
        m_style = style;
        // The smallest size is 40 percent, at least 10 but not above the wanted one: 40 may shrink
        // to 16, 20 to 10, and 8 stays 8.
        TextStyle fitted = style;
        fitted.anchor = TextAnchor::Middle;
        // A single word can't be wrapped: let it get as small as it must.
        fitted.minSize = std::min(style.size, std::max(10.0f, style.size * 0.4f));
        m_layout = TextLayout(text, fitted, {std::max(box.x, 1.0f), std::max(box.y, 1.0f)});
    }
    paint.Text(m_layout, {rect.x, rect.YMax()}, {}, 0);
}

void FollowKey(Component& widget, const std::string& key,
               const std::function<void(const std::string&)>& setText) {
    if (key.empty()) return;
    const auto refresh = [key, setText] {
        if (const std::string* const text = Localisation::Find(key)) setText(*text);
    };
    refresh();
    // The subscription holds its own copies of key and setText and ends with the widget's
    // disposer, so setText isn't called for a widget that is gone.
    Localisation::Changed().Subscribe(refresh).EndWith(widget.Disposer());
}

}  // namespace platform
