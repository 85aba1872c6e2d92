/*
 * Turns drawing calls in widget units into UiRecords at the end of a UiDrawList. Transform, clip,
 * tint and grey are state that applies to the calls after it, so the order of calls matters, and
 * what is drawn later lies on top. Shapes and pictures go through Begin, which tests visibility
 * and fills the common fields; letters and icons go through Cover, which takes screen pixels.
 * Text, Part and the sprite form of Picture break their work down into such calls. Colours are
 * greyed and tinted by Pack as they are recorded.
 */
#include "platform/render/UiPainter.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/content/Makers.h"
#include "platform/graphics/Sprite.h"
#include "platform/graphics/Texture.h"
#include "platform/render/CoverageAtlas.h"
#include "platform/render/SmoothMesh.h"
#include "platform/render/Style.h"
#include "platform/render/UiRecord.h"
#include "platform/text/TextLayout.h"

namespace platform {

namespace {

// The largest coordinate that fits into the 16 bits Pair has for it.
constexpr float FARTHEST = 65535;

// Fractions are cut off and negative values become 0, so callers add 0.5 where they want rounding.
// Pair(3.7, 2) gives 0x00020003.
uint32_t Pair(float low, float high) {
    const auto part = [](float v) { return static_cast<uint32_t>(std::clamp(v, 0.0f, 65535.0f)); };
    return part(low) | part(high) << 16;
}
// Sixteenths of a unit, rounded: 2.5 is stored as 40. Lengths from about 4096 units on are cut to
// the largest value.
uint32_t Lengths(float a, float b) {
    return Pair(a * 16 + 0.5f, b * 16 + 0.5f);
}

// Turned by quarters, mirrored or not at all: such things can stand exactly on pixels.
bool IsUpright(const Affine2& t) {
    // Holds only for positive scales without any turn or slant. A quarter turn has x.x at 0 and
    // fails, as does a mirrored axis.
    return t.x.y == 0 && t.y.x == 0 && t.x.x > 0 && t.y.y > 0;
}

Rect BoundsOf(const Affine2& t, const Rect& r) {
    if (IsUpright(t)) {
        const Vec2 a = t.Apply({r.x, r.y});
        return {a.x, a.y, r.width * t.x.x, r.height * t.y.y};
    }
    // A turned rectangle gets the upright box around its four moved corners, which can be larger
    // than what is really covered.
    const Vec2 corners[] = {t.Apply({r.x, r.y}), t.Apply({r.XMax(), r.y}), t.Apply({r.x, r.YMax()}),
                            t.Apply({r.XMax(), r.YMax()})};
    Vec2 low = corners[0], high = corners[0];
    for (const Vec2 c : corners) {
        low = {std::min(low.x, c.x), std::min(low.y, c.y)};
        high = {std::max(high.x, c.x), std::max(high.y, c.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Tells records with different textures apart.
uint32_t MarkOf(const std::shared_ptr<Texture>& texture) {
    return texture ? static_cast<uint32_t>(texture->Look() >> 32) : 0;
}

// Sizes in which letters and icons are kept: fine steps for small ones, where half a pixel can be seen.
float LetterSize(float pixels) {
    // 17.3 becomes 17.5 and 40.4 becomes 40. Fewer distinct sizes mean that more letters can share
    // one picture in the atlas.
    return pixels < 40 ? std::round(pixels * 2) / 2 : std::round(pixels);
}

// The sign that "<sprite=n>" puts into a text.
std::shared_ptr<const IArt> TextSprite(uint32_t number) {
    return Makers::Get().m_art("text/" + std::to_string(number));
}

}  // namespace

UiPainter::UiPainter(UiDrawList& list) : m_list(list) {
    // The lowest clip stays for the painter's whole life, so m_clips.back() can be read without a
    // check.
    m_clips.push_back({0, 0, FARTHEST, FARTHEST});
}

void UiPainter::PushClip(const Rect& rect) {
    const Rect r = BoundsOf(m_transform, rect);
    const Clip outer = m_clips.back();
    // The overlap with the clip in force, on whole pixels, because Pair would cut fractions off
    // when the clip goes into a record.
    m_clips.push_back({std::max(outer.x0, std::round(r.x)), std::max(outer.y0, std::round(r.y)),
                       std::min(outer.x1, std::round(r.XMax())), std::min(outer.y1, std::round(r.YMax()))});
}

void UiPainter::PopClip() {
    // A PopClip too many is ignored, which keeps the lowest clip in place.
    if (m_clips.size() > 1) m_clips.pop_back();
}

bool UiPainter::IsVisible(const Rect& rect) const {
    const Rect r = BoundsOf(m_transform, rect);
    const Clip& clip = m_clips.back();
    // Rectangles that merely touch the clip's edge don't count as visible, and with a tint of zero
    // alpha nothing does.
    return m_tint.a > 0 && r.x < clip.x1 && r.XMax() > clip.x0 && r.y < clip.y1 && r.YMax() > clip.y0;
}

void UiPainter::PushTint(Colour tint) {
    // The product is kept ready in m_tint and the old value put aside, so PopTint brings it back
    // exactly, without dividing.
    m_tints.push_back(m_tint);
    m_tint = {m_tint.r * tint.r, m_tint.g * tint.g, m_tint.b * tint.b, m_tint.a * Clamp01(tint.a)};
}

void UiPainter::PopTint() {
    if (m_tints.empty()) return;
    m_tint = m_tints.back();
    m_tints.pop_back();
}

uint32_t UiPainter::Pack(Colour c) const {
    // Grey works on the colour before the tint does, so a coloured tint still shows on greyed
    // things. At full grey, white becomes 0.8, which is stored as 204.
    if (m_grey > 0) {
        const float light = (c.r * 0.3f + c.g * 0.59f + c.b * 0.11f) * 0.8f;
        c = {Lerp(c.r, light, m_grey), Lerp(c.g, light, m_grey), Lerp(c.b, light, m_grey), c.a};
    }
    const auto part = [](float v) { return static_cast<uint32_t>(Clamp01(v) * 255 + 0.5f); };
    return part(c.r * m_tint.r) | part(c.g * m_tint.g) << 8 | part(c.b * m_tint.b) << 16 |
           part(c.a * m_tint.a) << 24;
}

// A record for something within `bounds`, all fields set but those of its kind; null if it can't be seen.
UiRecord* UiPainter::Begin(const std::shared_ptr<Texture>& texture, const Rect& bounds) {
    // Callers must stop on null. Otherwise the pointer leads into the list's array and holds only
    // until the next record is added.
    if (!IsVisible(bounds)) return nullptr;
    const Clip& clip = m_clips.back();
    UiRecord* const r = &m_list.Add(texture);
    r->originX = m_transform.origin.x;
    r->originY = m_transform.origin.y;
    r->xAxisX = m_transform.x.x;
    r->xAxisY = m_transform.x.y;
    r->yAxisX = m_transform.y.x;
    r->yAxisY = m_transform.y.y;
    r->clipFrom = Pair(clip.x0, clip.y0);
    r->clipTo = Pair(clip.x1, clip.y1);
    const float scale = m_transform.Scale();
    // At a scale of 2 one pixel covers half a unit. The 1 for a scale of zero avoids the division.
    r->pixel = scale > 0 ? 1 / scale : 1;
    r->flags = 0;
    return r;
}

void UiPainter::Box(const Rect& rect, const BoxLook& look) {
    if (rect.width <= 0 || rect.height <= 0) return;
    // Without a texture the box joins the run in progress, so boxes between pictures don't split
    // it.
    UiRecord* const r = Begin(nullptr, rect);
    if (!r) return;
    const Vec2 centre = m_transform.Apply(rect.Centre());
    // The shape's fields are measured from its middle, so the origin moves there; the axes from
    // Begin stay as they are.
    r->originX = centre.x;
    r->originY = centre.y;
    r->halfWidth = rect.width / 2;
    r->halfHeight = rect.height / 2;
    // One pixel more all around, for the smooth edge.
    r->right = r->halfWidth + r->pixel;
    r->top = r->halfHeight + r->pixel;
    r->left = -r->right;
    r->bottom = -r->top;
    r->colourTop = Pack(look.top);
    r->colourBottom = Pack(look.bottom);
    r->colourBorder = Pack(look.borderColour);
    r->colourEdge = Pack(look.edgeColour);
    // A radius can't pass half of the shorter side: at 100 by 34 units, a radius of 40 is cut to
    // 17 and makes a capsule.
    r->radiusBorder = Lengths(std::min(look.radius, std::min(r->halfWidth, r->halfHeight)), look.border);
    r->edgeSoft = Lengths(look.edge, 0);
    // Rainbow is a kind of its own; the other two fills share the kind Box and differ only in the
    // fill bits.
    const UiKind kind = look.fill == BoxLook::Fill::Rainbow ? UiKind::Rainbow : UiKind::Box;
    r->flags = static_cast<uint32_t>(kind) | static_cast<uint32_t>(look.fill) << UiRecord::FILL_SHIFT;
}

void UiPainter::Shadow(const Rect& rect, float radius, const ShadowLook& look) {
    if (look.blur <= 0 && look.spread <= 0) return;
    const float grow = look.spread, reach = look.spread + look.blur;
    // The area reaches past the blur on all sides and is moved down by the drop, as y points up.
    // For a height of 40, a blur of 22 and a drop of 10, it starts 32 below the rectangle and is
    // 84 high.
    const Rect whole{rect.x - reach, rect.y - reach - look.drop, rect.width + 2 * reach,
                     rect.height + 2 * reach};
    UiRecord* const r = Begin(nullptr, whole);
    if (!r) return;
    const Vec2 centre = m_transform.Apply(whole.Centre());
    r->originX = centre.x;
    r->originY = centre.y;
    // The half sizes describe the grown shape without its blur, while left to top cover the blur
    // as well.
    r->halfWidth = rect.width / 2 + grow;
    r->halfHeight = rect.height / 2 + grow;
    r->right = whole.width / 2;
    r->top = whole.height / 2;
    r->left = -r->right;
    r->bottom = -r->top;
    r->colourTop = r->colourBottom = Pack(look.colour);
    r->colourBorder = r->colourEdge = 0;
    // The radius grows with the spread, so that the corners stay parallel to those of the box.
    r->radiusBorder = Lengths(std::min(radius + grow, std::min(r->halfWidth, r->halfHeight)), 0);
    r->edgeSoft = Lengths(0, look.blur);
    r->flags = static_cast<uint32_t>(UiKind::Shadow);
}

// A letter or icon out of the atlas. `pen` is its origin in screen pixels; `turn` turns and scales around it,
// one unit of it being one pixel of the atlas.
void UiPainter::Cover(const CoverPlace& place, Vec2 pen, const Affine2* turn, Colour top, Colour bottom) {
    if (place.width == 0) return;
    const Clip& clip = m_clips.back();
    const auto left = static_cast<float>(place.left), high = static_cast<float>(place.top);
    const float right = left + place.width, low = high - place.height;
    // Only upright covers are tested here, by a plain comparison of edges. With `turn` the edges
    // aren't screen pixels yet, so the record is added untested.
    if (!turn && (pen.x + left >= clip.x1 || pen.x + right <= clip.x0 || pen.y + low >= clip.y1 ||
                  pen.y + high <= clip.y0)) {
        return;
    }
    // Begin would apply the transform, but `pen` and `turn` hold it already. The null texture lets
    // letters join any run, since they come from the atlas.
    UiRecord* const r = &m_list.Add(nullptr);
    r->originX = pen.x;
    r->originY = pen.y;
    r->xAxisX = turn ? turn->x.x : 1;
    r->xAxisY = turn ? turn->x.y : 0;
    r->yAxisX = turn ? turn->y.x : 0;
    r->yAxisY = turn ? turn->y.y : 1;
    r->left = left;
    r->right = right;
    r->bottom = low;
    r->top = high;
    r->halfWidth = r->halfHeight = 0;
    r->colourTop = Pack(top);
    r->colourBottom = top == bottom ? r->colourTop : Pack(bottom);
    r->colourBorder = r->colourEdge = 0;
    // The atlas counts rows from its top.
    r->uvFrom = static_cast<uint32_t>(place.x) | static_cast<uint32_t>(place.y + place.height) << 16;
    r->uvTo = static_cast<uint32_t>(place.x + place.width) | static_cast<uint32_t>(place.y) << 16;
    r->radiusBorder = r->edgeSoft = 0;
    r->clipFrom = Pair(clip.x0, clip.y0);
    r->clipTo = Pair(clip.x1, clip.y1);
    r->flags = static_cast<uint32_t>(UiKind::Cover) | static_cast<uint32_t>(place.layer)
                                                          << UiRecord::LAYER_SHIFT;
    r->pixel = 1;
}

void UiPainter::Icon(const Rect& rect, std::string_view name, const IconLook& look) {
    if (const auto icon = Makers::Get().m_findIcon(name)) Icon(rect, *icon, look);
}

void UiPainter::Icon(const Rect& rect, uint32_t icon, const IconLook& look) {
    const float side = std::min(rect.width, rect.height), scale = m_transform.Scale();
    if (side <= 0 || scale <= 0 || !IsVisible(rect)) return;
    const float wanted = side * scale;
    // The atlas draws icons for whole pixel sizes, so the size on screen is rounded before it is
    // asked for.
    const int pixels = std::clamp(static_cast<int>(std::lround(wanted)), 1, 1024);
    const auto size = static_cast<float>(pixels);
    CoverageAtlas& atlas = CoverageAtlas::Get();

    const Vec2 centre = m_transform.Apply(rect.Centre());
    const bool isUpright = IsUpright(m_transform) && look.turn == 0 && !look.mirrored;
    Affine2 turn;
    Vec2 corner;  // the icon's upper left one, where its outline's origin is
    if (isUpright) {
        // On a whole pixel, each pixel of the atlas falls on one of the screen and stays sharp. A
        // centre of (100.3, 50.2) and a size of 24 give the corner (88, 62).
        corner = {std::round(centre.x - size / 2), std::round(centre.y + size / 2)};
    } else {
        // Local units for one pixel of the atlas: a side of 20 drawn with 40 pixels gives 0.5.
        const float unit = side / size;
        // Read from the right: the icon is scaled and mirrored first, then turned, then brought to
        // the screen. In another order the mirroring would reverse the turn.
        turn = m_transform * Affine2::Rotation(look.turn) *
               Affine2::Scaling({look.mirrored ? -unit : unit, unit});
        // ApplyVector leaves the translation out, because `centre` already contains it.
        corner = centre + turn.ApplyVector({-size / 2, size / 2});
    }
    const auto draw = [&](float down, float stroke, Colour top, Colour bottom) {
        const auto place = atlas.Icon(icon, pixels, stroke);
        // The colours run over the whole icon, the picture holds only its inked part.
        const float high = -static_cast<float>(place.top) / size;
        const float low = high + static_cast<float>(place.height) / size;
        // `down` counts in pixels of the atlas. Upright shifts are rounded to stay on whole
        // pixels; others follow the icon's own turn.
        const Vec2 shift = isUpright ? Vec2{0, -std::round(down)} : turn.ApplyVector({0, -down});
        Cover(place, corner + shift, isUpright ? nullptr : &turn,
              top == bottom ? top : Colour::Lerp(top, bottom, high),
              top == bottom ? bottom : Colour::Lerp(top, bottom, low));
    };
    if (look.outline > 0) draw(0, look.outline * scale, look.outlineColour, look.outlineColour);
    if (look.carved) {
        // At least one pixel, or the rim of small icons would vanish. A size of 100 gives 1.7.
        const float depth = std::max(1.0f, size * 0.017f);
        const Colour light{1, 1, 1, 0.95f * look.top.a}, dark = Colour::Hex(0x3C230F, 0.5f * look.top.a);
        // The light copy lies lower and the dark one higher. The icon drawn last covers both
        // except for these rims.
        draw(depth, 0, light, light);
        draw(-depth, 0, dark, dark);
    }
    draw(0, 0, look.top, look.bottom);
}

void UiPainter::Text(const TextLayout& text, Vec2 origin, Colour tint, int page) {
    if (text.Glyphs().empty()) return;
    const TextStyle& style = text.Style();
    const float scale = m_transform.Scale();
    if (scale <= 0 || m_tint.a <= 0) return;
    const bool isUpright = IsUpright(m_transform);
    CoverageAtlas& atlas = CoverageAtlas::Get();

    enum Pass { Below, Around, Letters };
    // Each pass goes over the whole text before the next starts, so no letter's shadow or outline
    // falls on its neighbour.
    for (const Pass pass : {Below, Around, Letters}) {
        if (pass == Below && style.shadow == 0) continue;
        if (pass == Around && style.outline <= 0) continue;
        // The outline shrinks along with text that was laid out smaller than its style says: 4
        // units at a scale of 2, with size 40 set at 30, give 6 pixels. The shadow uses it too and
        // so matches the outlined letter.
        const float stroke = pass == Letters ? 0 : style.outline * scale * text.FontSize() / style.size;
        const float drop = pass == Below ? style.shadow : 0;
        for (const TextLayout::Glyph& glyph : text.Glyphs()) {
            const TextLayout::Line& line = text.Lines()[size_t(glyph.line)];
            if (page >= 0 && line.page != page) continue;
            const Vec2 at = origin + glyph.position - Vec2{0, drop};
            if (glyph.face == TextLayout::SPRITE) {
                // Sprites have neither shadow nor outline and are painted once, by their own art.
                const auto art = pass == Letters ? TextSprite(glyph.index) : nullptr;
                if (art) art->Paint(*this, {at.x, at.y, glyph.size, glyph.size}, tint);
                continue;
            }
            Colour colour = pass == Letters  ? glyph.colour
                            : pass == Around ? style.outlineColour
                                             : style.shadowColour;
            // Shadow and outline keep their own colour, but fade with the tint and with the letter
            // they belong to.
            colour = pass == Letters
                         ? Colour{colour.r * tint.r, colour.g * tint.g, colour.b * tint.b, colour.a * tint.a}
                         : colour.WithAlpha(colour.a * tint.a * glyph.colour.a);
            // Above 400 pixels the atlas isn't asked for more; the letter is stretched instead.
            // 600 pixels use size 400, enlarged 1.5 times.
            const float wanted = glyph.size * scale, size = LetterSize(std::min(wanted, 400.0f));
            Vec2 pen = m_transform.Apply(at);
            if (isUpright) {
                // Sideways letters may stand between pixels, up and down they never do.
                const float x = std::floor(pen.x * 4 + 0.5f) / 4, whole = std::floor(x);
                const int quarter = size < 60 ? static_cast<int>((x - whole) * 4) : 0;
                const auto place = atlas.Letter(glyph.face, glyph.index, size, quarter, stroke);
                Affine2 bigger = Affine2::Scaling({wanted / size, wanted / size});
                // Up to 400 pixels the small difference between `wanted` and `size` is left alone,
                // as stretching would blur the letter.
                Cover(place, {whole, std::round(pen.y)}, wanted > 400 ? &bigger : nullptr, colour, colour);
            } else {
                const auto place = atlas.Letter(glyph.face, glyph.index, size, 0, stroke);
                const Affine2 turn = m_transform * Affine2::Scaling({glyph.size / size, glyph.size / size});
                Cover(place, pen, &turn, colour, colour);
            }
        }
    }
}

void UiPainter::Picture(const Rect& rect, const std::shared_ptr<Texture>& texture, const Rect& uv,
                        Colour tint, float radius) {
    if (!texture || rect.width <= 0 || rect.height <= 0) return;
    // Art is painted as shapes only if the whole of it is wanted; a part of it goes on as a
    // texture.
    if (texture->GetArt() && uv == Rect{0, 0, 1, 1}) return texture->GetArt()->Paint(*this, rect, tint);
    UiRecord* const r = Begin(texture, rect);
    if (!r) return;
    const Vec2 centre = m_transform.Apply(rect.Centre());
    r->originX = centre.x;
    r->originY = centre.y;
    r->halfWidth = r->right = rect.width / 2;
    r->halfHeight = r->top = rect.height / 2;
    r->left = -r->right;
    r->bottom = -r->top;
    r->colourTop = r->colourBottom = Pack(tint);
    r->colourBorder = 0;
    r->colourEdge = MarkOf(texture);
    // The range 0 to 1 is spread over 16 bits, so 0.5 becomes 32768. Values outside are clamped,
    // so a picture can't repeat this way.
    r->uvFrom = Pair(uv.x * 65535 + 0.5f, uv.y * 65535 + 0.5f);
    r->uvTo = Pair(uv.XMax() * 65535 + 0.5f, uv.YMax() * 65535 + 0.5f);
    r->radiusBorder = Lengths(std::min(radius, std::min(r->halfWidth, r->halfHeight)), 0);
    r->edgeSoft = 0;
    // Pack reaches only the tint, not the texture's own colours, so the grey travels in the flags
    // as well. The layer and fill bits are free for other uses here, as a picture has neither.
    const uint32_t isTarget = texture->IsTarget() ? 1 : 0,
                   grey = static_cast<uint32_t>(Clamp01(m_grey) * 255);
    const uint32_t isTurned = IsUpright(m_transform) ? 0 : 1;
    r->flags = static_cast<uint32_t>(UiKind::Picture) | isTurned << UiRecord::FILL_SHIFT |
               isTarget << UiRecord::LAYER_SHIFT | grey << UiRecord::GREY_SHIFT;
}

void UiPainter::Picture(const Rect& rect, const Sprite& sprite, Colour tint) {
    if (const IArt* const art = sprite.GetArt()) {
        art->Paint(*this, rect, tint);
        return;
    }
    const std::shared_ptr<Texture>& texture = sprite.GetTexture();
    if (!texture) return;
    const Rect& source = sprite.TextureRect();
    const Rect& border = sprite.Border();  // left, bottom, right, top
    const Vec2 pixel{1 / static_cast<float>(texture->Width()), 1 / static_cast<float>(texture->Height())};
    const auto part = [&](float x0, float y0, float x1, float y1, const Rect& to) {
        Picture(to, texture, {x0 * pixel.x, y0 * pixel.y, (x1 - x0) * pixel.x, (y1 - y0) * pixel.y}, tint);
    };
    if (border == Rect{}) {
        part(source.x, source.y, source.XMax(), source.YMax(), rect);
        return;
    }
    // Borders that don't fit shrink together. With 20 on each side and a width of 30 the factor is
    // 0.75: both become 15 wide, and the empty middle is skipped by Picture.
    const float squeeze = std::min({1.0f, rect.width / std::max(1.0f, border.x + border.width),
                                    rect.height / std::max(1.0f, border.y + border.height)});
    const float fromX[] = {source.x, source.x + border.x, source.XMax() - border.width, source.XMax()};
    const float fromY[] = {source.y, source.y + border.y, source.YMax() - border.height, source.YMax()};
    const float toX[] = {rect.x, rect.x + border.x * squeeze, rect.XMax() - border.width * squeeze,
                         rect.XMax()};
    const float toY[] = {rect.y, rect.y + border.y * squeeze, rect.YMax() - border.height * squeeze,
                         rect.YMax()};
    // Nine pieces, from the bottom row up: corners keep their shape, edges stretch one way and the
    // middle both ways.
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            part(fromX[column], fromY[row], fromX[column + 1], fromY[row + 1],
                 {toX[column], toY[row], toX[column + 1] - toX[column], toY[row + 1] - toY[row]});
        }
    }
}

void UiPainter::Triangles(std::span<const UiVertex> vertices, std::span<const int> indices,
                          const std::shared_ptr<Texture>& texture) {
    // One mesh serves every painter, so two threads must not be in here at once.
    static SmoothMesh mesh;
    mesh.Fill(m_transform, vertices, indices);
    for (size_t i = 0; i < mesh.Triangles().size(); ++i) {
        const SmoothMesh::Triangle& triangle = mesh.Triangles()[i];
        const UiVertex* corner[3];
        std::array<Vec2, 3> place, uv;
        for (size_t k = 0; k < 3; ++k) {
            corner[k] = &vertices[triangle.corners[k]];
            place[k] = mesh.MovedPlace(triangle.corners[k]);
            uv[k] = mesh.TexelAt(i, place[k]);
        }
        // Begin moves its bounds by the transform, so they are taken from the vertices as given,
        // not from the moved places.
        Vec2 low = corner[0]->position, high = low;
        for (const UiVertex* c : corner) {
            low = {std::min(low.x, c->position.x), std::min(low.y, c->position.y)};
            high = {std::max(high.x, c->position.x), std::max(high.y, c->position.y)};
        }
        UiRecord* const r = Begin(texture, {low.x, low.y, high.x - low.x, high.y - low.y});
        if (!r) continue;
        // A triangle has no use for axes or sizes. The fields Begin filled are overwritten with
        // the three corners in screen pixels, and the size fields carry their texture places.
        r->originX = place[0].x, r->originY = place[0].y;
        r->xAxisX = place[1].x, r->xAxisY = place[1].y;
        r->yAxisX = place[2].x, r->yAxisY = place[2].y;
        r->left = uv[0].x, r->bottom = uv[0].y;
        r->right = uv[1].x, r->top = uv[1].y;
        r->halfWidth = uv[2].x, r->halfHeight = uv[2].y;
        r->colourTop = Pack(corner[0]->colour);
        r->colourBottom = Pack(corner[1]->colour);
        r->colourBorder = Pack(corner[2]->colour);
        r->colourEdge = MarkOf(texture);
        r->radiusBorder = r->edgeSoft = 0;
        const uint32_t isTarget = texture && texture->IsTarget() ? 1 : 0;
        r->flags = static_cast<uint32_t>(texture ? UiKind::PictureTriangle : UiKind::Triangle) |
                   triangle.outlines << UiRecord::FILL_SHIFT | isTarget << UiRecord::LAYER_SHIFT |
                   static_cast<uint32_t>(Clamp01(m_grey) * 255) << UiRecord::GREY_SHIFT;
    }
}

void UiPainter::Part(const Rect& rect, const Style& style, LookState state) {
    // The first layer lies lowest, and each shadow comes just before its own box, so it falls on
    // the layers below.
    for (const Style::Layer& layer : style.In(state).layers) {
        const Rect r = layer.inset.Shrink(rect);
        if (layer.shadow.blur > 0) Shadow(r, layer.box.radius, layer.shadow);
        Box(r, layer.box);
    }
    const Style::State& now = style.In(state);
    // The mark comes last, on top of the layers, and is inset from the full rectangle rather than
    // from a layer's.
    if (!now.mark.empty()) Icon(now.content.Shrink(rect), now.mark, IconLook::Plain(now.icon));
}

}  // namespace platform
