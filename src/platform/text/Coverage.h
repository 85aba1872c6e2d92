#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

struct FT_Outline_;
struct FT_LibraryRec_;

// Outlines to pixels, for letters and icons alike. FreeType does the work.
namespace platform {

// How much of each pixel a shape covers. `left` and `top` tell where it lies: the first column starts at x =
// left, and the upper edge of the first row at y = top (y up), in pixels from the shape's origin.
struct CoverageBitmap {
    int width = 0, height = 0;
    int left = 0, top = 0;
    std::vector<uint8_t> pixels;  // the top row first
};

FT_LibraryRec_* FontLibrary();

// The outline is in 1/64 pixel. With a `stroke` the shape grows by that many pixels on all sides.
CoverageBitmap Rasterise(const FT_Outline_& outline, float stroke = 0);

// The path data of an SVG file, filled by the non-zero rule.
class VectorPath {
public:
    VectorPath() = default;
    // Reads up to the first thing it doesn't understand.
    explicit VectorPath(std::string_view data);

    bool IsEmpty() const { return m_ends.empty(); }
    // One unit of the path becomes `scale` pixels. The path's y points down; its origin is the bitmap's.
    CoverageBitmap Draw(float scale, float stroke = 0) const;

private:
    struct Point {
        float x, y;
        char tag;  // FreeType's: on the curve, or a control point of a cubic one
    };
    void Curve(float x1, float y1, float x2, float y2, float x, float y);
    void Arc(float fromX, float fromY, float rx, float ry, float turn, bool large, bool sweep, float x,
             float y);

    std::vector<Point> m_points;
    std::vector<int> m_ends;  // last point of each contour
};

}  // namespace platform
