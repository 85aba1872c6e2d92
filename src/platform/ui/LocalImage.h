#pragma once

#include <string>

#include "platform/ui/Image.h"

namespace platform {

// An image whose address comes from Localisation and follows the language.
class LocalImage : public Image {
public:
    const std::string& Key() const { return m_key; }
    void SetKey(std::string key);
    void Refresh();

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    std::string m_key;
};

}  // namespace platform
