/*
 * Turns outlines into 8-bit coverage, and SVG path data into outlines that can be drawn. A
 * VectorPath reads its text once, when it is constructed, into a flat list of points and the index
 * of each contour's last point. Draw scales those into a FreeType outline and passes it to
 * Rasterise, the entry for ready-made outlines too. Rasterise fills the shape and, for a stroke,
 * adds the filled band around its edge. Paths have y down while outlines have y up in 1/64 pixel,
 * so Draw flips the sign of y. FontLibrary must exist before any of this and is made by the first
 * call that asks for it.
 */
#include "platform/text/Coverage.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <charconv>
#include <cmath>
#include <type_traits>

#include "platform/math/Vec.h"

namespace platform {

namespace {

constexpr float PI = 3.14159265f;

// Gives an empty bitmap for an outline without points or area, or with more than 4096 pixels on a
// side. The struct comes by value, but its point array is still the caller's.
CoverageBitmap Fill(FT_Outline outline) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    // Rounds outwards to whole pixels: the shift rounds down, and adding 63 first rounds up. From
    // xMin = -10 and xMax = 130 come -1 and 3, so four columns.
    const long x0 = box.xMin >> 6, y0 = box.yMin >> 6;
    const long x1 = (box.xMax + 63) >> 6, y1 = (box.yMax + 63) >> 6;
    CoverageBitmap out;
    if (outline.n_points == 0 || x1 <= x0 || y1 <= y0 || x1 - x0 > 4096 || y1 - y0 > 4096) return out;

    out.width = static_cast<int>(x1 - x0);
    out.height = static_cast<int>(y1 - y0);
    out.left = static_cast<int>(x0);
    out.top = static_cast<int>(y1);
    out.pixels.resize(size_t(out.width) * out.height);
    FT_Bitmap bitmap{};
    bitmap.width = static_cast<unsigned>(out.width);
    bitmap.rows = static_cast<unsigned>(out.height);
    // A positive pitch tells FreeType that the buffer begins with the top row, which is the order
    // `pixels` promises.
    bitmap.pitch = out.width;
    bitmap.buffer = out.pixels.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    // The bitmap's corner is at 0, 0, so the shape has to be moved there. This moves the caller's
    // points, and the opposite move below puts them back: Rasterise goes on to use the same
    // outline for the band.
    FT_Outline_Translate(&outline, -x0 * 64, -y0 * 64);
    FT_Outline_Get_Bitmap(FontLibrary(), &outline, &bitmap);
    FT_Outline_Translate(&outline, x0 * 64, y0 * 64);
    return out;
}

// The band of `radius` pixels to both sides of the outline.
CoverageBitmap Band(const FT_Outline& outline, float radius) {
    FT_Stroker stroker;
    if (FT_Stroker_New(FontLibrary(), &stroker) != 0) return {};
    FT_Stroker_Set(stroker, std::lround(radius * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    CoverageBitmap result;
    FT_UInt points = 0, contours = 0;
    FT_Outline copy = outline;
    // `false` reads each contour as closed, so the stroker makes a border on both sides of it. The
    // limits keep the counts within the short integers of an outline.
    if (FT_Stroker_ParseOutline(stroker, &copy, false) == 0 &&
        FT_Stroker_GetCounts(stroker, &points, &contours) == 0 && points < 32000 && contours < 32000) {
        FT_Outline band;
        if (FT_Outline_New(FontLibrary(), points, static_cast<FT_Int>(contours), &band) == 0) {
            // FT_Outline_New sets both counts to the room it made, and the export appends behind
            // what is counted. They must start from 0, or it would write past the arrays.
            band.n_points = 0;
            band.n_contours = 0;
            FT_Stroker_Export(stroker, &band);
            result = Fill(band);
            FT_Outline_Done(FontLibrary(), &band);
        }
    }
    FT_Stroker_Done(stroker);
    return result;
}

// SVG path data: a letter, then numbers; a missing letter repeats the last one.
class PathReader {
public:
    struct Command {
        char m_letter = 0;  // always a capital; 0 at the end, and at the first thing that isn't understood
        float m_numbers[7] = {};
    };

    explicit PathReader(std::string_view data) : m_at(data.data()), m_end(m_at + data.size()) {}

    // Small letters count from where the path has come to.
    Command Next(float x, float y) {
        // The caller passes the current point for each command, since the reader itself keeps only
        // its place in the text and the last letter.
        Skip();
        if (m_at == m_end) return {};
        if ((*m_at >= 'a' && *m_at <= 'z') || (*m_at >= 'A' && *m_at <= 'Z')) {
            m_letter = *m_at++;
        } else if (m_letter == 'M') {
            // Further pairs after a move are lines: "M0 0 9 0 9 9" reads as M, L, L. The case is
            // kept, so that pairs after "m" stay relative.
            m_letter = 'L';
        } else if (m_letter == 'm') {
            m_letter = 'l';
        }
        const bool isRelative = m_letter >= 'a';
        Command command{.m_letter = isRelative ? static_cast<char>(m_letter - 32) : m_letter};
        const char* const numbers = NumbersOf(command.m_letter);
        // A number before any letter also ends here, because m_letter is still 0 and has no entry.
        if (!numbers) return {};
        for (int i = 0; numbers[i]; ++i) {
            float& number = command.m_numbers[i];
            if (!(numbers[i] == 'f' ? ReadFlag(number) : ReadNumber(number))) return {};
            // Every pair of a curve counts from the point before the command, not from the pair
            // before it. Radii, angles and flags are never shifted.
            if (isRelative && numbers[i] == 'x') number += x;
            if (isRelative && numbers[i] == 'y') number += y;
        }
        // Without this, a number after Z would repeat Z, which takes no numbers, and the reader
        // would never move on. With 0 it ends the path.
        if (command.m_letter == 'Z') m_letter = 0;  // stands once
        return command;
    }

private:
    // A letter for each: a coordinate, a flag or another number. Null for an unknown command.
    static const char* NumbersOf(char letter) {
        return letter == 'Z'                                     ? ""
               : letter == 'M' || letter == 'L' || letter == 'T' ? "xy"
               : letter == 'H'                                   ? "x"
               : letter == 'V'                                   ? "y"
               : letter == 'C'                                   ? "xyxyxy"
               : letter == 'S' || letter == 'Q'                  ? "xyxy"
               : letter == 'A'                                   ? "nnnffxy"
                                                                 : nullptr;
    }

    void Skip() {
        while (m_at != m_end &&
               (*m_at == ' ' || *m_at == ',' || *m_at == '\n' || *m_at == '\t' || *m_at == '\r'))
            ++m_at;
    }
    bool ReadNumber(float& number) {
        Skip();
        // from_chars takes a minus sign but no plus. It stops at the first character that can't
        // belong to the number, so "10-5" gives 10 and then -5 with no space between.
        if (m_at != m_end && *m_at == '+') ++m_at;
        const auto [stop, error] = std::from_chars(m_at, m_end, number);
        if (error != std::errc()) return false;
        m_at = stop;
        return true;
    }
    bool ReadFlag(float& flag) {  // may stand without a space before the next number
        Skip();
        if (m_at == m_end || (*m_at != '0' && *m_at != '1')) return false;
        // Takes one character only: from "0110" an arc gets the flags 0 and 1, and then 10 as its
        // x.
        flag = *m_at++ == '1' ? 1.0f : 0.0f;
        return true;
    }

    const char* m_at;
    const char* m_end;
    char m_letter = 0;
};

}  // namespace

FT_LibraryRec_* FontLibrary() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

CoverageBitmap Rasterise(const FT_Outline_& outline, float stroke) {
    CoverageBitmap inner = Fill(outline);
    if (stroke <= 0) return inner;
    CoverageBitmap grown = Band(outline, stroke);
    // No band could be made, so the plain shape is better than nothing.
    if (grown.pixels.empty()) return inner;
    for (int y = 0; y < inner.height; ++y) {
        // Both tops are measured upwards but rows count downwards. With inner.top = 10 and
        // grown.top = 12, row 0 of the shape is row 2 of the band.
        const int row = y + grown.top - inner.top;
        if (row < 0 || row >= grown.height) continue;
        for (int x = 0; x < inner.width; ++x) {
            const int column = x + inner.left - grown.left;
            if (column < 0 || column >= grown.width) continue;
            uint8_t& pixel = grown.pixels[size_t(row) * grown.width + column];
            // Along the edge a pixel may be covered by both, and 200 + 100 would wrap round in a
            // byte; it is held at 255.
            const int sum = pixel + inner.pixels[size_t(y) * inner.width + x];
            pixel = static_cast<uint8_t>(std::min(sum, 255));
        }
    }
    return grown;
}

// ---- Paths

VectorPath::VectorPath(std::string_view data) {
    PathReader reader(data);
    float x = 0, y = 0, startX = 0, startY = 0;
    float controlX = 0, controlY = 0;  // of the last curve, for S and T
    char last = 0;
    const auto line = [&](float toX, float toY) {
        x = toX;
        y = toY;
        m_points.push_back({x, y, FT_CURVE_TAG_ON});
    };
    const auto close = [&] {
        const int end = static_cast<int>(m_points.size()) - 1;
        // A contour begins right after the end of the one before. One with fewer than three points
        // has no area, and its points are taken out again so that the next contour doesn't inherit
        // them.
        const int first = m_ends.empty() ? 0 : m_ends.back() + 1;
        if (end - first >= 2) {
            m_ends.push_back(end);
        } else {
            m_points.resize(static_cast<size_t>(first));
        }
    };
    for (;;) {
        const auto [kind, v] = reader.Next(x, y);
        if (!kind) break;
        // After Z a path may go on from where it started.
        if (last == 'Z' && kind != 'M' && kind != 'Z') line(x, y);
        // Only a curve directly before lends S or T its control point; after any other command
        // they start from the current point itself.
        const bool wasCubic = last == 'C' || last == 'S', wasQuadratic = last == 'Q' || last == 'T';
        switch (kind) {
            case 'Z':
                close();
                x = startX;
                y = startY;
                break;
            case 'M':
                // A new move ends an open contour as Z would, since filling needs closed ones.
                if (last && last != 'Z') close();
                line(v[0], v[1]);
                startX = x;
                startY = y;
                break;
            case 'L':
                line(v[0], v[1]);
                break;
            case 'H':
                line(v[0], y);
                break;
            case 'V':
                line(x, v[0]);
                break;
            case 'C':
                Curve(v[0], v[1], v[2], v[3], v[4], v[5]);
                controlX = v[2], controlY = v[3], x = v[4], y = v[5];
                break;
            case 'S':
                // The last control point mirrored in the current point, so that the curve runs on
                // smoothly: with x = 10 and controlX = 8 it is 12.
                Curve(wasCubic ? 2 * x - controlX : x, wasCubic ? 2 * y - controlY : y, v[0], v[1], v[2],
                      v[3]);
                controlX = v[0], controlY = v[1], x = v[2], y = v[3];
                break;
            case 'Q':
            case 'T': {
                if (kind == 'Q') {
                    controlX = v[0], controlY = v[1];
                } else {
                    controlX = wasQuadratic ? 2 * x - controlX : x;
                    controlY = wasQuadratic ? 2 * y - controlY : y;
                }
                const float toX = kind == 'Q' ? v[2] : v[0], toY = kind == 'Q' ? v[3] : v[1];
                // The same quadratic curve written as a cubic one, with control points two thirds
                // of the way to the single one. From 0 to 60 with the control at 30 they are 20
                // and 40.
                Curve(x + (controlX - x) * 2 / 3, y + (controlY - y) * 2 / 3, toX + (controlX - toX) * 2 / 3,
                      toY + (controlY - toY) * 2 / 3, toX, toY);
                x = toX, y = toY;
                break;
            }
            case 'A':
                Arc(x, y, v[0], v[1], v[2], v[3] != 0, v[4] != 0, v[5], v[6]);
                x = v[5], y = v[6];
                break;
        }
        last = kind;
    }
    if (last && last != 'Z') close();
}

void VectorPath::Curve(float x1, float y1, float x2, float y2, float x, float y) {
    // The curve's start isn't stored here: it is the last point already in the list. FreeType
    // expects exactly two control points between points on the curve.
    m_points.push_back({x1, y1, FT_CURVE_TAG_CUBIC});
    m_points.push_back({x2, y2, FT_CURVE_TAG_CUBIC});
    m_points.push_back({x, y, FT_CURVE_TAG_ON});
}

void VectorPath::Arc(float fromX, float fromY, float rx, float ry, float turn, bool large, bool sweep,
                     float x, float y) {
    rx = std::fabs(rx);
    ry = std::fabs(ry);
    // A flat ellipse becomes a straight line. Both this and equal ends would divide by 0 further
    // down.
    if (rx < 1e-6f || ry < 1e-6f || (fromX == x && fromY == y)) {
        m_points.push_back({x, y, FT_CURVE_TAG_ON});
        return;
    }
    // From the two ends to the centre, in the ellipse's own axes.
    const float c = std::cos(turn * PI / 180), s = std::sin(turn * PI / 180);
    const float halfX = (fromX - x) / 2, halfY = (fromY - y) / 2;
    const float px = c * halfX + s * halfY, py = -s * halfX + c * halfY;
    const float tooSmall = px * px / (rx * rx) + py * py / (ry * ry);
    // The ellipse can't reach both ends, so it grows until it just does. Ends 20 apart with radii
    // of 5 give 100 / 25 = 4, and both radii double to 10.
    if (tooSmall > 1) {
        rx *= std::sqrt(tooSmall);
        ry *= std::sqrt(tooSmall);
    }
    const float below = rx * rx * py * py + ry * ry * px * px;
    // Rounding can bring the difference slightly below 0, above all after the radii have grown,
    // and the root would then be NaN.
    float k = std::sqrt(std::max(0.0f, (rx * rx * ry * ry - below) / below));
    // Two ellipses pass through both ends; the flags choose the centre by this sign.
    if (large == sweep) k = -k;
    const float cx = k * rx * py / ry, cy = -k * ry * px / rx;
    const float centreX = c * cx - s * cy + (fromX + x) / 2, centreY = s * cx + c * cy + (fromY + y) / 2;
    const float begin = std::atan2((py - cy) / ry, (px - cx) / rx);
    float angle = std::atan2((-py - cy) / ry, (-px - cx) / rx) - begin;
    // Brings the angle to the side that `sweep` asks for: -90 degrees with sweep becomes 270.
    if (sweep && angle < 0) angle += 2 * PI;
    if (!sweep && angle > 0) angle -= 2 * PI;

    // At most a quarter turn for each curve, so that it stays close to the ellipse. The small
    // deduction keeps a rounded 90 degrees from becoming two pieces; 200 degrees take three.
    const int pieces = std::max(1, static_cast<int>(std::ceil(std::fabs(angle) / (PI / 2) - 1e-3f)));
    // How far the control points lie along the tangent on a unit circle, about 0.552 for a
    // quarter. It has the sign of `step`, so it suits both directions.
    const float step = angle / static_cast<float>(pieces), reach = 4.0f / 3 * std::tan(step / 4);
    const auto place = [&](float u, float v) {
        return Vec2{centreX + c * rx * u - s * ry * v, centreY + s * rx * u + c * ry * v};
    };
    for (int i = 0; i < pieces; ++i) {
        const float a = begin + step * static_cast<float>(i), b = a + step;
        const auto p1 = place(std::cos(a) - reach * std::sin(a), std::sin(a) + reach * std::cos(a));
        const auto p2 = place(std::cos(b) + reach * std::sin(b), std::sin(b) - reach * std::cos(b));
        // The last piece ends exactly where the path said, so that rounding leaves no gap before
        // the next command.
        const auto p3 = i + 1 == pieces ? Vec2{x, y} : place(std::cos(b), std::sin(b));
        Curve(p1.x, p1.y, p2.x, p2.y, p3.x, p3.y);
    }
}

CoverageBitmap VectorPath::Draw(float scale, float stroke) const {
    // FreeType's outline counts its points in a short integer.
    if (m_ends.empty() || m_points.size() > 32000) return {};
    std::vector<FT_Vector> points;
    // Signed or not, as the library's version has them.
    std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags;
    std::vector<std::remove_pointer_t<decltype(FT_Outline::contours)>> ends;
    points.reserve(m_points.size());
    for (const Point& p : m_points) {
        // With a scale of 2 the point 3, 5 becomes 384, -640.
        points.push_back({std::lround(p.x * scale * 64), std::lround(-p.y * scale * 64)});
        tags.push_back(p.tag);
    }
    for (const int end : m_ends)
        ends.push_back(static_cast<decltype(ends)::value_type>(end));
    // The outline only borrows the three lists, which must live until Rasterise returns.
    FT_Outline outline{};
    outline.n_contours = static_cast<short>(ends.size());
    outline.n_points = static_cast<short>(points.size());
    outline.points = points.data();
    outline.tags = tags.data();
    outline.contours = ends.data();
    return Rasterise(outline, stroke);
}

}  // namespace platform
