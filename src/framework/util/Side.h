/*
 * Translates a direction of the battle grid into its grid step, its cosine and sine, and its
 * horizontal and vertical parts, and turns it about. Those values come from one constant table,
 * read through RowOf with the enum's number as the row. Rotation and angle reckon with the number
 * itself, one step being 45 degrees, so the order of the enum carries meaning and the table must
 * follow it.
 */
#pragma once

#include <cstdint>

#include "platform/math/Vec.h"

namespace VelmorGames {

// The eight directions of the battle grid, counter-clockwise from the right.
enum class Side {
    Null = -1,
    Right,
    TopRight,
    Top,
    TopLeft,
    Left,
    BottomLeft,
    Bottom,
    BottomRight,
    Count,
};

namespace detail {
struct SideRow {
    Side m_side;
    platform::Int2 m_step;
    float m_cos, m_sin;
    Side m_horizontal, m_vertical;
};
inline constexpr float SIDE_SLANT = 0.7071f;  // battles count on just these four digits
inline constexpr SideRow SIDE_ROWS[] = {
    {Side::Right, {1, 0}, 1, 0, Side::Right, Side::Null},
    {Side::TopRight, {1, 1}, SIDE_SLANT, SIDE_SLANT, Side::Right, Side::Top},
    {Side::Top, {0, 1}, 0, 1, Side::Null, Side::Top},
    {Side::TopLeft, {-1, 1}, -SIDE_SLANT, SIDE_SLANT, Side::Left, Side::Top},
    {Side::Left, {-1, 0}, -1, 0, Side::Left, Side::Null},
    {Side::BottomLeft, {-1, -1}, -SIDE_SLANT, -SIDE_SLANT, Side::Left, Side::Bottom},
    {Side::Bottom, {0, -1}, 0, -1, Side::Null, Side::Bottom},
    {Side::BottomRight, {1, -1}, SIDE_SLANT, -SIDE_SLANT, Side::Right, Side::Bottom},
    {Side::Null, {0, 0}, 0, 0, Side::Null, Side::Null},
};
// Null is -1 and Count is 8, so both land on the last row, whose values are zero and Null.
constexpr const SideRow& RowOf(Side side) {
    const int index = static_cast<int>(side);
    return SIDE_ROWS[index >= 0 && index < 8 ? index : 8];
}
}  // namespace detail

constexpr platform::Int2 ToInt2(Side side) {
    return detail::RowOf(side).m_step;
}
constexpr int X(Side side) {
    return ToInt2(side).x;
}
constexpr int Y(Side side) {
    return ToInt2(side).y;
}
constexpr float Cos(Side side) {
    return detail::RowOf(side).m_cos;
}
constexpr float Sin(Side side) {
    return detail::RowOf(side).m_sin;
}
constexpr Side Horizontal(Side side) {
    return detail::RowOf(side).m_horizontal;
}
constexpr Side Vertical(Side side) {
    return detail::RowOf(side).m_vertical;
}
// Right 0, Top 2, Left 4 and Bottom 6 are the even ones.
constexpr bool IsStraight(Side side) {
    return static_cast<int>(side) >= 0 && static_cast<int>(side) % 2 == 0;
}
constexpr bool IsNotNull(Side side) {
    return side != Side::Null;
}
// The remainder of a negative number is negative in C++, hence the added 8: Right turned by -1
// gives -1, then 7, BottomRight.
constexpr Side RotateSide(Side side, int steps) {
    return static_cast<Side>(((static_cast<int>(side) + steps) % 8 + 8) % 8);
}
constexpr Side MirrorSide(Side side) {
    return RotateSide(side, 4);
}
constexpr float ToAngle(Side side) {
    return side == Side::Null ? 0.0f : static_cast<float>(side) * 45;
}

}  // namespace VelmorGames
