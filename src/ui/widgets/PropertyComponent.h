#pragma once

#include <string_view>

#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/motion/Tween.h"
#include "platform/template/Description.h"
#include "ui/widgets/ResourceKind.h"

namespace platform {
class Button;
class Label;
}  // namespace platform

namespace VelmorGames {

// One of the player's currencies or counters in a bar, always the present number. Pressed, it tells what the
// currency is.
//
//     <Object name="gold" from="UI/Widgets/CurrencyGold"/>
class PropertyComponent : public ViewComponent, public IPointerDown, public IPointerUp {
    VELMOR_CLASS(PropertyComponent);

    using PropertyType = ResourceKind;

    Signal<> OnAddClick;  // the button beside the number, where there is one

    PropertyType Kind() const { return propertyType; }
    // Other words in place of the number, until it changes.
    void SetText(std::string_view text) const;
    // What the player gains is counted up, from the number that is seen.
    virtual void OnValueChanged(int64_t old, int64_t value);

    void OnCreated() override;
    void Bind(IViewBase& view) override;
    void Unbind(IViewBase& view) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void Describe(Description& d) override;

protected:
    PropertyType propertyType = PropertyType::None;

private:
    void Write(int64_t value);

    Link<platform::Label> lblProperty;  // optional
    Link<platform::Button> btnAdd;      // optional
    Subscription m_changes;
    platform::Tween m_counting;
    int64_t m_written = 0;  // last
};

// With a countdown to the next point of energy.
class PropertyCountdownComponent : public PropertyComponent {
    VELMOR_CLASS(PropertyCountdownComponent);

    void OnShowOrHideClick();
    void Bind(IViewBase& view) override;
    void Describe(Description& d) override;

private:
    TimeSpan Left() const;
    bool IsCountdownShown() const;
    void Tick();

    Link<platform::Label> textCountdownTimer;
    Subscription m_ticks;
};

}  // namespace VelmorGames
