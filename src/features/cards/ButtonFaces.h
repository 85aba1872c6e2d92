#pragma once

#include <initializer_list>

#include "platform/math/Colour.h"

namespace platform {
class Button;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// A button with a picture of its own for when it can't be used.
struct ButtonFaces {
    platform::Button* m_button;
    platform::Image *m_on, *m_off;
    std::initializer_list<platform::Label*> m_words;  // in the ink of their style, or in the colour below
    platform::Colour m_offColour;

    void Show(bool isOn) const;
};

// Of what stands on a honey button: its ink, or light on the grey of one that can't be used.
platform::Colour InkOfButton(bool isUsable);
// For one with nothing but words and signs on it.
void SetUsable(platform::Button& button, bool isUsable, const char* why);

}  // namespace VelmorGames
