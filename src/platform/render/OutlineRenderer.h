#pragma once

#include <vector>

#include "platform/render/Gl.h"

namespace platform {

class World;

// Draws the line around what a world singles out: its shape goes into a mask, and one program widens that, along
// one axis after the other.
class OutlineRenderer {
public:
    OutlineRenderer();

    // Over the framebuffer that is bound, inside `areas`, which are counted in its rows.
    void Draw(const World& world, Int2 size, bool isTurned, const std::vector<PixelArea>& areas);

private:
    struct Mask {
        GLuint frame = 0, texture = 0;
    };
    void Fit(Int2 size);
    void DrawShape(const World& world, Int2 size, bool isTurned) const;
    void Widen(const Mask& from, bool isUpwards) const;

    static constexpr int MOST_NEIGHBOURS = 33;  // as the program has it
    Program m_shape, m_wider;
    GLuint m_array = 0;
    Mask m_masks[2];
    Int2 m_size;
};

}  // namespace platform
