/*
 * Multiplies, inverts and applies 4 by 4 matrices and builds those for objects and cameras. The
 * number at a row and column is m[column * 4 + row], so the lists in the builders below read
 * column by column, with the shift in the last four. A projection times a view times an object's
 * matrix takes the object's points to the screen's range of -1 to 1 once Project has divided.
 */
#include "platform/math/Matrix4.h"

#include <utility>

namespace platform {

Matrix4 Matrix4::operator*(const Matrix4& inner) const {
    Matrix4 out;
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 4; ++row) {
            float sum = 0;
            for (int k = 0; k < 4; ++k)
                sum += m[k * 4 + row] * inner.m[column * 4 + k];
            out.m[column * 4 + row] = sum;
        }
    }
    return out;
}

// Leaves the bottom row out, so a perspective matrix needs Project instead.
Vec3 Matrix4::Point(const Vec3& p) const {
    return Vector(p) + Translation();
}

// For directions and offsets: the shift doesn't apply.
Vec3 Matrix4::Vector(const Vec3& v) const {
    return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
            m[2] * v.x + m[6] * v.y + m[10] * v.z};
}

Vec3 Matrix4::Project(const Vec3& p, float* depth) const {
    // For a Perspective matrix this is z, the distance into the picture. Behind the camera it is
    // negative and the division mirrors x and y, so callers who may have such points must look at
    // `depth`.
    const float w = m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
    if (depth) *depth = w;
    // With w 0 the point comes back undivided.
    return w == 0 ? Point(p) : Point(p) / w;
}

Matrix4 Matrix4::Inverse() const {
    // Gauss and Jordan, with the largest remaining number as the pivot.
    float a[4][8];
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            // Here the first index is the row, unlike in m. The right half starts as the identity
            // and ends as the inverse.
            a[row][column] = m[column * 4 + row];
            a[row][column + 4] = row == column ? 1.0f : 0.0f;
        }
    }
    for (int i = 0; i < 4; ++i) {
        int best = i;
        // Only rows from i down are candidates, as those above already hold the pivots of earlier
        // columns.
        for (int row = i + 1; row < 4; ++row) {
            if (std::fabs(a[row][i]) > std::fabs(a[best][i])) best = row;
        }
        // No usable pivot is left in this column, so the matrix flattens space.
        if (std::fabs(a[best][i]) < 1e-12f) return {};
        for (int k = 0; k < 8; ++k)
            std::swap(a[i][k], a[best][k]);
        const float pivot = a[i][i];
        for (int k = 0; k < 8; ++k)
            a[i][k] /= pivot;
        for (int row = 0; row < 4; ++row) {
            const float factor = a[row][i];
            // The pivot's own row must stay, or it would be subtracted from itself.
            if (row == i || factor == 0) continue;
            for (int k = 0; k < 8; ++k)
                a[row][k] -= factor * a[i][k];
        }
    }
    Matrix4 out;
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column)
            out.m[column * 4 + row] = a[row][column + 4];
    }
    return out;
}

// Scales, then turns, then shifts: scale 2 and position 10 along x take a point at 1 to 12.
Matrix4 Matrix4::From(const Vec3& position, const Quaternion& turn, const Vec3& scale) {
    const Vec3 x = turn.Rotate({scale.x, 0, 0}), y = turn.Rotate({0, scale.y, 0}),
               z = turn.Rotate({0, 0, scale.z});
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

// The inverse of From(eye, turn) without the general method: the axes lie in the rows, which
// undoes a turn of unit length. An unturned eye at z -5 sees the origin at depth 5.
Matrix4 Matrix4::View(const Vec3& eye, const Quaternion& turn) {
    const Vec3 x = turn.Rotate({1, 0, 0}), y = turn.Rotate({0, 1, 0}), z = turn.Rotate({0, 0, 1});
    return {{x.x, y.x, z.x, 0, x.y, y.y, z.y, 0, x.z, y.z, z.z, 0, -Vec3::Dot(x, eye), -Vec3::Dot(y, eye),
             -Vec3::Dot(z, eye), 1}};
}

Matrix4 Matrix4::Perspective(float fieldOfView, float aspect, float nearest, float farthest) {
    // Degrees times pi / 360 is half the angle in radians; 90 degrees give t = 1.
    const float t = 1 / std::tan(fieldOfView * 3.14159265f / 360), depth = farthest - nearest;
    // The 1 in the third column puts z into w. With planes at 1 and 3, z 1 gives (2 - 3) / 1 = -1
    // and z 3 gives (6 - 3) / 3 = 1. The planes must differ.
    return {{t / aspect, 0, 0, 0, 0, t, 0, 0, 0, 0, (farthest + nearest) / depth, 1, 0, 0,
             -2 * farthest * nearest / depth, 0}};
}

Matrix4 Matrix4::Orthographic(float halfHeight, float aspect, float nearest, float farthest) {
    const float depth = farthest - nearest;
    // w stays 1, so size doesn't depend on depth. With halfHeight 5 and aspect 2, the upper right
    // corner is at (10, 5).
    return {{1 / (halfHeight * aspect), 0, 0, 0, 0, 1 / halfHeight, 0, 0, 0, 0, 2 / depth, 0, 0, 0,
             -(farthest + nearest) / depth, 1}};
}

}  // namespace platform
