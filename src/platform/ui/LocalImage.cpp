/*
 * Shows the picture whose address Localisation has for the key, and looks it up again when
 * Localisation changes.
 */
#include "platform/ui/LocalImage.h"

#include "platform/local/Localisation.h"
#include "platform/template/Description.h"

namespace platform {

void LocalImage::SetKey(std::string key) {
    m_key = std::move(key);
    Refresh();
}

void LocalImage::Refresh() {
    // A key without an address leaves the present picture.
    if (const std::string* const address = Localisation::Find(m_key)) Show(*address);
}

void LocalImage::OnCreated() {
    Image::OnCreated();
    if (!m_key.empty()) Refresh();
    Localisation::Changed().Subscribe([this] { Refresh(); }).EndWith(Disposer());
}

void LocalImage::Describe(Description& d) {
    Image::Describe(d);
    d.Field("key", m_key);
}

}  // namespace platform
