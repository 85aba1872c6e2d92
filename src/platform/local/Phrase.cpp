/*
 * Hands the texts that a component carries to Localisation once its object is created, under the
 * component's own key or, if that is empty, the object's name.
 */
#include "platform/local/Phrase.h"

#include "platform/local/Localisation.h"
#include "platform/template/Description.h"

namespace platform {

void Phrase::Text::Describe(Description& d) {
    d.Field("language", m_language).Field("text", m_text);
}

void Phrase::Describe(Description& d) {
    d.Field("key", m_key).Field("texts", m_texts);
}

void Phrase::OnCreated() {
    for (const Text& text : m_texts) {
        Localisation::Add(text.m_language, m_key.empty() ? Object()->Name() : m_key, text.m_text);
    }
}

}  // namespace platform
