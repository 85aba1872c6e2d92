/*
 * Reads, counts and repairs UTF-8 text. CharacterLength alone decides what is well formed, and the
 * others step through the text by its answer. Where it finds nothing valid they move on by a
 * single byte, so each loop comes to an end and damaged text is counted just as it is read.
 */
#include "base/Utf8.h"

#include <algorithm>

namespace base {

size_t CharacterLength(std::string_view text) {
    if (text.empty()) return 0;
    // Reads 0 behind the end. That is no continuation byte, so a character cut short fails the
    // test below without a check of its own.
    const auto byte = [&](size_t at) { return static_cast<unsigned char>(at < text.size() ? text[at] : 0); };
    const unsigned char first = byte(0), second = byte(1);
    if (first < 0x80) return 1;
    // 0xC0 and 0xC1 could only start overlong forms, and from 0xF5 on the value would pass
    // U+10FFFF. A stray continuation byte gets 0 as well.
    const size_t length = first >= 0xC2 && first < 0xE0   ? 2
                          : (first & 0xF0) == 0xE0        ? 3
                          : first >= 0xF0 && first < 0xF5 ? 4
                                                          : 0;
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return 0;
    }
    // The second byte is enough to tell these cases: F4 90 80 80, for example, would be U+110000,
    // one beyond the last character.
    const bool isOverlong = (first == 0xE0 && second < 0xA0) || (first == 0xF0 && second < 0x90);
    const bool isSurrogate = first == 0xED && second >= 0xA0;
    const bool isBeyond = first == 0xF4 && second >= 0x90;
    return isOverlong || isSurrogate || isBeyond ? 0 : length;
}

// `at` must lie before the end, as it moves by at least one byte whatever is found.
char32_t NextCharacter(std::string_view text, size_t& at) {
    const size_t length = CharacterLength(text.substr(at));
    if (length <= 1) return length == 1 ? static_cast<char32_t>(text[at++]) : (++at, U'\uFFFD');
    // The shift leaves the value bits of the first byte: five, four or three for lengths 2, 3 and
    // 4. E2 82 AC gives 2, then 130, then 8364, which is U+20AC.
    char32_t value = static_cast<unsigned char>(text[at]) & (0x7Fu >> length);
    for (size_t i = 1; i < length; ++i)
        value = value << 6 | (static_cast<unsigned char>(text[at + i]) & 0x3F);
    at += length;
    return value;
}

size_t CountCharacters(std::string_view text) {
    size_t count = 0;
    for (size_t at = 0; at < text.size(); ++count)
        at += std::max<size_t>(CharacterLength(text.substr(at)), 1);
    return count;
}

std::string ToUtf8(std::string_view text) {
    if (std::all_of(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) < 0x80; })) {
        return std::string(text);
    }
    std::string result;
    // Only a first guess: a damaged byte grows to the three bytes of U+FFFD.
    result.reserve(text.size());
    while (!text.empty()) {
        const size_t length = CharacterLength(text);
        result += length > 0 ? text.substr(0, length) : "\xEF\xBF\xBD";
        text.remove_prefix(std::max<size_t>(length, 1));
    }
    return result;
}

// One character outside the ranges is enough. Damaged bytes read as U+FFFD, which is in none of
// them, so they count as seen; an empty text doesn't.
bool CanBeSeen(std::string_view text) {
    // Ranges of characters, both ends included.
    static constexpr char32_t UNSEEN[][2] = {
        {0, 0x20},         {0x7F, 0xA0},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},
        {0x115F, 0x1160},  {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2000, 0x200F},
        {0x2028, 0x202F},  {0x205F, 0x206F}, {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},
        {0xFE00, 0xFE0F},  {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFB}, {0x1D173, 0x1D17A},
        {0xE0000, 0xE0FFF}};
    for (size_t at = 0; at < text.size();) {
        const char32_t c = NextCharacter(text, at);
        const auto isOne = [c](const auto& range) { return c >= range[0] && c <= range[1]; };
        if (std::none_of(std::begin(UNSEEN), std::end(UNSEEN), isOne)) return true;
    }
    return false;
}

}  // namespace base
