#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "platform/math/Vec.h"

namespace platform {

// A rectangle of whole pixels, counted from the lower left.
struct PixelArea {
    int x0 = 0, y0 = 0, x1 = 0, y1 = 0;

    static PixelArea Of(Int2 size) { return {0, 0, size.x, size.y}; }
    int Count() const { return x1 > x0 && y1 > y0 ? (x1 - x0) * (y1 - y0) : 0; }
    PixelArea Within(const PixelArea& o) const {
        return {std::max(x0, o.x0), std::max(y0, o.y0), std::min(x1, o.x1), std::min(y1, o.y1)};
    }
    // The smallest one around both.
    PixelArea With(const PixelArea& o) const {
        if (o.Count() == 0) return *this;
        if (Count() == 0) return o;
        return {std::min(x0, o.x0), std::min(y0, o.y0), std::max(x1, o.x1), std::max(y1, o.y1)};
    }
    // The same part of a picture that begins with its uppermost row.
    PixelArea Turned(int height) const { return {x0, height - y1, x1, height - y0}; }
    bool operator==(const PixelArea&) const = default;
};

inline PixelArea AreaAround(const std::vector<PixelArea>& areas) {
    PixelArea around;
    for (const PixelArea& area : areas)
        around = around.With(area);
    return around;
}

// Parts of a picture, kept as squares of it.
class PixelTiles {
public:
    // None of a picture of that size.
    void Begin(Int2 size);
    void Add(const PixelArea& area);
    // Only the squares that lie in it as a whole.
    void AddInside(const PixelArea& area);
    void Add(const PixelTiles& other);
    void Remove(const PixelTiles& other);
    bool IsEmpty() const { return std::find(m_isIn.begin(), m_isIn.end(), 1) == m_isIn.end(); }
    // Rectangles around them, of which none lies over another.
    std::vector<PixelArea> Areas() const;

private:
    Int2 m_size, m_count;
    std::vector<uint8_t> m_isIn;  // row by row
};

}  // namespace platform
