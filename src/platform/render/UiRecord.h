#pragma once

#include <cstddef>
#include <cstdint>

// One shape as the shader reads it: six texels of four words. Both sides of that agreement:
// UiPainter.cpp writes it, UiShader.h reads it.
namespace platform {

enum class UiKind : uint32_t {
    Box,
    Cover,
    Picture,
    Triangle,
    PictureTriangle,
    Shadow,
    Rainbow,  // a box in all colours
    // What these look like where it takes less thought; only UiBatches knows where.
    Inside,  // of a box: away from edges and corners
    Even,    // an inside without a gradient
    Plain,   // an upright picture that isn't smaller than it was made
};
inline constexpr size_t UI_KINDS = 10;

struct UiRecord {
    // Screen pixels of the local origin, and of one local unit along x and y. Triangles: their three corners.
    float originX, originY, xAxisX, xAxisY;
    float yAxisX, yAxisY, left, bottom;                          // what to cover, in local units
    float right, top, halfWidth, halfHeight;                     // the shape itself, around the local origin
    uint32_t colourTop, colourBottom, colourBorder, colourEdge;  // 0xAABBGGRR, not premultiplied
    uint32_t uvFrom, uvTo;            // [y:16][x:16] of the lower left and the upper right corner
    uint32_t radiusBorder, edgeSoft;  // two lengths each, in 1/16 local units
    uint32_t clipFrom, clipTo;        // [y:16][x:16] in pixels
    uint32_t flags;                   // [grey:8][layer:8][fill:4][kind:4], from bit 24 down
    float pixel;                      // local units that one pixel covers

    static constexpr int LAYER_SHIFT = 8, FILL_SHIFT = 4, GREY_SHIFT = 16;
};
inline UiKind KindOf(const UiRecord& record) {
    return static_cast<UiKind>(record.flags & 15);
}
inline bool HasPicture(UiKind kind) {
    return kind == UiKind::Picture || kind == UiKind::PictureTriangle || kind == UiKind::Plain;
}
static_assert(sizeof(UiRecord) == 24 * 4);

}  // namespace platform
