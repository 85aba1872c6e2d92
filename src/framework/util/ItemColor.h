#pragma once

namespace VelmorGames {

// Colours of the balls in the mini game.
enum class ItemColor { Uncolored = 0, Blue, Red, Green, Purple, Yellow, Unknown = 100, Universal = 102 };

// One that a ball can really have.
constexpr bool IsPhysicalColor(ItemColor color) {
    return static_cast<int>(color) >= 0 && color < ItemColor::Unknown;
}

}  // namespace VelmorGames
