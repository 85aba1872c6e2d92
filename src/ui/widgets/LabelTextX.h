#pragma once

#include <cstdint>
#include <string>

namespace VelmorGames {

// How texts and numbers are written on the screens' labels.
struct LabelTextX {
    // 9999, 12K, 34M: cut, not rounded.
    static std::string Format(int64_t source);
};

}  // namespace VelmorGames
