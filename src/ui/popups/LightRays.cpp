/*
 * Paints sixteen wedge-shaped rays and up to eighteen twinkling sparks around the middle of a
 * rectangle. Paint makes one Light, AddRays and AddSparks append corners and indices to it, and a
 * single Triangles call draws the lot. The halos of the sparks go to the painter at once, ahead of
 * that call. Nothing is kept between calls, as the twinkling comes from the clock alone.
 */
#include "ui/popups/LightRays.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/render/UiPainter.h"
#include "platform/time/Time.h"

namespace VelmorGames {

using namespace platform;

namespace {

constexpr float CIRCLE = 6.28318f;

Vec2 Towards(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

struct Light {
    std::vector<UiVertex> m_corners;
    std::vector<int> m_indices;

    // `indices` count from 0 within `corners`. The size before the insertion shifts them to their
    // place in the shared list: for a second quad it is 4, so index 3 becomes 7.
    void Add(std::initializer_list<UiVertex> corners, std::initializer_list<int> indices) {
        const int first = static_cast<int>(m_corners.size());
        m_corners.insert(m_corners.end(), corners);
        for (const int index : indices)
            m_indices.push_back(first + index);
    }
};

// Each ray is a wedge: it comes out of nothing, is brightest around the prize, and gone at its end.
void AddRays(Light& light, Vec2 centre, float radius) {
    constexpr int COUNT = 16;
    constexpr struct {
        float m_reach, m_light;
    } RINGS[] = {{0.03f, 0}, {0.3f, 0.5f}, {0.58f, 0.24f}, {1, 0}};
    for (int i = 0; i < COUNT; ++i) {
        const float angle = static_cast<float>(i) / COUNT * CIRCLE, half = i % 2 ? 0.115f : 0.085f;
        const float length = radius * (i % 2 ? 0.86f : 1);
        // Four rings bound three bands, so the loop stops one short. On an even ray of radius 100
        // they lie at 3, 30, 58 and 100.
        for (size_t ring = 0; ring + 1 < std::size(RINGS); ++ring) {
            const auto corner = [&](size_t which, float side) {
                return UiVertex{centre + Towards(angle + side) * (length * RINGS[which].m_reach),
                                {},
                                Colour::Hex(0xFFB94F, RINGS[which].m_light)};
            };
            light.Add(
                {corner(ring, -half), corner(ring, half), corner(ring + 1, -half), corner(ring + 1, half)},
                {0, 1, 2, 1, 3, 2});
        }
    }
}

// Little diamonds that twinkle, each in its own time.
void AddSparks(Light& light, UiPainter& paint, Vec2 centre, float radius) {
    const double time = Time::Unscaled().ExactSeconds();
    constexpr int COUNT = 18;
    for (int i = 0; i < COUNT; ++i) {
        const float place = static_cast<float>(i);
        // Cutting the sine off at 0 leaves a spark dark for about half of its cycle, and it is
        // skipped then. The time stays a double up to here, as a float would make it jerk after
        // long running.
        const auto brightness =
            static_cast<float>(std::max(0.0, std::sin(time * (0.9 + 0.1 * (i % 5)) + place * 2.1)));
        if (brightness == 0) continue;
        // The place hangs on the index alone, so a spark doesn't wander. Spark 1 stands at 0.42 +
        // 0.36 * 0.618, about 0.64 of the radius.
        const Vec2 at =
            centre + Towards(place * 2.39996f) * (radius * (0.42f + 0.36f * std::fmod(place * 0.618f, 1.0f)));
        const float size =
            radius * (0.006f + 0.003f * static_cast<float>(i % 4)) * (0.6f + 0.4f * brightness);
        paint.Shadow({at.x - size, at.y - size, size * 2, size * 2}, size,
                     {.drop = 0, .blur = size * 2, .colour = Colour::Hex(0xFFBE5A, 0.6f * brightness)});
        const Colour white = Colour::Hex(0xFFE9B0, brightness);
        light.Add({{at + Vec2{0, size}, {}, white},
                   {at + Vec2{size, 0}, {}, white},
                   {at - Vec2{0, size}, {}, white},
                   {at - Vec2{size, 0}, {}, white}},
                  {0, 1, 2, 0, 2, 3});
    }
}

}  // namespace

void LightRays::Paint(UiPainter& paint, const Rect& rect) const {
    const Vec2 centre = rect.Centre();
    const float radius = std::min(rect.width, rect.height) / 2;
    Light light;
    paint.PushTint(GetColour());
    AddRays(light, centre, radius);
    AddSparks(light, paint, centre, radius);
    paint.Triangles(light.m_corners, light.m_indices);
    paint.PopTint();
}

}  // namespace VelmorGames
