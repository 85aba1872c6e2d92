/*
 * Decodes UTF-8 text one character at a time, with the caller keeping the offset.
 */
#pragma once

#include <cstddef>
#include <string_view>

namespace platform {

// The character at byte `at`, which moves behind it. Damaged bytes read as U+FFFD, one by one.
inline char32_t NextCharacter(std::string_view text, size_t& at) {
    // Past the end this reads 0, which is no continuation byte, so a character cut short comes out
    // as U+FFFD.
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    const unsigned first = byte(at);
    const int more = first < 0x80                    ? 0
                     : first >= 0xF0 && first < 0xF5 ? 3
                     : first >= 0xE0                 ? 2
                     : first >= 0xC2                 ? 1
                                                     : -1;
    // Lead bytes from 0xF5 up got 2 above, so they need their own test.
    if (more < 0 || first >= 0xF5) {
        ++at;
        return 0xFFFD;
    }
    // The mask keeps the lead byte's payload: C3 A9 gives 3, then 3 * 64 + 0x29 = 0xE9.
    char32_t value = more == 0 ? first : first & (0x3Fu >> more);
    for (int i = 1; i <= more; ++i) {
        const unsigned next = byte(at + static_cast<size_t>(i));
        if ((next & 0xC0) != 0x80) {
            ++at;
            return 0xFFFD;
        }
        value = value << 6 | (next & 0x3F);
    }
    at += static_cast<size_t>(more) + 1;
    return value;
}

}  // namespace platform
