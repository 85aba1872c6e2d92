#pragma once

#include <cstdint>
#include <vector>

#include "platform/math/Vec.h"
#include "platform/render/Gl.h"
#include "platform/render/PixelBuffer.h"
#include "platform/render/World.h"

namespace platform {

class WorldRenderer;

// Draws what moves over the scenery. Figures have many small triangles, and look the same for a while as they
// go. So each is drawn by itself, with several samples a pixel, and this picture of it is laid where it
// stands: a new one is made when it is seen from another side, in another light or in another size.
class FigureRenderer {
public:
    // Pictures are made in `samples`.
    FigureRenderer(WorldRenderer& worlds, PixelBuffer& samples);

    // A framebuffer with the scenery's picture and depth, which begins with its uppermost row. Nothing
    // outside of the rectangle around `areas` changes.
    struct Place {
        GLuint frame;
        Int2 size;
        const std::vector<PixelArea>& areas;  // in its rows
    };
    void Draw(const World& world, const Place& place);

private:
    // How a figure stands there, and how it is seen.
    struct View {
        Vec3 position, x, y, z, toEye;  // the last one along its own axes
        Vec3 foot, side, top;           // on the screen; all of its other points follow from these

        // 0 for the very same, above 1 when it would be seen.
        float DifferenceFrom(const View& other, float reach) const;
    };
    struct Picture {
        uint64_t look = 0;  // 0: it is used once
        View view;
        PixelArea area;  // of the screen, when it was made
        Int2 size;
        GLuint texture = 0;
        int lastUsed = 0;
    };
    struct Shown {
        const Figure* figure;
        PixelArea area;
        bool isLarge;  // only what is on the screen gets a picture, which fits nowhere else
        View view;
        float distance;
        GLuint texture = 0;
    };

    static View ViewOf(const Figure& figure, const World& world, Int2 screen);
    void FindShown(const World& world, const std::vector<PixelArea>& areas, Int2 size);
    const Picture& PictureOf(const World& world, const Shown& shown, Int2 screen);
    void Make(Picture& picture, World one, Int2 screen);
    void AddCorners(const Shown& shown, const Picture& picture, Int2 screen);
    void DrawQueue(int queue, World loose, const Place& place);
    void DrawShown(size_t from, size_t end, const Place& place) const;
    void ForgetUnused();

    WorldRenderer& m_worlds;
    Program m_plain, m_flashing;
    GLuint m_array = 0, m_buffer = 0;
    PixelBuffer& m_samples;
    GLuint m_frame = 0;  // for the one that is being made
    std::vector<Picture> m_pictures;
    std::vector<Shown> m_shown;  // in the order in which they are drawn
    std::vector<float> m_corners;
    int m_count = 0;  // of the screen's pictures so far
};

}  // namespace platform
