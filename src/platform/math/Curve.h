#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/math/Vec.h"

namespace platform {

// A value that changes over time 0 to 1, straight from point to point. In templates:
// "0,0 0.5,1 1,0" lists time and value of each point.
class Curve {
public:
    Curve() = default;  // 0 to 1
    explicit Curve(std::vector<Vec2> points);

    float At(float t) const;
    const std::vector<Vec2>& Points() const { return m_points; }
    bool operator==(const Curve&) const = default;

private:
    std::vector<Vec2> m_points{{0, 0}, {1, 1}};  // by time
};

bool ParseField(std::string_view text, Curve& value);
std::string PrintField(const Curve& value);

}  // namespace platform
