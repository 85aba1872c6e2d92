#pragma once

#include <cstdint>
#include <vector>

#include "platform/render/Gl.h"
#include "platform/render/UiBatches.h"

namespace platform {

// Draws lists into the framebuffer that is bound, and keeps what the graphics card has of them.
class UiRenderer {
public:
    UiRenderer();
    // Frees what hasn't been drawn for long.
    void BeginPicture();

    struct Place {
        Int2 size;                            // of the whole picture
        const std::vector<PixelArea>& areas;  // the parts of it that are drawn
        bool isTurned = false;                // it begins with its uppermost row
        bool isMixed = true;                  // else shapes replace what lies below, holes too
    };
    void Draw(const UiDrawList& list, const Place& place);

private:
    // A draw list's records on the graphics card.
    struct ListBuffer {
        uint64_t revision = 0;
        std::vector<PixelArea> areas;  // the parts of the picture that it was sorted for
        int lastUsed = 0;
        GLuint buffer = 0, texture = 0;
        size_t capacity = 0;
        std::vector<UiBatches::Batch> batches;
    };

    void UploadCovers();
    void EnsureIndices(size_t records);
    ListBuffer& Upload(const UiDrawList& list, const std::vector<PixelArea>& areas);
    ListBuffer& FindFreeBuffer();

    Program m_programs[UI_KINDS];
    GLuint m_emptyArray = 0, m_indices = 0, m_covers = 0;
    size_t m_indexCount = 0, m_coverLayers = 0;
    std::vector<ListBuffer> m_lists;
    UiBatches m_batches;
    int m_picture = 0;
};

}  // namespace platform
