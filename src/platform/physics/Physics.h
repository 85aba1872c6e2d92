#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

#include "platform/math/Vec.h"
#include "platform/object/SceneObject.h"

namespace platform {

// Shapes that rays hit. They turn and scale with their object and count while active and enabled.
class Collider : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    struct Hit {
        Vec3 m_point;
        float m_distance = 0;
    };
    // Of a ball of `radius` (0 for a ray) that flies from `origin` along the unit vector `direction`.
    // None when it starts inside.
    virtual std::optional<Hit> Cast(const Vec3& origin, const Vec3& direction, float length,
                                    float radius) const = 0;
};

class BoxCollider : public Collider {
public:
    Vec3 m_size{1, 1, 1};
    Vec3 m_centre;

    void Describe(Description& d) override;
    std::optional<Hit> Cast(const Vec3& origin, const Vec3& direction, float length,
                            float radius) const override;
};

// Upright in its object; `m_height` counts both caps.
class CapsuleCollider : public Collider {
public:
    float m_radius = 0.5f;
    float m_height = 2;
    Vec3 m_centre;

    void Describe(Description& d) override;
    std::optional<Hit> Cast(const Vec3& origin, const Vec3& direction, float length,
                            float radius) const override;
};

// A rectangle in the plane of its object's x and y, for PickFlat.
class FlatCollider : public Component {
public:
    Vec2 m_size{1, 1};
    Vec2 m_centre;

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;
    bool Contains(Vec2 point) const;
};

// The ground of a scene: heights above its object, in rows from the object's position along x and z.
class Terrain : public Component {
public:
    Vec2 m_size{100, 100};
    int m_columns = 1;             // heights in a row
    std::vector<float> m_heights;  // flat when empty

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;
    std::optional<float> HeightAt(float x, float z) const;
};

struct RayHit {
    Vec3 m_point;
    float m_distance = 0;
    SceneObject* m_object = nullptr;
};

// Bit n of a mask is layer n.
class Physics {
public:
    static constexpr uint32_t ALL_LAYERS = 0xFFFFFFFF;
    static constexpr float NO_LIMIT = std::numeric_limits<float>::infinity();

    // The nearest hit, or none. A collider that holds the start is not hit.
    static std::optional<RayHit> RayCast(const Vec3& origin, const Vec3& direction, float length = NO_LIMIT,
                                         uint32_t mask = ALL_LAYERS);
    // The distance is that of the ball's centre, the point where it touches.
    static std::optional<RayHit> SphereCast(const Vec3& origin, float radius, const Vec3& direction,
                                            float length = NO_LIMIT, uint32_t mask = ALL_LAYERS);
    // Above the base of the active terrain that lies there, or none.
    static std::optional<float> GroundHeight(float x, float z);
    // The flat collider at this point of the x-y plane, or null.
    static FlatCollider* PickFlat(Vec2 point);
};

}  // namespace platform
