/*
 * Prepares a draw list for the graphics card, and finds which pixels may differ between two lists.
 * UiBatches::Sort goes through the records from the top one down and hands what is on screen to
 * Cut, which takes away what the covers found so far hide and appends the rest to m_pieces. It
 * then walks the pieces backwards, in painting order, where BatchFor picks a batch for each, and
 * once more to place the records batch by batch. The results hold until the next Sort, and the
 * batches point to the list's textures.
 */
#include "platform/render/UiBatches.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/graphics/Texture.h"
#include "platform/render/UiDrawList.h"

namespace platform {

namespace {

constexpr size_t MOST_PASSED = 24;                      // batches that a shape may be drawn before
constexpr int LEAST_INSIDE = 1024, LEAST_COVER = 2048;  // pixels that are worth another record
constexpr size_t MOST_COVERS = 160;                     // three cloths on the map have 120

// Without a call for each of some ten thousand numbers a picture.
int Down(float v) {
    v = std::clamp(v, -1e6f, 1e6f);
    const int whole = static_cast<int>(v);
    // The cast cuts towards zero, so negative fractions need one less: -2.5 gives -2, then -3. The
    // clamp before it keeps the value within what an int can hold.
    return whole - (v < static_cast<float>(whole) ? 1 : 0);
}
int Up(float v) {
    return -Down(-v);
}
bool IsTriangle(UiKind kind) {
    return kind == UiKind::Triangle || kind == UiKind::PictureTriangle;
}
// Not turned, slanted or mirrored. Triangles are out because their axis fields hold corners.
bool IsUpright(const UiRecord& r) {
    return !IsTriangle(KindOf(r)) && r.xAxisY == 0 && r.yAxisX == 0 && r.xAxisX > 0 && r.yAxisY > 0;
}

// The largest simple part of a box without borders, edges and round corners.
PixelArea InsideOf(const UiRecord& r, const PixelArea& area) {
    const float radius = static_cast<float>(r.radiusBorder & 65535) / 16,
                border = static_cast<float>(r.radiusBorder >> 16) / 16 + r.pixel,
                edge = static_cast<float>(r.edgeSoft & 65535) / 16;
    // A square corner fits into a round one if it moves in by 1 - 1/sqrt(2), about 0.293, of the
    // radius; 0.3 is just enough. A radius of 20 without a border gives 6, plus a little for
    // `pixel`.
    const float inset = border + 0.3f * std::max(0.0f, radius - border);
    const float width = (r.halfWidth - inset) * r.xAxisX, low = (r.halfHeight - inset) * r.yAxisY,
                high = (r.halfHeight - inset - edge) * r.yAxisY;
    return {std::max(area.x0, Up(r.originX - width)), std::max(area.y0, Up(r.originY - low)),
            std::min(area.x1, Down(r.originX + width)), std::min(area.y1, Down(r.originY + high))};
}

// Upright and no smaller than it was made, as it is, with corners.
bool IsPlain(const UiRecord& r, const Texture& texture) {
    const auto texels = [&](int shift, int size) {
        const auto at = [&](uint32_t uv) { return static_cast<float>(uv >> shift & 65535) / 65535; };
        return std::fabs(at(r.uvTo) - at(r.uvFrom)) * static_cast<float>(size);
    };
    // Leeway for coordinates rounded to 16 bits: a shape 200 pixels wide may show up to 203
    // texels.
    constexpr float ROUNDING = 1.01f;
    return IsUpright(r) && (r.radiusBorder & 65535) == 0 && (r.flags >> UiRecord::GREY_SHIFT & 255) == 0 &&
           texels(0, texture.Width()) <= (r.right - r.left) * r.xAxisX * ROUNDING + 1 &&
           texels(16, texture.Height()) <= (r.top - r.bottom) * r.yAxisY * ROUNDING + 1;
}

}  // namespace

PixelArea AreaOf(const UiRecord& r, const PixelArea& screen) {
    float x0, y0, x1, y1;
    if (IsTriangle(KindOf(r))) {
        x0 = std::min({r.originX, r.xAxisX, r.yAxisX}), x1 = std::max({r.originX, r.xAxisX, r.yAxisX});
        y0 = std::min({r.originY, r.xAxisY, r.yAxisY}), y1 = std::max({r.originY, r.xAxisY, r.yAxisY});
    } else {
        // Each axis adds its own least and greatest share, which gives the bounds of a turned
        // shape too.
        const auto span = [&](float origin, float x, float y, float& low, float& high) {
            low = origin + std::min(x * r.left, x * r.right) + std::min(y * r.bottom, y * r.top);
            high = origin + std::max(x * r.left, x * r.right) + std::max(y * r.bottom, y * r.top);
        };
        span(r.originX, r.xAxisX, r.yAxisX, x0, x1);
        span(r.originY, r.xAxisY, r.yAxisY, y0, y1);
    }
    const PixelArea whole{Down(x0), Down(y0), Up(x1), Up(y1)};
    return whole.Within(screen).Within(
        {static_cast<int>(r.clipFrom & 65535), static_cast<int>(r.clipFrom >> 16),
         static_cast<int>(r.clipTo & 65535), static_cast<int>(r.clipTo >> 16)});
}

PixelArea OpaqueAreaOf(const UiRecord& record, const PixelArea& screen) {
    // The alphas are the top bytes; their AND is 255 only if both are.
    const bool isOpaque = (record.colourTop & record.colourBottom) >> 24 == 255;
    if (!isOpaque || KindOf(record) != UiKind::Box || !IsUpright(record)) return {};
    const PixelArea area = AreaOf(record, screen);
    if (record.radiusBorder != 0 || (record.edgeSoft & 65535) != 0) return InsideOf(record, area);
    // A plain one covers each pixel that lies in it as a whole.
    const float width = record.halfWidth * record.xAxisX, height = record.halfHeight * record.yAxisY;
    return area.Within({Up(record.originX - width), Up(record.originY - height), Down(record.originX + width),
                        Down(record.originY + height)});
}

// Both lists are walked side by side. Where they part, one of them is followed until they agree again: a
// number that appears leaves all that is painted after it as it was.
void AddChange(const std::vector<UiRecord>& before, const std::vector<UiRecord>& now, const PixelArea& screen,
               PixelTiles& change) {
    // Byte by byte. Equal values in different bytes, such as 0 and -0, merely cause a needless
    // redraw.
    const auto isSame = [](const UiRecord& a, const UiRecord& b) {
        return std::memcmp(&a, &b, sizeof a) == 0;
    };
    // How many come before the next one like that; 0 if there is none nearby.
    const auto countUpTo = [&](const UiRecord& wanted, const std::vector<UiRecord>& all, size_t from) {
        constexpr size_t FARTHEST = 64;
        for (size_t n = 1; n < std::min(FARTHEST, all.size() - from); ++n) {
            if (isSame(all[from + n], wanted)) return n;
        }
        return size_t{0};
    };
    size_t i = 0, k = 0;
    // Old and new areas both count: one has to lose its shape, the other to get it.
    const auto pass = [&](size_t gone, size_t come) {
        for (; gone > 0; --gone)
            change.Add(AreaOf(before[i++], screen));
        for (; come > 0; --come)
            change.Add(AreaOf(now[k++], screen));
    };
    while (i < before.size() && k < now.size()) {
        if (isSame(before[i], now[k])) {
            ++i, ++k;
            continue;
        }
        const bool isNextSame =
            i + 1 < before.size() && k + 1 < now.size() && isSame(before[i + 1], now[k + 1]);
        // With A, B before and A, X, Y, B now, B is found two further on: X and Y are added, and
        // both lists agree again at B.
        const size_t come = isNextSame ? 0 : countUpTo(before[i], now, k);
        const size_t gone = isNextSame || come > 0 ? 0 : countUpTo(now[k], before, i);
        // If neither is found, one is passed on both sides, so the loop always moves on.
        come + gone > 0 ? pass(gone, come) : pass(1, 1);
    }
    pass(before.size() - i, now.size() - k);
}

// Adds what is left of a piece under the covers from `cover` on.
void UiBatches::Cut(const Piece& piece, const PixelArea& inside, size_t cover) {
    const PixelArea& a = piece.area;
    // Four parts that don't overlap: the full rows before and after the hole, and what is left and
    // right of it. An area of 100 by 100 with a hole from 20 to 60 both ways gives 2000 + 800 +
    // 1600 + 4000 pixels, all but the hole's 1600.
    const auto around = [&](const PixelArea& hole, const auto& add) {
        const PixelArea parts[] = {{a.x0, a.y0, a.x1, hole.y0},
                                   {a.x0, hole.y0, hole.x0, hole.y1},
                                   {hole.x1, hole.y0, a.x1, hole.y1},
                                   {a.x0, hole.y1, a.x1, a.y1}};
        for (const PixelArea& part : parts) {
            if (part.Count() == 0) continue;
            Piece rest = piece;
            rest.area = part;
            rest.isCut = true;
            add(rest);
        }
    };
    for (; cover < m_covers.size(); ++cover) {
        const PixelArea common = a.Within(m_covers[cover]);
        const int hidden = common.Count();
        if (hidden == a.Count()) return;
        // Here isCut, as Sort sets it, tells whether the piece may be cut at all. One that may not
        // is dropped if wholly hidden, and otherwise kept whole.
        if (hidden < LEAST_COVER || !piece.isCut) continue;
        return around(common, [&](const Piece& rest) { Cut(rest, inside, cover + 1); });
    }
    const PixelArea common = a.Within(inside);
    if (common.Count() < LEAST_INSIDE) {
        m_pieces.push_back(piece);
        return;
    }
    around(common, [&](const Piece& rest) { m_pieces.push_back(rest); });
    Piece core = piece;
    core.area = common;
    core.kind = UiKind::Inside;
    core.isCut = true;
    m_pieces.push_back(core);
}

uint32_t UiBatches::BatchFor(UiKind kind, const Texture* texture, const PixelArea& area) {
    // Pixels become cells from 0 to 63: in an area 1920 wide, pixel 960 is in cell 32 and 1919 in
    // 63. x1 and y1 lie just outside the piece, hence the -1.
    const auto cell = [](int pixel, int from, int to) { return (pixel - from) * 64 / (to - from); };
    const int x0 = cell(area.x0, m_area.x0, m_area.x1), x1 = cell(area.x1 - 1, m_area.x0, m_area.x1),
              y0 = cell(area.y0, m_area.y0, m_area.y1), y1 = cell(area.y1 - 1, m_area.y0, m_area.y1);
    // Sets the bits x0 to x1: 2 and 4 give 11100 in binary.
    const uint64_t columns = (~uint64_t{0} << x0) & (~uint64_t{0} >> (63 - x1));
    size_t found = m_batches.size();
    const size_t last = found > MOST_PASSED ? found - MOST_PASSED : 0;
    for (size_t i = found; i-- > last;) {
        // The search goes on to older batches after a match, to join the oldest within reach. The
        // test for touching comes second: order is kept within a batch, so the piece may join one
        // that it overlaps, but not pass it.
        if (m_batches[i].kind == kind && m_batches[i].texture == texture) found = i;
        uint64_t common = 0;
        for (int y = y0; y <= y1; ++y)
            common |= m_touched[i][static_cast<size_t>(y)];
        if (common & columns) break;
    }
    if (found == m_batches.size()) {
        m_batches.push_back({kind, texture, 0});
        m_touched.emplace_back();
    }
    for (int y = y0; y <= y1; ++y)
        m_touched[found][static_cast<size_t>(y)] |= columns;
    return static_cast<uint32_t>(found);
}

void UiBatches::Sort(const UiDrawList& list, const std::vector<PixelArea>& areas) {
    m_area = AreaAround(areas);
    m_pieces.clear();
    m_covers.clear();
    m_batches.clear();
    m_touched.clear();
    const std::vector<UiRecord>& records = list.Records();
    // From the top down, so that the covers are known.
    for (size_t i = records.size(); i-- > 0;) {
        const UiRecord& record = records[i];
        const PixelArea own = AreaOf(record, m_area);
        if (own.Count() == 0) continue;
        const UiKind kind = KindOf(record);
        const bool isUpright = IsUpright(record);
        PixelArea inside;
        if (isUpright && kind == UiKind::Box) inside = InsideOf(record, own);
        const bool canCut = isUpright && kind != UiKind::Cover;  // letters and icons are small
        for (const PixelArea& area : areas) {
            const PixelArea part = own.Within(area);
            if (part.Count() > 0) Cut({static_cast<uint32_t>(i), 0, part, kind, canCut}, inside, 0);
        }
        const bool isOpaque = (record.colourTop & record.colourBottom) >> 24 == 255;
        // Comes after the record's own cutting, or it would hide itself.
        if (isOpaque && m_covers.size() < MOST_COVERS && inside.Count() >= LEAST_COVER)
            m_covers.push_back(inside);
    }
    auto run = list.Runs().begin();
    for (auto piece = m_pieces.rbegin(); piece != m_pieces.rend(); ++piece) {
        // Pieces come in rising record order here, so the run only moves forward.
        while (piece->record >= run->end)
            ++run;
        const UiRecord& record = records[piece->record];
        if (piece->kind == UiKind::Picture && IsPlain(record, *run->texture)) piece->kind = UiKind::Plain;
        if (piece->kind == UiKind::Inside && record.colourTop == record.colourBottom)
            piece->kind = UiKind::Even;
        // No texture for kinds without a picture, so that boxes from different runs can share a
        // batch.
        piece->batch =
            BatchFor(piece->kind, HasPicture(piece->kind) ? run->texture.get() : nullptr, piece->area);
        // Until the next loop, `end` is a count of pieces.
        ++m_batches[piece->batch].end;
    }
    // From counts to places.
    size_t end = 0;
    std::vector<size_t> next;
    for (Batch& batch : m_batches) {
        next.push_back(end);
        // Counts of 3 and 2 become starts at 0 and 3, and ends at 3 and 5.
        batch.end = end += batch.end;
    }
    m_records.resize(end);
    for (auto piece = m_pieces.rbegin(); piece != m_pieces.rend(); ++piece) {
        UiRecord& r = m_records[next[piece->batch]++];
        r = records[piece->record];
        r.flags = (r.flags & ~15u) | static_cast<uint32_t>(piece->kind);
        // The piece is cut by its clip alone; the shape stays whole, so colours and edges run as
        // before. x goes in the low half and y in the high one, as AreaOf reads them.
        r.clipFrom = static_cast<uint32_t>(piece->area.y0 << 16 | piece->area.x0);
        r.clipTo = static_cast<uint32_t>(piece->area.y1 << 16 | piece->area.x1);
    }
}

}  // namespace platform
