#include "ui/popups/LightRays.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/render/UiPainter.h"

namespace VelmorGames {

using namespace platform;

// Each ray is a wedge in two parts: bright at the middle, gone at the edge.
void LightRays::Paint(UiPainter& paint, const Rect& rect) const {
    constexpr int COUNT = 16;
    constexpr struct { float m_reach, m_light; } RINGS[] = {{0, 0.75f}, {0.5f, 0.28f}, {1, 0}};
    constexpr int CORNERS[] = {0, 2, 3, 2, 4, 3, 3, 4, 5};

    const Vec2 centre = rect.Centre();
    const float radius = std::min(rect.width, rect.height) / 2;
    std::vector<UiVertex> corners;
    std::vector<int> indices;
    for (int i = 0; i < COUNT; ++i) {
        const float angle = static_cast<float>(i) / COUNT * 6.2832f;
        const float half = i % 2 ? 0.115f : 0.085f;
        const int first = static_cast<int>(corners.size());
        for (const auto& ring : RINGS) {
            for (const float side : {-half, half}) {
                const Vec2 way{std::cos(angle + side), std::sin(angle + side)};
                const Colour light = Colour::Hex(0xFFB94F, ring.m_light);
                corners.push_back({centre + way * (radius * ring.m_reach), {}, light});
            }
        }
        for (const int corner : CORNERS)
            indices.push_back(first + corner);
    }
    paint.PushTint(GetColour());
    paint.Triangles(corners, indices);
    paint.PopTint();
}

}  // namespace VelmorGames
