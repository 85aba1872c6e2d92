#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "platform/content/Makers.h"
#include "platform/text/Coverage.h"

namespace platform {

// Where a letter or an icon lies in the atlas.
struct CoverPlace {
    uint16_t x = 0, y = 0, width = 0, height = 0;  // from the layer's first row; no width: nothing to see
    int16_t left = 0, top = 0;                     // see CoverageBitmap
    uint8_t layer = 0;
};

// Letters and icons as pixels, each drawn once for each size in which it shows. Plain memory: the renderer
// copies what changed to the graphics card. Main thread only.
class CoverageAtlas {
public:
    static constexpr int SIDE = 2048;
    static constexpr int MAX_LAYERS = 4;

    struct Shelf {
        int y, height, used;
    };
    struct Layer {
        std::vector<uint8_t> pixels;
        int dirtyFrom = 0, dirtyTo = 0;  // rows
        std::vector<Shelf> shelves;
        int used = 0;
    };

    static CoverageAtlas& Get();

    // `quarter` shifts the letter by that many quarters of a pixel to the right.
    CoverPlace Letter(uint8_t face, uint32_t index, float size, int quarter, float stroke);
    // `size` is the icon's side in whole pixels.
    CoverPlace Icon(IconId icon, int size, float stroke);

    // Grows whenever the atlas was full and started anew: places handed out before are void.
    uint32_t Age() const { return m_age; }
    std::vector<Layer>& Layers() { return m_layers; }

private:
    CoverPlace Put(uint64_t key, const CoverageBitmap& bitmap);
    bool FindRoom(int width, int height, CoverPlace& place);

    std::unordered_map<uint64_t, CoverPlace> m_places;
    std::vector<Layer> m_layers;
    uint32_t m_age = 1;
};

}  // namespace platform
