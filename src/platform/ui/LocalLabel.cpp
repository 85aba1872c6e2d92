/*
 * Fills a label with the text that Localisation has for its key.
 */
#include "platform/ui/LocalLabel.h"

#include "platform/local/Localisation.h"
#include "platform/template/Description.h"

namespace platform {

void LocalLabel::SetKey(std::string key) {
    m_key = std::move(key);
    Refresh();
}

void LocalLabel::Refresh() {
    if (const std::string* const text = Localisation::Find(m_key)) SetText(*text);
}

void LocalLabel::OnCreated() {
    Label::OnCreated();
    if (!m_key.empty()) Refresh();
    // The subscription holds this label's bare pointer, so it is tied to Disposer() and must not
    // outlive the label.
    Localisation::Changed().Subscribe([this] { Refresh(); }).EndWith(Disposer());
}

void LocalLabel::Describe(Description& d) {
    Label::Describe(d);
    d.Field("key", m_key);
}

}  // namespace platform
