/*
 * Draws sprites, textures, icons, styled parts and plain boxes as graphics, and loads the first
 * two by address. Showing an address starts a numbered request; the answer is dropped if a later
 * request or a directly set picture has raised the number since. What arrives replaces the old
 * picture, settles a pending wish for native size and marks the graphic as resized. Painting then
 * picks the source and cuts it down to the fill, or repeats it over the rectangle.
 */
#include "platform/ui/Image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "platform/content/Content.h"
#include "platform/graphics/Material.h"
#include "platform/graphics/Sprite.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Style.h"
#include "platform/template/Description.h"

namespace platform {

std::span<const EnumName<FillFrom>> EnumNames(FillFrom) {
    static constexpr EnumName<FillFrom> NAMES[] = {
        {FillFrom::Left, "left"}, {FillFrom::Right, "right"}, {FillFrom::Bottom, "bottom"},
        {FillFrom::Top, "top"},   {FillFrom::Clock, "clock"}, {FillFrom::CounterClock, "counter-clock"}};
    return NAMES;
}

namespace {

// Keeps the share of the rectangle at the side it fills from: with x 10, width 100 and a fill of
// 0.25, Right gives x 85 and width 25. The two clock values fall into the second branch and fill
// from the bottom.
Rect PartOf(const Rect& rect, float fill, FillFrom from) {
    Rect part = rect;
    if (from == FillFrom::Left || from == FillFrom::Right) {
        part.width *= fill;
        if (from == FillFrom::Right) part.x = rect.XMax() - part.width;
    } else {
        part.height *= fill;
        if (from == FillFrom::Top) part.y = rect.YMax() - part.height;
    }
    return part;
}

// A piece of the rectangle like a clock's, beginning at the top.
UiMesh ClockPiece(const Rect& rect, const Rect& uv, float fill, bool isClockwise, Colour colour) {
    const float end = fill * 2 * std::numbers::pi_v<float>;
    // Angle from straight up to the top right corner, a quarter of pi for a square. The corners
    // are where the outline bends, so the fan needs a vertex at those it passes. The closing 100
    // is beyond a full turn, so the loop below ends there at the latest.
    const float corner = std::atan2(rect.width, rect.height);
    const std::array<float, 5> corners{corner, std::numbers::pi_v<float> - corner,
                                       std::numbers::pi_v<float> + corner,
                                       2 * std::numbers::pi_v<float> - corner, 100};
    UiMesh mesh;
    const auto add = [&](Vec2 share) {  // from the centre, half a side is 1
        const Vec2 at{(share.x + 1) / 2, (share.y + 1) / 2};
        mesh.AddVertex({rect.x + at.x * rect.width, rect.y + at.y * rect.height}, colour,
                       {uv.x + at.x * uv.width, uv.y + at.y * uv.height});
    };
    const auto addEdge = [&](float angle) {
        // Stretches the direction until it meets the outline, where the larger share is 1.
        // Dividing by the sides first makes the corner angles land exactly on (1, 1) and its
        // mirror images.
        const float x = std::sin(angle) / rect.width, y = std::cos(angle) / rect.height;
        const float reach = 1 / std::max(std::fabs(x), std::fabs(y));
        add({(isClockwise ? x : -x) * reach, y * reach});
    };
    add({0, 0});
    addEdge(0);
    // A square filled to 0.25 ends at 1.57: the edge points are at 0, 0.79 and 1.57, which makes
    // two triangles around the centre.
    for (const float angle : corners) {
        addEdge(std::min(angle, end));
        const int last = static_cast<int>(mesh.vertices.size()) - 1;
        mesh.AddTriangle(0, last - 1, last);
        if (angle >= end) break;
    }
    return mesh;
}

}  // namespace

// --- Image

void Image::Show(std::string address) {
    m_address = std::move(address);
    m_atlas.clear();
    Load();
}

void Image::Show(std::string atlas, std::string sprite) {
    m_address = std::move(sprite);
    m_atlas = std::move(atlas);
    Load();
}

void Image::Load() {
    // The number is kept by the callback, so an answer that comes after a newer request changes
    // nothing. Until then the old sprite stays, and it stays for good if the load fails or the
    // atlas lacks the name.
    const uint32_t request = ++m_request;
    m_isLoading = !m_address.empty();
    // An empty address takes the picture away at once.
    if (!m_isLoading) return Receive(nullptr);
    if (m_atlas.empty()) {
        Content::Load<Sprite>(m_address).Then(this, [this, request](LoadHandle<Sprite>& load) {
            if (request == m_request) Receive(load.Succeeded() ? load.Result() : m_sprite);
        });
    } else {
        Content::Load<SpriteAtlas>(m_atlas).Then(this, [this, request](LoadHandle<SpriteAtlas>& load) {
            if (request != m_request) return;
            const std::shared_ptr<Sprite> found = load.Succeeded() ? load.Result()->Find(m_address) : nullptr;
            Receive(found ? found : m_sprite);
        });
    }
}

void Image::Receive(std::shared_ptr<Sprite> sprite) {
    // Must come before SetNativeSize, which would otherwise just put the wish off again.
    m_isLoading = false;
    m_sprite = std::move(sprite);
    if (m_isNativeSize) SetNativeSize();
    MarkResized();
}

void Image::SetSprite(std::shared_ptr<Sprite> sprite) {
    // Makes a load still under way miss its number, so it can't replace this sprite later. The
    // same sprite given during a load goes on below, to end the loading state.
    ++m_request;
    if (sprite == m_sprite && !m_isLoading) return;
    m_address.clear();
    m_atlas.clear();
    Receive(std::move(sprite));
}

void Image::SetStyle(std::string name) {
    m_style = std::move(name);
    MarkChanged();
}

void Image::SetIcon(std::string name) {
    m_icon = std::move(name);
    MarkChanged();
}

void Image::SetFill(float fill) {
    // Clamped before the comparison, so 1.5 on a full image doesn't repaint.
    fill = Clamp01(fill);
    if (fill == m_fill) return;
    m_fill = fill;
    MarkChanged();
}

void Image::SetFillDirection(FillFrom from) {
    m_fillFrom = from;
    MarkChanged();
}

void Image::SetNativeSize() {
    // During a load this notes the wish, and Receive calls again when the load is over. Otherwise
    // the size is set now and the wish is cleared.
    m_isNativeSize = m_isLoading;
    if (!m_isLoading && m_sprite && GetRect()) GetRect()->SetSize(m_sprite->Size());
}

void Image::SetGrey(bool isGrey) {
    if (isGrey == m_isGrey) return;
    m_isGrey = isGrey;
    MarkChanged();
}

Vec2 Image::PreferredSize(float) const {
    return m_sprite ? m_sprite->Size() : Vec2{};
}

void Image::PaintPicture(UiPainter& paint, const Rect& rect) const {
    const Colour colour = GetColour();
    UiMesh mesh;
    // The first source that is there wins: a mesh from BuildMesh, then sprite, icon, style and at
    // last a plain box.
    if (BuildMesh(mesh, rect, m_sprite ? m_sprite->Uv() : Rect{})) {
        return paint.Triangles(mesh.vertices, mesh.triangles, m_sprite ? m_sprite->AnyTexture() : nullptr);
    }
    if (m_sprite) {
        paint.Picture(rect, *m_sprite, colour);
    } else if (!m_icon.empty()) {
        paint.Icon(rect, m_icon, IconLook::Plain(colour));
    } else if (!m_style.empty()) {
        paint.PushTint(colour);
        paint.Part(rect, Style::Find(m_style), LookState::Normal);
        paint.PopTint();
    } else {
        paint.Box(rect, BoxLook::Plain(colour));
    }
}

void Image::Paint(UiPainter& paint, const Rect& whole) const {
    // During a first load nothing is drawn, as PaintPicture might fall back to a plain box. A
    // sprite from before stays in sight.
    if ((m_isLoading && !m_sprite) || m_fill <= 0) return;
    if (m_isGrey) paint.SetGrey(1);
    Rect rect = whole;
    if (m_keepsAspect && m_sprite && m_sprite->Size().x > 0 && m_sprite->Size().y > 0) {
        const Vec2 size = m_sprite->Size();
        // The smaller scale fits both sides: a 200 by 100 sprite in a square of 100 is scaled by
        // 0.5 and drawn 100 by 50 in the middle.
        const float scale = std::min(whole.width / size.x, whole.height / size.y);
        rect = {whole.Centre().x - size.x * scale / 2, whole.Centre().y - size.y * scale / 2, size.x * scale,
                size.y * scale};
    }
    if (m_fill >= 1) return PaintPicture(paint, rect);

    const bool isClock = m_fillFrom == FillFrom::Clock || m_fillFrom == FillFrom::CounterClock;
    // Sprites and plain boxes can be cut as a clock mesh. Icons and styles take the clip below
    // instead.
    if (isClock && (m_sprite || (m_icon.empty() && m_style.empty()))) {
        const UiMesh piece = ClockPiece(rect, m_sprite ? m_sprite->Uv() : Rect{}, m_fill,
                                        m_fillFrom == FillFrom::Clock, GetColour());
        return paint.Triangles(piece.vertices, piece.triangles, m_sprite ? m_sprite->AnyTexture() : nullptr);
    }
    // The picture is painted at full size under the clip, so a partial fill cuts it and doesn't
    // squeeze it.
    paint.PushClip(PartOf(rect, m_fill, m_fillFrom));
    PaintPicture(paint, rect);
    paint.PopClip();
}

void Image::OnCreated() {
    // An address set before creation starts loading here, unless a sprite came with it.
    if (!m_address.empty() && !m_sprite) Load();
}

void Image::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("sprite", m_address).Field("atlas", m_atlas).Field("style", m_style).Field("icon", m_icon);
    d.Field("fill", m_fill).Field("fillFrom", m_fillFrom).Field("keepAspect", m_keepsAspect);
    d.Field("grey", m_isGrey).Field("nativeSize", m_isNativeSize).Field("loadedSprite", m_sprite);
}

// --- RawImage

void RawImage::Show(std::string address) {
    m_address = std::move(address);
    Load();
}

void RawImage::Load() {
    // Works as in Image: late answers are dropped, and a failed load leaves the old texture in
    // place.
    const uint32_t request = ++m_request;
    m_isLoading = !m_address.empty();
    if (!m_isLoading) {
        m_texture = nullptr;
        return MarkResized();
    }
    Content::Load<Texture>(m_address).Then(this, [this, request](LoadHandle<Texture>& load) {
        if (request != m_request) return;
        m_isLoading = false;
        if (load.Succeeded()) m_texture = load.Result();
        if (m_isNativeSize) SetNativeSize();
        MarkResized();
    });
}

void RawImage::SetTexture(std::shared_ptr<Texture> texture) {
    ++m_request;
    m_address.clear();
    // The same texture given during a load still has to end the loading state.
    if (texture == m_texture && !m_isLoading) return;
    m_isLoading = false;
    m_texture = std::move(texture);
    MarkResized();
}

void RawImage::SetUv(const Rect& uv) {
    if (uv == m_uv) return;
    m_uv = uv;
    MarkChanged();
}

void RawImage::SetNativeSize() {
    m_isNativeSize = m_isLoading;
    if (!m_isLoading && m_texture && GetRect()) GetRect()->SetSize(PreferredSize(0));
}

void RawImage::SetMesh(UiMesh mesh) {
    m_mesh = std::move(mesh);
    MarkChanged();
}

Vec2 RawImage::PreferredSize(float) const {
    if (!m_texture) return {};
    // Measures the part shown: a texture of 512 by 256 with a uv 0.5 wide and 1 high gives 256 by
    // 256.
    return Vec2{static_cast<float>(m_texture->Width()), static_cast<float>(m_texture->Height())} *
           m_uv.Size();
}

void RawImage::Paint(UiPainter& paint, const Rect& rect) const {
    // An empty uv is turned away here because PaintPart divides by its size.
    if ((m_isLoading && !m_texture) || m_uv.width <= 0 || m_uv.height <= 0) return;
    // Without a texture of its own it takes the material's main one; with neither a plain box is
    // drawn, unless there is a mesh.
    const std::shared_ptr<Texture> texture =
        m_texture || !GetMaterial() ? m_texture : GetMaterial()->MainTexture();
    if (!m_mesh.triangles.empty()) return paint.Triangles(m_mesh.vertices, m_mesh.triangles, texture);
    if (!texture) return paint.Box(rect, BoxLook::Plain(GetColour()));

    PaintPart(paint, rect, texture, m_uv, GetColour());
    // The next picture of a sheet comes through while this one is still there.
    const Material* const material = GetMaterial().get();
    // Painted over the first with its alpha times the weight: 0.8 at a weight of 0.25 gives 0.2.
    // The z and w of the offset move the uv to the next picture.
    if (const float next = material ? material->Float("_TweensWeight") : 0; next > 0) {
        const Vec4 way = material->Vector("_TweensOffset");
        PaintPart(paint, rect, texture, {m_uv.x + way.z, m_uv.y + way.w, m_uv.width, m_uv.height},
                  GetColour().WithAlpha(GetColour().a * next));
    }
}

void RawImage::PaintPart(UiPainter& paint, const Rect& rect, const std::shared_ptr<Texture>& texture,
                         const Rect& uv, const Colour& colour) {
    // One piece for each time that the texture is repeated.
    constexpr float MOST_REPEATS = 16;
    // Beyond the limit the first 16 repeats are stretched over the whole rectangle, since the
    // scale is taken from the shortened range.
    const float right = std::min(uv.XMax(), uv.x + MOST_REPEATS);
    const float top = std::min(uv.YMax(), uv.y + MOST_REPEATS);
    const Vec2 scale{rect.width / (right - uv.x), rect.height / (top - uv.y)};
    // Starts at the whole number below, which also suits a negative uv. A range from 0.5 to 2.5
    // over a width of 100 gives pieces 25, 50 and 25 wide, the first showing the texture from 0.5
    // to 1.
    for (float v = std::floor(uv.y); v < top; ++v) {
        for (float u = std::floor(uv.x); u < right; ++u) {
            const float x0 = std::max(u, uv.x), x1 = std::min(u + 1, right);
            const float y0 = std::max(v, uv.y), y1 = std::min(v + 1, top);
            paint.Picture({rect.x + (x0 - uv.x) * scale.x, rect.y + (y0 - uv.y) * scale.y,
                           (x1 - x0) * scale.x, (y1 - y0) * scale.y},
                          texture, {x0 - u, y0 - v, x1 - x0, y1 - y0}, colour);
        }
    }
}

void RawImage::OnCreated() {
    if (!m_address.empty() && !m_texture) Load();
}

void RawImage::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("texture", m_address).Field("nativeSize", m_isNativeSize).Field("loadedTexture", m_texture);
    d.Field("uv", m_uv);
}

}  // namespace platform
