#pragma once

#include <string>

#include "platform/object/Component.h"
#include "platform/rx/Signal.h"

namespace platform {

// A line of text that the user writes. While it has the focus it takes the keys.
class TextInput : public Component {
public:
    const std::string& Text() const { return m_text; }
    // Raises Changed when the text differs, as typing does. A handler may set the text again.
    void SetText(std::string text);
    void SetSilently(std::string text);

    Signal<const std::string&> Changed;
    // Return was pressed, or the focus left.
    Signal<const std::string&> Submitted;

    bool IsFocused() const;
    void Focus();
    void Leave();

    // Shown while there is no text.
    const std::string& Placeholder() const { return m_placeholder; }
    void SetPlaceholder(std::string text);
    int CharacterLimit() const { return m_characterLimit; }  // 0 is none
    void SetCharacterLimit(int limit) { m_characterLimit = limit; }

    void Describe(Description& d) override;

private:
    std::string m_text, m_placeholder;
    int m_characterLimit = 0;
};

}  // namespace platform
