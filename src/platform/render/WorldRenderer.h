#pragma once

#include <cstdint>
#include <vector>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/render/Gl.h"

namespace platform {

struct Glow;
struct Matrix4;
struct Solid;
class World;

// Turned, the picture begins with its uppermost row.
Matrix4 ToClip(const World& world, Int2 size, bool isTurned);

// Draws worlds into the framebuffer that is bound.
class WorldRenderer {
public:
    WorldRenderer();

    // Scenery often looks the same for a long time; the rest is drawn over it. All is for worlds in which
    // something comes before the scenery.
    enum class Part : uint8_t { Scenery, Rest, All };
    // Nothing is drawn outside the rectangle around `areas`, which are counted in the framebuffer's rows;
    // between them anything may be.
    void Draw(const World& world, Int2 size, Part part, bool isTurned, const std::vector<PixelArea>& areas);

private:
    struct Corner {
        Vec3 position, normal;
        Vec2 uv;
        float colour[4];
    };
    // What is drawn at the moment.
    struct Job {
        const World& world;
        Int2 size;
        Part part;
        bool isTurned;
        const std::vector<PixelArea>& areas;
        int queue = 0;

        Matrix4 ToClip() const;
        template <class Thing>
        bool Includes(const Thing& thing) const;
    };

    void FindQueues(const Job& job);
    void DrawQueue(const Job& job);
    void Use(const Program& program, const Job& job) const;
    static float ScaleOf(const Solid& solid, const Job& job);
    void DrawSolids(const Job& job, bool isGround) const;
    template <class Condition>
    void DrawSolids(const Job& job, const Program& program, const Condition& isDrawn) const;
    void DrawShadows(const Job& job);
    void DrawDecals(const Job& job, bool isGround);
    void DrawGlows(const Job& job, bool isGround, bool isSolid);
    void AddFacing(const Glow& glow, const Vec3& x, const Vec3& y, const Job& job, const Matrix4& toClip);
    void DrawRibbons(const Job& job);
    void DrawSpots(const Job& job, float nearer, bool isLight) const;
    void Add(const Vec3& centre, const Vec3& x, const Vec3& y, const Vec3& normal, const Colour& colour,
             bool isPicture);
    void Upload() const;

    Program m_solid, m_small, m_decal, m_shining, m_spot;
    GLuint m_buffer = 0, m_array = 0;
    std::vector<Corner> m_corners;
    std::vector<int> m_queues;  // in which there is something to draw, in order
};

}  // namespace platform
