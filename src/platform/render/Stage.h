#pragma once

#include <vector>

#include "platform/math/Colour.h"
#include "platform/render/FigureRenderer.h"
#include "platform/render/PixelBuffer.h"
#include "platform/render/World.h"

namespace platform {

// The screen's first world. Its scenery is drawn once and kept; what moves is laid over it.
class Stage {
public:
    // Solid things are drawn into `samples`, with several for each pixel.
    Stage(WorldRenderer& worlds, PixelBuffer& samples);

    // How a world's scenery shows.
    struct Scenery {
        Int2 size;
        Colour background;
        uint64_t look = 0;  // 0: it can't be drawn by itself
        bool operator==(const Scenery&) const = default;
    };
    // Makes room, which takes a while.
    void Fit(Int2 size);
    // Begins the next picture, or the search for its changes. True when the present one wasn't quite right
    // and has stood still since: then it has to be drawn again.
    bool IsToBeRefined();
    // Whether the scenery looks as in the last picture and is at hand, so that only what moves has to be
    // drawn.
    bool Has(const Scenery& scenery, const World& world) const;
    // `areas` of the picture, which begins with its uppermost row. Between them it may hold anything.
    void Draw(const World& world, const Scenery& scenery, const std::vector<PixelArea>& areas);
    // For all that is drawn over it.
    GLuint Frame() const { return m_stage.FlatFrame(); }

private:
    bool IsNear(const Scenery& scenery, const World& world) const;
    void DrawMoved(const World& world, const std::vector<PixelArea>& areas) const;
    void DrawScenery(const World& world, const Scenery& scenery, const std::vector<PixelArea>& areas);

    WorldRenderer& m_worlds;
    FigureRenderer m_figures;
    Program m_moved;
    GLuint m_array = 0, m_buffer = 0;
    PixelBuffer& m_samples;
    PixelBuffer m_scenery, m_stage;
    Scenery m_kept, m_last;
    WorldCamera m_camera;      // that has seen the kept one
    bool m_hasDepth = false;   // the stage has that of the kept one
    int m_stillPictures = -1;  // since the kept one was shown from another place; below 0: it isn't
};

}  // namespace platform
