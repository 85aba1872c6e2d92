#include "platform/ui/Slider.h"

#include <algorithm>
#include <cmath>

#include "platform/render/Palette.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"
#include "platform/ui/Layout.h"
#include "platform/ui/WidgetEvent.h"

namespace platform {

namespace {

// The share of the way, beyond its ends too, along the middle of `rect`, `margin` from its ends.
float ShareAt(const UiRect* rect, Vec2 point, bool isVertical, float margin) {
    const std::optional<Vec2> local = ScreenToLocal(rect, point);
    if (!local) return 0;
    const Rect r = rect->LocalRect();
    const float from = isVertical ? local->y - r.y : local->x - r.x, length = isVertical ? r.height : r.width;
    return length > 2 * margin ? (from - margin) / (length - 2 * margin) : 0;
}

float GripRadius(const Rect& rect) {
    return std::min(rect.width, rect.height) / 2;
}

}  // namespace

// --- Slider

float Slider::Fit(float value) const {
    value = std::clamp(value, m_min, std::max(m_min, m_max));
    return m_isWhole ? std::round(value) : value;
}

void Slider::SetValue(float value) {
    value = Fit(value);
    if (value == m_value) return;
    m_value = value;
    MarkChanged();
    CallTemplateHandler(Object(), m_change, value);
    Changed.Raise(value);
}

void Slider::SetSilently(float value) {
    m_value = Fit(value);
    MarkChanged();
}

void Slider::SetRange(float min, float max) {
    m_min = min;
    m_max = max;
    MarkChanged();
    SetValue(m_value);
}

void Slider::SetWholeNumbers(bool isWhole) {
    m_isWhole = isWhole;
    SetValue(m_value);
}

void Slider::Follow(const PointerEvent& event) {
    if (event.button != 0 || !CanInteract()) return;
    const float share = ShareAt(GetRect(), event.position, m_isVertical, GripRadius(GetRect()->LocalRect()));
    SetValue(m_min + share * (m_max - m_min));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

void Slider::OnBeginDrag(const PointerEvent& event) {
    Follow(event);
}

void Slider::OnDrag(const PointerEvent& event) {
    Follow(event);
}

void Slider::Paint(UiPainter& paint, const Rect& rect) const {
    const Style* const grip = GetStyle();
    if (!grip) return;
    const float radius = GripRadius(rect), share = Share();
    Rect bar = rect, filled, knob{0, 0, 2 * radius, 2 * radius};
    if (m_isVertical) {
        bar = {rect.Centre().x - radius * 0.4f, rect.y, radius * 0.8f, rect.height};
        knob.x = rect.Centre().x - radius;
        knob.y = rect.y + share * (rect.height - 2 * radius);
        filled = {bar.x, bar.y, bar.width, knob.Centre().y - bar.y};
    } else {
        bar = {rect.x, rect.Centre().y - radius * 0.4f, rect.width, radius * 0.8f};
        knob.x = rect.x + share * (rect.width - 2 * radius);
        knob.y = rect.Centre().y - radius;
        filled = {bar.x, bar.y, knob.Centre().x - bar.x, bar.height};
    }
    paint.PushTint(GetColour());
    const Style& well = Style::Find("bar");
    paint.Part(bar, well, LookState::Normal);
    paint.Part(well.In(LookState::Normal).content.Shrink(filled), Style::Find("bar.honey"),
               LookState::Normal);
    paint.Part(knob, *grip, State());
    paint.PopTint();
}

void Slider::Describe(Description& d) {
    Selectable::Describe(d);
    d.Field("min", m_min).Field("max", m_max).Field("value", m_value).Field("whole", m_isWhole);
    d.Field("vertical", m_isVertical).Field("change", m_change);
}

// --- ScrollBar

void ScrollBar::SetValue(float value) {
    value = Clamp01(value);
    if (value == m_value) return;
    m_value = value;
    MarkChanged();
    CallTemplateHandler(Object(), m_change, value);
    Changed.Raise(value);
}

void ScrollBar::SetSilently(float value) {
    value = Clamp01(value);
    if (value == m_value) return;
    m_value = value;
    MarkChanged();
}

void ScrollBar::SetGripSize(float size) {
    size = Clamp01(size);
    if (size == m_size) return;
    m_size = size;
    MarkChanged();
}

void ScrollBar::SetVertical(bool isVertical) {
    m_isVertical = isVertical;
    MarkChanged();
}

Rect ScrollBar::Grip(const Rect& rect) const {
    const float length = m_isVertical ? rect.height : rect.width;
    const float grip = std::min(length, std::max(length * m_size, 5 * GripRadius(rect)));
    const float from = m_value * (length - grip);
    return m_isVertical ? Rect{rect.x, rect.y + from, rect.width, grip}
                        : Rect{rect.x + from, rect.y, grip, rect.height};
}

float ScrollBar::ValueAt(const PointerEvent& event) const {
    const Rect grip = Grip(GetRect()->LocalRect());
    return ShareAt(GetRect(), event.position, m_isVertical, (m_isVertical ? grip.height : grip.width) / 2);
}

void ScrollBar::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (event.button != 0 || !CanInteract()) return;
    // A grip that is touched stays where it is, elsewhere the bar jumps there.
    const std::optional<Vec2> local = ScreenToLocal(GetRect(), event.position);
    const bool isOnGrip = local && Grip(GetRect()->LocalRect()).Contains(*local);
    m_offset = isOnGrip ? m_value - ValueAt(event) : 0;
    SetValue(ValueAt(event) + m_offset);
}

void ScrollBar::OnBeginDrag(const PointerEvent& event) {
    OnDrag(event);
}

void ScrollBar::OnDrag(const PointerEvent& event) {
    if (event.button == 0 && CanInteract()) SetValue(ValueAt(event) + m_offset);
}

void ScrollBar::Paint(UiPainter& paint, const Rect& rect) const {
    const Style* const grip = GetStyle();
    if (!grip) return;
    paint.PushTint(GetColour());
    paint.Part(rect, Style::Find("scroll"), LookState::Normal);
    if (m_size < 1) paint.Part(Grip(rect), *grip, State());
    paint.PopTint();
}

void ScrollBar::Describe(Description& d) {
    Selectable::Describe(d);
    d.Field("value", m_value).Field("grip", m_size).Field("vertical", m_isVertical);
    d.Field("change", m_change);
}

// --- ProgressBar

void ProgressBar::SetValue(float value) {
    value = Clamp01(value);
    if (value == m_value) return;
    m_value = value;
    MarkChanged();
}

void ProgressBar::SetText(std::string text) {
    if (text == m_text) return;
    m_text = std::move(text);
    MarkChanged();
}

void ProgressBar::SetStyle(std::string name) {
    m_style = std::move(name);
    MarkChanged();
}

void ProgressBar::Paint(UiPainter& paint, const Rect& rect) const {
    const Style& well = Style::Find("bar");
    const Style::State& look = well.In(LookState::Normal);
    const Rect inner = look.content.Shrink(rect);
    paint.PushTint(GetColour());
    paint.Part(rect, well, LookState::Normal);
    if (m_value > 0) {
        // Never narrower than round.
        const float width = std::max(inner.width * m_value, std::min(inner.height, inner.width));
        paint.Part({inner.x, inner.y, width, inner.height}, Style::Find(m_style), LookState::Normal);
    }
    TextStyle text = look.text;
    text.outline = 3;  // it stands on light and dark
    text.outlineColour = palette::WELL;
    m_caption.Paint(paint, inner, m_text, text);
    paint.PopTint();
}

void ProgressBar::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("value", m_value).Field("text", m_text).Field("style", m_style);
}

}  // namespace platform
