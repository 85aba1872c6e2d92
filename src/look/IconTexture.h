#pragma once

#include <memory>
#include <string_view>

#include "look/Cards.h"

namespace platform {
class Texture;
}

namespace look {

// How an icon is painted onto the pieces of the table.
struct PaintLook {
    ColourPair colours;
    bool isCarved = false;
    Colour glow{0, 0, 0, 0};  // light around it, for what burns
    float margin = 0.06f;     // of the side, on all sides
};

// Square pictures with small copies, made once for each look. An unknown icon gives an empty one.
std::shared_ptr<Texture> IconTexture(std::string_view icon, const PaintLook& look);
// A rounded square, filled, outlined or both; `line` and `radius` are shares of its side.
std::shared_ptr<Texture> SquareTexture(Colour fill, Colour lineColour, float line, float radius);

}  // namespace look
