#pragma once

#include <string>

#include "platform/rx/Signal.h"
#include "platform/ui/Selectable.h"
#include "platform/ui/WidgetText.h"

namespace platform {

// A grip on a bar.
class Slider : public Selectable, public IBeginDrag, public IDrag {
public:
    float Value() const { return m_value; }
    // Kept between both ends. Raises Changed when it differs, as the user's hand does.
    void SetValue(float value);
    void SetSilently(float value);
    Signal<float> Changed;

    void SetRange(float min, float max);
    void SetWholeNumbers(bool isWhole);
    // 0..1 of the way.
    float Share() const { return m_max > m_min ? (m_value - m_min) / (m_max - m_min) : 0; }

    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

protected:
    const char* DefaultStyle() const override { return "slider.grip"; }

private:
    void Follow(const PointerEvent& event);
    float Fit(float value) const;

    float m_value = 0, m_min = 0, m_max = 1;
    bool m_isWhole = false, m_isVertical = false;
    std::string m_change;
};

// Where a list stands, as part of its whole.
class ScrollBar : public Selectable, public IBeginDrag, public IDrag {
public:
    float Value() const { return m_value; }  // 0..1; 0 at the bottom and left
    void SetValue(float value);
    void SetSilently(float value);
    Signal<float> Changed;

    // The grip's part of the bar, 0..1.
    void SetGripSize(float size);
    void SetVertical(bool isVertical);

    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

protected:
    const char* DefaultStyle() const override { return "scroll.grip"; }

private:
    Rect Grip(const Rect& rect) const;
    float ValueAt(const PointerEvent& event) const;

    float m_value = 0, m_size = 0.2f;
    float m_offset = 0;  // of the value, from the finger to the grip
    bool m_isVertical = true;
    std::string m_change;
};

// Shows a share of something.
class ProgressBar : public Graphic {
public:
    ProgressBar() { SetTakesTouches(false); }

    float Value() const { return m_value; }  // 0..1
    void SetValue(float value);
    // Drawn over the bar.
    const std::string& Text() const { return m_text; }
    void SetText(std::string text);
    // Of the filled part: "bar.life", "bar.monster", "bar.honey", "bar.progress".
    void SetStyle(std::string name);

    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;

private:
    float m_value = 0;
    std::string m_text, m_style = "bar.progress";
    mutable WidgetText m_caption;
};

}  // namespace platform
