#include "platform/render/Renderer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>
#include <utility>
#include <vector>

#include "platform/graphics/Texture.h"
#include "platform/render/CoverageAtlas.h"
#include "platform/render/Gl.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/UiPainter.h"
#include "platform/render/UiShader.h"
#include "platform/render/World.h"
#include "platform/render/WorldRenderer.h"
#include "platform/window/GlContext.h"

namespace platform {

namespace {

constexpr int SAMPLES = 4;
constexpr int KEPT_FRAMES =
    60;  // how long the buffers of lists that are no longer drawn wait for another use

// Where the four samples of each pixel are collected.
struct Canvas {
    Int2 size;
    GLuint frame = 0, colour = 0, depth = 0;

    void Fit(Int2 wanted) {
        if (size == wanted) return;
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
    }
};

// A draw list's records on the graphics card.
struct ListBuffer {
    uint64_t revision = 0;
    int lastUsed = 0;
    GLuint buffer = 0, texture = 0;
    size_t capacity = 0;
};

}  // namespace

struct Renderer::Parts {
    Parts() {
        glGenVertexArrays(1, &emptyArray);
        glGenBuffers(1, &indices);
        glGenTextures(1, &covers);
        uiProgram.Use();
        glUniform1i(uiProgram.Find("records"), 0);
        glUniform1i(uiProgram.Find("covers"), 1);
        glUniform1i(uiProgram.Find("picture"), 2);
    }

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
    void UploadCovers();
    ListBuffer& Upload(const UiDrawList& list);
    void DrawList(const UiDrawList& list, Int2 size, bool isMixed = true);

    Program uiProgram{"ui", UI_VERTEX_SHADER, UI_FRAGMENT_SHADER};
    WorldRenderer worldRenderer;
    GLuint emptyArray = 0, indices = 0, covers = 0;
    size_t indexCount = 0, coverLayers = 0;
    std::vector<ListBuffer> lists;
    Canvas screenCanvas, targetCanvas;
    std::shared_ptr<Texture> screen;
    Texture* target = nullptr;  // of the picture being drawn
    Canvas* canvas = nullptr;
    int frame = 0;

    // What a picture of the screen consists of, to be compared.
    struct Contents {
        Int2 size;
        Colour background;
        std::vector<uint64_t> parts;  // revisions of lists, fingerprints of worlds
        uint64_t textures = 0;        // how often any has changed
        bool operator==(const Contents&) const = default;
    };
    std::optional<Contents> shown;     // nothing when nobody compared it
    std::optional<Contents> compared;  // from BeginComparing until the next picture
    bool isComparing = false;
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
    m_parts->compared = {.size = size, .background = background, .parts = {}};
    m_parts->isComparing = true;
}

bool Renderer::EndComparing() {
    if (!m_parts || !std::exchange(m_parts->isComparing, false)) return false;
    m_parts->compared->textures = GpuTextures::ChangeCount();
    return m_parts->compared == m_parts->shown;
}

void Renderer::Begin(Int2 size, Colour background) {
    if (!m_parts) return;
    m_parts->shown = std::exchange(m_parts->compared, std::nullopt);
    size = {std::clamp(size.x, 1, 8192), std::clamp(size.y, 1, 8192)};
    std::shared_ptr<Texture>& screen = m_parts->screen;
    if (!screen || screen->Width() != size.x || screen->Height() != size.y) {
        screen = Texture::Target(size.x, size.y, "screen");
    }
    Begin(*screen, background);
}

void Renderer::Begin(Texture& target, Colour background) {
    if (!m_parts) return;
    ++m_parts->frame;
    GpuTextures::DeleteForgotten();
    Mesh::DeleteForgotten();
    m_parts->target = &target;
    m_parts->canvas = &target == m_parts->screen.get() ? &m_parts->screenCanvas : &m_parts->targetCanvas;
    m_parts->canvas->Fit({target.Width(), target.Height()});
    glBindFramebuffer(GL_FRAMEBUFFER, m_parts->canvas->frame);
    glViewport(0, 0, target.Width(), target.Height());
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_MULTISAMPLE);
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a,
                 background.a);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Renderer::Draw(const World& world) {
    if (m_parts && m_parts->isComparing) {
        m_parts->PrepareTextures(world);
        m_parts->compared->parts.push_back(world.Fingerprint());
        return;
    }
    if (!m_parts || !m_parts->target) return;
    m_parts->PrepareTextures(world);
    m_parts->worldRenderer.Draw(world, m_parts->canvas->size);
}

void Renderer::Draw(const UiDrawList& list) {
    if (m_parts && m_parts->isComparing) {
        m_parts->PrepareTextures(list);
        m_parts->compared->parts.push_back(list.Revision());
        return;
    }
    if (!m_parts || !m_parts->target || list.IsEmpty()) return;
    m_parts->PrepareTextures(list);
    m_parts->DrawList(list, m_parts->canvas->size);
}

void Renderer::End() {
    if (!m_parts || !m_parts->target) return;
    const Int2 size = m_parts->canvas->size;
    const GLuint targetFrame = GpuTextures::FrameOf(*m_parts->target);  // may be made, and bound, only now
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_parts->canvas->frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, targetFrame);
    glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    if (m_parts->target != m_parts->screen.get()) GpuTextures::RefreshMips(*m_parts->target);
    m_parts->target = nullptr;

    auto& lists = m_parts->lists;
    std::erase_if(lists, [&](const ListBuffer& list) {
        if (m_parts->frame - list.lastUsed < KEPT_FRAMES) return false;
        glDeleteBuffers(1, &list.buffer);
        glDeleteTextures(1, &list.texture);
        return true;
    });
}

void Renderer::Parts::UploadCovers() {
    CoverageAtlas& atlas = CoverageAtlas::Get();
    constexpr int side = CoverageAtlas::SIDE;
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D_ARRAY, covers);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    const bool isNew = coverLayers != atlas.Layers().size();
    if (isNew) {
        coverLayers = atlas.Layers().size();
        glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_R8, side, side, static_cast<GLsizei>(coverLayers), 0, GL_RED,
                     GL_UNSIGNED_BYTE, nullptr);
        glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    }
    GLint number = 0;
    for (CoverageAtlas::Layer& layer : atlas.Layers()) {
        const int from = isNew ? 0 : layer.dirtyFrom, to = isNew ? side : layer.dirtyTo;
        if (to > from) {
            glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, from, number, side, to - from, 1, GL_RED,
                            GL_UNSIGNED_BYTE, &layer.pixels[size_t(from) * side]);
        }
        layer.dirtyFrom = layer.dirtyTo = 0;
        ++number;
    }
}

ListBuffer& Renderer::Parts::Upload(const UiDrawList& list) {
    const auto known = std::find_if(lists.begin(), lists.end(),
                                    [&](const ListBuffer& kept) { return kept.revision == list.Revision(); });
    if (known != lists.end()) {
        known->lastUsed = frame;
        return *known;
    }
    // One that was not drawn in the last two pictures is free for this list.
    const size_t bytes = list.Count() * sizeof(UiRecord);
    auto free = lists.end();
    for (auto it = lists.begin(); it != lists.end(); ++it) {
        if (frame - it->lastUsed > 1 && (free == lists.end() || it->capacity > free->capacity)) free = it;
    }
    if (free == lists.end()) {
        ListBuffer made;
        glGenBuffers(1, &made.buffer);
        glGenTextures(1, &made.texture);
        glBindBuffer(GL_TEXTURE_BUFFER, made.buffer);
        lists.push_back(made);
        free = lists.end() - 1;
    }
    glBindBuffer(GL_TEXTURE_BUFFER, free->buffer);
    if (free->capacity < bytes) {
        free->capacity = std::max(bytes * 5 / 4, size_t{16384});
        glBufferData(GL_TEXTURE_BUFFER, static_cast<GLsizeiptr>(free->capacity), nullptr, GL_STREAM_DRAW);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_BUFFER, free->texture);
        glTexBuffer(GL_TEXTURE_BUFFER, GL_RGBA32UI, free->buffer);
    }
    glBufferSubData(GL_TEXTURE_BUFFER, 0, static_cast<GLsizeiptr>(bytes), list.Records().data());
    free->revision = list.Revision();
    free->lastUsed = frame;
    return *free;
}

void Renderer::Parts::DrawList(const UiDrawList& list, Int2 size, bool isMixed) {
    UploadCovers();
    const ListBuffer& buffer = Upload(list);
    glBindVertexArray(emptyArray);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    if (indexCount < list.Count() * 6) {
        const size_t quads = std::max(list.Count() * 3 / 2, size_t{4096});
        std::vector<uint32_t> all;
        all.reserve(quads * 6);
        for (uint32_t i = 0; i < quads; ++i) {
            for (const uint32_t corner : {0u, 1u, 2u, 2u, 1u, 3u})
                all.push_back(i * 4 + corner);
        }
        indexCount = all.size();
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(all.size() * 4), all.data(),
                     GL_STATIC_DRAW);
    }

    uiProgram.Use();
    glUniform2f(uiProgram.Find("screen"), static_cast<float>(size.x), static_cast<float>(size.y));
    glDisable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, isMixed ? GL_ONE_MINUS_SRC_ALPHA : GL_ZERO);
    size_t from = 0;
    for (const UiDrawList::Run& run : list.Runs()) {
        const GLuint picture = run.texture ? GpuTextures::Of(*run.texture) : 0;
        glActiveTexture(GL_TEXTURE2);
        glBindTexture(GL_TEXTURE_2D, picture);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_BUFFER, buffer.texture);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>((run.end - from) * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(from * 6 * 4));
        from = run.end;
    }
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
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTextures::FrameOf(*m_parts->screen));
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, from.x, from.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT,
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
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTextures::FrameOf(target));
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    std::vector<uint8_t> rows(image.pixels.size());
    glReadPixels(x0, y0, image.width, image.height, GL_RGB, GL_UNSIGNED_BYTE, rows.data());
    const size_t row = size_t(image.width) * 3;
    for (int y = 0; y < image.height; ++y) {
        std::memcpy(image.At(0, y), &rows[row * size_t(image.height - 1 - y)], row);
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
    parts.PrepareTextures(list);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, size.x, size.y);
    parts.DrawList(list, size, isMixed);
    GpuTextures::RefreshMips(target);
    if (parts.canvas && parts.target) {
        glBindFramebuffer(GL_FRAMEBUFFER, parts.canvas->frame);
        glViewport(0, 0, parts.canvas->size.x, parts.canvas->size.y);
    }
}

}  // namespace platform
