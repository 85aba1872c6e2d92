/*
 * Packs the coverage bitmaps of letters and icons into a few square layers and remembers by key
 * where each lies. Letter and Icon look up their key first; on a miss they draw the bitmap and
 * pass it to Put, which asks FindRoom for a place, copies the rows and widens the layer's range of
 * changed rows. When no layer has room, Put empties them all and raises the age, so a kept place
 * holds only while Age() stays the same.
 */
#include "platform/render/CoverageAtlas.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/text/Font.h"

namespace platform {

namespace {

// Letters need a face below this, or their keys could meet those of icons.
constexpr uint64_t ICON_FACE = 255;
constexpr int GAP = 1;  // keeps neighbours out of smoothed edges

// [face:8][index:24][size in half pixels:13][stroke in quarters:8][shift:2]
uint64_t KeyOf(uint64_t face, uint64_t index, float size, int quarter, float stroke) {
    const auto strokeKey = static_cast<uint64_t>(std::clamp(std::lround(stroke * 4), 0L, 255L));
    // Sizes that round to the same half pixel share a key, and the first one drawn serves both:
    // 12.3 and 12.5 both give 25. The clamp keeps a large size out of the bits of the index.
    const auto sizeKey = static_cast<uint64_t>(std::clamp(std::lround(size * 2), 0L, 8191L));
    return face << 47 | index << 23 | sizeKey << 10 | strokeKey << 2 | static_cast<uint64_t>(quarter & 3);
}

}  // namespace

CoverageAtlas& CoverageAtlas::Get() {
    static CoverageAtlas atlas;
    return atlas;
}

CoverPlace CoverageAtlas::Letter(uint8_t face, uint32_t index, float size, int quarter, float stroke) {
    const uint64_t key = KeyOf(face, index, size, quarter, stroke);
    const auto known = m_places.find(key);
    if (known != m_places.end()) return known->second;
    return Put(key, DrawGlyph(face, index, size, static_cast<float>(quarter) / 4, stroke));
}

CoverPlace CoverageAtlas::Icon(IconId icon, int size, float stroke) {
    const uint64_t key = KeyOf(ICON_FACE, icon, static_cast<float>(size), 0, stroke);
    const auto known = m_places.find(key);
    if (known != m_places.end()) return known->second;
    return Put(key, Makers::Get().m_iconPath(icon).Draw(static_cast<float>(size) / ICON_UNITS, stroke));
}

CoverPlace CoverageAtlas::Put(uint64_t key, const CoverageBitmap& bitmap) {
    CoverPlace place;
    // What can't be drawn is still remembered, with no width, so that it isn't tried again at each
    // call.
    const bool isDrawable = !bitmap.pixels.empty() && bitmap.width < SIDE - GAP && bitmap.height < SIDE - GAP;
    if (isDrawable) {
        if (!FindRoom(bitmap.width, bitmap.height, place)) {
            // Full: all start anew, and every list that refers to the old places is recorded again.
            m_places.clear();
            for (Layer& layer : m_layers) {
                std::fill(layer.pixels.begin(), layer.pixels.end(), uint8_t{0});
                layer.shelves.clear();
                layer.used = 0;
                // All rows count as changed, so that the cleared ones are copied too.
                layer.dirtyFrom = 0;
                layer.dirtyTo = SIDE;
            }
            ++m_age;
            FindRoom(bitmap.width, bitmap.height, place);
        }
        place.width = static_cast<uint16_t>(bitmap.width);
        place.height = static_cast<uint16_t>(bitmap.height);
        place.left = static_cast<int16_t>(bitmap.left);
        place.top = static_cast<int16_t>(bitmap.top);
        Layer& layer = m_layers[place.layer];
        for (int row = 0; row < bitmap.height; ++row) {
            std::memcpy(&layer.pixels[size_t(place.y + row) * SIDE + place.x],
                        &bitmap.pixels[size_t(row) * bitmap.width], size_t(bitmap.width));
        }
        // An empty range starts anew: rows 40 to 52 give just that, and a later bitmap in rows 10
        // to 15 widens it to 10 to 52.
        const bool wasClean = layer.dirtyTo <= layer.dirtyFrom;
        layer.dirtyFrom = wasClean ? place.y : std::min<int>(layer.dirtyFrom, place.y);
        layer.dirtyTo = std::max(wasClean ? 0 : layer.dirtyTo, place.y + bitmap.height);
    }
    return m_places[key] = place;
}

bool CoverageAtlas::FindRoom(int width, int height, CoverPlace& place) {
    width += GAP;
    height += GAP;
    for (size_t i = 0; i <= m_layers.size() && i < MAX_LAYERS; ++i) {
        if (i == m_layers.size()) {
            m_layers.emplace_back();
            m_layers.back().pixels.resize(size_t(SIDE) * SIDE);
        }
        Layer& layer = m_layers[i];
        Shelf* best = nullptr;
        for (Shelf& shelf : layer.shelves) {
            const bool fits = shelf.height >= height && shelf.used + width <= SIDE;
            // The lowest shelf that fits wins, but none much too high: 20 rows go on a shelf of at
            // most 27, so that small letters don't fill the high shelves.
            if (fits && shelf.height <= height * 5 / 4 + 2 && (!best || shelf.height < best->height))
                best = &shelf;
        }
        if (!best && layer.used + height <= SIDE) {
            layer.shelves.push_back({layer.used, height, 0});
            layer.used += height;
            best = &layer.shelves.back();
        }
        if (!best) continue;
        place.layer = static_cast<uint8_t>(i);
        place.x = static_cast<uint16_t>(best->used);
        place.y = static_cast<uint16_t>(best->y);
        best->used += width;
        return true;
    }
    return false;
}

}  // namespace platform
