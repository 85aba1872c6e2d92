#pragma once

#include "platform/math/Quaternion.h"
#include "platform/math/Vec.h"

namespace platform {

// Moves, turns and scales points in space; also projects them. Four columns, as OpenGL takes them.
struct Matrix4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    bool operator==(const Matrix4&) const = default;
    // First `inner`, then this one.
    Matrix4 operator*(const Matrix4& inner) const;
    Vec3 Point(const Vec3& p) const;
    Vec3 Vector(const Vec3& v) const;
    // With the division by depth, which is stored in `depth` if wanted.
    Vec3 Project(const Vec3& p, float* depth = nullptr) const;
    Vec3 Translation() const { return {m[12], m[13], m[14]}; }
    // A matrix that flattens everything has no inverse; it yields the identity.
    Matrix4 Inverse() const;

    static Matrix4 From(const Vec3& position, const Quaternion& turn = {}, const Vec3& scale = {1, 1, 1});
    // What a camera there sees: x to the right, y up, z into the picture.
    static Matrix4 View(const Vec3& eye, const Quaternion& turn);
    // Vertical field of view in degrees; `aspect` is width by height.
    static Matrix4 Perspective(float fieldOfView, float aspect, float nearest, float farthest);
    // `halfHeight` units fit between the middle and the upper edge.
    static Matrix4 Orthographic(float halfHeight, float aspect, float nearest, float farthest);
};

}  // namespace platform
