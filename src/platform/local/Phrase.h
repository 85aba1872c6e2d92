#pragma once

#include <string>
#include <vector>

#include "platform/object/Component.h"

namespace platform {

// A text that comes with an object instead of a language's file. Its key is the object's name, unless
// it says another.
class Phrase : public Component {
public:
    struct Text {
        std::string m_language, m_text;
        void Describe(Description& d);
    };

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    std::string m_key;
    std::vector<Text> m_texts;
};

}  // namespace platform
