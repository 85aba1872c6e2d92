/*
 * Draws two pictures in memory, each at its first use, and keeps them in static variables from
 * then on. For the digits, Make first measures all characters to learn the width of the sheet,
 * then has Lay blend each glyph into it twice, the dark edge below and the face above. The range
 * line needs no font: the opacity of each pixel follows from its distance to the shape's edge.
 */
#include "look/Sheets.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "platform/graphics/Texture.h"
#include "platform/math/Colour.h"
#include "platform/text/Font.h"

namespace look {

using namespace platform;

namespace {
constexpr std::string_view CHARACTERS = "0123456789-+";
constexpr float SIZE = 96;  // pixels per em
constexpr float EDGE = 7;
constexpr int HEIGHT = 92, BASE = 78;  // the line that they stand on, from the top
constexpr int APART = 2;               // so that none shows at another's edge
constexpr Colour DARK = Colour::Hex(0x2A1712);

// Mixes the colour by the glyph's coverage: 51 of 255 is 0.2, so a channel of 255 over one of 42
// becomes 51 + 33.6, rounded to 85. Opacity takes the greater value instead, so the face's soft
// rim can't thin the edge beneath it.
void Lay(Bitmap& image, const CoverageBitmap& shape, int x, const Colour& colour) {
    for (int row = 0; row < shape.height; ++row) {
        for (int column = 0; column < shape.width; ++column) {
            const int px = x + shape.left + column, py = BASE - shape.top + row;
            if (px < 0 || py < 0 || px >= image.width || py >= image.height) continue;
            const float a =
                static_cast<float>(shape.pixels[size_t(row) * size_t(shape.width) + size_t(column)]) / 255;
            uint8_t* const p = image.At(px, py);
            const float channels[] = {colour.r, colour.g, colour.b};
            for (int i = 0; i < 3; ++i)
                p[i] = static_cast<uint8_t>(
                    std::lround(channels[i] * 255 * a + static_cast<float>(p[i]) * (1 - a)));
            p[3] = std::max(p[3], static_cast<uint8_t>(std::lround(a * 255)));
        }
    }
}

DigitSheet Make() {
    DigitSheet sheet;
    int width = 0;
    for (const char character : CHARACTERS) {
        // Half of the dark edge lies over the neighbour's.
        const float advance = FindGlyph(FontFace::Title, static_cast<char32_t>(character)).advance * SIZE;
        // An advance of 50.2 pixels makes 57.2 with the edge, so 58 are kept and the next
        // character begins 60 further on.
        const int own = static_cast<int>(std::ceil(advance + EDGE));
        sheet.digits.push_back({character, width, own});
        width += own + APART;
    }
    Bitmap image(width, HEIGHT);
    // Clear pixels hold the edge's colour too, else it would be light where it ends.
    for (int i = 0; i < width * HEIGHT; ++i) {
        uint8_t* const p = &image.pixels[size_t(i) * 4];
        p[0] = static_cast<uint8_t>(DARK.r * 255), p[1] = static_cast<uint8_t>(DARK.g * 255),
        p[2] = static_cast<uint8_t>(DARK.b * 255);
    }
    for (const DigitSheet::Digit& digit : sheet.digits) {
        const FontGlyph glyph = FindGlyph(FontFace::Title, static_cast<char32_t>(digit.character));
        const int x = digit.x + static_cast<int>(EDGE / 2);
        // Both glyphs get the same x, so the edge surrounds the face; it goes first, or it would
        // cover the face.
        Lay(image, DrawGlyph(glyph.face, glyph.index, SIZE, 0, EDGE), x, DARK);
        Lay(image, DrawGlyph(glyph.face, glyph.index, SIZE), x, {});
    }
    sheet.texture = std::make_shared<Texture>(std::move(image), "digits");
    return sheet;
}
}  // namespace

const DigitSheet& Digits() {
    static const DigitSheet sheet = Make();
    return sheet;
}

const Bitmap& RangeLine() {
    constexpr int SIDE = 32;
    static const Bitmap pieces = [] {
        const Colour honey = Colour::Hex(0xFFAE45);
        Bitmap image(4 * SIDE, 3 * SIDE);
        for (int y = 0; y < image.height; ++y) {
            for (int x = 0; x < image.width; ++x) {
                // From the corner at the shape outwards, in shares of the piece.
                const int side = x / SIDE, row = y / SIDE;
                const float u = (static_cast<float>(x % SIDE) + 0.5f) / SIDE,
                            v = 1 - (static_cast<float>(y % SIDE) + 0.5f) / SIDE;
                // Mirrors the piece so that one formula serves all four corners: right and up
                // count from the shape's corner outwards, whichever way it points.
                const float right = side == 0 || side == 3 ? u : 1 - u, up = side < 2 ? v : 1 - v;
                const float away = row == 0   ? std::hypot(right, up)
                                   : row == 1 ? 1 - std::hypot(1 - right, 1 - up)
                                              : (side == 0   ? u
                                                 : side == 1 ? v
                                                 : side == 2 ? 1 - u
                                                             : 1 - v);
                uint8_t* const p = image.At(x, y);
                p[0] = static_cast<uint8_t>(honey.r * 255), p[1] = static_cast<uint8_t>(honey.g * 255);
                p[2] = static_cast<uint8_t>(honey.b * 255);
                // Opaque in the middle half of the way and fading towards both ends: 0.125 away
                // gives 4 * 0.125, half opacity. In the far part of a corner piece the value is
                // negative, so it has to be clamped before the cast.
                p[3] = static_cast<uint8_t>(255 * Clamp01(4 * std::min(away, 1 - away)));
            }
        }
        return image;
    }();
    return pieces;
}

}  // namespace look
