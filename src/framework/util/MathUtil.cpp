/*
 * Angle, vector and growth calculations without state, plus short number texts made with Format.
 * Directions lie in the xz plane with y up, and the angle functions bring their results into one
 * circle through ClampAngle.
 */
#include "framework/util/MathUtil.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "framework/util/Format.h"
#include "platform/math/Quaternion.h"

namespace VelmorGames {

using platform::Vec3;

int MathUtil::CeilToInt(float value) {
    return static_cast<int>(std::ceil(value));
}

int MathUtil::CeilToInt(float value, int significance) {
    if (significance <= 0) throw std::invalid_argument("Significance can not be less than zero.");
    // 12 with a significance of 5 is 2.4 steps, rounded up to 3, so 15.
    return significance * CeilToInt(value / static_cast<float>(significance));
}

float MathUtil::ClampAngle(float angle) {
    if (angle >= 0 && angle < MATH_ONE_CIRCLE_ANGLE) return angle;
    // fmod keeps the sign of the angle: -30 stays -30 and becomes 330, while 750 becomes 30.
    const float rest = std::fmod(angle, MATH_ONE_CIRCLE_ANGLE);
    const float wrapped = rest < 0 ? rest + MATH_ONE_CIRCLE_ANGLE : rest;
    // A tiny negative angle rounds to the full circle.
    return wrapped < MATH_ONE_CIRCLE_ANGLE ? wrapped : 0;
}

// Both in double precision: rounded from that, an angle is the same on every machine. What C libraries give for a
// float differs in its last bit.
float MathUtil::CalcAngleYaw(const Vec3& dir) {
    const auto angle = static_cast<float>(std::atan2(double{dir.z}, double{dir.x}));
    // atan2 counts from +x towards +z, yaw from +z towards +x; taking it from 90 turns one into
    // the other.
    return ClampAngle(90 - angle * TO_DEGREES);
}

float MathUtil::CalcAnglePitch(const Vec3& dir) {
    // Needs a direction of length 1, as asin takes the height alone. Upwards is negative: a y of
    // 0.5 gives -30, returned as 330.
    const auto angle = static_cast<float>(std::asin(double{dir.y}));
    return ClampAngle(-angle * TO_DEGREES);
}

// The reverse of CalcAngleYaw for flat directions: yaw 90 gives angle 0 and so +x.
Vec3 MathUtil::CalcDir(float yaw) {
    const float angle = ClampAngle(90 - yaw) * TO_RADIANS;
    return {std::cos(angle), 0, std::sin(angle)};
}

Vec3 MathUtil::CalcProject(const Vec3& v1, const Vec3& v2, const Vec3& rot) {
    const Vec3 axis = platform::Quaternion::FromAngles(rot).Rotate({1, 0, 0});
    return v2 + axis * Vec3::Dot(v1 - v2, axis);
}

float MathUtil::CalcTriangleA(float angle, float c) {
    return std::sin(angle * TO_RADIANS) * c;
}

Vec3 MathUtil::RotateVectorY(const Vec3& vec, float angle) {
    const float s = std::sin(angle * TO_RADIANS), k = std::cos(angle * TO_RADIANS);
    return {vec.z * s + vec.x * k, vec.y, vec.z * k - vec.x * s};
}

bool MathUtil::IsPointInDirRectangle(const Vec3& point, const Vec3& startPoint, const Vec3& normallizeDir,
                                     float length, float halfWidth, float deltHeight) {
    const Vec3 way = point - startPoint;
    if (std::fabs(way.y) > deltHeight) return false;
    const Vec3 flat{way.x, 0, way.z};
    // A quick way out: nothing in the strip is farther away than its far corners.
    if (flat.SquareLength() >= length * length + halfWidth * halfWidth) return false;
    const float squareDir = normallizeDir.SquareLength();
    const float ahead = Vec3::Dot(flat, normallizeDir);
    if (ahead < 0) return false;
    // Dividing by the squared length makes the projection right for directions that aren't of
    // length 1.
    const Vec3 along = squareDir > 0 ? normallizeDir * (ahead / squareDir) : Vec3{};
    return along.SquareLength() <= length * length && (flat - along).SquareLength() <= halfWidth * halfWidth;
}

double MathUtil::GetGrowValue(int lvMax, double baseValue, double maxValue, int baseLevel) {
    // Equal levels would divide by zero.
    if (lvMax == baseLevel || maxValue - baseValue <= 0) return 0;
    return (maxValue - baseValue) / (lvMax - baseLevel);
}

int MathUtil::GetValue(int lvCur, int lvMax, int baseValue, int maxValue, int baseLevel) {
    // The top level returns its value as given, untouched by rounding.
    if (lvCur == lvMax) return maxValue;
    if (lvCur == baseLevel) return baseValue;
    const double grown = GetGrowValue(lvMax, baseValue, maxValue, baseLevel) * (lvCur - baseLevel);
    // Rounds up: from 100 at level 1 to 200 at level 10, level 5 adds 44.4 and gives 145.
    return baseValue + static_cast<int>(std::ceil(grown));
}

std::string MathUtil::Format(int num, std::string_view format) {
    if (num < 1000) return VelmorGames::Format("{0:N0}", num);
    // Whole division cuts off the rest, so 1999 counts as 1.
    return VelmorGames::Format(format, VelmorGames::Format("{0:N0}", num / 1000));
}

std::string MathUtil::FormatPrice(double price) {
    return VelmorGames::Format("¥{0}", price);
}

}  // namespace VelmorGames
