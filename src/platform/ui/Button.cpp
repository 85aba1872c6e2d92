/*
 * Turns pointer clicks and submits into one chain of notifications, and measures and paints a
 * button's icon and text. Whichever way a click comes in, it ends in Click, which tests whether
 * the button can interact. Text and icon changes go through setters that mark the size as changed,
 * since PreferredSize depends on both. Painting lays icon and caption over what Selectable draws.
 */
#include "platform/ui/Button.h"

#include <algorithm>

#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"
#include "platform/ui/UiEvents.h"
#include "platform/ui/WidgetEvent.h"

namespace platform {

void Button::Click() {
    if (!CanInteract()) return;
    // Any of them may destroy the button, whose memory waits for the frame's end.
    const std::string event = m_event;
    // Read before the handlers run, because the named event goes out last and still needs it.
    SceneObject* const object = Object();
    CallTemplateHandler(object, m_click);
    Clicked.Raise();
    if (!event.empty()) UiEvents::Send(event, object);
}

void Button::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0 && TakesClick()) Click();
}

void Button::SetText(std::string text) {
    if (text == m_text) return;
    m_text = std::move(text);
    MarkResized();
}

void Button::SetIcon(std::string icon) {
    m_icon = std::move(icon);
    MarkResized();
}

Vec2 Button::PreferredSize(float) const {
    const Style* const style = GetStyle();
    if (!style) return {};
    // Measured in the normal look whatever the present state, so a press doesn't change the size.
    // Without insets, a text of 100 by 40 with an icon asks for 100 + 52 + 48 = 200 by 40 + 24 =
    // 64.
    const Style::State& look = style->In(LookState::Normal);
    constexpr float PADDING = 24;
    const Vec2 text = MeasureText(m_text, look.text);
    const float icon = m_icon.empty() ? 0 : text.y * 1.3f;
    return {text.x + icon + look.content.left + look.content.right + 2 * PADDING,
            text.y + look.content.bottom + look.content.top + PADDING};
}

void Button::Paint(UiPainter& paint, const Rect& rect) const {
    Selectable::Paint(paint, rect);
    // This return has to stay ahead of PushTint, which must be matched by PopTint.
    if (m_text.empty() && m_icon.empty()) return;
    const Style& style = GetStyle() ? *GetStyle() : Style::Find("button.plain");
    const Style::State& look = style.In(State());
    Rect place = look.content.Shrink(rect);
    paint.PushTint(GetColour());
    if (!m_icon.empty()) {
        // In a wide place 100 high the icon's side is 62, and the caption's area starts 71.3 from
        // the left.
        const float side = std::min(place.height * 0.62f, place.width);
        const float left = m_text.empty() ? (place.width - side) / 2 : 0;
        paint.Icon({place.x + left, place.Centre().y - side / 2, side, side}, m_icon,
                   IconLook::Plain(look.icon));
        place.x += side * 1.15f;
        place.width -= side * 1.15f;
    }
    m_caption.Paint(paint, place, m_text, look.text);
    paint.PopTint();
}

void Button::OnCreated() {
    Selectable::OnCreated();
    FollowKey(*this, m_key, [this](const std::string& text) { SetText(text); });
}

void Button::Describe(Description& d) {
    Selectable::Describe(d);
    d.Field("text", m_text)
        .Field("key", m_key)
        .Field("icon", m_icon)
        .Field("click", m_click)
        .Field("event", m_event);
}

}  // namespace platform
