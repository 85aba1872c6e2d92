#include "platform/ui/TrailRenderer.h"

#include <algorithm>

#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"
#include "platform/ui/Graphic.h"

namespace platform {

// What a canvas draws of a trail.
class TrailPicture : public Graphic {
public:
    TrailPicture() { SetTakesTouches(false); }
    void Paint(UiPainter& paint, const Rect&) const override {
        const TrailRenderer* const trail = Object()->Get<TrailRenderer>();
        if (!trail || trail->m_points.size() < 2) return;
        const std::vector<TrailRenderer::Point>& points = trail->m_points;
        // The way is kept in the world, the width in the object's units.
        const float halfWidth = trail->m_width / 2 * Object()->World().m_x.Length();
        std::vector<UiVertex> corners;
        std::vector<int> triangles;
        for (size_t i = 0; i < points.size(); ++i) {
            const Vec2 before = points[i > 0 ? i - 1 : 0].m_position.Xy();
            const Vec2 after = points[std::min(i + 1, points.size() - 1)].m_position.Xy();
            const Vec2 along = (after - before).Normalised();
            const float age = trail->AgeOf(points[i]);
            const Vec2 side = Vec2{-along.y, along.x} * (halfWidth * (1 - age));
            const Colour colour = Colour::Lerp(trail->m_start, trail->m_end, age) * GetColour();
            // Soft at both sides.
            const Vec2 middle = points[i].m_position.Xy();
            corners.push_back({middle + side, {}, colour.WithAlpha(0)});
            corners.push_back({middle, {}, colour});
            corners.push_back({middle - side, {}, colour.WithAlpha(0)});
            if (i == 0) continue;
            const int n = static_cast<int>(i) * 3;
            for (const int k : {n, n + 1})
                triangles.insert(triangles.end(), {k - 3, k - 2, k, k, k - 2, k + 1});
        }
        const Affine2 place = paint.Transform();
        paint.SetTransform({});
        paint.Triangles(corners, triangles);
        paint.SetTransform(place);
    }
};

void TrailRenderer::Describe(Description& d) {
    d.Field("seconds", m_seconds).Field("width", m_width).Field("start", m_start).Field("end", m_end);
}

void TrailRenderer::OnCreated() {
    if (Object()->IsInUi()) Object()->GetOrAdd<TrailPicture>();
}

float TrailRenderer::AgeOf(const Point& point) const {
    return m_seconds > 0 ? Clamp01((Time::Now() - point.m_time).Seconds() / m_seconds) : 1;
}

void TrailRenderer::OnLateUpdate() {
    const size_t before = m_points.size();
    std::erase_if(m_points, [&](const Point& point) { return AgeOf(point) >= 1; });
    const Vec3 position = Object()->Position();
    if (m_points.empty() || !(m_points.back().m_position == position)) {
        m_points.push_back({position, Time::Now()});
    }
    if (std::max(before, m_points.size()) < 2) return;
    if (TrailPicture* const picture = Object()->Get<TrailPicture>()) picture->MarkChanged();
}

void TrailRenderer::AddTo(World& world) const {
    const float halfWidth = m_width / 2 * Object()->World().m_x.Length();
    for (size_t i = 0; i + 1 < m_points.size(); ++i) {
        const float from = AgeOf(m_points[i]), to = AgeOf(m_points[i + 1]);
        world.ribbons.push_back({m_points[i].m_position, m_points[i + 1].m_position, halfWidth * (1 - to),
                                 Colour::Lerp(m_start, m_end, from), Colour::Lerp(m_start, m_end, to)});
    }
}

}  // namespace platform
