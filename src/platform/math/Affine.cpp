/*
 * Builds transforms from position, angles and scale, inverts them and reads the angles back.
 * FromParts and Angles must keep to the same order of turns, or angles would change on their way
 * through a transform.
 */
#include "platform/math/Affine.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {
namespace {

constexpr float TO_RADIANS = std::numbers::pi_v<float> / 180;

struct SinCos {
    explicit SinCos(float degrees)
        : m_sin(std::sin(degrees * TO_RADIANS)), m_cos(std::cos(degrees * TO_RADIANS)) {}
    float m_sin, m_cos;
};

}  // namespace

Affine Affine::FromParts(const Vec3& position, const Vec3& angles, const Vec3& scale) {
    // Without a turn the axes are just scaled, which spares the sines and keeps the zeros exact.
    if (angles == Vec3{}) return {{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
    const SinCos x(angles.x), y(angles.y), z(angles.z);
    // Turns about z, x and y in that order. With yaw 90, (0, 0, 1) passes the first two unchanged
    // and becomes (1, 0, 0).
    const auto turn = [&](Vec3 v) {
        v = {v.x * z.m_cos - v.y * z.m_sin, v.x * z.m_sin + v.y * z.m_cos, v.z};
        v = {v.x, v.y * x.m_cos - v.z * x.m_sin, v.y * x.m_sin + v.z * x.m_cos};
        return Vec3{v.x * y.m_cos + v.z * y.m_sin, v.y, v.z * y.m_cos - v.x * y.m_sin};
    };
    return {turn({scale.x, 0, 0}), turn({0, scale.y, 0}), turn({0, 0, scale.z}), position};
}

Affine Affine::Inverse() const {
    // The cross products divided by the determinant are the rows of the inverse, so they are laid
    // across its columns.
    const Vec3 yz = Vec3::Cross(m_y, m_z), zx = Vec3::Cross(m_z, m_x), xy = Vec3::Cross(m_x, m_y);
    const float determinant = Vec3::Dot(m_x, yz);
    if (determinant == 0) return {{}, {}, {}, {}};
    const float f = 1 / determinant;
    Affine inverse{
        {yz.x * f, zx.x * f, xy.x * f}, {yz.y * f, zx.y * f, xy.y * f}, {yz.z * f, zx.z * f, xy.z * f}, {}};
    // Undoes the shift in the inverse's own units: scale 2 with origin 4 gives scale 0.5 with
    // origin -2.
    inverse.m_origin = -inverse.Direction(m_origin);
    return inverse;
}

Vec3 Affine::Angles() const {
    const Vec3 forward = m_z.Normalised(), up = m_y.Normalised(), right = m_x.Normalised();
    // Rounding may push the value just past 1, where asin gives no number.
    const float pitch = std::asin(std::clamp(-forward.y, -1.0f, 1.0f)) / TO_RADIANS;
    // Looking straight up or down, yaw and roll turn about the same line: all of it counts as yaw.
    if (std::abs(forward.y) > 0.99999f) {
        return {WrapDegrees(pitch), WrapDegrees(std::atan2(-right.z, right.x) / TO_RADIANS), 0};
    }
    const float yaw = std::atan2(forward.x, forward.z) / TO_RADIANS;
    const float roll = std::atan2(right.y, up.y) / TO_RADIANS;
    return {WrapDegrees(pitch), WrapDegrees(yaw), WrapDegrees(roll)};
}

float WrapDegrees(float degrees) {
    const float wrapped = std::fmod(degrees, 360.0f);
    if (wrapped >= 0) return wrapped;
    // A tiny negative angle plus 360 rounds to 360 itself, which is out of range and becomes 0.
    // -90 gives 270.
    return wrapped + 360 < 360 ? wrapped + 360 : 0;
}

}  // namespace platform
