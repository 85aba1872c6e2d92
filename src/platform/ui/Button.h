#pragma once

#include <string>

#include "platform/rx/Signal.h"
#include "platform/ui/Selectable.h"
#include "platform/ui/WidgetText.h"

namespace platform {

// A button with an optional text and icon of its own.
//
//     <Button key="UI_GAME_FIGHT" style="button.primary" click="OnFightClick"/>
class Button : public Selectable, public IPointerClick, public ISubmit {
public:
    // Not raised while it can't interact.
    Signal<> Clicked;
    // As a finger would: Clicked, the template's handler, the named event.
    void Click();
    // Whether the template wrote a handler to its click.
    bool HasTemplateHandler() const { return !m_click.empty(); }

    const std::string& Text() const { return m_text; }
    void SetText(std::string text);
    void SetIcon(std::string icon);

    Vec2 PreferredSize(float width) const override;
    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnCreated() override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override { Click(); }

protected:
    const char* DefaultStyle() const override { return "button.secondary"; }

private:
    std::string m_text, m_key, m_icon, m_click;
    std::string m_event;  // sent to UiEvents with each click, unless empty
    mutable WidgetText m_caption;
};

}  // namespace platform
