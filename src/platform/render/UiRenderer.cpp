/*
 * Draws UiDrawLists with OpenGL, keeping each list's sorted records in a buffer on the graphics
 * card for as long as it is in use. BeginPicture has to come once before the Draw calls of a
 * picture, since its counter decides which buffers are free or too old. Draw brings the atlas up
 * to date, finds or fills the buffer for the list, and then issues one call per batch. There is no
 * vertex data: records are read through a buffer texture, and a shared index buffer gives each of
 * them four corners.
 */
#include "platform/render/UiRenderer.h"

#include <algorithm>

#include "platform/graphics/Texture.h"
#include "platform/render/CoverageAtlas.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/UiDrawList.h"
#include "platform/render/UiShader.h"

namespace platform {

namespace {
// How long the buffers of lists that are no longer drawn wait for another use.
constexpr int KEPT_PICTURES = 60;
}  // namespace

UiRenderer::UiRenderer() {
    glGenVertexArrays(1, &m_emptyArray);
    glGenBuffers(1, &m_indices);
    glGenTextures(1, &m_covers);
    for (size_t i = 0; i < UI_KINDS; ++i) {
        m_programs[i] = Program("ui", UI_VERTEX_SHADER, UiFragmentShader(static_cast<UiKind>(i)));
        // Uniforms go to the program in use, so Use comes first. The numbers are the texture units
        // that Draw and UploadCovers bind to.
        m_programs[i].Use();
        glUniform1i(m_programs[i].Find("records"), 0);
        glUniform1i(m_programs[i].Find("covers"), 1);
        glUniform1i(m_programs[i].Find("picture"), 2);
    }
}

void UiRenderer::BeginPicture() {
    ++m_picture;
    std::erase_if(m_lists, [&](const ListBuffer& list) {
        if (m_picture - list.lastUsed < KEPT_PICTURES) return false;
        glDeleteBuffers(1, &list.buffer);
        glDeleteTextures(1, &list.texture);
        return true;
    });
}

void UiRenderer::Draw(const UiDrawList& list, const Place& place) {
    if (list.IsEmpty() || place.areas.empty()) return;
    UploadCovers();
    const ListBuffer& buffer = Upload(list, place.areas);
    if (buffer.batches.empty()) return;
    // The index buffer's binding belongs to the vertex array, so this must be bound before
    // EnsureIndices.
    glBindVertexArray(m_emptyArray);
    EnsureIndices(buffer.batches.back().end);

    glDisable(GL_DEPTH_TEST);
    glEnable(GL_BLEND);
    // The source factor of one expects colours already multiplied by their alpha. When not mixed,
    // the list replaces what was there.
    glBlendFunc(GL_ONE, place.isMixed ? GL_ONE_MINUS_SRC_ALPHA : GL_ZERO);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_BUFFER, buffer.texture);
    // Unit 2 stays active through the loop, where the batches bind their pictures.
    glActiveTexture(GL_TEXTURE2);
    size_t from = 0;
    for (const UiBatches::Batch& batch : buffer.batches) {
        const Program& program = m_programs[static_cast<size_t>(batch.kind)];
        program.Use();
        glUniform2f(program.Find("screen"), static_cast<float>(place.size.x),
                    static_cast<float>(place.size.y));
        glUniform1f(program.Find("upwards"), place.isTurned ? -1 : 1);
        if (batch.texture) glBindTexture(GL_TEXTURE_2D, GpuTextures::Of(*batch.texture));
        // Six indices of four bytes for each record: a batch that starts at record 10 begins at
        // byte 240.
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>((batch.end - from) * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(from * 6 * 4));
        from = batch.end;
    }
}

void UiRenderer::EnsureIndices(size_t records) {
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indices);
    if (m_indexCount >= records * 6) return;
    // Half as many again as needed, so a list that grows slowly doesn't rebuild the indices for
    // each picture.
    const size_t quads = std::max(records * 3 / 2, size_t{4096});
    std::vector<uint32_t> all;
    all.reserve(quads * 6);
    for (uint32_t i = 0; i < quads; ++i) {
        // Two triangles share the corners 1 and 2. Record 1 gets 4, 5, 6, 6, 5, 7, so an index
        // divided by 4 gives its record.
        for (const uint32_t corner : {0u, 1u, 2u, 2u, 1u, 3u})
            all.push_back(i * 4 + corner);
    }
    m_indexCount = all.size();
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(all.size() * 4), all.data(),
                 GL_STATIC_DRAW);
}

void UiRenderer::UploadCovers() {
    CoverageAtlas& atlas = CoverageAtlas::Get();
    constexpr int side = CoverageAtlas::SIDE;
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D_ARRAY, m_covers);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // Another number of layers needs new storage, which starts without content, so all rows are
    // sent instead of the changed ones.
    const bool isNew = m_coverLayers != atlas.Layers().size();
    if (isNew) {
        m_coverLayers = atlas.Layers().size();
        glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_R8, side, side, static_cast<GLsizei>(m_coverLayers), 0,
                     GL_RED, GL_UNSIGNED_BYTE, nullptr);
        // The default filter expects smaller copies of the texture; without them it couldn't be
        // sampled.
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

// One that was not drawn in the last two pictures is free for another list.
UiRenderer::ListBuffer& UiRenderer::FindFreeBuffer() {
    auto free = m_lists.end();
    for (auto it = m_lists.begin(); it != m_lists.end(); ++it) {
        // In picture 10 a buffer last used in 8 is free, one used in 9 is not. The largest is
        // taken, as it is the least likely to need new storage.
        if (m_picture - it->lastUsed > 1 && (free == m_lists.end() || it->capacity > free->capacity))
            free = it;
    }
    if (free != m_lists.end()) return *free;
    ListBuffer& made = m_lists.emplace_back();
    glGenBuffers(1, &made.buffer);
    glGenTextures(1, &made.texture);
    return made;
}

UiRenderer::ListBuffer& UiRenderer::Upload(const UiDrawList& list, const std::vector<PixelArea>& areas) {
    // The areas count too, since the batches are sorted for them. On a match nothing is sorted or
    // sent.
    const auto known = std::find_if(m_lists.begin(), m_lists.end(), [&](const ListBuffer& kept) {
        return kept.revision == list.Revision() && kept.areas == areas;
    });
    if (known != m_lists.end()) {
        known->lastUsed = m_picture;
        return *known;
    }
    m_batches.Sort(list, areas);
    const size_t bytes = m_batches.Records().size() * sizeof(UiRecord);
    ListBuffer& buffer = FindFreeBuffer();
    glBindBuffer(GL_TEXTURE_BUFFER, buffer.buffer);
    if (buffer.capacity < bytes) {
        // A quarter more than needed: 20000 bytes reserve 25000, so small growth fits without new
        // storage.
        buffer.capacity = std::max(bytes * 5 / 4, size_t{16384});
        glBufferData(GL_TEXTURE_BUFFER, static_cast<GLsizeiptr>(buffer.capacity), nullptr, GL_STREAM_DRAW);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_BUFFER, buffer.texture);
        glTexBuffer(GL_TEXTURE_BUFFER, GL_RGBA32UI, buffer.buffer);
    }
    glBufferSubData(GL_TEXTURE_BUFFER, 0, static_cast<GLsizeiptr>(bytes), m_batches.Records().data());
    buffer.batches = m_batches.All();
    buffer.revision = list.Revision();
    buffer.areas = areas;
    buffer.lastUsed = m_picture;
    return buffer;
}

}  // namespace platform
