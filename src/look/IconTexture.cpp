/*
 * Paints icons and framed squares into pictures of 256 by 256 pixels in memory and keeps them as
 * textures. An icon's path becomes a Cover, which TextureOf lays on a Canvas several times: as
 * glow, as carved edges, then in its own colours. Squares compute their covers from a distance
 * instead. Both kinds share one table, keyed by all values that shape the picture, and nothing is
 * removed from it, so looks that change with each frame would make it grow without end.
 */
#include "look/IconTexture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <string>
#include <unordered_map>
#include <vector>

#include "look/Icons.h"
#include "platform/graphics/Texture.h"
#include "platform/text/Coverage.h"

namespace look {

namespace {

constexpr int SIDE = 256;

// How much of each pixel is covered, a whole picture of it.
using Cover = std::vector<float>;

// Rows run downward while bitmap.top counts upward from the origin, hence the minus. What falls
// outside is cut off, and the larger value wins, so overlapping stamps never exceed full cover.
void Stamp(Cover& cover, const CoverageBitmap& bitmap, float x, float y) {
    const int left = static_cast<int>(std::lround(x)) + bitmap.left,
              top = static_cast<int>(std::lround(y)) - bitmap.top;
    for (int row = 0; row < bitmap.height; ++row) {
        for (int column = 0; column < bitmap.width; ++column) {
            const int px = left + column, py = top + row;
            if (px < 0 || py < 0 || px >= SIDE || py >= SIDE) continue;
            float& pixel = cover[size_t(py) * SIDE + size_t(px)];
            pixel =
                std::max(pixel, static_cast<float>(bitmap.pixels[size_t(row) * bitmap.width + column]) / 255);
        }
    }
}

// Three passes of averages come close to a soft blur.
Cover Blurred(Cover cover, int reach) {
    Cover next(cover.size());
    // Rows and columns take turns, three passes each. A running sum adds the pixel that enters the
    // window and drops the one that leaves, so the cost doesn't depend on the reach. Pixels beyond
    // the border count as 0, but the divisor stays 2 * reach + 1.
    for (int pass = 0; pass < 6; ++pass) {
        const bool isRow = pass % 2 == 0;
        for (int line = 0; line < SIDE; ++line) {
            const auto at = [&](int i) -> size_t {
                return isRow ? size_t(line) * SIDE + size_t(i) : size_t(i) * SIDE + size_t(line);
            };
            float sum = 0;
            for (int i = -reach; i < SIDE; ++i) {
                if (i + reach < SIDE) sum += cover[at(i + reach)];
                if (i - reach - 1 >= 0) sum -= cover[at(i - reach - 1)];
                if (i >= 0) next[at(i)] = sum / static_cast<float>(2 * reach + 1);
            }
        }
        cover.swap(next);
    }
    return cover;
}

struct Canvas {
    Bitmap image{SIDE, SIDE, 4};

    // Clear pixels hold the colour too, so that the small copies get no dark rims.
    explicit Canvas(Colour ground) {
        for (int i = 0; i < SIDE * SIDE; ++i) {
            uint8_t* const p = &image.pixels[size_t(i) * 4];
            p[0] = static_cast<uint8_t>(ground.r * 255), p[1] = static_cast<uint8_t>(ground.g * 255);
            p[2] = static_cast<uint8_t>(ground.b * 255), p[3] = 0;
        }
    }
    void Lay(const Cover& cover, Colour top, Colour bottom, float down = 0, float margin = 0) {
        const int shift = static_cast<int>(std::lround(down));
        for (int y = 0; y < SIDE; ++y) {
            if (y - shift < 0 || y - shift >= SIDE) continue;
            // The gradient spans only the part inside the margins: with 0.1 it starts at row 25.6
            // and ends at 230.4. The margin must stay below 0.5, or the divisor is no longer
            // positive.
            const float t = (static_cast<float>(y) / SIDE - margin) / (1 - 2 * margin);
            const Colour c = Colour::Lerp(top, bottom, t);
            for (int x = 0; x < SIDE; ++x) {
                const float a = cover[size_t(y - shift) * SIDE + size_t(x)] * c.a;
                // Also keeps the sum below above 0, by which the colours are divided.
                if (a <= 0) continue;
                uint8_t* const p = image.At(x, y);
                // Colours are stored without their alpha multiplied in, so each side is weighted
                // by its share: 0.5 laid over 0.5 gives 0.75, with the new colour counting twice
                // as much as the old.
                const float below = static_cast<float>(p[3]) / 255 * (1 - a), sum = a + below;
                const float own[] = {c.r, c.g, c.b};
                for (int k = 0; k < 3; ++k) {
                    p[k] = static_cast<uint8_t>(
                        std::lround((own[k] * 255 * a + static_cast<float>(p[k]) * below) / sum));
                }
                p[3] = static_cast<uint8_t>(std::lround(sum * 255));
            }
        }
    }
};

std::shared_ptr<Texture> TextureOf(const Cover& cover, const PaintLook& look, std::string name) {
    Canvas canvas(look.glow.a > 0 ? look.glow : look.colours.bottom);
    if (look.glow.a > 0) {
        const Cover soft = Blurred(cover, SIDE / 28);
        canvas.Lay(soft, look.glow, look.glow);
        // A second layer makes the glow denser: where one gives 0.5, two give 0.75.
        canvas.Lay(soft, look.glow, look.glow);
    }
    if (look.isCarved) {
        const Colour light{1, 1, 1, 0.95f}, dark = Colour::Hex(0x462814, 0.55f);
        // The light copy goes 4 pixels down and the dark one 3 up. The icon laid over them leaves
        // just these edges, which makes it look cut into the ground.
        canvas.Lay(cover, light, light, SIDE * 0.014f);
        canvas.Lay(cover, dark, dark, -SIDE * 0.012f);
    }
    canvas.Lay(cover, look.colours.top, look.colours.bottom, 0, look.margin);
    return std::make_shared<Texture>(std::move(canvas.image), std::move(name));
}

std::string KeyOf(std::string_view kind, std::string_view name, const void* look, size_t size) {
    std::string key(kind);
    // The raw bytes may contain zeros, so they are appended with their length.
    key.append(name).append("|").append(static_cast<const char*>(look), size);
    return key;
}

std::unordered_map<std::string, std::shared_ptr<Texture>>& Known() {
    static std::unordered_map<std::string, std::shared_ptr<Texture>> known;
    return known;
}

// Only the values, for padding bytes may hold anything.
std::array<float, 14> Values(const PaintLook& l) {
    return {l.colours.top.r,    l.colours.top.g,
            l.colours.top.b,    l.colours.top.a,
            l.colours.bottom.r, l.colours.bottom.g,
            l.colours.bottom.b, l.colours.bottom.a,
            l.glow.r,           l.glow.g,
            l.glow.b,           l.glow.a,
            l.margin,           l.isCarved ? 1.0f : 0.0f};
}

}  // namespace

std::shared_ptr<Texture> IconTexture(std::string_view name, const PaintLook& look) {
    const auto values = Values(look);
    std::shared_ptr<Texture>& texture = Known()[KeyOf("icon ", name, values.data(), sizeof values)];
    if (texture) return texture;
    Cover cover(size_t(SIDE) * SIDE);
    // An unknown name leaves the cover empty; the clear picture is kept under its key like the
    // others.
    if (const auto icon = FindIcon(name)) {
        const float margin = look.margin * SIDE;
        Stamp(cover, IconPath(*icon).Draw((SIDE - 2 * margin) / ICON_UNITS), margin, margin);
    }
    return texture = TextureOf(cover, look, std::string(name));
}

std::shared_ptr<Texture> SquareTexture(Colour fill, Colour lineColour, float line, float radius) {
    const std::array<float, 10> values{fill.r,       fill.g,       fill.b,       fill.a, lineColour.r,
                                       lineColour.g, lineColour.b, lineColour.a, line,   radius};
    std::shared_ptr<Texture>& texture = Known()[KeyOf("square", "", values.data(), sizeof values)];
    if (texture) return texture;
    Cover inner(size_t(SIDE) * SIDE), rim(inner.size());
    for (int y = 0; y < SIDE; ++y) {
        for (int x = 0; x < SIDE; ++x) {
            // The distance from the rounded edge, in pixels; the line lies half to each side.
            const float half = SIDE * (0.5f - line), round = SIDE * radius, width = SIDE * line / 2;
            // With a line of 0.04 the edge runs 10.24 pixels inside the border and the line covers
            // 5.12 to 15.36, so its outer side isn't cut off. The distance d is negative inside.
            const float qx = std::fabs(static_cast<float>(x) + 0.5f - SIDE / 2.0f) - half + round;
            const float qy = std::fabs(static_cast<float>(y) + 0.5f - SIDE / 2.0f) - half + round;
            const float d =
                std::hypot(std::max(qx, 0.0f), std::max(qy, 0.0f)) + std::min(std::max(qx, qy), 0.0f) - round;
            // Falls from 1 to 0 within one pixel around the edge, and is 0.5 right on it.
            inner[size_t(y) * SIDE + size_t(x)] = Clamp01(0.5f - d);
            rim[size_t(y) * SIDE + size_t(x)] = Clamp01(0.5f - (std::fabs(d) - width));
        }
    }
    Canvas canvas(lineColour.a > 0 ? lineColour : fill);
    if (fill.a > 0) canvas.Lay(inner, fill, fill);
    // After the fill, which reaches to the middle of the line, so no gap shows between them.
    if (lineColour.a > 0) canvas.Lay(rim, lineColour, lineColour);
    return texture = std::make_shared<Texture>(std::move(canvas.image), "square");
}

}  // namespace look
