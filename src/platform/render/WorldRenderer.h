#pragma once

#include <cstdint>
#include <vector>

#include "platform/math/Vec.h"
#include "platform/render/Gl.h"

namespace platform {

class World;

// Draws worlds into the framebuffer in use. Part of Renderer.
class WorldRenderer {
public:
    WorldRenderer();
    void Draw(const World& world, Int2 size);

private:
    struct Corner {
        Vec3 position, normal;
        Vec2 uv;
        float colour[4];
    };

    Program m_solid, m_decal, m_spot;
    GLuint m_buffer = 0, m_array = 0;
    std::vector<Corner> m_corners;
};

}  // namespace platform
