/*
 * Draws worlds and lists, one after another between Begin and End, into the screen's texture or a
 * given one. The screen's picture is made in the stage's frame, copied to its texture by End and
 * from there to the window by CopyToWindow; other targets are drawn into directly. While a
 * comparison runs, Draw only feeds the PictureChange, whose areas then limit what the next picture
 * of the screen draws. Clearing is put off through isBlank until something needs the background.
 * The screen's rows run downwards and those of other targets upwards, hence the turned areas.
 */
#include "platform/render/Renderer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>
#include <vector>

#include "platform/graphics/Texture.h"
#include "platform/render/Fineness.h"
#include "platform/render/Gl.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/OutlineRenderer.h"
#include "platform/render/PictureChange.h"
#include "platform/render/PixelBuffer.h"
#include "platform/render/Stage.h"
#include "platform/render/UiPainter.h"
#include "platform/render/UiRenderer.h"
#include "platform/render/World.h"
#include "platform/render/WorldRenderer.h"
#include "platform/window/GlContext.h"

namespace platform {

namespace {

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

// Exists only where OpenGL does. There is one picture at a time: the target is set by Begin and
// null again after End, and Draw does nothing without it unless it is comparing.
struct Renderer::Parts {
    void Begin(Texture& newTarget, Colour newBackground, const std::vector<PixelArea>& newAreas);
    void BindTarget();
    void Clear();
    void DrawIn(const std::vector<PixelArea>& newAreas);
    void DrawWorld(const World& world);
    Int2 TargetSize() const { return {target->Width(), target->Height()}; }
    // Only to be asked while there is a target: before the first picture both pointers are null
    // and would be equal.
    bool IsOnScreen() const { return target == screen.get(); }
    // The screen's picture is made on the stage: each change of framebuffers takes as long as a small
    // picture.
    GLuint Frame() const { return IsOnScreen() ? stage.Frame() : GpuTextures::FrameOf(*target); }
    // Colours are multiplied by their alpha in the frame: red at half alpha is cleared to (0.5, 0,
    // 0, 0.5).
    void UseBackground() const {
        const Colour& c = background;
        glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    }
    static void CopyAreas(GLuint from, GLuint to, const std::vector<PixelArea>& copied) {
        for (const PixelArea& area : copied)
            CopyPixels(from, to, area, GL_COLOR_BUFFER_BIT);
    }

    UiRenderer uiRenderer;
    WorldRenderer worldRenderer;
    PixelBuffer samples{Fineness::Now().samples};  // where all worlds are drawn, one after another
    // Is given the two by reference, so they must be declared before it.
    Stage stage{worldRenderer, samples};
    OutlineRenderer outlineRenderer;
    PictureChange change;  // of the screen
    std::shared_ptr<Texture> screen;
    // The picture that is being drawn.
    Texture* target = nullptr;
    Colour background;
    // The first counts rows from below, the second in the order of the target's own rows; they
    // differ only for the screen.
    std::vector<PixelArea> areas, areasInTarget;  // what is drawn of it; none lies over another
    std::vector<PixelArea> allInTarget;           // the same for all of its worlds and lists
    bool isBlank = false;                         // nothing is there yet, not even the background
    PixelArea notCopied;                          // of the screen, to the window
    size_t count = 0;                             // of the worlds and lists so far
};

Renderer& Renderer::Get() {
    static Renderer renderer;
    return renderer;
}

// The members make OpenGL objects as they are constructed, so the context must be there first.
Renderer::Renderer() {
    if (EnsureGl()) m_parts = std::make_unique<Parts>();
}

// The program is ending, and its OpenGL context with it.
Renderer::~Renderer() = default;

bool Renderer::IsUsable() const {
    return m_parts != nullptr;
}

// Needed once before each comparison and no more: asking the stage whether it is to be refined
// also advances its count of pictures. The background is stored here because Draw hands it to the
// stage before Begin is called.
void Renderer::BeginComparing(Int2 size, Colour background) {
    if (!m_parts) return;
    m_parts->background = background;
    m_parts->change.Begin(size, background, m_parts->stage.IsToBeRefined());
}

bool Renderer::EndComparing() {
    return m_parts && m_parts->change.End();
}

void Renderer::Begin(Int2 size, Colour background) {
    if (!m_parts) return;
    // A side of 0 becomes 1, so that there is always a texture to draw into.
    size = {std::clamp(size.x, 1, 8192), std::clamp(size.y, 1, 8192)};
    std::shared_ptr<Texture>& screen = m_parts->screen;
    if (!screen || screen->Width() != size.x || screen->Height() != size.y)
        screen = Texture::FullSizeTarget(size.x, size.y, "screen");
    m_parts->Begin(*screen, background, m_parts->change.Take(size));
}

void Renderer::Begin(Texture& target, Colour background) {
    // Other textures aren't compared with their last picture, so all of it is drawn.
    if (m_parts) m_parts->Begin(target, background, {PixelArea::Of({target.Width(), target.Height()})});
}

void Renderer::Parts::Begin(Texture& newTarget, Colour newBackground,
                            const std::vector<PixelArea>& newAreas) {
    GpuTextures::DeleteForgotten();
    Mesh::DeleteForgotten();
    uiRenderer.BeginPicture();
    samples.SetSamples(Fineness::Now().samples);
    target = &newTarget;
    background = newBackground;
    // Asks whether this is the screen, so the target must be set by now.
    DrawIn(newAreas);
    // Kept apart, because each Draw on the screen replaces the areas by its own, while Clear and
    // End need those of the whole picture.
    allInTarget = areasInTarget;
    isBlank = true;
    count = 0;
    if (IsOnScreen()) stage.Fit(TargetSize());
}

void Renderer::Parts::Clear() {
    BindTarget();
    UseBackground();
    // Pixels outside these areas keep the last picture, which is still right there. glClear heeds
    // the scissor but not the viewport.
    for (const PixelArea& area : allInTarget) {
        CutTo(area);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glDisable(GL_SCISSOR_TEST);
    isBlank = false;
}

void Renderer::Parts::DrawIn(const std::vector<PixelArea>& newAreas) {
    areas = newAreas;
    areasInTarget = areas;
    // The screen's picture begins with its uppermost row, as windows have it: that makes it cheap to show.
    if (!IsOnScreen()) return;
    for (PixelArea& area : areasInTarget)
        area = area.Turned(target->Height());
}

void Renderer::Draw(const World& world) {
    if (!m_parts) return;
    Parts& parts = *m_parts;
    if (parts.change.IsComparing()) {
        PrepareTextures(world);
        // The key is made of the same three values as in DrawWorld, so that the stage can
        // recognise the scenery it drew.
        parts.change.Add(
            world,
            parts.stage.Has({parts.change.Size(), parts.background, world.SceneryFingerprint()}, world));
        return;
    }
    if (!parts.target) return;
    PrepareTextures(world);
    // Areas belong to the calls by their number, so the things must come in the same order as in
    // the comparison.
    if (parts.IsOnScreen()) parts.DrawIn(parts.change.AreasOf(parts.count++));
    if (!parts.areas.empty()) {
        parts.DrawWorld(world);
    } else if (parts.isBlank) {
        // A first world without areas still ends the blank state. Otherwise a world after it would
        // be taken for the lowest one and drawn with the stage's scenery.
        parts.Clear();
    }
}

void Renderer::Draw(const UiDrawList& list) {
    if (!m_parts) return;
    Parts& parts = *m_parts;
    if (parts.change.IsComparing()) {
        PrepareTextures(list);
        parts.change.Add(list);
        return;
    }
    if (!parts.target) return;
    // Counted even if the list turns out to be empty, or the areas of all later calls would shift
    // by one.
    if (parts.IsOnScreen()) parts.DrawIn(parts.change.AreasOf(parts.count++));
    // Leaves the picture blank, so a world that follows can still use the stage.
    if (list.IsEmpty()) return;
    // Comes before the target is cleared and drawn into, as painting a texture may bind another
    // frame.
    PrepareTextures(list);
    if (parts.isBlank) parts.Clear();
    parts.uiRenderer.Draw(list,
                          {.size = parts.TargetSize(), .areas = parts.areas, .isTurned = parts.IsOnScreen()});
}

void Renderer::End() {
    if (!m_parts || !m_parts->target) return;
    Parts& parts = *m_parts;
    // Nothing was drawn, but the changed areas must still show the background.
    if (parts.isBlank) parts.Clear();
    if (parts.IsOnScreen()) {
        Parts::CopyAreas(parts.Frame(), GpuTextures::FrameOf(*parts.target), parts.allInTarget);
        // Adds up over several pictures until CopyToWindow takes it, so a picture that never
        // reached the window isn't forgotten.
        parts.notCopied = parts.notCopied.With(AreaAround(parts.allInTarget));
    } else {
        // The smaller levels are still those of the old picture.
        GpuTextures::RefreshMips(*parts.target);
    }
    parts.target = nullptr;
}

void Renderer::Parts::BindTarget() {
    const GLuint frame = Frame();  // may be made, and bound, only now
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, target->Width(), target->Height());
    glDisable(GL_SCISSOR_TEST);  // a world may have been cut to its own areas
}

// Solid things need several samples a pixel; the shapes of lists have smooth edges of their own.
void Renderer::Parts::DrawWorld(const World& world) {
    const Int2 size = TargetSize();
    // A look of 0 rules out the stage. Its scenery replaces whatever is in the frame, so only the
    // first thing in a picture of the screen may use it.
    const Stage::Scenery scenery{size, background, isBlank && IsOnScreen() ? world.SceneryFingerprint() : 0};
    if (scenery.look != 0) {
        stage.Draw(world, scenery, areasInTarget);
    } else {
        samples.MakeRoom(size);
        // What is there already goes into the samples first, so that the world mixes with it; the
        // copy below then replaces the areas as a whole.
        if (!isBlank) CopyAreas(Frame(), samples.Frame(), areasInTarget);
        glBindFramebuffer(GL_FRAMEBUFFER, samples.Frame());
        glViewport(0, 0, size.x, size.y);
        // One rectangle around all areas limits the clearing; pixels in it that belong to no area
        // are not copied back.
        CutTo(AreaAround(areasInTarget));
        UseBackground();
        if (isBlank) glClear(GL_COLOR_BUFFER_BIT);
        worldRenderer.Draw(world.Within(areas, size), size, WorldRenderer::Part::All, IsOnScreen(),
                           areasInTarget);
        CopyAreas(samples.Frame(), Frame(), areasInTarget);
    }
    isBlank = false;
    // Both ways above leave other frames or cuts bound. Outlines, and lists drawn next, rely on
    // the target being bound.
    BindTarget();
    if (!world.outline.solids.empty()) outlineRenderer.Draw(world, size, IsOnScreen(), areasInTarget);
}

Int2 Renderer::ScreenSize() const {
    if (!m_parts || !m_parts->screen) return {};
    return {m_parts->screen->Width(), m_parts->screen->Height()};
}

Bitmap Renderer::ReadScreen(const Rect& rect) const {
    return m_parts && m_parts->screen ? Read(*m_parts->screen, rect) : Bitmap();
}

PixelArea Renderer::CopyToWindow(Int2 size, bool onlyNew) {
    if (!m_parts || !m_parts->screen) return {};
    const Int2 from = ScreenSize();
    // Emptied even when everything is copied, since that includes it.
    const PixelArea notCopied = std::exchange(m_parts->notCopied, {});
    // A window of another size gets a scaled picture, for which the whole is copied.
    const PixelArea part = onlyNew && from == size ? notCopied : PixelArea::Of(from);
    const PixelArea place = from == size ? part.Turned(size.y) : PixelArea::Of(size);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTextures::FrameOf(*m_parts->screen));
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // The upper and lower ends of the place are swapped, as the window's rows run upwards: at a
    // height of 100, rows 0 to 10 of the picture land on 90 to 100, row 0 uppermost.
    glBlitFramebuffer(part.x0, part.y0, part.x1, part.y1, place.x0, place.y1, place.x1, place.y0,
                      GL_COLOR_BUFFER_BIT, from == size ? GL_NEAREST : GL_LINEAR);
    return place;
}

Bitmap Renderer::Read(const Texture& target, const Rect& rect) {
    // Rounds to whole pixels and cuts to the texture: -3 becomes 0.
    const auto bounded = [](float v, int most) {
        return static_cast<int>(std::clamp(std::round(v), 0.0f, static_cast<float>(most)));
    };
    const int x0 = bounded(rect.x, target.Width()), x1 = bounded(rect.XMax(), target.Width());
    const int y0 = bounded(rect.y, target.Height()), y1 = bounded(rect.YMax(), target.Height());
    // A rectangle outside the texture or with its ends reversed gives an empty image.
    Bitmap image(std::max(0, x1 - x0), std::max(0, y1 - y0), 3);
    if (image.IsEmpty() || !Get().IsUsable()) return image;
    const bool isTurned = &target == Get().m_parts->screen.get();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTextures::FrameOf(target));
    // Rows lie close together in the buffer. With the usual alignment of 4, a row of 5 pixels
    // would take 16 bytes instead of 15 and the last ones would be written past its end.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    std::vector<uint8_t> rows(image.pixels.size());
    // Rows 10 to 30 from below, at a height of 100, begin at row 70 of the screen's picture.
    glReadPixels(x0, isTurned ? target.Height() - y1 : y0, image.width, image.height, GL_RGB,
                 GL_UNSIGNED_BYTE, rows.data());
    const size_t row = size_t(image.width) * 3;
    for (int y = 0; y < image.height; ++y) {
        // The image begins with its uppermost row, so rows from other targets are taken in
        // reverse.
        std::memcpy(image.At(0, y), &rows[row * size_t(isTurned ? y : image.height - 1 - y)], row);
    }
    return image;
}

void Renderer::Blit(const Texture& source, Texture& target, const Rect& rect) {
    if (!target.IsTarget() || !Get().IsUsable()) return;
    // Drawn without mixing, so that holes in the source are holes in the target.
    UiDrawList list;
    UiPainter paint(list);
    // Owns nothing: the deleter is empty, and the source only has to last until PaintInto has
    // drawn the list.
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
    // Must come before the frame is bound, since painting a texture may lead back into this method
    // for another target.
    PrepareTextures(list);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, size.x, size.y);
    parts.uiRenderer.Draw(list, {.size = size, .areas = {PixelArea::Of(size)}, .isMixed = isMixed});
    GpuTextures::RefreshMips(target);
    // The picture that was interrupted goes on in its own frame; Draw for lists doesn't bind it
    // again.
    if (parts.target) parts.BindTarget();
}

}  // namespace platform
