#include "platform/ui/Selectable.h"

#include "platform/object/Runtime.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"
#include "platform/ui/WidgetKinds.h"

namespace platform {

namespace {

// Texts stand on a widget, all else takes its place.
Graphic* PictureBeside(const Selectable* widget) {
    for (Component* component : widget->Object()->Components()) {
        if (component == widget || !(detail::WidgetKindsOf(*component) & detail::WIDGET_GRAPHIC)) continue;
        if (!dynamic_cast<Label*>(component) && !dynamic_cast<Selectable*>(component)) {
            return static_cast<Graphic*>(component);
        }
    }
    return nullptr;
}

}  // namespace

void Selectable::SetInteractable(bool isInteractable) {
    if (isInteractable == m_isInteractable) return;
    m_isInteractable = isInteractable;
    RefreshState();
}

bool Selectable::CanInteract() const {
    return m_isInteractable && IsActiveAndEnabled() && CanvasGroup::AllowInteraction(Object());
}

void Selectable::SetSelected(bool isSelected) {
    m_isSelected = isSelected;
    RefreshState();
}

void Selectable::SetStyle(std::string name) {
    m_style = std::move(name);
    m_isLookKnown = false;
    MarkResized();
}

const Style* Selectable::GetStyle() const {
    if (!m_isLookKnown) {
        const std::string name = !m_style.empty()                  ? m_style
                                 : m_target || PictureBeside(this) ? "none"
                                                                   : DefaultStyle();
        m_look = name == "none" ? nullptr : &Style::Find(name);
        m_isLookKnown = true;
    }
    return m_look;
}

Graphic* Selectable::Target() const {
    if (m_target) return m_target;
    return m_style.empty() ? PictureBeside(this) : nullptr;
}

void Selectable::SetTarget(Graphic* target) {
    if (target == m_target) return;
    ShadeTarget(LookState::Normal);
    m_target.Set(target);
    m_isLookKnown = false;
    ShadeTarget(m_state);
    MarkChanged();
}

void Selectable::ShadeTarget(LookState state) const {
    Graphic* const target = Target();
    if (!target) return;
    target->SetShade(state == LookState::Pressed    ? Shade::Dark
                     : state == LookState::Disabled ? Shade::Grey
                                                    : Shade::None);
}

LookState Selectable::WantedState() const {
    if (!CanInteract()) return LookState::Disabled;
    if (IsPressed()) return LookState::Pressed;
    if (m_isSelected) return LookState::Selected;
    return m_isUnderPointer ? LookState::Highlighted : LookState::Normal;
}

void Selectable::RefreshState() {
    const LookState state = IsActiveAndEnabled() ? WantedState() : LookState::Normal;
    if (state == m_state) return;
    m_state = state;
    MarkChanged();
    ShadeTarget(state);
    detail::Runtime::Get().CallHook(this, "OnStateChanged", [&] { OnStateChanged(state); });
}

void Selectable::OnEnabled() {
    Graphic::OnEnabled();
    m_isLookKnown = false;
    RefreshState();
}

void Selectable::OnDisabled() {
    Graphic::OnDisabled();
    m_isPressed = m_isUnderPointer = false;
    if (!IsDestroyed()) RefreshState();
}

void Selectable::OnPointerDown(const PointerEvent& event) {
    if (event.button != 0) return;
    m_isPressed = m_isUnderPointer = true;
    RefreshState();
}

void Selectable::OnPointerUp(const PointerEvent& event) {
    if (event.button != 0) return;
    m_isPressed = false;
    RefreshState();
}

void Selectable::OnPointerEnter(const PointerEvent&) {
    m_isUnderPointer = true;
    RefreshState();
}

void Selectable::OnPointerExit(const PointerEvent&) {
    m_isUnderPointer = false;
    RefreshState();
}

void Selectable::Paint(UiPainter& paint, const Rect& rect) const {
    const Style* const style = GetStyle();
    if (!style) return;
    paint.PushTint(GetColour());
    paint.Part(rect, *style, m_state);
    paint.PopTint();
}

void Selectable::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("style", m_style).Field("interactable", m_isInteractable).Field("selected", m_isSelected);
    d.Link("target", m_target, Optional);
}

}  // namespace platform
