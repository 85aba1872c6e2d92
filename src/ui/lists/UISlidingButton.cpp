/*
 * Switches buttons on and off within a group, so that turning one on turns the others off. Set is
 * where the state changes: it stores the value, lets the joined group switch the rest off through
 * NotifyToggleOn, then plays the effect and reports. Buttons join the group when enabled and leave
 * it when disabled; the group keeps plain pointers to them, so a button must leave before it is
 * gone.
 */
#include "ui/lists/UISlidingButton.h"

#include <algorithm>
#include <stdexcept>

#include "framework/util/Format.h"
#include "platform/ui/Label.h"
#include "platform/ui/WidgetEvent.h"

namespace VelmorGames {
namespace {

constexpr float STATE_FADE_SECONDS = 0.1f;
constexpr float ICON_SECONDS = 0.2f;
constexpr float ICON_SIZE = 120, CHOSEN_ICON_SIZE = 160, CHOSEN_ICON_HEIGHT = 70;

}  // namespace

std::span<const platform::EnumName<ToggleTransition>> EnumNames(ToggleTransition) {
    static constexpr platform::EnumName<ToggleTransition> NAMES[] = {{ToggleTransition::None, "None"},
                                                                     {ToggleTransition::Fade, "Fade"}};
    return NAMES;
}

void UISlidingButton::Describe(Description& d) {
    Selectable::Describe(d);
    d.Link("lockObj", lockObj, Optional).Link("normalObj", normalObj, Optional);
    d.Link("graphic", graphic, Optional)
        .Link("rtIcon", rtIcon, Optional)
        .Link("textName", textName, Optional);
    d.Link("group", m_Group, Optional).Field("panelType", panelType);
    d.Field("toggleTransition", toggleTransition).Field("isOn", m_IsOn);
    d.Field("click", m_click).Field("change", m_change);
}

// --- Life

void UISlidingButton::OnCreated() {
    const SceneObject* const parent = Object()->Parent();
    // A group linked in the template goes before that of the parent.
    if (!m_Group && parent) m_Group.Set(parent->Get<UISlidingGroup>());
}

void UISlidingButton::OnStarted() {
    PlayEffect(true);
}

void UISlidingButton::OnEnabled() {
    Selectable::OnEnabled();
    SetToggleGroup(m_Group, false);
    PlayEffect(true);
}

void UISlidingButton::OnDisabled() {
    // m_Group is kept, so that OnEnabled can join it again.
    SetToggleGroup(nullptr, false);
    Selectable::OnDisabled();
}

void UISlidingButton::OnDestroyed() {
    if (m_Group && !m_Group->IsDestroyed()) m_Group->EnsureValidState();
    Selectable::OnDestroyed();
}

void UISlidingButton::SetGroup(UISlidingGroup* group) {
    SetToggleGroup(group, true);
    PlayEffect(true);
}

void UISlidingButton::SetToggleGroup(UISlidingGroup* newGroup, bool setMemberValue) {
    if (m_joined) m_joined->UnregisterToggle(this);
    m_joined = nullptr;
    if (setMemberValue) m_Group.Set(newGroup);
    // An inactive button joins later, in OnEnabled.
    if (!newGroup || newGroup->IsDestroyed() || !IsActiveAndEnabled()) return;
    m_joined = newGroup;
    // Has to come before NotifyToggleOn, which throws for a button that isn't in the list.
    newGroup->RegisterToggle(this);
    if (m_IsOn) newGroup->NotifyToggleOn(this, true);
}

// --- State

void UISlidingButton::Set(bool value, bool sendCallback) {
    if (value == m_IsOn) return;
    // Stored before the group is asked: when B goes on, the group switches A off, and A finds B
    // already on and stays off. If A is the only one on and is switched off where that isn't
    // allowed, none is on any more and A goes back to on.
    m_IsOn = value;
    if (m_joined && IsActiveAndEnabled() &&
        (m_IsOn || (!m_joined->AnyTogglesOn() && !m_joined->allowSwitchOff()))) {
        m_IsOn = true;
        m_joined->NotifyToggleOn(this, sendCallback);
    }
    PlayEffect(toggleTransition == ToggleTransition::None);
    if (sendCallback) {
        // Passes m_IsOn and not `value`, since the group may have turned it back.
        CallTemplateHandler(Object(), m_change, m_IsOn);
        onValueChanged.Raise(*this, m_IsOn);
    }
    OnToggleButtonIconText(m_IsOn, false);
}

void UISlidingButton::InternalToggle() {
    if (CanInteract()) SetIsOn(!m_IsOn);
}

void UISlidingButton::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0) return;
    if (m_click.empty() && !onClicked.HasListeners()) return InternalToggle();
    if (!CanInteract()) return;
    CallTemplateHandler(Object(), m_click);
    onClicked.Raise(*this);
}

void UISlidingButton::SetIsLocked(bool isLocked) {
    m_isLocked = isLocked;
    if (normalObj) normalObj->SetActive(!isLocked);
    if (lockObj) lockObj->SetActive(isLocked);
}

void UISlidingButton::OnStateChanged(LookState state) {
    // Two causes for one look: a button whose flag is set stays locked when it leaves the disabled
    // state.
    const bool looksLocked = m_isLocked || state == LookState::Disabled;
    if (lockObj) lockObj->SetActive(looksLocked);
    if (normalObj) normalObj->SetActive(!looksLocked);
}

void UISlidingButton::PlayEffect(bool instant) {
    SetSelected(m_IsOn);
    if (!graphic) return;
    const float alpha = m_IsOn ? 1.0f : 0.0f;
    // An older fade would go on changing the alpha against the new value.
    m_fade.Stop();
    if (instant) return graphic->SetAlpha(alpha);
    m_fade = Tween::To(graphic.Get(), TweenProperty::Alpha, alpha, STATE_FADE_SECONDS).IgnoreTimeScale();
}

void UISlidingButton::OnToggleButtonIconText(bool isOn, bool isEnable) {
    if (!isEnable) return;
    if (rtIcon) {
        const float size = isOn ? CHOSEN_ICON_SIZE : ICON_SIZE;
        // Read first so that the icon keeps its x; only the height changes.
        Vec2 place = rtIcon->Rect()->AnchoredPosition();
        place.y = isOn ? CHOSEN_ICON_HEIGHT : 0;
        Tween::To(rtIcon.Get(), TweenProperty::Size, Vec2{size, size}, ICON_SECONDS);
        Tween::To(rtIcon.Get(), TweenProperty::Position, place, ICON_SECONDS);
    }
    if (textName)
        Tween::To(textName.Get(), TweenProperty::Colour, Colour{1, 1, 1, isOn ? 1.0f : 0.0f}, ICON_SECONDS);
}

// --- UISlidingGroup

bool UISlidingGroup::AnyTogglesOn() const {
    return std::any_of(m_Toggles.begin(), m_Toggles.end(),
                       [](const UISlidingButton* toggle) { return toggle->isOn(); });
}

std::vector<UISlidingButton*> UISlidingGroup::ActiveToggles() const {
    std::vector<UISlidingButton*> active;
    std::copy_if(m_Toggles.begin(), m_Toggles.end(), std::back_inserter(active),
                 [](const UISlidingButton* toggle) { return toggle->isOn(); });
    return active;
}

void UISlidingGroup::SetAllTogglesOff(bool sendCallback) {
    // Otherwise the last button would switch itself on again in Set.
    const bool allowed = std::exchange(m_AllowSwitchOff, true);
    // Goes over a copy, because callbacks may make buttons join or leave.
    for (UISlidingButton* const toggle : std::vector<UISlidingButton*>(m_Toggles))
        toggle->Set(false, sendCallback);
    m_AllowSwitchOff = allowed;
}

void UISlidingGroup::EnsureValidState() {
    if (m_AllowSwitchOff || AnyTogglesOn() || m_Toggles.empty()) return;
    // The one that joined first of those still here; its listeners are told.
    m_Toggles.front()->SetIsOn(true);
}

void UISlidingGroup::NotifyToggleOn(UISlidingButton* toggle, bool sendCallback) {
    if (std::find(m_Toggles.begin(), m_Toggles.end(), toggle) == m_Toggles.end()) {
        throw std::invalid_argument(Format("Toggle {0} is not part of ToggleGroup {1}",
                                           toggle ? toggle->Object()->Name() : "none", Object()->Name()));
    }
    // A copy again, for the same reason. A button that is off already returns from Set at once, so
    // only one that was on reports a change.
    for (UISlidingButton* const other : std::vector<UISlidingButton*>(m_Toggles)) {
        if (other != toggle) other->Set(false, sendCallback);
    }
}

void UISlidingGroup::RegisterToggle(UISlidingButton* toggle) {
    // Joining twice keeps the first place, which decides whom EnsureValidState picks.
    if (std::find(m_Toggles.begin(), m_Toggles.end(), toggle) == m_Toggles.end()) m_Toggles.push_back(toggle);
}

void UISlidingGroup::UnregisterToggle(UISlidingButton* toggle) {
    std::erase(m_Toggles, toggle);
}

}  // namespace VelmorGames
