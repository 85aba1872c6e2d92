#include "platform/render/Renderer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include "platform/graphics/Texture.h"
#include "platform/render/Gl.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/OutlineRenderer.h"
#include "platform/render/PictureChange.h"
#include "platform/render/UiPainter.h"
#include "platform/render/UiRenderer.h"
#include "platform/render/World.h"
#include "platform/render/WorldRenderer.h"
#include "platform/window/GlContext.h"

namespace platform {

namespace {

constexpr int SAMPLES = 4;
constexpr GLbitfield COLOUR = GL_COLOR_BUFFER_BIT,
                     COLOUR_AND_DEPTH = GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT;

// Where the four samples of each pixel are collected.
struct Canvas {
    Int2 size;
    GLuint frame = 0, colour = 0, depth = 0;

    // Whether it is a new one, which holds nothing.
    bool Fit(Int2 wanted) {
        if (size == wanted) return false;
        size = wanted;
        if (!frame) {
            glGenFramebuffers(1, &frame);
            glGenRenderbuffers(1, &colour);
            glGenRenderbuffers(1, &depth);
        }
        glBindRenderbuffer(GL_RENDERBUFFER, colour);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, SAMPLES, GL_RGBA8, size.x, size.y);
        glBindRenderbuffer(GL_RENDERBUFFER, depth);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, SAMPLES, GL_DEPTH_COMPONENT24, size.x, size.y);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colour);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
        return true;
    }
};

void Copy(GLuint from, GLuint to, const PixelArea& area, GLbitfield what) {
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(area.x0, area.y0, area.x1, area.y1, area.x0, area.y0, area.x1, area.y1, what,
                      GL_NEAREST);
}

// What a world's scenery looks like from there.
struct Scenery {
    Int2 size;
    Colour background;
    uint64_t look = 0;  // 0: it can't be drawn by itself
    bool operator==(const Scenery&) const = default;
};

// Some are painted at their first use, which must not happen amid another drawing.
void PrepareTextures(const UiDrawList& list) {
    for (const UiDrawList::Run& run : list.Runs()) {
        if (run.texture) GpuTextures::Of(*run.texture);
    }
}
void PrepareTextures(const World& world) {
    for (const Decal& decal : world.decals) {
        if (decal.texture) GpuTextures::Of(*decal.texture);
    }
}

}  // namespace

struct Renderer::Parts {
    void Begin(Texture& newTarget, Colour newBackground, const std::vector<PixelArea>& newAreas);
    void BindTarget();
    void DrawWorld(const World& world);
    void DrawScenery(const World& world, const Scenery& scenery, Canvas& canvas);
    bool IsKept(const Scenery& scenery) const { return scenery.look != 0 && scenery == keptScenery; }
    Int2 TargetSize() const { return {target->Width(), target->Height()}; }
    bool IsOnScreen() const { return target == screen.get(); }
    void CopyAreas(GLuint from, GLuint to, GLbitfield what) const {
        for (const PixelArea& area : areasInTarget)
            Copy(from, to, area, what);
    }

    UiRenderer uiRenderer;
    WorldRenderer worldRenderer;
    OutlineRenderer outlineRenderer;
    PictureChange change;  // of the screen
    std::shared_ptr<Texture> screen;
    Canvas screenCanvas, targetCanvas;
    Canvas sceneryCanvas;  // of the screen's first world, without what moves there
    Scenery keptScenery, lastScenery;

    // The picture that is being drawn.
    Texture* target = nullptr;
    Colour background;
    std::vector<PixelArea> areas, areasInTarget;  // what is drawn of it; none lies over another
    bool isBlank = false;                         // nothing but the background is there yet
};

Renderer& Renderer::Get() {
    static Renderer renderer;
    return renderer;
}

Renderer::Renderer() {
    if (EnsureGl()) m_parts = std::make_unique<Parts>();
}

// The program is ending, and its OpenGL context with it.
Renderer::~Renderer() = default;

bool Renderer::IsUsable() const {
    return m_parts != nullptr;
}

void Renderer::BeginComparing(Int2 size, Colour background) {
    if (!m_parts) return;
    m_parts->background = background;
    m_parts->change.Begin(size, background);
}

bool Renderer::EndComparing() {
    return m_parts && m_parts->change.End();
}

void Renderer::Begin(Int2 size, Colour background) {
    if (!m_parts) return;
    size = {std::clamp(size.x, 1, 8192), std::clamp(size.y, 1, 8192)};
    std::shared_ptr<Texture>& screen = m_parts->screen;
    if (!screen || screen->Width() != size.x || screen->Height() != size.y)
        screen = Texture::Target(size.x, size.y, "screen");
    m_parts->Begin(*screen, background, m_parts->change.Take(size));
}

void Renderer::Begin(Texture& target, Colour background) {
    if (m_parts) m_parts->Begin(target, background, {PixelArea::Of({target.Width(), target.Height()})});
}

void Renderer::Parts::Begin(Texture& newTarget, Colour newBackground,
                            const std::vector<PixelArea>& newAreas) {
    GpuTextures::DeleteForgotten();
    Mesh::DeleteForgotten();
    uiRenderer.BeginPicture();
    target = &newTarget;
    background = newBackground;
    areas = newAreas;
    areasInTarget = areas;
    // The screen's picture begins with its uppermost row, as windows have it: that makes it cheap to show.
    if (IsOnScreen()) {
        for (PixelArea& area : areasInTarget)
            area = area.Turned(target->Height());
    }
    isBlank = true;
    BindTarget();
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a,
                 background.a);
    for (const PixelArea& area : areasInTarget) {
        CutTo(area);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glDisable(GL_SCISSOR_TEST);
}

void Renderer::Draw(const World& world) {
    if (!m_parts) return;
    Parts& parts = *m_parts;
    if (parts.change.IsComparing()) {
        PrepareTextures(world);
        parts.change.Add(world,
                         parts.IsKept({parts.change.Size(), parts.background, world.SceneryFingerprint()}));
        return;
    }
    if (!parts.target) return;
    PrepareTextures(world);
    if (!parts.areas.empty()) parts.DrawWorld(world);
    parts.isBlank = false;
}

void Renderer::Draw(const UiDrawList& list) {
    if (!m_parts) return;
    Parts& parts = *m_parts;
    if (parts.change.IsComparing()) {
        PrepareTextures(list);
        parts.change.Add(list);
        return;
    }
    if (!parts.target || list.IsEmpty()) return;
    PrepareTextures(list);
    parts.uiRenderer.Draw(list,
                          {.size = parts.TargetSize(), .areas = parts.areas, .isTurned = parts.IsOnScreen()});
    parts.isBlank = false;
}

void Renderer::End() {
    if (!m_parts || !m_parts->target) return;
    if (!m_parts->IsOnScreen()) GpuTextures::RefreshMips(*m_parts->target);
    m_parts->target = nullptr;
}

void Renderer::Parts::BindTarget() {
    const GLuint frame = GpuTextures::FrameOf(*target);  // may be made, and bound, only now
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, target->Width(), target->Height());
}

// Solid things need several samples a pixel; the shapes of lists have smooth edges of their own.
void Renderer::Parts::DrawWorld(const World& world) {
    const Int2 size = TargetSize();
    Canvas& canvas = IsOnScreen() ? screenCanvas : targetCanvas;
    canvas.Fit(size);
    const GLuint frame = GpuTextures::FrameOf(*target);
    const Scenery scenery{size, background, isBlank && IsOnScreen() ? world.SceneryFingerprint() : 0};
    if (IsKept(scenery)) {
        CopyAreas(sceneryCanvas.frame, canvas.frame, COLOUR_AND_DEPTH);
    } else if (scenery.look != 0) {
        DrawScenery(world, scenery, canvas);
    } else {
        if (!isBlank) CopyAreas(frame, canvas.frame, COLOUR);
        glBindFramebuffer(GL_FRAMEBUFFER, canvas.frame);
        CutTo(AreaAround(areasInTarget));
        if (isBlank) glClear(GL_COLOR_BUFFER_BIT);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, canvas.frame);
    // Between the areas the canvas may hold anything: it isn't copied from there.
    const bool hasScenery = scenery.look != 0;
    worldRenderer.Draw(world.Within(areas, size), size,
                       hasScenery ? WorldRenderer::Part::Rest : WorldRenderer::Part::All, IsOnScreen(),
                       areasInTarget);
    CopyAreas(canvas.frame, frame, COLOUR);
    BindTarget();
    if (!world.outline.solids.empty()) outlineRenderer.Draw(world, size, IsOnScreen(), areasInTarget);
}

// Kept from its second picture on: a moving camera has no use for it.
void Renderer::Parts::DrawScenery(const World& world, const Scenery& scenery, Canvas& canvas) {
    const bool isKeptNow = scenery == lastScenery;
    const PixelArea whole = PixelArea::Of(canvas.size);
    const std::vector<PixelArea> drawn = isKeptNow ? std::vector{whole} : areasInTarget;
    lastScenery = scenery;
    glBindFramebuffer(GL_FRAMEBUFFER, canvas.frame);
    CutTo(AreaAround(drawn));
    glClear(GL_COLOR_BUFFER_BIT);
    worldRenderer.Draw(world, canvas.size, WorldRenderer::Part::Scenery, IsOnScreen(), drawn);
    if (!isKeptNow) return;
    sceneryCanvas.Fit(canvas.size);
    Copy(canvas.frame, sceneryCanvas.frame, whole, COLOUR_AND_DEPTH);
    keptScenery = scenery;
}

Int2 Renderer::ScreenSize() const {
    if (!m_parts || !m_parts->screen) return {};
    return {m_parts->screen->Width(), m_parts->screen->Height()};
}

Bitmap Renderer::ReadScreen(const Rect& rect) const {
    return m_parts && m_parts->screen ? Read(*m_parts->screen, rect) : Bitmap();
}

void Renderer::CopyToWindow(Int2 size) const {
    if (!m_parts || !m_parts->screen) return;
    const Int2 from = ScreenSize();
    // Sooner or later a window shows a world: better to make room now than amid a motion.
    m_parts->screenCanvas.Fit(from);
    if (m_parts->sceneryCanvas.Fit(from)) m_parts->keptScenery = {};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTextures::FrameOf(*m_parts->screen));
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, from.x, from.y, 0, size.y, size.x, 0, GL_COLOR_BUFFER_BIT,
                      from == size ? GL_NEAREST : GL_LINEAR);
}

Bitmap Renderer::Read(const Texture& target, const Rect& rect) {
    const auto bounded = [](float v, int most) {
        return static_cast<int>(std::clamp(std::round(v), 0.0f, static_cast<float>(most)));
    };
    const int x0 = bounded(rect.x, target.Width()), x1 = bounded(rect.XMax(), target.Width());
    const int y0 = bounded(rect.y, target.Height()), y1 = bounded(rect.YMax(), target.Height());
    Bitmap image(std::max(0, x1 - x0), std::max(0, y1 - y0), 3);
    if (image.IsEmpty() || !Get().IsUsable()) return image;
    const bool isTurned = &target == Get().m_parts->screen.get();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTextures::FrameOf(target));
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    std::vector<uint8_t> rows(image.pixels.size());
    glReadPixels(x0, isTurned ? target.Height() - y1 : y0, image.width, image.height, GL_RGB,
                 GL_UNSIGNED_BYTE, rows.data());
    const size_t row = size_t(image.width) * 3;
    for (int y = 0; y < image.height; ++y) {
        std::memcpy(image.At(0, y), &rows[row * size_t(isTurned ? y : image.height - 1 - y)], row);
    }
    return image;
}

void Renderer::Blit(const Texture& source, Texture& target, const Rect& rect) {
    if (!target.IsTarget() || !Get().IsUsable()) return;
    // Drawn without mixing, so that holes in the source are holes in the target.
    UiDrawList list;
    UiPainter paint(list);
    const std::shared_ptr<Texture> lent(const_cast<Texture*>(&source), [](Texture*) {});
    // One of our own tiles has several layers, which would cut holes into each other: not quite the whole
    // texture is the texture itself, as it was painted.
    constexpr float WHOLE = 1 - 1e-6f;
    paint.Picture(rect, lent, {0, 0, WHOLE, WHOLE});
    PaintInto(target, list, false);
}

void Renderer::PaintInto(const Texture& target, const UiDrawList& list, bool isMixed) {
    if (list.IsEmpty() || !Get().IsUsable()) return;
    Parts& parts = *Get().m_parts;
    const GLuint frame = GpuTextures::FrameOf(target);
    const Int2 size{target.Width(), target.Height()};
    PrepareTextures(list);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, size.x, size.y);
    parts.uiRenderer.Draw(list, {.size = size, .areas = {PixelArea::Of(size)}, .isMixed = isMixed});
    GpuTextures::RefreshMips(target);
    if (parts.target) parts.BindTarget();
}

}  // namespace platform
