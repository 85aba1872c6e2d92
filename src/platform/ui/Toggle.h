#pragma once

#include <string>
#include <vector>

#include "platform/rx/Signal.h"
#include "platform/ui/Selectable.h"
#include "platform/ui/WidgetText.h"

namespace platform {

class ToggleGroup;

// A switch: a tick box, or with another style a tab. An object "check" below it is shown while it is on.
class Toggle : public Selectable, public IPointerClick, public ISubmit {
public:
    bool IsOn() const { return m_isOn; }
    // Raises Changed when it differs, as the user's hand does.
    void SetOn(bool isOn);
    void SetSilently(bool isOn);
    Signal<bool> Changed;

    ToggleGroup* Group() const;
    void SetGroup(ToggleGroup* group);

    const std::string& Text() const { return m_text; }
    void SetText(std::string text);

    Vec2 PreferredSize(float width) const override;
    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override;

protected:
    LookState WantedState() const override;
    const char* DefaultStyle() const override { return "toggle"; }

private:
    friend class ToggleGroup;
    void Apply(bool isOn, bool isSilent);
    void ShowState();
    // Without a group of its own it belongs to that of the object right above.
    ToggleGroup* WantedGroup() const;

    bool m_isOn = false;
    platform::Link<ToggleGroup> m_group;
    bool m_hasOwnGroup = false;
    Ref<ToggleGroup> m_joined;
    platform::Link<SceneObject> m_check;
    std::string m_text, m_key, m_change;
    mutable WidgetText m_caption;
};

// Holds active toggles only. One that turns on, or joins while on, turns the others off, whose Changed comes
// first. Unless AllowAllOff, the last one stays on and still raises Changed(true).
class ToggleGroup : public Component {
public:
    bool AllowAllOff() const { return m_allowsAllOff; }
    void SetAllowAllOff(bool allows) { m_allowsAllOff = allows; }

    // In order of joining.
    Toggle* ActiveToggle() const;  // the one that is on, or null
    void SetAllOff();              // also where that is not allowed to the user

    void Describe(Description& d) override;

private:
    friend class Toggle;
    void Join(Toggle* toggle);
    void Leave(Toggle* toggle);
    void TurnOthersOff(Toggle* toggle, bool isSilent);
    std::vector<Toggle*> m_toggles;
    bool m_allowsAllOff = false;
};

}  // namespace platform
