#pragma once

#include <string_view>
#include <vector>

#include "look/Instruments.h"

namespace look {

// A piece of music, from the file of its name in content/art/music/.
struct Score {
    float m_seconds = 0;
    std::vector<Stroke> m_strokes;
};
// What can't be read is logged and left out; without a file nothing is played.
Score ReadScore(std::string_view name);

// "f#5", also "bb3"; the middle C is c4. Far below everything for what is no note.
float PitchOf(std::string_view note);
constexpr float NO_PITCH = -1000;

}  // namespace look
