/*
 * Blends colours channel by channel and reads them from hexadecimal text.
 */
#include "platform/math/Colour.h"

#include <charconv>

#include "platform/math/Vec.h"

namespace platform {

Colour Colour::Lerp(const Colour& from, const Colour& to, float t) {
    // Qualified, as plain Lerp would find the member.
    return {platform::Lerp(from.r, to.r, t), platform::Lerp(from.g, to.g, t), platform::Lerp(from.b, to.b, t),
            platform::Lerp(from.a, to.a, t)};
}

std::optional<Colour> Colour::Parse(std::string_view text) {
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
    unsigned value = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data() + 1, end, value, 16);
    // Reading stops at the first character that isn't a hexadecimal digit, so "#12G456" fails
    // here.
    if (error != std::errc() || stop != end) return std::nullopt;
    if (text.size() == 7) return Hex(value);
    // "#FF000080" splits into FF0000 and 128 / 255, about 0.5.
    return Hex(value >> 8, static_cast<float>(value & 255) / 255.0f);
}

}  // namespace platform
