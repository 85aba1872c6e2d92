/*
 * Draws the outline in three steps: the solids go white into the first mask, a pass along the rows
 * widens that into the second, and a pass along the columns puts the coloured result over the
 * target. Both passes share one program, and the alpha of its colour tells them apart. The target
 * is whatever framebuffer is bound when Draw is called, so the caller binds it first. The masks
 * get new storage only when the size changes.
 */
#include "platform/render/OutlineRenderer.h"

#include <algorithm>

#include "platform/render/World.h"
#include "platform/render/WorldRenderer.h"

namespace platform {

namespace {
constexpr const char* SHAPE_VERTEX = R"(
layout(location = 0) in vec3 position;
uniform mat4 toClip;
void main() { gl_Position = toClip * vec4(position, 1.0); }
)";
constexpr const char* SHAPE_FRAGMENT = R"(
out vec4 pixel;
void main() { pixel = vec4(1.0); }
)";
// Needs no vertex buffer: the numbers 0 to 3 give the corners (-1,-1), (1,-1), (-1,1) and (1,1), a
// strip that fills the view.
constexpr const char* WIDER_VERTEX = R"(
void main() { gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0, 0.0, 1.0); }
)";
// The second time it colours what lies outside of the shape itself.
constexpr const char* WIDER_FRAGMENT = R"(
uniform sampler2D mask, shape;
uniform ivec2 next;
uniform int count;
uniform float kernel[33];
uniform vec4 colour;
out vec4 pixel;
void main() {
    ivec2 at = ivec2(gl_FragCoord.xy);
    float sum = 0.0;
    for (int i = 0; i < count; ++i) sum += kernel[i] * texelFetch(mask, at + next * (i - count / 2), 0).r;
    if (colour.a == 0.0) pixel = vec4(sum);
    else pixel = vec4(colour.rgb, colour.a * min(sum * 3.0, 1.0) * (1.0 - texelFetch(shape, at, 0).r));
}
)";
}  // namespace

OutlineRenderer::OutlineRenderer()
    : m_shape("outlined shape", SHAPE_VERTEX, SHAPE_FRAGMENT),
      m_wider("outline", WIDER_VERTEX, WIDER_FRAGMENT) {
    // The core profile draws nothing without a vertex array, even though this one stays empty.
    glGenVertexArrays(1, &m_array);
    for (Mask& mask : m_masks) {
        glGenFramebuffers(1, &mask.frame);
        glGenTextures(1, &mask.texture);
    }
}

void OutlineRenderer::Fit(Int2 size) {
    if (size == m_size) return;
    m_size = size;
    for (const Mask& mask : m_masks) {
        glBindTexture(GL_TEXTURE_2D, mask.texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, size.x, size.y, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        // The default filter expects smaller levels, which the masks lack, so they could not be
        // read without this.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
        glBindFramebuffer(GL_FRAMEBUFFER, mask.frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, mask.texture, 0);
    }
}

void OutlineRenderer::Draw(const World& world, Int2 size, bool isTurned,
                           const std::vector<PixelArea>& areas) {
    PixelArea own = world.OutlineArea(size);
    if (isTurned) own = own.Turned(size.y);
    // Leaves before any OpenGL state is touched.
    if (own.Within(AreaAround(areas)).Count() == 0) return;
    GLint target = 0;
    // Asked for before Fit, which may bind the masks' own frames.
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
    Fit(size);
    glDisable(GL_BLEND);
    // The masks have no depth: solids that overlap merge into one shape, and nothing in front of
    // it hides the line.
    glDisable(GL_DEPTH_TEST);
    // What lies around it is read as well.
    const int reach = world.outline.Reach();
    // The cut limits the clearing too. An area from 10 to 20 with a reach of 3 is cleared from 7
    // to 23, so that the widening finds no remains of an earlier outline there.
    CutTo({own.x0 - reach, own.y0 - reach, own.x1 + reach, own.y1 + reach});
    glBindFramebuffer(GL_FRAMEBUFFER, m_masks[0].frame);
    constexpr float NOTHING[4] = {};
    glClearBufferfv(GL_COLOR, 0, NOTHING);
    DrawShape(world, size, isTurned);

    m_wider.Use();
    const std::vector<float>& kernel = world.outline.kernel;
    // The program's array ends at 33 weights. A count of 5 reads the neighbours from -2 to 2.
    const int count = std::min(static_cast<int>(kernel.size()), MOST_NEIGHBOURS);
    glUniform1i(m_wider.Find("count"), count);
    glUniform1fv(m_wider.Find("kernel"), count, kernel.data());
    glUniform1i(m_wider.Find("shape"), 1);
    // An alpha of 0 makes the program write the bare sum, without colour and without looking at
    // the shape.
    glUniform4f(m_wider.Find("colour"), 0, 0, 0, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, m_masks[1].frame);
    // The second mask needs no clearing: blending is off, and the pass writes each pixel inside
    // the cut.
    Widen(m_masks[0], false);

    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(target));
    glEnable(GL_BLEND);
    // Alpha has factors of its own, so that the target's coverage grows by the line's instead of
    // being scaled by it twice.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, m_masks[0].texture);
    const Colour& colour = world.outline.colour;
    glUniform4f(m_wider.Find("colour"), colour.r, colour.g, colour.b, colour.a);
    // The line is blended, so areas that lay over each other would get it twice where they meet.
    for (const PixelArea& area : areas) {
        const PixelArea part = own.Within(area);
        if (part.Count() == 0) continue;
        CutTo(part);
        Widen(m_masks[1], true);
    }
    glActiveTexture(GL_TEXTURE0);
    glDisable(GL_SCISSOR_TEST);
}

void OutlineRenderer::DrawShape(const World& world, Int2 size, bool isTurned) const {
    const Matrix4 toClip = ToClip(world, size, isTurned);
    m_shape.Use();
    for (const Solid& solid : world.outline.solids) {
        // The tint counts only by whether it is clear: a half transparent solid is as white in the
        // mask as a full one.
        if (!solid.mesh || solid.tint.a <= 0) continue;
        glUniformMatrix4fv(m_shape.Find("toClip"), 1, GL_FALSE, (toClip * solid.place).m);
        solid.mesh->Draw();
    }
}

void OutlineRenderer::Widen(const Mask& from, bool isUpwards) const {
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, from.texture);
    glUniform1i(m_wider.Find("mask"), 0);
    // One pixel to the side or one up. Two passes with 5 weights need 10 reads a pixel, where a
    // square of the same width needs 25.
    glUniform2i(m_wider.Find("next"), isUpwards ? 0 : 1, isUpwards ? 1 : 0);
    glBindVertexArray(m_array);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

}  // namespace platform
