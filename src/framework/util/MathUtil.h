#pragma once

#include <string>
#include <string_view>

#include "platform/math/Vec.h"

namespace VelmorGames {

// Sums that battles and growth tables share. Angles are degrees in [0, 360), yaw 0 along +z and 90 along +x.
struct MathUtil {
    static constexpr float MATH_ONE_PI = 3.141593f;
    static constexpr float MATH_TOW_PI = 6.283186f;
    static constexpr float MATH_HALF_PI = 1.5707965f;
    static constexpr float MATH_QTR_PI = 0.78539824f;
    static constexpr float MATH_EIGHTH_PI = 0.39269912f;
    static constexpr float MATH_MIN_FLOAT = 1e-7f;
    static constexpr float MATH_ONE_CIRCLE_ANGLE = 360;
    static constexpr float MATH_HALF_CIRCLE_ANGLE = 180;
    static constexpr float MATH_QTR_CIRCLE_ANGLE = 90;
    static constexpr float MATH_EIGHTH_CIRCLE_ANGLE = 45;
    static constexpr float MATH_SIN_45_DEGREE = 0.7071068f;
    static constexpr float MATH_SIN_40_DEGREE = 0.64278764f;
    static constexpr float MATH_SIN_30_DEGREE = 0.5f;
    static constexpr float I2FP = 10000;
    static constexpr float FP2I = 0.0001f;
    static constexpr float TO_RADIANS = 0.017453292f;
    static constexpr float TO_DEGREES = 57.29578f;

    static int CeilToInt(float value);
    // To the next multiple. Throws std::invalid_argument unless `significance` is above 0.
    static int CeilToInt(float value, int significance);

    static float ClampAngle(float angle);
    static float CalcAngleYaw(const platform::Vec3& dir);
    static float CalcAnglePitch(const platform::Vec3& dir);
    static platform::Vec3 CalcDir(float yaw);
    // v2 plus the part of v1 - v2 along the x axis turned by `rot`.
    static platform::Vec3 CalcProject(const platform::Vec3& v1, const platform::Vec3& v2,
                                      const platform::Vec3& rot);
    static float CalcTriangleA(float angle, float c);
    static platform::Vec3 RotateVectorY(const platform::Vec3& vec, float angle);
    // Within the strip that begins at `startPoint` and runs `length` along the direction, `halfWidth` to each
    // side; heights may differ by `deltHeight`.
    static bool IsPointInDirRectangle(const platform::Vec3& point, const platform::Vec3& startPoint,
                                      const platform::Vec3& normallizeDir, float length, float halfWidth,
                                      float deltHeight);

    // What one level adds between base and top.
    static double GetGrowValue(int lvMax, double baseValue, double maxValue, int baseLevel);
    static int GetValue(int lvCur, int lvMax, int baseValue, int maxValue, int baseLevel);

    // From 1000 on in thousands, put into `format`: 12345 with "{0}K" is "12K".
    static std::string Format(int num, std::string_view format);
    static std::string FormatPrice(double price);
};

}  // namespace VelmorGames
