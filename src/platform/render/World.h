#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/math/Colour.h"
#include "platform/math/Matrix4.h"
#include "platform/render/PixelArea.h"

// What stands on the table in one frame, as plain lists. Knows nothing of scene objects.
namespace platform {

class Texture;

// Things are drawn in the order of their queues; this is the one of whatever nobody has moved to another.
// Whoever stands in a later one shows over a veil that lies in between.
inline constexpr int USUAL_QUEUE = 2000;

// A corner of a triangle. Colours are linear light, not the usual screen values.
struct MeshVertex {
    Vec3 position, normal;
    float r = 1, g = 1, b = 1;
    float glow = 0;   // 1 shines by itself, whatever the light
    float gloss = 0;  // strength of highlights
};

// Triangles on the graphics card, uploaded when first drawn.
class Mesh {
public:
    explicit Mesh(std::vector<MeshVertex> triangles);
    ~Mesh();
    Mesh(const Mesh&) = delete;
    Mesh& operator=(const Mesh&) = delete;

    // No other mesh ever has the same.
    uint64_t Number() const { return m_number; }
    size_t TriangleCount() const { return m_indices.size() / 3; }
    // The box around it.
    const Vec3& Low() const { return m_low; }
    const Vec3& High() const { return m_high; }
    // Draws itself with the program in use.
    void Draw() const;
    static void DeleteForgotten();

private:
    uint64_t m_number;
    Vec3 m_low, m_high;
    std::vector<MeshVertex> m_corners;  // each once
    std::vector<uint32_t> m_indices;    // three for each triangle
    mutable uint32_t m_buffers[2] = {0, 0}, m_array = 0;
};

struct WorldLight {
    // The lamp on the table: its light falls off with the distance, `lampReach` being half of it.
    Vec3 lamp{0, 1.7f, 0};
    Colour lampColour = Colour::Hex(0xFFAE55);
    float lampPower = 1.5f, lampReach = 4;
    // The warm key light comes from this direction.
    Vec3 key{-0.42f, 0.85f, -0.62f};
    Colour keyColour = Colour::Hex(0xFFE9C8);
    float keyPower = 0.95f;
    Colour sky = Colour::Hex(0x5E7E92), ground = Colour::Hex(0x2A2A33);
    float ambient = 0.62f;
    Colour fog = Colour::Hex(0x0E1C22);
    float fogNear = 1000, fogFar = 2000;
};

struct WorldCamera {
    Vec3 eye;
    Quaternion turn;
    float fieldOfView = 30;  // vertical, degrees
    float halfHeight = 0;    // above 0: no perspective, so many units up to the upper edge
    float nearest = 0.5f, farthest = 200;
    float lift = 0;         // moves the picture up, in halves of its height
    Rect part{0, 0, 1, 1};  // what is shown of the picture, in shares of it

    Matrix4 ToClip(float aspect) const;
};

struct Solid {
    std::shared_ptr<const Mesh> mesh;
    Matrix4 place;
    Colour tint;
    float glow = 0;           // added to the mesh's own, for flashes
    bool isGround = false;    // drawn before the shadows that fall on it
    Colour mask{0, 0, 0, 0};  // laid over its colours, as strongly as its alpha says
    bool isScenery = false;   // hardly ever moves or changes: the renderer keeps what it looks like
    int queue = USUAL_QUEUE;
};

// A picture on a surface: covers -1..1 along x and y of `place`, facing its z.
struct Decal {
    std::shared_ptr<Texture> texture;
    Matrix4 place;
    Colour tint;
    float glow = 0;
    bool isGround = false;
    bool isScenery = false;
    int queue = USUAL_QUEUE;
};

// A soft dark spot on the ground.
struct BlobShadow {
    Vec3 centre;
    Vec2 radius;
    float strength = 0.5f;
    float turn = 0;  // degrees about y
    bool isScenery = false;
    int queue = USUAL_QUEUE;
};

// A soft spot of light facing the viewer; sparks and particles are small ones.
struct Glow {
    Vec3 position;
    Vec2 size{1, 1};
    Colour colour;
    bool isGround = false;  // lies on the ground instead
    bool isSolid = false;   // covers what is behind it instead of adding light: smoke, dust
    int queue = USUAL_QUEUE;
};

// A stretch of a line, always turned to the viewer.
struct Ribbon {
    Vec3 from, to;
    float halfWidth = 0.05f;
    Colour start, end;
    int queue = USUAL_QUEUE;
};

// A soft line around some things, over all else in the world.
struct Outline {
    std::vector<Solid> solids;
    Colour colour;
    // How much of the line comes from each neighbour of a pixel, along one axis; the middle one is itself.
    std::vector<float> kernel;

    int Reach() const { return static_cast<int>(kernel.size() / 2); }
};

// Everything that makes up one piece, placed around its foot.
struct Model {
    std::vector<Solid> solids;
    std::vector<Decal> decals;
    std::vector<BlobShadow> shadows;
    std::vector<Glow> glows;
    Vec3 top;                  // where a life bar goes
    bool facesViewer = false;  // keeps its front to the camera, whichever way its owner looks
    bool isScenery = false;
};

struct ModelLook {
    Colour tint{};            // times its own colours; alpha fades it out
    Colour mask{0, 0, 0, 0};  // laid over everything, as strongly as its alpha says
    float glow = 0;
    bool casts = true;
    // Shadows stay here, on the ground, while the model is lifted or tipped.
    float groundHeight = 0;
    int queue = USUAL_QUEUE;
};

// What was added as one thing and moves as one: parts of a world's lists.
struct Figure {
    struct Range {
        size_t from = 0, end = 0;
    };
    Range solids, decals, glows;
    Matrix4 place;
    Vec3 top;                 // in its own units
    Colour mask{0, 0, 0, 0};  // that its parts have
    float fade = 1;           // all of them are fainter by this
    float groundHeight = 0;
    int queue = USUAL_QUEUE;
};

// All that moves in a world, as it shows on a screen: it tells where two pictures differ.
struct WorldTrace {
    struct Item {
        uint64_t look = 0;
        PixelArea area;
    };
    std::array<std::vector<Item>, 6> kinds;

    void AddChange(const WorldTrace& before, PixelTiles& change) const;
};

class World {
public:
    // Pieces that always show their front to the player turn with their owners here, who look along z.
    bool showsAllSides = false;
    WorldCamera camera;
    WorldLight light;
    std::vector<Solid> solids;
    std::vector<Decal> decals;
    std::vector<BlobShadow> shadows;
    std::vector<Glow> glows;
    std::vector<Ribbon> ribbons;
    std::vector<Figure> figures;  // but for the scenery, unless it shows all sides
    Outline outline;

    void Add(const Model& model, const Matrix4& place, const ModelLook& look = {});
    void Clear();
    // Seen in the same way, with nothing in it.
    World Emptied() const;

    // Where a point shows: pixels from the lower left.
    Vec2 ToScreen(const Vec3& point, Vec2 screen) const;
    // The same number for worlds that look the same, as long as no texture's pixels change.
    uint64_t Fingerprint() const;
    // The same number for things that look the same from `place`, wherever that is and whoever looks. 0 for those
    // that may look different at any time.
    uint64_t FingerprintFrom(const Matrix4& place) const;
    // As Fingerprint, for the scenery alone. 0 when something has to be drawn before it.
    uint64_t SceneryFingerprint() const { return SceneryFingerprint(camera); }
    // As that camera would see it.
    uint64_t SceneryFingerprint(const WorldCamera& seenBy) const;
    WorldTrace Trace(Int2 screen) const;
    PixelArea OutlineArea(Int2 screen) const;
    // Around all that stands there.
    PixelArea Extent(Int2 screen) const;
    // What of it may show in these parts of a screen.
    World Within(const std::vector<PixelArea>& areas, Int2 screen) const;
};

}  // namespace platform
