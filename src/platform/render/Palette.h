/*
 * Fixed colours, ready at compile time, so that screens refer to shared names instead of numbers;
 * a small type holds two of them as top and bottom.
 */
#pragma once

#include "platform/math/Colour.h"

namespace platform {

struct ColourPair {
    Colour top, bottom;
};

// The colours that all screens are made of.
namespace palette {
inline constexpr Colour NIGHT = Colour::Hex(0x17303B), NIGHT_LOW = Colour::Hex(0x0F1F28);
// FELT_LOW is lighter than FELT, while the other _LOW colours are darker than their partners. Code
// that wants the darker of a pair cannot go by the name.
inline constexpr Colour FELT = Colour::Hex(0x1B4350), FELT_LOW = Colour::Hex(0x1F4D5A),
                        LINE = Colour::Hex(0x153944);
inline constexpr Colour WOOD = Colour::Hex(0x8E5A3C), WOOD_LOW = Colour::Hex(0x5A3525);
inline constexpr Colour BONE = Colour::Hex(0xFCF5E6), BONE_LOW = Colour::Hex(0xE6D3AC);
inline constexpr Colour HONEY = Colour::Hex(0xFFE39A), HONEY_LOW = Colour::Hex(0xF5AE3D);
inline constexpr Colour INK = Colour::Hex(0x3A2B22), PALE = Colour::Hex(0xF8EED8),
                        QUIET = Colour::Hex(0x9FBBC0);
inline constexpr Colour WELL = Colour::Hex(0x0E1D26);
inline constexpr Colour LIFE = Colour::Hex(0x9BE88A), LIFE_LOW = Colour::Hex(0x4DB35A);
inline constexpr Colour ALERT = Colour::Hex(0xFF9460), ALERT_LOW = Colour::Hex(0xD63E22);
}  // namespace palette

}  // namespace platform
