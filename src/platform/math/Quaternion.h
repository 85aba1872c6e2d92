#pragma once

#include "platform/math/Vec.h"

namespace platform {

// A turn in space. Angles are in degrees and turn about z, then x, then y: yaw 90 looks along +x, pitch 90
// down.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    bool operator==(const Quaternion&) const = default;
    // First `inner`, then this one.
    Quaternion operator*(const Quaternion& inner) const;
    Vec3 Rotate(const Vec3& v) const;
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalised() const;
    // Each from 0 up to 360.
    Vec3 Angles() const;

    static Quaternion FromAngles(const Vec3& degrees);
    static Quaternion AboutAxis(const Vec3& axis, float degrees);
    // Looks along `forward`, as upright as that allows. No direction is no turn.
    static Quaternion Look(const Vec3& forward, const Vec3& up = {0, 1, 0});
    // The short way round.
    static Quaternion Lerp(const Quaternion& from, const Quaternion& to, float t);
};

}  // namespace platform
