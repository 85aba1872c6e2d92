#include "platform/render/World.h"

#include <cmath>
#include <functional>
#include <string_view>

namespace platform {

Matrix4 WorldCamera::ToClip(float aspect) const {
    Matrix4 lens = halfHeight > 0 ? Matrix4::Orthographic(halfHeight, aspect, nearest, farthest)
                                  : Matrix4::Perspective(fieldOfView, aspect, nearest, farthest);
    (halfHeight > 0 ? lens.m[13] : lens.m[9]) += lift;
    return lens * Matrix4::View(eye, turn);
}

void World::Clear() {
    solids.clear();
    decals.clear();
    shadows.clear();
    glows.clear();
    ribbons.clear();
}

void World::Add(const Model& model, const Matrix4& given, const ModelLook& look) {
    Matrix4 place = given;
    if (model.facesViewer && showsAllSides) {
        place = given * Matrix4::From({}, Quaternion::AboutAxis({0, 1, 0}, 180));
    } else if (model.facesViewer) {
        // Its own tilt stays, only the turn about the upright axis goes.
        const Vec3 x = given.Vector({1, 0, 0}), z = given.Vector({0, 0, 1});
        const float yaw = std::atan2(z.x, z.z);
        if (std::fabs(yaw) > 1e-4f && (std::fabs(x.x) + std::fabs(x.z)) > 1e-5f) {
            const Vec3 at = given.Translation();
            place = Matrix4::From(at) *
                    Matrix4::From({}, Quaternion::AboutAxis({0, 1, 0}, -yaw * 57.29578f)) *
                    Matrix4::From(-at) * given;
        }
    }
    const float scale = place.Vector({0, 1, 0}).Length();
    const auto tinted = [&](const Colour& c) {
        return Colour{c.r * look.tint.r, c.g * look.tint.g, c.b * look.tint.b, c.a * look.tint.a};
    };
    for (const Solid& solid : model.solids) {
        solids.push_back({solid.mesh, place * solid.place, tinted(solid.tint), solid.glow + look.glow,
                          solid.isGround, look.mask});
    }
    for (const Decal& decal : model.decals) {
        decals.push_back(
            {decal.texture, place * decal.place, tinted(decal.tint), decal.glow, decal.isGround});
    }
    if (look.casts) {
        for (const BlobShadow& shadow : model.shadows) {
            Vec3 at = place.Point(shadow.centre);
            at.y = look.groundHeight + shadow.centre.y * scale;
            shadows.push_back({at, shadow.radius * scale, shadow.strength * look.tint.a, shadow.turn});
        }
    }
    for (const Glow& glow : model.glows) {
        Glow moved = glow;
        moved.position = place.Point(glow.position);
        moved.size = glow.size * scale;
        moved.colour.a *= look.tint.a;
        glows.push_back(moved);
    }
}

Vec2 World::ToScreen(const Vec3& point, Vec2 screen) const {
    const Vec3 p = camera.ToClip(screen.x / screen.y).Project(point);
    return {(p.x * 0.5f + 0.5f) * screen.x, (p.y * 0.5f + 0.5f) * screen.y};
}

uint64_t World::Fingerprint() const {
    uint64_t all = solids.size();
    const auto add = [&](const auto&... values) {
        const auto mix = [&](const auto& value) {
            const std::string_view bytes(reinterpret_cast<const char*>(&value), sizeof value);
            all = all * 31 + std::hash<std::string_view>()(bytes);
        };
        (mix(values), ...);
    };
    // Value by value, for the gaps between them may hold anything.
    add(camera.eye, camera.turn, camera.fieldOfView, camera.halfHeight, camera.nearest, camera.farthest,
        camera.lift);
    add(light.lamp, light.lampColour, light.lampPower, light.lampReach, light.key, light.keyColour,
        light.keyPower, light.sky, light.ground, light.ambient, light.fog, light.fogNear, light.fogFar);
    for (const Solid& s : solids)
        add(s.mesh.get(), s.place, s.tint, s.glow, s.isGround, s.mask);
    for (const Decal& d : decals)
        add(d.texture.get(), d.place, d.tint, d.glow, d.isGround);
    for (const BlobShadow& s : shadows)
        add(s.centre, s.radius, s.strength, s.turn);
    for (const Glow& g : glows)
        add(g.position, g.size, g.colour, g.isGround, g.isSolid);
    for (const Ribbon& r : ribbons)
        add(r.from, r.to, r.halfWidth, r.start, r.end);
    return all;
}

}  // namespace platform
