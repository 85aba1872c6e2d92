/*
 * Represents turns as quaternions: combines them, applies them to vectors, converts them from and
 * to angles and blends between two. Rotate and Angles expect unit length, which AboutAxis gives
 * for an axis that has a direction and which Look and Lerp restore through Normalised. FromAngles
 * and Angles share one order of turns and have to change together.
 */
#include "platform/math/Quaternion.h"

#include <algorithm>

namespace platform {

namespace {
constexpr float DEGREES = 57.29577951f;
// Takes angles from asin and atan2, at most half a turn either way, so adding 360 once is enough.
// A result within 0.0001 of 360 reads as 0, so that rounding doesn't show as a full turn.
float Positive(float radians) {
    float degrees = radians * DEGREES;
    if (degrees < 0) degrees += 360;
    return degrees >= 360 || std::fabs(degrees - 360) < 1e-4f ? 0.0f : degrees;
}
}  // namespace

// Turns by `o` first, then by this one; swapping them gives another turn in general.
Quaternion Quaternion::operator*(const Quaternion& o) const {
    return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y - x * o.z + y * o.w + z * o.x,
            w * o.z + x * o.y - y * o.x + z * o.w, w * o.w - x * o.x - y * o.y - z * o.z};
}

// Equals the product of the quaternion, v and the conjugate, at the cost of two cross products.
Vec3 Quaternion::Rotate(const Vec3& v) const {
    const Vec3 axis{x, y, z};
    const Vec3 twice = Vec3::Cross(axis, v) * 2;
    return v + twice * w + Vec3::Cross(axis, twice);
}

Quaternion Quaternion::Normalised() const {
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    // Too short to have a direction: the default quaternion is returned instead of dividing by
    // almost 0.
    return length > 1e-6f ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

Vec3 Quaternion::Angles() const {
    const float sinPitch = std::clamp(2 * (w * x - y * z), -1.0f, 1.0f);
    // The limit is reached about 0.26 degrees from the vertical; from there pitch reads as exactly
    // 90 or 270.
    if (std::fabs(sinPitch) > 0.99999f) {  // straight up or down: yaw and roll are the same turn
        const float yaw = std::atan2(-2 * (x * z - w * y), 1 - 2 * (y * y + z * z));
        return {Positive(std::copysign(3.14159265f / 2, sinPitch)), Positive(yaw), 0};
    }
    return {Positive(std::asin(sinPitch)), Positive(std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y))),
            Positive(std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z)))};
}

Quaternion Quaternion::FromAngles(const Vec3& degrees) {
    // The rightmost applies first: z, then x, then y, as in Affine::FromParts.
    return AboutAxis({0, 1, 0}, degrees.y) * AboutAxis({1, 0, 0}, degrees.x) *
           AboutAxis({0, 0, 1}, degrees.z);
}

Quaternion Quaternion::AboutAxis(const Vec3& axis, float degrees) {
    const Vec3 unit = axis.Normalised();
    // A quaternion holds half the angle: 90 degrees about y give y and w of about 0.707.
    const float half = degrees / DEGREES / 2, s = std::sin(half);
    return {unit.x * s, unit.y * s, unit.z * s, std::cos(half)};
}

Quaternion Quaternion::Look(const Vec3& forward, const Vec3& up) {
    const Vec3 f = forward.Normalised();
    if (f == Vec3{}) return {};
    Vec3 r = Vec3::Cross(up, f).Normalised();
    // `up` is no help when it is parallel to `forward` or zero. Looking straight up or down, the
    // substitute keeps the right side at +x; otherwise the y axis serves as up.
    if (r == Vec3{})
        r = Vec3::Cross(std::fabs(f.y) > 0.9f ? Vec3{0, 0, f.y > 0 ? -1.0f : 1.0f} : Vec3{0, 1, 0}, f)
                .Normalised();
    const Vec3 u = Vec3::Cross(f, r);
    // From the matrix with columns r, u, f; the largest part is worked out first to stay exact.
    const float trace = r.x + u.y + f.z;
    Quaternion q;
    // In each branch the part set to s / 4 is the one found by the root. A half turn about y has
    // trace -1, so this formula would divide by 0; the third branch gets s = 4 and (0, 1, 0, 0).
    if (trace > 0) {
        const float s = std::sqrt(trace + 1) * 2;
        q = {(u.z - f.y) / s, (f.x - r.z) / s, (r.y - u.x) / s, s / 4};
    } else if (r.x > u.y && r.x > f.z) {
        const float s = std::sqrt(1 + r.x - u.y - f.z) * 2;
        q = {s / 4, (u.x + r.y) / s, (f.x + r.z) / s, (u.z - f.y) / s};
    } else if (u.y > f.z) {
        const float s = std::sqrt(1 + u.y - r.x - f.z) * 2;
        q = {(u.x + r.y) / s, s / 4, (f.y + u.z) / s, (f.x - r.z) / s};
    } else {
        const float s = std::sqrt(1 + f.z - r.x - u.y) * 2;
        q = {(f.x + r.z) / s, (f.y + u.z) / s, s / 4, (r.y - u.x) / s};
    }
    return q.Normalised();
}

// Follows the arc at an even pace, not a straight line: halfway from no turn to 90 degrees about
// y, both weights are about 0.541 and the result is 45 degrees.
Quaternion Quaternion::Lerp(const Quaternion& from, const Quaternion& to, float t) {
    t = Clamp01(t);
    const float dot = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
    const float angle = std::acos(std::min(std::fabs(dot), 1.0f));
    float a = 1 - t, b = t;
    // Below this the sines are almost 0 and the plain weights are close enough.
    if (angle > 1e-3f) {
        a = std::sin((1 - t) * angle) / std::sin(angle);
        b = std::sin(t * angle) / std::sin(angle);
    }
    // A quaternion and its negative are the same turn; flipping one takes the shorter way round.
    if (dot < 0) b = -b;
    return Quaternion{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b,
                      from.w * a + to.w * b}
        .Normalised();
}

}  // namespace platform
