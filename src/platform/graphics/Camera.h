#pragma once

#include <cstdint>
#include <memory>

#include "platform/graphics/Bitmap.h"
#include "platform/math/Colour.h"
#include "platform/object/Component.h"
#include "platform/render/World.h"

namespace platform {

class Texture;

struct Ray {
    Vec3 m_origin;
    Vec3 m_direction;  // of length 1
};

// Looks at the world from its object's place. Points of the screen are pixels from the bottom left; their
// depth is the distance along the camera's forward direction.
class Camera : public Component {
public:
    // The active one marked as main, else the first active one that draws to the screen; null without any.
    static Camera* Main();
    // Active ones, in drawing order.
    static const std::vector<Camera*>& All();

    Ray ScreenRay(Vec2 point) const;
    // x, y and depth; the depth is negative behind the camera.
    Vec3 WorldToScreen(const Vec3& point) const;
    Vec3 ScreenToWorld(Vec2 point, float depth) const;

    void SetOrthographic(bool isOrthographic) { m_isOrthographic = isOrthographic; }
    // Half the height that is seen, in world units.
    float OrthographicSize() const { return m_orthographicSize; }
    void SetOrthographicSize(float size) { m_orthographicSize = size; }
    // Vertical, in degrees.
    float FieldOfView() const { return m_fieldOfView; }
    void SetFieldOfView(float degrees) { m_fieldOfView = degrees; }
    // In pictures narrower than this (width by height) it sees no less from side to side, but more above and below.
    void SetNarrowest(float aspect) { m_narrowest = aspect; }
    // Moves the picture up, in halves of its height.
    void SetLift(float lift) { m_lift = lift; }

    // Bit n is layer n.
    void SetLayerMask(uint32_t mask) { m_layerMask = mask; }
    // With an alpha of 0 it draws over what earlier cameras left.
    void SetBackground(Colour colour) { m_background = colour; }
    Colour Background() const { return m_background; }
    int Order() const { return m_order; }
    void SetOrder(int order);
    // Where it draws instead of the screen.
    void SetTarget(std::shared_ptr<Texture> target) { m_target = std::move(target); }
    const std::shared_ptr<Texture>& Target() const { return m_target; }

    WorldLight& Light() { return m_light; }

    // What it sees now, once, into `target`. Works without a window.
    void RenderOnce(const std::shared_ptr<Texture>& target) const;
    // The same as a plain list.
    World See() const;

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    WorldCamera Lens() const;
    Vec2 Size() const;

    bool m_isMain = false;
    bool m_isOrthographic = false;
    float m_fieldOfView = 60, m_orthographicSize = 5, m_lift = 0, m_narrowest = 0;
    float m_nearest = 0.3f, m_farthest = 200;
    uint32_t m_layerMask = 0xFFFFFFFF;
    int m_order = 0;
    Colour m_background{0, 0, 0, 0};
    std::shared_ptr<Texture> m_target;
    WorldLight m_light;
};

}  // namespace platform
