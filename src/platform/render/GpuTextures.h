#pragma once

#include <cstdint>

namespace platform {

class Texture;

// The graphics card's side of our textures. Needs OpenGL.
class GpuTextures {
public:
    // The texture's number there, brought up to date.
    static uint32_t Of(const Texture& texture);
    // A framebuffer to draw into a target, or to read any texture.
    static uint32_t FrameOf(const Texture& texture);
    // What was drawn into it by other means than SetPixels needs new small copies.
    static void RefreshMips(const Texture& texture);
    // Another number for other pixels, and for other textures.
    static uint64_t ContentOf(const Texture& texture);
    static void Forget(const Texture& texture);
    static void DeleteForgotten();
};

}  // namespace platform
