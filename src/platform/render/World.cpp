/*
 * Gathers the parts of models into flat lists for one frame and answers what a renderer needs to
 * avoid needless drawing: whether two worlds look the same, where on the screen they differ, and
 * which items touch given areas. `Add` fills the lists and reads `showsAllSides`, so that must be
 * set before; the questions only read, and those about the screen need the camera in place.
 * Fingerprints and traces share one hash, `Mixer`, and depend on the order in which things were
 * added.
 */
#include "platform/render/World.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <string_view>

#include "platform/app/Application.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Places.h"

namespace platform {

Matrix4 WorldCamera::ToClip(float aspect) const {
    // The aspect given is that of the part shown: a square part that is half as wide as the
    // picture and just as high makes the whole picture 2 to 1.
    aspect *= part.height / part.width;  // of the whole picture
    // The lift must outlast the division by w. Without perspective a constant does; with it, the
    // shift has to grow with the depth, so it goes into the column for z.
    Matrix4 lens = halfHeight > 0 ? Matrix4::Orthographic(halfHeight, aspect, nearest, farthest)
                                  : Matrix4::Perspective(fieldOfView, aspect, nearest, farthest);
    (halfHeight > 0 ? lens.m[13] : lens.m[9]) += lift;
    // The part fills the picture.
    const Vec2 middle = part.Centre() * 2 - Vec2{1, 1};
    // Takes the part's middle, times w, from x and y and stretches the rest, so the part must not
    // be empty. For the right half the middle is 0.5 and the width 0.5: 0 goes to -1, and 1 stays
    // 1.
    for (const size_t column : {0u, 4u, 8u, 12u}) {
        lens.m[column] = (lens.m[column] - middle.x * lens.m[column + 3]) / part.width;
        lens.m[column + 1] = (lens.m[column + 1] - middle.y * lens.m[column + 3]) / part.height;
    }
    return lens * Matrix4::View(eye, turn);
}

// Camera, light and `showsAllSides` stay, and the lists keep their memory for the next filling.
void World::Clear() {
    solids.clear();
    decals.clear();
    shadows.clear();
    glows.clear();
    ribbons.clear();
    figures.clear();
    outline = {};
}

World World::Emptied() const {
    World empty;
    empty.showsAllSides = showsAllSides;
    empty.camera = camera;
    empty.light = light;
    return empty;
}

void World::Add(const Model& model, const Matrix4& given, const ModelLook& look) {
    Matrix4 place = given;
    if (model.facesViewer && showsAllSides) {
        place = given * Matrix4::From({}, Quaternion::AboutAxis({0, 1, 0}, 180));
    } else if (model.facesViewer) {
        // Its own tilt stays, only the turn about the upright axis goes.
        const Vec3 x = given.Vector({1, 0, 0}), z = given.Vector({0, 0, 1});
        // The heading of the model's z axis, taken back by a turn about its own position so that
        // it stays where it stands. Radians become degrees for `AboutAxis`: a z axis along x gives
        // 1.5708, thus a turn of -90. If the x axis has no level part, the model is left as given.
        const float yaw = std::atan2(z.x, z.z);
        if (std::fabs(yaw) > 1e-4f && (std::fabs(x.x) + std::fabs(x.z)) > 1e-5f) {
            const Vec3 at = given.Translation();
            place = Matrix4::From(at) *
                    Matrix4::From({}, Quaternion::AboutAxis({0, 1, 0}, -yaw * 57.29578f)) *
                    Matrix4::From(-at) * given;
        }
    }
    // Taken from the upright axis alone, for sizes that have no matrix of their own; it fits only
    // models scaled evenly.
    const float scale = place.Vector({0, 1, 0}).Length();
    const auto tinted = [&](const Colour& c) {
        return Colour{c.r * look.tint.r, c.g * look.tint.g, c.b * look.tint.b, c.a * look.tint.a};
    };
    // In another queue it is no longer what the renderer keeps.
    const bool isScenery = model.isScenery && look.queue == USUAL_QUEUE;
    if ((!isScenery || showsAllSides) && !(model.solids.empty() && model.decals.empty())) {
        const auto range = [](const auto& present, const auto& added) {
            return Figure::Range{present.size(), present.size() + added.size()};
        };
        // Must come before the lists grow, as their present sizes are where the ranges begin: 3
        // solids added to 5 give 5 to 8, the end not included.
        figures.push_back({range(solids, model.solids), range(decals, model.decals),
                           range(glows, model.glows), place, model.top, look.mask, look.tint.a,
                           look.groundHeight, look.queue});
    }
    for (const Solid& solid : model.solids) {
        solids.push_back({solid.mesh, place * solid.place, tinted(solid.tint), solid.glow + look.glow,
                          solid.isGround, look.mask, isScenery, look.queue});
    }
    for (const Decal& decal : model.decals) {
        // What is drawn into a target can change at any time.
        const bool isStill = isScenery && decal.texture && !decal.texture->IsTarget();
        decals.push_back({decal.texture, place * decal.place, tinted(decal.tint), decal.glow, decal.isGround,
                          isStill, look.queue});
    }
    if (look.casts) {
        for (const BlobShadow& shadow : model.shadows) {
            // The height is then replaced, so lifting the model moves its shadow only sideways, if
            // at all.
            Vec3 at = place.Point(shadow.centre);
            at.y = look.groundHeight + shadow.centre.y * scale;
            shadows.push_back({at, shadow.radius * scale, shadow.strength * look.tint.a, shadow.turn,
                               isScenery, look.queue});
        }
    }
    // Only the tint's alpha reaches a glow; its hue stays its own.
    for (const Glow& glow : model.glows) {
        Glow moved = glow;
        moved.position = place.Point(glow.position);
        moved.size = glow.size * scale;
        moved.colour.a *= look.tint.a;
        moved.queue = look.queue;
        glows.push_back(moved);
    }
}

Vec2 World::ToScreen(const Vec3& point, Vec2 screen) const {
    const Vec3 p = camera.ToClip(screen.x / screen.y).Project(point);
    return {(p.x * 0.5f + 0.5f) * screen.x, (p.y * 0.5f + 0.5f) * screen.y};
}

namespace {
// Value by value, for the gaps between them may hold anything.
struct Mixer {
    // Multiplying by 31 before each value makes the order count. `std::hash` promises equal
    // results only within one run of the program, so these numbers must not be stored.
    uint64_t m_all;

    // Takes the bytes of each value as they are, so only types without gaps may come here. Items
    // with gaps or pointers need an overload below, which wins over this template; a new field
    // that changes their look has to be added there.
    template <class... T>
    void Add(const T&... values) {
        const auto mix = [&](const auto& value) {
            const std::string_view bytes(reinterpret_cast<const char*>(&value), sizeof value);
            m_all = m_all * 31 + std::hash<std::string_view>()(bytes);
        };
        (mix(values), ...);
    }
    // Whatever was drawn at another quality looks different, too.
    void AddView(const WorldCamera& camera, const WorldLight& light) {
        Add(Application::QualityLevel(), camera.eye, camera.turn, camera.fieldOfView, camera.halfHeight,
            camera.nearest, camera.farthest, camera.lift, camera.part.x, camera.part.y, camera.part.width,
            camera.part.height);
        Add(light.lamp, light.lampColour, light.lampPower, light.lampReach, light.key, light.keyColour,
            light.keyPower, light.sky, light.ground, light.ambient, light.fog, light.fogNear, light.fogFar);
    }
    void Add(const Solid& s) {
        Add(s.mesh ? s.mesh->Number() : 0, s.place, s.tint, s.glow, s.isGround, s.mask, s.queue);
    }
    void Add(const Decal& d) {
        Add(d.texture ? d.texture->Look() : 0, d.place, d.tint, d.glow, d.isGround, d.queue);
    }
    void Add(const BlobShadow& s) { Add(s.centre, s.radius, s.strength, s.turn, s.queue); }
    void Add(const Glow& g) { Add(g.position, g.size, g.colour, g.isGround, g.isSolid, g.queue); }
    void Add(const Ribbon& r) { Add(r.from, r.to, r.halfWidth, r.start, r.end, r.queue); }
    void Add(const Outline& o) {
        for (const Solid& s : o.solids)
            Add(s);
        if (!o.solids.empty()) Add(o.colour, o.kernel.size());
    }
};
}  // namespace

uint64_t World::Fingerprint() const {
    Mixer all{solids.size()};
    all.AddView(camera, light);
    for (const Solid& s : solids)
        all.Add(s);
    for (const Decal& d : decals)
        all.Add(d);
    for (const BlobShadow& s : shadows)
        all.Add(s);
    for (const Glow& g : glows)
        all.Add(g);
    for (const Ribbon& r : ribbons)
        all.Add(r);
    all.Add(outline);
    return all.m_all;
}

// Moves a copy into the space of `place`, which must therefore have an inverse, and resets the
// camera so that the viewer doesn't count. The light still does.
uint64_t World::FingerprintFrom(const Matrix4& place) const {
    const auto isTarget = [](const Decal& decal) { return decal.texture && decal.texture->IsTarget(); };
    if (std::ranges::any_of(decals, isTarget)) return 0;
    World own = *this;
    own.camera = {};
    const Matrix4 toOwn = place.Inverse();
    const float scale = place.Vector({0, 1, 0}).Length();
    // Steps of 1/256 swallow the small errors of the matrix product: 0.5012 and 0.4995 both become
    // 0.5. Adding 0 turns -0 into 0, whose bytes would differ.
    const auto round = [](auto&... values) { ((values = std::round(values * 256) / 256 + 0.0f), ...); };
    const auto makeOwn = [&](Matrix4& of) {
        of = toOwn * of;
        for (float& v : of.m)
            round(v);
    };
    const auto makeOwnSpot = [&](Vec3& position, Vec2& size) {
        position = toOwn.Point(position);
        size = size / scale;
        round(position.x, position.y, position.z, size.x, size.y);
    };
    for (Solid& solid : own.solids)
        makeOwn(solid.place);
    for (Decal& decal : own.decals)
        makeOwn(decal.place);
    for (BlobShadow& shadow : own.shadows)
        makeOwnSpot(shadow.centre, shadow.radius);
    for (Glow& glow : own.glows)
        makeOwnSpot(glow.position, glow.size);
    return own.Fingerprint();
}

// Anything in an earlier queue has to be drawn before the scenery, which then can't be kept as a
// picture of its own.
uint64_t World::SceneryFingerprint(const WorldCamera& seenBy) const {
    const auto isBelow = [](const auto& item) { return item.queue < USUAL_QUEUE; };
    const auto hasBelow = [&](const auto& items) { return std::any_of(items.begin(), items.end(), isBelow); };
    if (hasBelow(solids) || hasBelow(decals) || hasBelow(shadows) || hasBelow(glows) || hasBelow(ribbons))
        return 0;
    Mixer all{1};
    all.AddView(seenBy, light);
    const auto add = [&](const auto& items) {
        for (const auto& item : items) {
            if (item.isScenery) all.Add(item);
        }
    };
    add(solids);
    add(decals);
    add(shadows);
    // The lowest bit is given up so that a real result is never 0, which means there is none.
    return all.m_all | 1;
}

// Compares items by their position in the lists, so one inserted early marks all that differ after
// it: too much, but never too little. Both areas count, the old one to be uncovered and the new
// one to be drawn. Looks leave out camera, light, quality and scenery, so these must be the same
// for both traces.
void WorldTrace::AddChange(const WorldTrace& before, PixelTiles& change) const {
    for (size_t kind = 0; kind < kinds.size(); ++kind) {
        const std::vector<Item>&now = kinds[kind], &then = before.kinds[kind];
        for (size_t i = 0; i < std::max(now.size(), then.size()); ++i) {
            if (i < now.size() && i < then.size() && now[i].look == then[i].look) continue;
            if (i < now.size()) change.Add(now[i].area);
            if (i < then.size()) change.Add(then[i].area);
        }
    }
}

WorldTrace World::Trace(Int2 screen) const {
    const Places places(camera, screen);
    WorldTrace trace;
    const auto add = [&](size_t kind, const auto& items) {
        for (const auto& item : items) {
            // Glows and ribbons have no such field and are always traced.
            if constexpr (requires { item.isScenery; }) {
                if (item.isScenery) continue;
            }
            Mixer look{kind};
            look.Add(item);
            trace.kinds[kind].push_back({look.m_all, places.Of(item)});
        }
    };
    add(0, solids);
    add(1, decals);
    add(2, shadows);
    add(3, glows);
    add(4, ribbons);
    if (!outline.solids.empty()) {
        Mixer look{5};
        look.Add(outline);
        trace.kinds[5].push_back({look.m_all, OutlineArea(screen)});
    }
    return trace;
}

// The line reaches beyond the solids by half the kernel, 3 pixels for 7 weights, so their area is
// widened before it is cut to the screen.
PixelArea World::OutlineArea(Int2 screen) const {
    const Places places(camera, screen);
    PixelArea area;
    for (const Solid& solid : outline.solids)
        area = area.With(places.Of(solid));
    const int reach = outline.Reach();
    return PixelArea{area.x0 - reach, area.y0 - reach, area.x1 + reach, area.y1 + reach}.Within(
        PixelArea::Of(screen));
}

PixelArea World::Extent(Int2 screen) const {
    const Places places(camera, screen);
    PixelArea all;
    const auto add = [&](const auto& items) {
        for (const auto& item : items)
            all = all.With(places.Of(item));
    };
    add(solids), add(decals), add(shadows), add(glows), add(ribbons);
    return all;
}

// Keeps the order of the lists, and takes an item once even if it touches several areas. Figures
// stay empty, since their ranges wouldn't fit the shorter lists. The outline comes along whole,
// wherever the areas are.
World World::Within(const std::vector<PixelArea>& areas, Int2 screen) const {
    const Places places(camera, screen);
    World part = Emptied();
    const auto choose = [&](const auto& from, auto& to) {
        std::ranges::copy_if(from, std::back_inserter(to), [&](const auto& item) {
            const PixelArea own = places.Of(item);
            return std::ranges::any_of(areas, [&](const PixelArea& a) { return own.Within(a).Count() > 0; });
        });
    };
    choose(solids, part.solids);
    choose(decals, part.decals);
    choose(shadows, part.shadows);
    choose(glows, part.glows);
    choose(ribbons, part.ribbons);
    part.outline = outline;
    return part;
}

}  // namespace platform
