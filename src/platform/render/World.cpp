#include "platform/render/World.h"

#include <cmath>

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

}  // namespace platform
