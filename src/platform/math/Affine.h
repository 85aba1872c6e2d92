#pragma once

#include "platform/math/Vec.h"

namespace platform {

// Turn, scale and shift in one: where the unit vectors and the origin go.
struct Affine {
    Vec3 m_x{1, 0, 0}, m_y{0, 1, 0}, m_z{0, 0, 1}, m_origin;

    // Degrees, turning about z, then x, then y: yaw 90 looks along +x, pitch 90 down.
    static Affine FromParts(const Vec3& position, const Vec3& angles, const Vec3& scale);

    Vec3 Direction(const Vec3& v) const { return m_x * v.x + m_y * v.y + m_z * v.z; }
    Vec3 Point(const Vec3& p) const { return Direction(p) + m_origin; }
    // `inner` first, then this one.
    Affine operator*(const Affine& inner) const {
        return {Direction(inner.m_x), Direction(inner.m_y), Direction(inner.m_z), Point(inner.m_origin)};
    }
    // A flattened one (scale 0) has none; what it lost reads as 0.
    Affine Inverse() const;
    // The angles that turn like this one, each in [0, 360).
    Vec3 Angles() const;
};

// Into [0, 360).
float WrapDegrees(float degrees);

}  // namespace platform
