/*
 * Manages a framebuffer with colour and depth to draw into. With several samples the colour is a
 * renderbuffer; with one it is a texture, which a second frame without depth shares. Fit makes the
 * objects and their storage, and SetSamples throws them away, so Fit has to follow before the next
 * drawing.
 */
#include "platform/render/PixelBuffer.h"

#include <algorithm>

namespace platform {

void PixelBuffer::SetSamples(int samples) {
    if (samples == m_samples) return;
    // The old count tells which kind of name m_colour is, so it goes before the count changes.
    // Names of 0 are ignored.
    m_samples > 1 ? glDeleteRenderbuffers(1, &m_colour) : glDeleteTextures(1, &m_colour);
    glDeleteRenderbuffers(1, &m_depth);
    glDeleteFramebuffers(1, &m_frame);
    glDeleteFramebuffers(1, &m_flatFrame);
    *this = PixelBuffer(samples);
}

bool PixelBuffer::Fit(Int2 size) {
    // False means that the storage and its pixels are untouched; after true the pixels are
    // undefined.
    if (size == m_size) return false;
    m_size = size;
    const bool hasSamples = m_samples > 1;
    if (!m_frame) {
        glGenFramebuffers(1, &m_frame);
        glGenRenderbuffers(1, &m_depth);
        hasSamples ? glGenRenderbuffers(1, &m_colour) : glGenTextures(1, &m_colour);
        if (!hasSamples) glGenFramebuffers(1, &m_flatFrame);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, m_frame);
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    // The card may allow fewer: 8 wanted with a limit of 4 gives 4.
    const int samples = hasSamples ? std::min(m_samples, most) : 0;
    if (hasSamples) {
        glBindRenderbuffer(GL_RENDERBUFFER, m_colour);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, size.x, size.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_colour);
    } else {
        // The order in which targets keep their colours: they are copied there as they are.
        glBindTexture(GL_TEXTURE_2D, m_colour);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, size.x, size.y, 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV,
                     nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        // m_frame comes last and so stays bound for the depth that is attached below.
        for (const GLuint frame : {m_flatFrame, m_frame}) {
            glBindFramebuffer(GL_FRAMEBUFFER, frame);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_colour, 0);
        }
    }
    glBindRenderbuffer(GL_RENDERBUFFER, m_depth);
    // Colour and depth need the same number of samples, or the frame is incomplete; 0 makes plain
    // storage to match the texture.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, size.x, size.y);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_depth);
    return true;
}

void PixelBuffer::MakeRoom(Int2 size) {
    // Never shrinks: 300 x 200 asked for 100 x 400 becomes 300 x 400.
    Fit({std::max(size.x, m_size.x), std::max(size.y, m_size.y)});
}

void CopyPixels(GLuint from, GLuint to, const PixelArea& area, GLbitfield what) {
    // A cut that is still set would limit the copying too.
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    // Both rectangles are the same, as copying from several samples to one requires, and depth
    // allows only GL_NEAREST. Both frames stay bound afterwards.
    glBlitFramebuffer(area.x0, area.y0, area.x1, area.y1, area.x0, area.y0, area.x1, area.y1, what,
                      GL_NEAREST);
}

}  // namespace platform
