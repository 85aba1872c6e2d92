/*
 * Holds a colour as four float channels, opaque white by default, with tinting, blending and
 * conversion from hexadecimal.
 */
#pragma once

#include <optional>
#include <string_view>

namespace platform {

struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    bool operator==(const Colour&) const = default;
    // Tints channel by channel; white changes nothing.
    Colour operator*(const Colour& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    static Colour Lerp(const Colour& from, const Colour& to, float t);
    // "#RRGGBB" or "#RRGGBBAA"; nothing for any other text.
    static std::optional<Colour> Parse(std::string_view text);
    // 0xRRGGBB, opaque.
    static constexpr Colour Hex(unsigned rgb, float alpha = 1) {
        // Bits above the lowest 24 are ignored: 0xFF8000 gives 1, about 0.5 and 0.
        return {static_cast<float>((rgb >> 16) & 255) / 255.0f, static_cast<float>((rgb >> 8) & 255) / 255.0f,
                static_cast<float>(rgb & 255) / 255.0f, alpha};
    }
};

}  // namespace platform
