#include "features/cards/ButtonFaces.h"

#include "platform/ui/Image.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void ButtonFaces::Show(bool isOn) const {
    m_button->SetTarget(isOn ? m_on : m_off);
    m_button->SetInteractable(isOn);
    SetShown(m_on, isOn);
    SetShown(m_off, !isOn);
    for (platform::Label* const word : m_words)
        word->SetColour(isOn ? platform::Colour::Hex(0xFFFFFF) : m_offColour);
}

}  // namespace VelmorGames
