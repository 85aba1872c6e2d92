#pragma once

#include <cmath>

#include "platform/math/Vec.h"

namespace platform {

// Turns, scales and moves points in a plane: what stands between a widget's own units and the screen.
struct Affine2 {
    Vec2 x{1, 0}, y{0, 1}, origin;

    bool operator==(const Affine2&) const = default;
    Vec2 Apply(Vec2 p) const { return x * p.x + y * p.y + origin; }
    Vec2 ApplyVector(Vec2 v) const { return x * v.x + y * v.y; }
    // First `inner`, then this one.
    Affine2 operator*(const Affine2& inner) const {
        return {ApplyVector(inner.x), ApplyVector(inner.y), Apply(inner.origin)};
    }
    float Determinant() const { return x.x * y.y - x.y * y.x; }
    // How much longer lengths become, on average.
    float Scale() const { return std::sqrt(std::fabs(Determinant())); }
    // A flattened transform has no inverse; it yields one that sends everything to zero.
    Affine2 Inverse() const {
        const float d = Determinant();
        if (d == 0) return {{0, 0}, {0, 0}, {0, 0}};
        Affine2 r{{y.y / d, -x.y / d}, {-y.x / d, x.x / d}, {}};
        r.origin = -r.ApplyVector(origin);
        return r;
    }
    static Affine2 Translation(Vec2 by) { return {{1, 0}, {0, 1}, by}; }
    static Affine2 Scaling(Vec2 by) { return {{by.x, 0}, {0, by.y}, {}}; }
    // Anticlockwise.
    static Affine2 Rotation(float degrees) {
        const float a = degrees * 3.14159265f / 180, c = std::cos(a), s = std::sin(a);
        return {{c, s}, {-s, c}, {}};
    }
};

}  // namespace platform
