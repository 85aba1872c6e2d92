#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "look/Cards.h"
#include "look/Icons.h"

namespace look {

// What a picture shows that nobody has drawn yet: one of our own tiles or icons, as "sprites.txt" says, sharp
// at every size.
struct Art : IArt {
    enum class Kind : uint8_t {
        Blank,
        Icon,
        Edged,
        Carved,
        Item,
        Disc,
        Gem,
        Badge,
        Plate,
        Back,    // of a hero's card: its quality's colour
        Face,    // the bone on it, above the name
        Hollow,  // a place without a card
        Bead,
        Frame,
        Heap,  // of goods; it grows with their price
        Cells,
        Style,
        Scene,
        Caption
    };

    Kind kind = Kind::Blank;
    std::optional<IconId> icon;
    ColourPair colours;
    Quality quality = Quality::White;
    Element element = Element::Neutral;
    Profession profession = Profession::None;
    bool isSecondForm = false;
    bool isLight = false;  // a badge for dark grounds
    int rows = 0;          // of a heap; 0 is one large thing
    bool isInCrate = false;
    std::string text;  // a style's name, rows of cells, or the caption
    Vec2 size{128, 128};

    Vec2 Size() const override { return size; }
    void Paint(UiPainter& paint, const Rect& rect, Colour tint = {}) const override;

    // Never null: an address that the table lacks gets a tile with the icon whose name comes closest, or else
    // with a short caption.
    static std::shared_ptr<const Art> For(std::string_view address);
};

}  // namespace look
