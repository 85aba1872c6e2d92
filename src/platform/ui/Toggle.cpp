#include "platform/ui/Toggle.h"

#include <algorithm>

#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"
#include "platform/ui/WidgetEvent.h"

namespace platform {

namespace {
bool IsTickBox(const Style* style) {
    return style && style->name == "toggle";
}
}  // namespace

// --- Toggle

void Toggle::SetOn(bool isOn) {
    Apply(isOn, false);
}

void Toggle::SetSilently(bool isOn) {
    Apply(isOn, true);
}

void Toggle::Apply(bool isOn, bool isSilent) {
    if (isOn == m_isOn) return;
    m_isOn = isOn;
    ToggleGroup* const group = m_joined.Get();
    if (group && group->IsActiveAndEnabled() && IsActiveAndEnabled()) {
        if (!isOn && !group->AllowAllOff() && !group->ActiveToggle()) m_isOn = true;
        if (m_isOn) group->TurnOthersOff(this, isSilent);
    }
    ShowState();
    if (isSilent) return;
    // What a handler of another toggle made of it meanwhile is what counts.
    const bool now = m_isOn;
    CallTemplateHandler(Object(), m_change, now);
    Changed.Raise(now);
}

void Toggle::ShowState() {
    if (m_check) m_check->SetActive(m_isOn);
    MarkChanged();
    RefreshState();
}

LookState Toggle::WantedState() const {
    const LookState state = Selectable::WantedState();
    if (!m_isOn || state == LookState::Disabled) return state;
    return LookState::Selected;
}

ToggleGroup* Toggle::WantedGroup() const {
    if (m_hasOwnGroup || m_group) return m_group;
    const SceneObject* const parent = Object()->Parent();
    return parent ? parent->Get<ToggleGroup>() : nullptr;
}

ToggleGroup* Toggle::Group() const {
    return m_joined ? m_joined.Get() : WantedGroup();
}

void Toggle::SetGroup(ToggleGroup* group) {
    m_group.Set(group);
    m_hasOwnGroup = true;
    if (m_joined) m_joined->Leave(this);
    m_joined = nullptr;
    if (!group || !IsActiveAndEnabled()) return;
    m_joined = group;
    group->Join(this);
}

void Toggle::OnEnabled() {
    Selectable::OnEnabled();
    if (m_check) m_check->SetActive(m_isOn);
    m_joined = WantedGroup();
    if (m_joined) m_joined->Join(this);
}

void Toggle::OnDisabled() {
    if (m_joined) m_joined->Leave(this);
    m_joined = nullptr;
    Selectable::OnDisabled();
}

void Toggle::SetText(std::string text) {
    if (text == m_text) return;
    m_text = std::move(text);
    MarkResized();
}

void Toggle::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0 && TakesClick()) OnSubmit();
}

void Toggle::OnSubmit() {
    if (CanInteract()) SetOn(!m_isOn);
}

Vec2 Toggle::PreferredSize(float) const {
    const Style* const style = GetStyle();
    if (!style) return {};
    constexpr float BOX = 64;
    const Vec2 text = MeasureText(m_text, style->In(LookState::Normal).text);
    return {BOX + (m_text.empty() ? 0 : text.x + BOX / 2), std::max(BOX, text.y)};
}

void Toggle::Paint(UiPainter& paint, const Rect& rect) const {
    const Style* const style = GetStyle();
    if (!style) return;
    // One that is on stays so when it can't be changed.
    const bool isFrozen = m_isOn && State() == LookState::Disabled;
    const LookState state = isFrozen ? LookState::Selected : State();
    const Style::State& look = style->In(state);
    paint.PushTint(GetColour());
    if (isFrozen) paint.PushTint({0.62f, 0.62f, 0.62f, 1});
    if (IsTickBox(style)) {
        const float side = std::min(rect.width, rect.height);
        const float left = m_text.empty() ? (rect.width - side) / 2 : 0;
        paint.Part({rect.x + left, rect.Centre().y - side / 2, side, side}, *style, state);
        TextStyle text = Style::Find("text.body").In(state).text;
        text.align = TextAlign::Left;
        const float gap = side * 1.3f;
        m_caption.Paint(paint, {rect.x + gap, rect.y, rect.width - gap, rect.height}, m_text, text);
    } else {
        paint.Part(rect, *style, state);
        m_caption.Paint(paint, look.content.Shrink(rect), m_text, look.text);
    }
    if (isFrozen) paint.PopTint();
    paint.PopTint();
}

void Toggle::OnCreated() {
    Selectable::OnCreated();
    FollowKey(*this, m_key, [this](const std::string& text) { SetText(text); });
}

void Toggle::Describe(Description& d) {
    Selectable::Describe(d);
    d.Field("on", m_isOn).Field("text", m_text).Field("key", m_key).Field("change", m_change);
    d.Link("group", m_group, Optional).Link("check", m_check, Optional);
}

// --- ToggleGroup

Toggle* ToggleGroup::ActiveToggle() const {
    const auto found = std::find_if(m_toggles.begin(), m_toggles.end(), [](const Toggle* toggle) {
        return toggle->IsOn() && !toggle->IsDestroyed();
    });
    return found == m_toggles.end() ? nullptr : *found;
}

void ToggleGroup::Join(Toggle* toggle) {
    if (std::find(m_toggles.begin(), m_toggles.end(), toggle) != m_toggles.end()) return;
    m_toggles.push_back(toggle);
    if (toggle->IsOn()) TurnOthersOff(toggle, false);
}

void ToggleGroup::Leave(Toggle* toggle) {
    std::erase(m_toggles, toggle);
}

void ToggleGroup::TurnOthersOff(Toggle* toggle, bool isSilent) {
    const std::vector<Toggle*> toggles = m_toggles;  // nobody's memory goes inside the call
    for (Toggle* other : toggles) {
        const bool isStillHere = std::find(m_toggles.begin(), m_toggles.end(), other) != m_toggles.end();
        if (other != toggle && isStillHere && !other->IsDestroyed()) other->Apply(false, isSilent);
    }
}

void ToggleGroup::SetAllOff() {
    const bool allowed = std::exchange(m_allowsAllOff, true);
    TurnOthersOff(nullptr, false);
    m_allowsAllOff = allowed;
}

void ToggleGroup::Describe(Description& d) {
    d.Field("allowAllOff", m_allowsAllOff);
}

}  // namespace platform
