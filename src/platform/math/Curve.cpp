#include "platform/math/Curve.h"

#include <algorithm>

#include "platform/template/FieldType.h"

namespace platform {

Curve::Curve(std::vector<Vec2> points) : m_points(std::move(points)) {
    std::stable_sort(m_points.begin(), m_points.end(), [](Vec2 a, Vec2 b) { return a.x < b.x; });
}

float Curve::At(float t) const {
    if (m_points.empty()) return 0;
    const auto next =
        std::upper_bound(m_points.begin(), m_points.end(), t, [](float time, Vec2 p) { return time < p.x; });
    if (next == m_points.begin()) return next->y;
    const Vec2 before = *(next - 1);
    if (next == m_points.end()) return before.y;
    return Lerp(before.y, next->y, (t - before.x) / (next->x - before.x));
}

bool ParseField(std::string_view text, Curve& value) {
    std::vector<Vec2> points;
    for (text = detail::TrimText(text); !text.empty(); text = detail::TrimText(text)) {
        const size_t end = std::min(text.find(' '), text.size());
        const std::string_view pair = text.substr(0, end);
        Vec2 point;
        if (pair.find(',') == std::string_view::npos || !ParseField(pair, point)) return false;
        points.push_back(point);
        text.remove_prefix(end);
    }
    if (points.empty()) return false;
    value = Curve(std::move(points));
    return true;
}

std::string PrintField(const Curve& value) {
    std::string text;
    for (const Vec2 point : value.Points()) {
        if (!text.empty()) text += ' ';
        text += PrintField(point);
    }
    return text;
}

}  // namespace platform
