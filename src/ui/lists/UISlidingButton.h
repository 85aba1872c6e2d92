#pragma once

#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/motion/Tween.h"
#include "platform/template/Description.h"
#include "platform/ui/Selectable.h"
#include "ui/widgets/LobbyPanelType.h"

namespace platform {
class Label;
}

namespace VelmorGames {

class UISlidingGroup;

enum class ToggleTransition { None, Fade };
std::span<const platform::EnumName<ToggleTransition>> EnumNames(ToggleTransition);

// A button of the lobby's bottom bar: at most one of its group is on. With a click handler in its template
// or a listener of onClicked, a click calls that and switches nothing.
class UISlidingButton : public Selectable, public IPointerClick, public ISubmit {
    VELMOR_CLASS(UISlidingButton);

    bool isOn() const { return m_IsOn; }
    void SetIsOn(bool value) { Set(value, true); }
    void SetIsOnWithoutNotify(bool value) { Set(value, false); }
    Signal<UISlidingButton&, bool> onValueChanged;
    Signal<UISlidingButton&> onClicked;

    UISlidingGroup* group() const { return m_Group; }
    void SetGroup(UISlidingGroup* group);

    // Shows the locked look in place of the normal one. It still answers.
    bool IsLocked() const { return m_isLocked; }
    void SetIsLocked(bool isLocked);
    LobbyPanelType PanelType() const { return panelType; }
    UiRect* rectTransform() const { return GetRect(); }
    void SetSizeDelta(Vec2 size) { GetRect()->SetSize(size); }
    // The icon grows and rises and the name appears, or back. Nothing unless `isEnable`.
    void OnToggleButtonIconText(bool isOn, bool isEnable);

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override { InternalToggle(); }
    void OnStateChanged(LookState state) override;

private:
    friend class UISlidingGroup;
    void Set(bool value, bool sendCallback);
    void SetToggleGroup(UISlidingGroup* newGroup, bool setMemberValue);
    void InternalToggle();
    void PlayEffect(bool instant);

    Link<SceneObject> lockObj, normalObj;  // both optional
    Link<Graphic> graphic;                 // optional: seen while it is on
    Link<SceneObject> rtIcon;              // optional
    Link<platform::Label> textName;        // optional
    Link<UISlidingGroup> m_Group;          // optional: else that of the object above
    Ref<UISlidingGroup> m_joined;
    LobbyPanelType panelType{};
    ToggleTransition toggleTransition = ToggleTransition::Fade;
    std::string m_click, m_change;  // handlers named by the template
    bool m_IsOn = false, m_isLocked = false;
    Tween m_fade;
};

// Holds the active buttons. One that is switched on switches the others off; the last one stays on unless
// switching off is allowed.
class UISlidingGroup : public Component {
    VELMOR_CLASS(UISlidingGroup);

    bool allowSwitchOff() const { return m_AllowSwitchOff; }
    void SetAllowSwitchOff(bool allows) { m_AllowSwitchOff = allows; }
    bool AnyTogglesOn() const;
    std::vector<UISlidingButton*> ActiveToggles() const;
    // Also where that isn't allowed.
    void SetAllTogglesOff(bool sendCallback = true);
    // Switches the first one on where one has to be.
    void EnsureValidState();
    // Switches the others off. Throws std::invalid_argument for a button of another group.
    void NotifyToggleOn(UISlidingButton* toggle, bool sendCallback = true);
    void RegisterToggle(UISlidingButton* toggle);
    void UnregisterToggle(UISlidingButton* toggle);

    void Describe(Description& d) override { d.Field("allowSwitchOff", m_AllowSwitchOff); }
    void OnStarted() override { EnsureValidState(); }

private:
    std::vector<UISlidingButton*> m_Toggles;  // in order of joining
    bool m_AllowSwitchOff = false;
};

}  // namespace VelmorGames
