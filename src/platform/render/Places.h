/*
 * Works out which pixels of a screen a solid, decal, shadow, glow or ribbon may touch under one
 * camera. Each public Of describes its thing as a box along the axes of some placement; Box
 * projects the eight corners, takes the rectangle around them and cuts it to m_whole. The
 * rectangle may be larger than the thing itself, as only the corners count.
 */
#pragma once

#include <algorithm>
#include <cmath>

#include "platform/render/PixelArea.h"
#include "platform/render/World.h"

namespace platform {

// Where things show on a screen.
class Places {
public:
    Places(const WorldCamera& camera, Int2 screen) : Places(camera, screen, PixelArea::Of(screen)) {}
    // All of them lie within `most`, which may be larger than the screen.
    Places(const WorldCamera& camera, Int2 screen, const PixelArea& most)
        : m_size{static_cast<float>(screen.x), static_cast<float>(screen.y)},
          m_toClip(camera.ToClip(m_size.x / m_size.y)),
          m_whole(most),
          m_turn(camera.turn) {}

    PixelArea Of(const Solid& s) const {
        return s.mesh ? Box(s.place, s.mesh->Low(), s.mesh->High()) : PixelArea();
    }
    PixelArea Of(const Decal& d) const { return Box(d.place, {-1, -1, 0}, {1, 1, 0}); }
    // The turn is in degrees. The half sides are those of the upright rectangle around the turned
    // one: radii 2 and 1 turned by 90 degrees give 1 along x and 2 along z, so Flat needs no
    // rotation.
    PixelArea Of(const BlobShadow& s) const {
        const float angle = s.turn * 3.14159265f / 180, c = std::fabs(std::cos(angle)),
                    d = std::fabs(std::sin(angle));
        const Vec2 r = s.radius;
        return Flat(s.centre, {}, {c * r.x + d * r.y, 0, d * r.x + c * r.y});
    }
    // On the ground it spreads along x and z; otherwise it faces the camera by taking the camera's
    // own turn.
    PixelArea Of(const Glow& g) const {
        return g.isGround ? Flat(g.position, {}, {g.size.x, 0, g.size.y})
                          : Flat(g.position, m_turn, {g.size.x, g.size.y, 0});
    }
    PixelArea Of(const Ribbon& r) const {
        return Around(r.from, r.halfWidth).With(Around(r.to, r.halfWidth));
    }

private:
    PixelArea Around(const Vec3& centre, float reach) const {
        return Box(Matrix4::From(centre), {-reach, -reach, -reach}, {reach, reach, reach});
    }
    PixelArea Flat(const Vec3& centre, const Quaternion& turn, const Vec3& half) const {
        return Box(Matrix4::From(centre, turn), -half, half);
    }
    // It reaches from `low` to `high` along the axes of `place`.
    PixelArea Box(const Matrix4& place, const Vec3& low, const Vec3& high) const {
        // Inside out at first, so that the first corner sets both ends.
        Vec2 from{9e6f, 9e6f}, to{-9e6f, -9e6f};
        // The three bits choose low or high along x, y and z: corner 5 takes high x, low y and
        // high z.
        for (int corner = 0; corner < 8; ++corner) {
            float depth = 0;
            const Vec3 at =
                m_toClip.Project(place.Point({corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y,
                                              corner & 4 ? high.z : low.z}),
                                 &depth);
            // A corner beside or behind the eye has no usable place on the screen, so the thing
            // might be anywhere.
            if (depth < 0.01f) return m_whole;
            const Vec2 pixel{(at.x * 0.5f + 0.5f) * m_size.x, (at.y * 0.5f + 0.5f) * m_size.y};
            from = {std::min(from.x, pixel.x), std::min(from.y, pixel.y)};
            to = {std::max(to.x, pixel.x), std::max(to.y, pixel.y)};
        }
        // Turning a float into an int that can't hold it is undefined, hence the limits before the
        // cast.
        const auto bounded = [](float v) { return static_cast<int>(std::clamp(v, -9e6f, 9e6f)); };
        // Leaves a margin of a pixel: 10.4 to 20.7 becomes 9 to 22, where the upper end is
        // exclusive.
        return PixelArea{bounded(from.x) - 1, bounded(from.y) - 1, bounded(to.x) + 2, bounded(to.y) + 2}
            .Within(m_whole);
    }

    // Must stay ahead of m_toClip, whose initialiser reads it: members are initialised in the
    // order of their declaration.
    const Vec2 m_size;
    const Matrix4 m_toClip;
    const PixelArea m_whole;
    const Quaternion m_turn;
};

}  // namespace platform
