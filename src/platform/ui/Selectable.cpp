/*
 * Derives one look from flags, pointer events and the canvas groups' permission, and shows it by
 * painting a style or by shading another graphic. Setters and pointer handlers change a flag and
 * call RefreshState, which works out the state, passes it on when it differs and starts the press
 * or release movement. That movement, and the shake of a refused click, run through Sway, which
 * animates the depth and sideways offset that SwayOnScreen turns into a transform.
 */
#include "platform/ui/Selectable.h"

#include <algorithm>
#include <cmath>

#include "platform/object/Runtime.h"
#include "platform/object/UiChanges.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"
#include "platform/ui/WidgetKinds.h"

namespace platform {

namespace {

// Texts stand on a widget, all else takes its place.
Graphic* PictureBeside(const Selectable* widget) {
    for (Component* component : widget->Object()->Components()) {
        // The kind bit tells that the component is a Graphic, which the static_cast below relies
        // on.
        if (component == widget || !(detail::WidgetKindsOf(*component) & detail::WIDGET_GRAPHIC)) continue;
        if (!dynamic_cast<Label*>(component) && !dynamic_cast<Selectable*>(component)) {
            return static_cast<Graphic*>(component);
        }
    }
    return nullptr;
}

// A double tap asks for one thing: where its first tap leaves nothing more to do, the second hears no reason.
constexpr TimeSpan DOUBLE_TAP = TimeSpan::FromMs(300);
struct {
    Ref<Selectable> m_widget;
    TimeSpan m_time;
} s_lastTaken;

}  // namespace

Signal<Selectable&>& Selectable::Refused() {
    // Built at the first call, so it can be used whatever the order in which other statics are set
    // up.
    static Signal<Selectable&> refused;
    return refused;
}

void Selectable::SetInteractable(bool isInteractable, std::string why) {
    // Stored before the early return, so the reason can change while the flag stays; left out, it
    // clears the old one.
    m_why = std::move(why);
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
        // A named style wins. Without one, a target or a picture beside the widget does the
        // showing and it draws nothing; only a widget alone falls back on its default.
        const std::string name = !m_style.empty()                  ? m_style
                                 : m_target || PictureBeside(this) ? "none"
                                                                   : DefaultStyle();
        // The address is kept until the look is forgotten, so the style has to stay where it was
        // found. Null is a valid answer, hence the separate flag.
        m_look = name == "none" ? nullptr : &Style::Find(name);
        m_isLookKnown = true;
    }
    return m_look;
}

Graphic* Selectable::Target() const {
    if (m_target) return m_target;
    // A widget with a style of its own draws itself, so a picture beside it is left unshaded.
    return m_style.empty() ? PictureBeside(this) : nullptr;
}

void Selectable::SetTarget(Graphic* target) {
    if (target == m_target) return;
    // The old target loses its shade while Target still returns it; after the Set it would keep
    // it.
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
    // The order is the rule: disabled beats pressed, and pressed beats selected. A selected tab
    // looks pressed under the finger and selected again afterwards.
    if (!CanInteract()) return LookState::Disabled;
    if (IsPressed()) return LookState::Pressed;
    if (m_isSelected) return LookState::Selected;
    return m_isUnderPointer ? LookState::Highlighted : LookState::Normal;
}

bool Selectable::TakesClick() {
    if (CanInteract()) {
        s_lastTaken = {Ref<Selectable>(this), Time::Unscaled()};
        return true;
    }
    // Only the widget's own flag earns a refusal; one that is inactive or held by its canvas group
    // stays silent.
    if (m_isInteractable || !IsActiveAndEnabled() || !CanvasGroup::AllowInteraction(Object())) return false;
    // If a click taken at 1.0 s disables the widget, a tap at 1.2 s is passed over in silence, and
    // one at 1.3 s is refused aloud.
    if (s_lastTaken.m_widget.Get() == this && Time::Unscaled() - s_lastTaken.m_time < DOUBLE_TAP)
        return false;
    constexpr float SECONDS = 0.32f, REACH = 14, TURNS = 3;
    Sway(SECONDS, [this](float t) {
        // Three full swings that fade: nearly 13 units at the first peak, 0 at the end.
        m_aside = REACH * (1 - t) * std::sin(t * TURNS * 2 * 3.14159265f);
        m_depth = 0;
    });
    Refused().Raise(*this);
    return false;
}

// --- Giving way

void Selectable::Press(bool isDown) {
    m_isDown = isDown;
    if (isDown) {
        // Starts from the depth reached so far, so a press during the spring back does not jump.
        Sway(0.05f, [this, from = m_depth](float t) {
            m_depth = from + (1 - from) * t;
            m_aside = 0;
        });
    } else {
        // Through the middle, a little beyond, and to rest.
        Sway(0.15f, [this, from = m_depth](float t) {
            // From depth 1 it passes 0 after a third of the time, is at about -0.33, larger than
            // at rest, after two thirds, and ends at 0.
            m_depth = from * (1 - t) * std::cos(t * 1.5f * 3.14159265f);
            m_aside = 0;
        });
    }
}

void Selectable::Sway(float seconds, std::function<void(float)> apply) {
    // Two movements at once would both write the depth and the offset.
    m_sway.Stop();
    m_sway = Tween::Run(this, seconds, [this, apply = std::move(apply)](float t) {
        const bool wasSwaying = IsSwaying();
        apply(t);
        // The canvas puts it into surroundings of its own for as long as it moves.
        if (wasSwaying != IsSwaying()) ++detail::g_uiChanges.m_structure;
        ++s_changes;
    });
    // Linear, because the functions passed in shape their own curves; the time scale is ignored so
    // that widgets still answer while the game's time stands still.
    m_sway.SetEase(Ease::Linear).IgnoreTimeScale();
}

Affine2 Selectable::SwayOnScreen() const {
    const Affine& world = Object()->World();
    const Affine2 toScreen{world.m_x.Xy(), world.m_y.Xy(), world.m_origin.Xy()};
    const Rect rect = Object()->Rect()->LocalRect();
    // Large ones give way by as many units as small ones.
    constexpr float SHARE = 0.05f, UNITS = 16;
    const float widest = std::max({rect.width, rect.height, 1.0f});
    // Up to 320 units the share counts: 200 shrink by 10. Beyond that the units do: 800 shrink by
    // 16, not 40. The 1 in `widest` keeps an empty rectangle from dividing by zero.
    const float scale = 1 - m_depth * std::min(SHARE, UNITS / widest);
    const Vec2 centre = toScreen.Apply(rect.Centre());
    // Read from the right: the centre goes to the origin, the scale is applied, and it goes back
    // with the sideways offset added.
    return Affine2::Translation(centre + toScreen.ApplyVector({m_aside, 0})) *
           Affine2::Scaling({scale, scale}) * Affine2::Translation(-centre);
}

Affine2 Selectable::FaceOnScreen() const {
    const Style* const style = GetStyle();
    if (!style || m_state != LookState::Pressed) return {};
    // What stands on the face sinks with it: content tops of 8 at rest and 12 when pressed move it
    // 4 units down the widget's own y axis.
    const float sunk = style->In(LookState::Pressed).content.top - style->In(LookState::Normal).content.top;
    const Affine& world = Object()->World();
    return Affine2::Translation(world.m_y.Xy() * -sunk);
}

void Selectable::RefreshState() {
    // What fills the screen is no button to the eye.
    constexpr float TALLEST = 700;
    const bool isDown = IsPressed() && CanInteract() && GetRect() && GetRect()->Size().y < TALLEST;
    // Comes before the comparison of states, since a tall widget can be pressed without giving
    // way.
    if (isDown != m_isDown) Press(isDown);
    // An inactive widget counts as normal, not disabled, so its target is not left grey.
    const LookState state = IsActiveAndEnabled() ? WantedState() : LookState::Normal;
    if (state == m_state) return;
    // Set before the hook, so that a RefreshState from inside it finds nothing new and ends.
    m_state = state;
    MarkChanged();
    ShadeTarget(state);
    detail::Runtime::Get().CallHook(this, "OnStateChanged", [&] { OnStateChanged(state); });
}

void Selectable::OnEnabled() {
    Graphic::OnEnabled();
    // Components beside it may have changed while it was off, and they decide the look.
    m_isLookKnown = false;
    RefreshState();
}

void Selectable::OnDisabled() {
    Graphic::OnDisabled();
    // Clearing m_isDown here keeps RefreshState from starting a spring back on a widget that is
    // going out of sight.
    m_isPressed = m_isUnderPointer = m_isDown = false;
    m_sway.Stop();
    m_depth = m_aside = 0;
    if (!IsDestroyed()) RefreshState();
}

void Selectable::OnPointerDown(const PointerEvent& event) {
    if (event.button != 0) return;
    // A press counts as being over the widget even when no enter came before it.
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
    // m_isPressed stays, so a finger that slides off and back without lifting presses the widget
    // again.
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
    d.Field("why", m_why).Field("back", m_isBack);
    d.Link("target", m_target, Optional);
}

}  // namespace platform
