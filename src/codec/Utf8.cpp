/*
 * Turns bytes into valid UTF-8: ToUtf8 copies plain ASCII at once and otherwise walks the text,
 * letting CharacterLength judge each position and putting U+FFFD for a byte that starts no
 * character.
 */
#include "codec/Utf8.h"

#include <algorithm>
#include <cstdint>

namespace VelmorGames::Codec {
namespace {

// Length of the character at the start of the text, or 0 if there is none.
size_t CharacterLength(std::string_view text) {
    // Reads 0 past the end, which is no continuation byte, so a character that the end of the text
    // cuts off fails in follows.
    const auto byte = [text](size_t i) {
        return i < text.size() ? static_cast<uint8_t>(text[i]) : uint8_t{0};
    };
    const auto follows = [byte](size_t i) { return (byte(i) & 0xC0) == 0x80; };
    const uint8_t first = byte(0);
    if (first < 0x80) return 1;
    // 0xC0 and 0xC1 could only spell ASCII in two bytes, so they are refused.
    if (first >= 0xC2 && first <= 0xDF) return follows(1) ? 2 : 0;
    if (first >= 0xE0 && first <= 0xEF) {
        const bool isOverlong = first == 0xE0 && byte(1) < 0xA0;
        const bool isSurrogate = first == 0xED && byte(1) >= 0xA0;
        return follows(1) && follows(2) && !isOverlong && !isSurrogate ? 3 : 0;
    }
    if (first >= 0xF0 && first <= 0xF4) {
        const bool isOverlong = first == 0xF0 && byte(1) < 0x90;
        const bool isTooHigh = first == 0xF4 && byte(1) >= 0x90;
        return follows(1) && follows(2) && follows(3) && !isOverlong && !isTooHigh ? 4 : 0;
    }
    return 0;
}

}  // namespace

std::string ToUtf8(std::string_view text) {
    if (std::all_of(text.begin(), text.end(), [](char c) { return static_cast<uint8_t>(c) < 0x80; })) {
        return std::string(text);
    }
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const size_t length = CharacterLength(text);
        result += length > 0 ? text.substr(0, length) : "\xEF\xBF\xBD";
        // A bad byte is passed alone and the next one judged afresh: E2 82 41 gives two U+FFFD,
        // then A.
        text.remove_prefix(std::max<size_t>(length, 1));
    }
    return result;
}

}  // namespace VelmorGames::Codec
