#pragma once

#include <string>
#include <string_view>

#include "framework/util/Format.h"
#include "platform/math/Colour.h"
#include "platform/math/Vec.h"

// What level designs write as text.
namespace VelmorGames::Utility {

// "(3, -4)"; throws FormatError without such a pair.
platform::Int2 Parse(std::string_view raw);
// "RGBA(1, 0.5, 0, 1)"; white for anything else.
platform::Colour ParseToColor(std::string_view raw);
template <class... Args>
std::string FormatText(std::string_view text, const Args&... values) {
    return Format(text, values...);
}

}  // namespace VelmorGames::Utility
