#pragma once

#include <string>

#include "platform/ui/Label.h"

namespace platform {

// A label whose text comes from Localisation and follows the language.
class LocalLabel : public Label {
public:
    const std::string& Key() const { return m_key; }
    void SetKey(std::string key);
    // Takes the text anew. A key that the language lacks leaves the text as it is.
    void Refresh();

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    std::string m_key;
};

}  // namespace platform
