#pragma once

#include <string>

#include "platform/input/Input.h"
#include "platform/rx/Signal.h"
#include "platform/text/TextLayout.h"
#include "platform/time/Time.h"
#include "platform/ui/Selectable.h"

namespace platform {

// A line of text that the user writes. While it has the focus it takes the keys. A long one moves to the
// left, or gets more lines with wrap="true". A button at its right end needs room="80".
//
//     <TextInput placeholder="Your name" limit="12" submit="OnNameEntered"/>
class TextInput : public Selectable, public IPointerClick, public IKeyTaker {
public:
    const std::string& Text() const { return m_text; }
    // Raises Changed when the text differs, as typing does. A handler may set the text again.
    void SetText(std::string text);
    void SetSilently(std::string text);

    Signal<const std::string&> Changed;
    // Return was pressed, or the focus left.
    Signal<const std::string&> Submitted;
    // Return alone, unless something covers the input. While somebody listens, the focus stays.
    Signal<> Entered;

    bool IsFocused() const;
    void Focus();
    void Leave();

    // Shown while there is no text.
    const std::string& Placeholder() const { return m_placeholder; }
    void SetPlaceholder(std::string text);
    void SetCharacterLimit(int limit) { m_characterLimit = limit; }

    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnUpdate() override;
    void OnDisabled() override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnText(std::string_view text) override;
    void OnKeyTaken(const KeyEvent& event) override;
    void OnFocusLost() override;
    Rect WritingPlace() const override;

protected:
    const char* DefaultStyle() const override { return "input"; }
    LookState WantedState() const override;

private:
    std::string Fit(std::string_view text, size_t already) const;
    void Replace(size_t from, size_t to, std::string_view by);
    const TextLayout& Layout() const;
    bool CanBeTapped() const;
    Rect TextPlace(const Rect& rect) const;
    Vec2 TextStart(const Rect& place) const;

    std::string m_text, m_placeholder;
    std::string m_change, m_submit;  // template's handlers
    int m_characterLimit = 0;
    bool m_wraps = false;
    float m_room = 0;

    size_t m_caret = 0;  // byte
    bool m_isCaretShown = false;
    size_t m_stillCaret = 0;  // it blinks from where it came to rest
    TimeSpan m_restedAt;
    mutable float m_scrolled = 0;  // what a long text has moved to the left, or up
    mutable std::string m_layoutText;
    mutable const Style* m_layoutStyle = nullptr;
    mutable float m_layoutWidth = 0;
    mutable TextLayout m_layout;
};

}  // namespace platform
