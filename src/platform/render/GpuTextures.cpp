/*
 * Gives each Texture its OpenGL counterpart when it is first asked for, and uploads the pixels
 * again when the revision has moved on. FrameOf builds on Of, so a texture that is drawn into or
 * read is brought up to date first. Uploads and RefreshMips raise one counter, from which
 * ContentOf makes the number that tells changed pixels. Forget only queues names, and
 * DeleteForgotten has to run with OpenGL at hand to free them.
 */
#include "platform/render/GpuTextures.h"

#include <algorithm>
#include <vector>

#include "platform/content/Makers.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Gl.h"
#include "platform/render/Renderer.h"
#include "platform/render/UiPainter.h"

namespace platform {

namespace {
// Textures may go while no frame is being drawn; their numbers wait for the next one.
std::vector<GLuint> s_textures, s_frames;
}  // namespace

uint32_t GpuTextures::Of(const Texture& texture) {
    if (!texture.m_gpu) {
        glGenTextures(1, &texture.m_gpu);
        glBindTexture(GL_TEXTURE_2D, texture.m_gpu);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        texture.m_showsSmaller ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    }
    // The revision is noted before the upload and the painting below, so a nested call for the
    // same texture returns here instead of starting over.
    if (texture.m_gpuRevision == texture.m_revision) return texture.m_gpu;
    texture.m_gpuRevision = texture.m_revision;
    ++texture.m_gpuChanges;

    glBindTexture(GL_TEXTURE_2D, texture.m_gpu);
    const Bitmap& image = texture.m_image;
    if (image.IsEmpty()) {
        const std::vector<uint8_t> clear(size_t(texture.m_width) * texture.m_height * 4);
        // The order in which windows keep their colours, so that a picture can be copied there as it is.
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, texture.m_width, texture.m_height, 0, GL_BGRA,
                     GL_UNSIGNED_INT_8_8_8_8_REV, clear.data());
    } else {
        // OpenGL counts rows from the lowest.
        const size_t row = size_t(image.width) * image.channels;
        // Rows are laid in from the other end: with a height of 3, row 0 of the copy is row 2 of
        // the image.
        std::vector<uint8_t> turned(image.pixels.size());
        for (int y = 0; y < image.height; ++y) {
            std::copy_n(image.At(0, image.height - 1 - y), row, turned.begin() + static_cast<long>(row * y));
        }
        const GLenum format = image.channels == 4 ? GL_RGBA : GL_RGB;
        // Rows follow each other without gaps. With the default alignment of 4, an RGB row of 5
        // pixels would be read as 16 bytes instead of 15.
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, image.width, image.height, 0, format, GL_UNSIGNED_BYTE,
                     turned.data());
    }
    // The filter chosen for these textures reads smaller levels, and without them the texture
    // would be incomplete.
    if (texture.m_showsSmaller) glGenerateMipmap(GL_TEXTURE_2D);
    if (const IArt* const art = texture.m_art.get()) {
        UiDrawList list;
        UiPainter paint(list);
        art->Paint(paint, {0, 0, static_cast<float>(texture.m_width), static_cast<float>(texture.m_height)});
        Renderer::PaintInto(texture, list, true);
    }
    return texture.m_gpu;
}

uint32_t GpuTextures::FrameOf(const Texture& texture) {
    const GLuint id = Of(texture);
    if (!texture.m_gpuFrame) {
        glGenFramebuffers(1, &texture.m_gpuFrame);
        glBindFramebuffer(GL_FRAMEBUFFER, texture.m_gpuFrame);
        // The frame refers to the texture itself, so later uploads need no new attachment. It is
        // bound only when it is made here; callers bind it themselves.
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, id, 0);
    }
    return texture.m_gpuFrame;
}

uint64_t GpuTextures::ContentOf(const Texture& texture) {
    // Texture 3 after 2 changes gives 0x300000002. The halves stay apart as long as the counter
    // fits into 32 bits.
    return texture.m_number << 32 | texture.m_gpuChanges;
}

void GpuTextures::RefreshMips(const Texture& texture) {
    // Counted even when there are no smaller copies, because the pixels differ and ContentOf has
    // to show it.
    ++texture.m_gpuChanges;
    if (!texture.m_showsSmaller) return;
    glBindTexture(GL_TEXTURE_2D, Of(texture));
    glGenerateMipmap(GL_TEXTURE_2D);
}

void GpuTextures::Forget(const Texture& texture) {
    if (texture.m_gpu) s_textures.push_back(texture.m_gpu);
    if (texture.m_gpuFrame) s_frames.push_back(texture.m_gpuFrame);
}

void GpuTextures::DeleteForgotten() {
    if (!s_frames.empty()) glDeleteFramebuffers(static_cast<GLsizei>(s_frames.size()), s_frames.data());
    if (!s_textures.empty()) glDeleteTextures(static_cast<GLsizei>(s_textures.size()), s_textures.data());
    // Emptied at once, since OpenGL may give a deleted name to something new, which a second
    // deletion would destroy.
    s_frames.clear();
    s_textures.clear();
}

}  // namespace platform
