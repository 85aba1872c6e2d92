/*
 * Paints a line as a band of several layers into a texture, and draws that texture from then on.
 * Groove::Paint asks for a picture when there is none or its size in pixels has changed; GrooveArt
 * does the painting. A new line or new layers alone don't lead to a new picture. The tint stays
 * out of the picture and is applied at each drawing.
 */
#include "minigame/Groove.h"

#include <algorithm>
#include <cmath>

#include "platform/content/Makers.h"
#include "platform/graphics/Texture.h"
#include "platform/render/UiPainter.h"

namespace VelmorGames::Marble {
namespace {

using platform::UiPainter, platform::UiVertex;

// Holds copies of the line and layers, so it doesn't depend on the Groove that made it.
struct GrooveArt : platform::IArt {
    GrooveArt(const std::vector<Vec2>& line, const std::vector<Groove::Layer>& layers, float scale)
        : m_line(line), m_layers(layers), m_scale(scale) {}

    Vec2 Size() const override { return {}; }
    void Paint(UiPainter& paint, const Rect& rect, Colour) const override {
        paint.SetTransform({{m_scale, 0}, {0, m_scale}, rect.Centre()});
        for (const Groove::Layer& layer : m_layers) {
            std::vector<UiVertex> corners;
            std::vector<int> triangles;
            for (size_t i = 0; i < m_line.size(); ++i) {
                const Vec2 before = m_line[i > 0 ? i - 1 : 0],
                           after = m_line[std::min(i + 1, m_line.size() - 1)];
                // An inner point takes the direction between its neighbours, so both segments
                // share one edge there; an end point has only one neighbour to go by.
                const Vec2 along = (after - before).Normalised(), middle = m_line[i] - Vec2{0, layer.down};
                const Vec2 side = Vec2{-along.y, along.x} * (layer.width / 2);
                corners.push_back({middle + side, {}, layer.colour});
                corners.push_back({middle - side, {}, layer.colour});
                const int n = static_cast<int>(i) * 2;
                // Two corners per point, two triangles per segment: at i = 1, n is 2 and they are
                // 0-1-2 and 2-1-3.
                if (i > 0) triangles.insert(triangles.end(), {n - 2, n - 1, n, n, n - 1, n + 1});
            }
            paint.Triangles(corners, triangles);
        }
    }

    std::vector<Vec2> m_line;
    std::vector<Groove::Layer> m_layers;
    float m_scale;
};

}  // namespace

void Groove::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("line", m_line).Field("layers", m_layers);
}

void Groove::Paint(UiPainter& paint, const Rect& rect) const {
    const float scale = paint.Transform().Scale();
    // In pixels: 100 units at a scale of 1.5 make 150.
    const int width = static_cast<int>(std::round(rect.width * scale)),
              height = static_cast<int>(std::round(rect.height * scale));
    if (!m_picture || m_picture->Width() != width || m_picture->Height() != height)
        m_picture = platform::Texture::KeptArt(std::make_shared<GrooveArt>(m_line, m_layers, scale), width,
                                               height, "groove");
    paint.Picture(rect, m_picture, {0, 0, 1, 1}, GetColour());
}

}  // namespace VelmorGames::Marble
