/*
 * Switches buttons between their usable and unusable looks, either by swapping two pictures or by
 * inking the signs on them.
 */
#include "features/cards/ButtonFaces.h"

#include "platform/ui/Image.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void ButtonFaces::Show(bool isOn) const {
    // The target moves to the picture that stays visible, as the other is hidden below.
    m_button->SetTarget(isOn ? m_on : m_off);
    m_button->SetInteractable(isOn, "UI_WHY_CHOOSE");
    SetShown(m_on, isOn);
    SetShown(m_off, !isOn);
    for (platform::Label* const word : m_words)
        word->SetColour(isOn ? OWN_COLOUR : m_offColour);
}

platform::Colour InkOfButton(bool isUsable) {
    return platform::Colour::Hex(isUsable ? 0x4A2A0E : 0xB4C4C6);
}

void SetUsable(platform::Button& button, bool isUsable, const char* why) {
    button.SetInteractable(isUsable, why);
    for (platform::Graphic* const sign : button.Object()->InChildren<platform::Graphic>(true))
        if (sign != &button) sign->SetColour(InkOfButton(isUsable));
}

}  // namespace VelmorGames
