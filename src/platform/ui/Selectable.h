#pragma once

#include <functional>
#include <string>

#include "platform/input/Pointer.h"
#include "platform/math/Affine2.h"
#include "platform/render/Style.h"
#include "platform/rx/Signal.h"
#include "platform/ui/Graphic.h"

namespace platform {

// Base of all that answers to a finger. It draws itself in its style, unless its object has a picture of its
// own or it names a target: that one is shaded then. Pressed, it gives way with all that stands on it, and
// springs back.
class Selectable : public Graphic,
                   public IPointerDown,
                   public IPointerUp,
                   public IPointerEnter,
                   public IPointerExit {
public:
    bool Interactable() const { return m_isInteractable; }
    // `why` is what it has to say meanwhile: a text or its key.
    void SetInteractable(bool isInteractable, std::string why = {});
    const std::string& Why() const { return m_why; }
    // A finger asked for one that can't interact, by its own flag. It shakes its head; the words are up to
    // whoever listens.
    static Signal<Selectable&>& Refused();
    // With its object, its own flags and the canvas groups above.
    bool CanInteract() const;
    // The back key clicks the topmost of these.
    bool IsBack() const { return m_isBack; }
    void SetBack(bool isBack) { m_isBack = isBack; }

    LookState State() const { return m_state; }
    // Stays in the selected look until told otherwise: for tabs and rows.
    bool IsSelected() const { return m_isSelected; }
    void SetSelected(bool isSelected);

    // A name from Style.h, such as "button.primary". "none" draws nothing.
    const std::string& StyleName() const { return m_style; }
    void SetStyle(std::string name);
    // What is shaded by the state.
    Graphic* Target() const;
    void SetTarget(Graphic* target);

    // Whenever the state changed; normal 0, highlighted 1, pressed 2, selected 3, disabled 4.
    virtual void OnStateChanged(LookState /*state*/) {}

    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;

protected:
    // The state follows from the flags; call it when one of them changed.
    void RefreshState();
    virtual LookState WantedState() const;
    // Of a widget that is alone on its object and was given none.
    virtual const char* DefaultStyle() const { return "none"; }
    const Style* GetStyle() const;  // null when it draws nothing by itself
    void ShadeTarget(LookState state) const;
    bool IsPressed() const { return m_isPressed && m_isUnderPointer; }
    // To be asked before a click counts.
    bool TakesClick();

private:
    friend class CanvasGroup;
    friend class CanvasPicture;
    void Press(bool isDown);
    void Sway(float seconds, std::function<void(float)> apply);
    // Where it is drawn, as seen from its place; and what stands on its face.
    bool IsSwaying() const { return m_depth != 0 || m_aside != 0; }
    Affine2 SwayOnScreen() const;
    Affine2 FaceOnScreen() const;

    std::string m_style, m_why;
    mutable const Style* m_look = nullptr;
    mutable bool m_isLookKnown = false;
    platform::Link<Graphic> m_target;
    LookState m_state = LookState::Normal;
    bool m_isInteractable = true, m_isSelected = false, m_isBack = false;
    bool m_isPressed = false, m_isUnderPointer = false, m_isDown = false;
    float m_depth = 0, m_aside = 0;  // 1 is as deep as a finger presses it; units to the right
    Tween m_sway;
};

}  // namespace platform
