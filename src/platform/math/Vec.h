/*
 * Supplies the small vector, rectangle and interpolation helpers that the layer's geometry is
 * computed with. Each type is a plain aggregate whose operations return new values; only the
 * compound assignments change the object, and they do so through the matching binary operator, so
 * the two forms can't drift apart. Equality compares members exactly, with no tolerance. Whatever
 * interpolates here goes through Clamp01 and so stays between its two ends.
 */
#pragma once

#include <cmath>
#include <cstdint>

// Plain value types of the layer. Everything is single precision, y up, z forward.
namespace platform {

// A NaN fails both comparisons and comes back unchanged, so it passes on into every interpolation
// built on this.
inline float Clamp01(float t) {
    return t < 0 ? 0.0f : t > 1 ? 1.0f : t;
}
// `t` is clamped to 0..1.
inline float Lerp(float a, float b, float t) {
    // From 2 to 10, t 0.25 gives 2 + 8 * 0.25 = 4, and t 3 is cut to 1 and gives 10.
    return a + (b - a) * Clamp01(t);
}
// To the nearest whole number, halves to the even one.
inline int RoundEven(float v) {
    // nearbyint follows the current rounding mode. Halves go to the even number under the default
    // one: 2.5 becomes 2 and 3.5 becomes 4.
    return static_cast<int>(std::nearbyint(v));
}

struct Int2 {
    int x = 0, y = 0;
    bool operator==(const Int2&) const = default;
};

struct Vec2 {
    float x = 0, y = 0;

    bool operator==(const Vec2&) const = default;
    Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    Vec2 operator-() const { return {-x, -y}; }
    Vec2 operator*(float s) const { return {x * s, y * s}; }
    // Member by member, for scaling each axis on its own. The dot product is Dot.
    Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    Vec2 operator/(float s) const { return {x / s, y / s}; }
    Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    Vec2& operator*=(float s) { return *this = *this * s; }

    float SquareLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SquareLength()); }
    // Zero stays zero.
    Vec2 Normalised() const {
        const float length = Length();
        // Lengths up to 1e-5 count as zero, which keeps the division from blowing up a direction
        // that is mere rounding noise.
        return length > 1e-5f ? *this / length : Vec2{};
    }
    static float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
    static float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }
    static Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * Clamp01(t); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    bool operator==(const Vec3&) const = default;
    Vec3 operator+(const Vec3& o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vec3 operator-(const Vec3& o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vec3 operator-() const { return {-x, -y, -z}; }
    Vec3 operator*(float s) const { return {x * s, y * s, z * s}; }
    Vec3 operator*(const Vec3& o) const { return {x * o.x, y * o.y, z * o.z}; }
    Vec3 operator/(float s) const { return {x / s, y / s, z / s}; }
    Vec3& operator+=(const Vec3& o) { return *this = *this + o; }
    Vec3& operator-=(const Vec3& o) { return *this = *this - o; }
    Vec3& operator*=(float s) { return *this = *this * s; }

    float SquareLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquareLength()); }
    // Zero stays zero.
    Vec3 Normalised() const {
        const float length = Length();
        return length > 1e-5f ? *this / length : Vec3{};
    }
    Vec2 Xy() const { return {x, y}; }
    Vec2 Xz() const { return {x, z}; }
    static float Dot(const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    // The order matters: x cross y is +z, y cross x is -z.
    static Vec3 Cross(const Vec3& a, const Vec3& b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    static float Distance(const Vec3& a, const Vec3& b) { return (a - b).Length(); }
    static Vec3 Lerp(const Vec3& a, const Vec3& b, float t) { return a + (b - a) * Clamp01(t); }
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;  // x, y: the lower left corner

    bool operator==(const Rect&) const = default;
    float XMax() const { return x + width; }
    float YMax() const { return y + height; }
    Vec2 Centre() const { return {x + width / 2, y + height / 2}; }
    Vec2 Size() const { return {width, height}; }
    // The left and lower edges belong to it, the others don't.
    bool Contains(Vec2 p) const { return p.x >= x && p.x < XMax() && p.y >= y && p.y < YMax(); }
    // Strict comparisons, so rectangles that merely share an edge don't overlap: one spanning 0 to
    // 10 and one from 10 to 20 fail at 10 < 10.
    bool Overlaps(const Rect& o) const {
        return o.x < XMax() && x < o.XMax() && o.y < YMax() && y < o.YMax();
    }
};

}  // namespace platform
