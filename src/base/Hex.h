#pragma once

#include <cstdint>
#include <string>

namespace base {

inline constexpr char LOWER_HEX[] = "0123456789abcdef", UPPER_HEX[] = "0123456789ABCDEF";

// Two digits for each byte.
inline void AppendHex(std::string& text, uint8_t byte, const char* digits = LOWER_HEX) {
    text += digits[byte >> 4];
    text += digits[byte & 15];
}

}  // namespace base
