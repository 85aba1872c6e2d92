#pragma once

#include <vector>

#include "platform/graphics/Drawable.h"
#include "platform/math/Colour.h"

namespace platform {

// The way that its object has come, as a ribbon that fades. In the world and on canvases.
class TrailRenderer : public Drawable {
public:
    // How long each piece of the way can be seen.
    float Seconds() const { return m_seconds; }
    void SetSeconds(float seconds) { m_seconds = seconds; }
    void SetWidth(float width) { m_width = width; }
    Colour StartColour() const { return m_start; }
    void SetColours(Colour start, Colour end) {
        m_start = start;
        m_end = end;
    }
    // Forgets the way up to here.
    void Clear() { m_points.clear(); }

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnLateUpdate() override;
    void AddTo(World& world) const override;

private:
    friend class TrailPicture;
    struct Point {
        Vec3 m_position;
        TimeSpan m_time;
    };
    // 0 for a point that has just been passed, 1 for one that is gone.
    float AgeOf(const Point& point) const;

    float m_seconds = 0.4f, m_width = 0.1f;
    Colour m_start, m_end{1, 1, 1, 0};
    std::vector<Point> m_points;  // oldest first
};

}  // namespace platform
