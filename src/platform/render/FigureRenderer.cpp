/*
 * Draws figures as flat pictures: each is rendered into a texture, which is then shown again,
 * moved and stretched, while the figure's look and view stay close enough. Draw first has
 * FindShown choose the visible figures, sort them and find or make their pictures, then goes
 * through the queues from the lowest up and puts loose items and figures in order of distance. The
 * figures in m_shown and their corners in m_corners lie in the same order, which DrawShown relies
 * on. At the end, pictures that are no longer needed are deleted.
 */
#include "platform/render/FigureRenderer.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>
#include <utility>

#include "platform/graphics/Texture.h"
#include "platform/render/Fineness.h"
#include "platform/render/Places.h"
#include "platform/render/WorldRenderer.h"

namespace platform {

namespace {

// Pictures of 400 by 500 reach this at 120.
constexpr int MOST_PIXELS = 24'000'000;  // of all pictures together
constexpr int KEPT_COUNT = 600;          // of the screen's pictures in which one wasn't used

constexpr const char* VERTEX = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 texel;
layout(location = 2) in vec2 state;
out vec2 uv;
flat out float fade, flash;
void main() {
    uv = texel;
    fade = state.x;
    flash = state.y;
    gl_Position = vec4(position, 1.0);
}
)";
// Blending takes colours as already multiplied by their alpha, so the fade has to scale all four
// channels.
constexpr const char* FRAGMENT = R"(
uniform sampler2D picture;
in vec2 uv;
flat in float fade, flash;
out vec4 pixel;
void main() { pixel = texture(picture, uv) * fade; }
)";
// White is laid over in linear light.
constexpr const char* FLASHING_FRAGMENT = R"(
uniform sampler2D picture;
in vec2 uv;
flat in float fade, flash;
out vec4 pixel;
void main() {
    vec4 c = texture(picture, uv);
    pixel = vec4(sqrt(mix(c.rgb * c.rgb, vec3(0.85 * c.a * c.a), flash)), c.a) * fade;
}
)";
// Three of position, two of texel and two of state. The attributes set up in the constructor and
// the values that AddCorners writes must keep to this.
constexpr size_t CORNER = 7;  // floats

// How much of a figure is plain white; other colours are part of its picture.
float FlashOf(const Figure& figure) {
    // A white mask of strength 0.5 gives 0.5 and is left to the shader; a red one gives 0 and
    // stays in the picture.
    const Colour& mask = figure.mask;
    return mask.r == 1 && mask.g == 1 && mask.b == 1 ? mask.a : 0;
}

// What stands there of one figure, as if it neither faded nor flashed: its picture does that.
World Only(const World& world, const Figure& figure) {
    World one = world.Emptied();
    // What lies on the ground is left out, since LooseOf hands it on to be drawn with the loose
    // items.
    const auto add = [](const auto& from, Figure::Range range, auto& to) {
        for (size_t i = range.from; i < range.end; ++i) {
            if (!from[i].isGround) to.push_back(from[i]);
        }
    };
    add(world.solids, figure.solids, one.solids);
    add(world.decals, figure.decals, one.decals);
    add(world.glows, figure.glows, one.glows);
    // In steps, so that it comes out the same for every strength.
    const auto strengthen = [&](float& alpha) {
        // Takes the figure's fade out of the alpha again, because the shader applies it to the
        // whole picture. An alpha of 0.25 at a fade of 0.5 becomes 128/255.
        alpha = std::min(1.0f, std::round(alpha / std::max(figure.fade, 1e-3f) * 255) / 255);
    };
    for (Solid& solid : one.solids) {
        strengthen(solid.tint.a);
        // The shader lays the flash over, so one picture can serve for each strength of it.
        if (FlashOf(figure) > 0) solid.mask = {0, 0, 0, 0};
    }
    for (Decal& decal : one.decals)
        strengthen(decal.tint.a);
    for (Glow& glow : one.glows)
        strengthen(glow.colour.a);
    return one;
}

// Moves what meets the condition out of `from` into a new world. Both keep their order, which
// matters for what is drawn later over something else.
template <class Condition>
World Take(World& from, const Condition& isTaken) {
    World taken = from.Emptied();
    const auto move = [&](auto& present, auto& to) {
        const auto kept = std::stable_partition(present.begin(), present.end(),
                                                [&](const auto& item) { return !isTaken(item); });
        to.assign(std::make_move_iterator(kept), std::make_move_iterator(present.end()));
        present.erase(kept, present.end());
    };
    move(from.solids, taken.solids);
    move(from.decals, taken.decals);
    move(from.shadows, taken.shadows);
    move(from.glows, taken.glows);
    move(from.ribbons, taken.ribbons);
    return taken;
}

bool IsEmpty(const World& world) {
    return world.solids.empty() && world.decals.empty() && world.shadows.empty() && world.glows.empty() &&
           world.ribbons.empty();
}

// All but the scenery and what stands there of figures.
World LooseOf(const World& world) {
    World loose = world.Emptied();
    loose.ribbons = world.ribbons;
    const auto add = [&](const auto& from, Figure::Range Figure::* range, auto& to) {
        auto figure = world.figures.begin();
        for (size_t i = 0; i < from.size(); ++i) {
            // The figure only moves forward as i grows, so the ranges must rise from figure to
            // figure. With ranges 0 to 3 and 5 to 8, item 4 passes the first, lies before the
            // second and is loose.
            while (figure != world.figures.end() && i >= ((*figure).*range).end)
                ++figure;
            const bool isInFigure = figure != world.figures.end() && i >= ((*figure).*range).from;
            if constexpr (requires { from[i].isScenery; }) {
                if (from[i].isScenery) continue;
            }
            if (!isInFigure || from[i].isGround) to.push_back(from[i]);
        }
    };
    add(world.solids, &Figure::solids, loose.solids);
    add(world.decals, &Figure::decals, loose.decals);
    add(world.glows, &Figure::glows, loose.glows);
    std::ranges::copy_if(world.shadows, std::back_inserter(loose.shadows),
                         [](const BlobShadow& shadow) { return !shadow.isScenery; });
    return loose;
}

// The one point by which an item is compared in depth with a figure; a ribbon counts by its start.
struct Position {
    Vec3 operator()(const Solid& s) const { return s.place.Translation(); }
    Vec3 operator()(const Decal& d) const { return d.place.Translation(); }
    Vec3 operator()(const BlobShadow& s) const { return s.centre; }
    Vec3 operator()(const Glow& g) const { return g.position; }
    Vec3 operator()(const Ribbon& r) const { return r.from; }
};

// Depth along the camera's line of sight, not the straight distance: points side by side on the
// screen plane are equally far, and those behind the eye are negative.
float DistanceTo(const Vec3& point, const WorldCamera& camera) {
    return Vec3::Dot(point - camera.eye, camera.turn.Rotate({0, 0, 1}));
}

}  // namespace

FigureRenderer::FigureRenderer(WorldRenderer& worlds, PixelBuffer& samples)
    : m_worlds(worlds),
      m_plain("figure", VERTEX, FRAGMENT),
      m_flashing("flashing figure", VERTEX, FLASHING_FRAGMENT),
      m_samples(samples) {
    glGenVertexArrays(1, &m_array);
    glBindVertexArray(m_array);
    glGenBuffers(1, &m_buffer);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    constexpr GLint counts[] = {3, 2, 2};
    size_t offset = 0;
    for (GLuint i = 0; i < 3; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, counts[i], GL_FLOAT, GL_FALSE, CORNER * sizeof(float),
                              reinterpret_cast<const void*>(offset * sizeof(float)));
        offset += static_cast<size_t>(counts[i]);
    }
    // Make attaches each new texture to this frame to copy a picture into it.
    glGenFramebuffers(1, &m_frame);
}

void FigureRenderer::Draw(const World& world, const Place& place) {
    // Has to rise before FindShown, which marks the pictures it uses with this count; ForgetUnused
    // keeps those marked with it.
    ++m_count;
    // The turned copies serve to find out what shows; the drawing itself takes place.areas as they
    // came.
    std::vector<PixelArea> areas = place.areas;
    for (PixelArea& area : areas)
        area = area.Turned(place.size.y);
    FindShown(world, areas, place.size);
    World loose = LooseOf(world).Within(areas, place.size);
    // Sorted and without duplicates, so each queue is drawn once, from the lowest up, even if it
    // has only figures or only loose items.
    std::set<int> queues;
    for (const Shown& shown : m_shown)
        queues.insert(shown.figure->queue);
    const auto add = [&](const auto& items) {
        for (const auto& item : items)
            queues.insert(item.queue);
    };
    add(loose.solids), add(loose.decals), add(loose.shadows), add(loose.glows), add(loose.ribbons);
    // Bound only now, since FindShown may make pictures, which binds other frames and sets other
    // viewports.
    glBindFramebuffer(GL_FRAMEBUFFER, place.frame);
    glViewport(0, 0, place.size.x, place.size.y);
    for (const int queue : queues)
        DrawQueue(queue, Take(loose, [&](const auto& item) { return item.queue == queue; }), place);
    glDisable(GL_DEPTH_TEST);
    // DrawShown turns depth writing off; left so, a later clearing of the depth would have no
    // effect.
    glDepthMask(GL_TRUE);
    ForgetUnused();
}

// What lies on the ground first; then all else, beginning with the farthest.
void FigureRenderer::DrawQueue(int queue, World loose, const Place& place) {
    const auto draw = [&](const World& world) {
        if (!IsEmpty(world)) m_worlds.Draw(world, place.size, WorldRenderer::Part::Rest, true, place.areas);
    };
    draw(Take(loose, [](const auto& item) {
        if constexpr (requires { item.isGround; }) {
            return item.isGround;
        } else {
            // Types without the flag count as ground if they have a radius.
            return requires { item.radius; };
        }
    }));
    const Places places(loose.camera, place.size);
    const auto isIn = [&](const Shown& shown) { return shown.figure->queue == queue; };
    // m_shown is sorted by queue, so the figures of one queue are neighbours. If there are none,
    // the loop is skipped and all loose items are drawn at the end.
    const auto first = std::ranges::find_if(m_shown, isIn);
    size_t from = static_cast<size_t>(first - m_shown.begin()), i = from;
    for (; i < m_shown.size() && isIn(m_shown[i]); ++i) {
        const Shown& shown = m_shown[i];
        // What is about a figure mostly belongs to it, and is seen before it.
        constexpr float ROOM = 0.5f;
        // For a figure at depth 10, an item at 10.4 still counts as part of its surroundings and
        // one at 10.6 as behind it.
        const auto isBehind = [&](const auto& item) {
            return DistanceTo(Position()(item), loose.camera) - ROOM > shown.distance;
        };
        // Order matters only where the two overlap on the screen.
        const auto isHidden = [&](const auto& item) {
            return isBehind(item) && places.Of(item).Within(shown.area).Count() > 0;
        };
        // While nothing loose has to come between, figures gather in one run from `from` to i,
        // which saves switching between the two renderers.
        if (!std::ranges::any_of(loose.decals, isHidden) && !std::ranges::any_of(loose.glows, isHidden) &&
            !std::ranges::any_of(loose.ribbons, isHidden))
            continue;
        // The farther figures come first, then all that is behind this one, which itself opens the
        // next run. Take removes what was drawn, so nothing is drawn twice.
        DrawShown(from, i, place);
        from = i;
        draw(Take(loose, isBehind));
    }
    DrawShown(from, i, place);
    draw(loose);
}

// Notes how the figure is seen: its axes, the direction to the eye, and where its foot, side and
// top fall on the screen. DifferenceFrom compares two such views, and AddCorners uses the three
// points to carry a picture from one to the other.
FigureRenderer::View FigureRenderer::ViewOf(const Figure& figure, const World& world, Int2 screen) {
    const Matrix4& place = figure.place;
    View view;
    view.position = place.Translation();
    view.x = place.Vector({1, 0, 0});
    view.y = place.Vector({0, 1, 0});
    view.z = place.Vector({0, 0, 1});
    const WorldCamera& camera = world.camera;
    // In a parallel view the eye lies in the same direction from everywhere; otherwise it depends
    // on where the figure stands.
    const Vec3 toEye =
        camera.halfHeight > 0 ? -camera.turn.Rotate({0, 0, 1}) : (camera.eye - view.position).Normalised();
    // Measured along the figure's own axes, so it tells from which side the figure is seen.
    view.toEye = {Vec3::Dot(toEye, view.x.Normalised()), Vec3::Dot(toEye, view.y.Normalised()),
                  Vec3::Dot(toEye, view.z.Normalised())};
    // Its picture is flat, and stands in the middle of it.
    constexpr float BEFORE = 0.3f;
    const Vec3 before = toEye * (BEFORE * view.y.Length());
    const Vec2 size{static_cast<float>(screen.x), static_cast<float>(screen.y)};
    const Matrix4 toClip = camera.ToClip(size.x / size.y);
    // Place on the screen in pixels, but with the depth of a point nearer to the eye: 0.3 for a
    // figure of scale 1, 0.6 for one of scale 2.
    const auto seen = [&](const Vec3& point) {
        const Vec3 at = toClip.Project(point);
        return Vec3{(at.x * 0.5f + 0.5f) * size.x, (at.y * 0.5f + 0.5f) * size.y,
                    toClip.Project(point + before).z};
    };
    view.foot = seen(view.position);
    view.side = seen(view.position + view.x);
    // A very low figure is measured by a point one unit up instead, since AddCorners divides by
    // the area that side and top span.
    view.top = seen(place.Point(figure.top.y > 0.3f ? figure.top : Vec3{0, 1, 0}));
    return view;
}

// One is the limit at which a picture stops being good enough, and the worst of the parts decides.
// A turn of about two degrees reaches it. In size, 110 pixels against 100 give 0.67 and pass,
// while 116 give 1.07 and don't.
float FigureRenderer::View::DifferenceFrom(const View& other, float reach) const {
    constexpr float TURN = 0.035f, SIZE = 0.15f;
    const float scale = x.Length(), pixels = (side - foot).Xy().Length(),
                otherPixels = (other.side - other.foot).Xy().Length();
    return std::max({Vec3::Distance(position, other.position) / reach,
                     Vec3::Distance(x, other.x) / (scale * TURN), Vec3::Distance(y, other.y) / (scale * TURN),
                     Vec3::Distance(z, other.z) / (scale * TURN), Vec3::Distance(toEye, other.toEye) / TURN,
                     std::fabs(pixels / std::max(otherPixels, 1e-3f) - 1) / SIZE});
}

void FigureRenderer::FindShown(const World& world, const std::vector<PixelArea>& areas, Int2 size) {
    m_shown.clear();
    m_corners.clear();
    const PixelArea screen = PixelArea::Of(size);
    // Reaches one screen beyond each edge, so that a figure partly outside still gets a whole
    // picture, which stays usable when it walks in. On a screen 1000 wide that is from -1000 to
    // 2000.
    const Places places(world.camera, size, {-screen.x1, -screen.y1, screen.x1 * 2, screen.y1 * 2});
    for (const Figure& figure : world.figures) {
        if (figure.fade <= 0) continue;
        PixelArea area;
        const auto add = [&](const auto& items, Figure::Range range) {
            for (size_t i = range.from; i < range.end; ++i) {
                if (!items[i].isGround) area = area.With(places.Of(items[i]));
            }
        };
        add(world.solids, figure.solids), add(world.decals, figure.decals), add(world.glows, figure.glows);
        // A picture of this size is cut to the screen and so lacks what lies outside. PictureOf
        // therefore never uses it again for another frame.
        const bool isLarge = area.Count() > screen.Count() / 2;
        if (isLarge) area = area.Within(screen);
        const auto shows = [&](const PixelArea& a) { return area.Within(a).Count() > 0; };
        if (area.Count() == 0 || !std::ranges::any_of(areas, shows)) continue;
        // Who hops stays in line. In steps: neighbours in a row keep their order.
        Vec3 foot = figure.place.Translation();
        foot.y = figure.groundHeight;
        // Depths of 3.493 and 3.507 both become 3.5, and the stable sort then leaves the two
        // figures in the world's order instead of letting them swap from frame to frame.
        const float distance = std::round(DistanceTo(foot, world.camera) * 50) / 50;
        // Keeps a pointer into world.figures, so the entries are good only while that world lives
        // unchanged.
        m_shown.push_back({&figure, area, isLarge, ViewOf(figure, world, size), distance});
    }
    // Queues rise, and within each the farthest comes first. This must be done before the corners
    // are added, as DrawShown finds them by index.
    std::ranges::stable_sort(
        m_shown, {}, [](const Shown& shown) { return std::pair(shown.figure->queue, -shown.distance); });
    for (Shown& shown : m_shown) {
        // Used up within this round, since the next call may add to m_pictures and move its
        // elements.
        const Picture& picture = PictureOf(world, shown, size);
        shown.texture = picture.texture;
        AddCorners(shown, picture, size);
    }
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(m_corners.size() * sizeof(float)), m_corners.data(),
                 GL_STREAM_DRAW);
}

const FigureRenderer::Picture& FigureRenderer::PictureOf(const World& world, const Shown& shown,
                                                         Int2 screen) {
    World one = Only(world, *shown.figure);
    // Taken relative to the figure's place, so that equal figures elsewhere can share a picture.
    // Zero marks a picture that must not be shared.
    const uint64_t look = shown.isLarge ? 0 : one.FingerprintFrom(shown.figure->place);
    // How far a figure may move before its picture is made anew, as lamps light it differently
    // elsewhere: 0.8 for a lamp reach of 10.
    const float reach = world.light.lampReach * 0.08f;
    Picture* best = nullptr;
    // Only a difference below the limit of 1 counts, and the closest picture wins.
    float least = 1;
    for (Picture& picture : m_pictures) {
        if (picture.look != look || look == 0) continue;
        const float difference = shown.view.DifferenceFrom(picture.view, reach);
        if (difference < least) least = difference, best = &picture;
    }
    if (!best) {
        best = &m_pictures.emplace_back();
        best->look = look;
        best->view = shown.view;
        best->area = shown.area;
        Make(*best, std::move(one), screen);
    }
    best->lastUsed = m_count;
    return *best;
}

// At the best quality finer than it shows, so that it stays sharp between the pixels.
void FigureRenderer::Make(Picture& picture, World one, Int2 screen) {
    const PixelArea& area = picture.area;
    const int width = area.x1 - area.x0, height = area.y1 - area.y0;
    // With two figurePixels, an area of 200 by 250 gets a picture of 400 by 500; one longer than
    // 300 on either side is made as it shows.
    const int finer = std::max(width, height) <= 300 ? Fineness::Now().figurePixels : 1;
    picture.size = {width * finer, height * finer};
    const Vec2 whole{static_cast<float>(screen.x), static_cast<float>(screen.y)};
    // The part of the screen to render, as fractions of it. They may lie outside 0 to 1: an area
    // from -100 on a screen 1000 wide starts at -0.1.
    one.camera.part = {static_cast<float>(area.x0) / whole.x, static_cast<float>(area.y0) / whole.y,
                       static_cast<float>(width) / whole.x, static_cast<float>(height) / whole.y};
    m_samples.MakeRoom(picture.size);
    const PixelArea own = PixelArea::Of(picture.size);
    glBindFramebuffer(GL_FRAMEBUFFER, m_samples.Frame());
    glViewport(0, 0, own.x1, own.y1);
    // Clearing keeps to the scissor, so this must be set first, or parts of the last picture could
    // remain.
    CutTo(own);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    m_worlds.Draw(one, picture.size, WorldRenderer::Part::All, false, {own});

    glGenTextures(1, &picture.texture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, picture.texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, own.x1, own.y1, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    // Only the target changes; the frame just drawn stays bound for reading and is the source of
    // the copy.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_frame);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.texture, 0);
    // The scissor would cut the copy as well.
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, own.x1, own.y1, 0, 0, own.x1, own.y1, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void FigureRenderer::AddCorners(const Shown& shown, const Picture& picture, Int2 screen) {
    const View &made = picture.view, &now = shown.view;
    const Vec2 foot = made.foot.Xy(), side = made.side.Xy() - foot, top = made.top.Xy() - foot;
    const float area = side.x * top.y - side.y * top.x;
    // Seen edge-on, side and top span nothing. Zero then draws all corners together at the foot,
    // so nothing shows and nothing is divided by zero.
    const float across = area == 0 ? 0 : 1 / area;
    const float flash = FlashOf(*shown.figure);
    const Vec2 low{static_cast<float>(picture.area.x0), static_cast<float>(picture.area.y0)},
        size{static_cast<float>(picture.area.x1 - picture.area.x0),
             static_cast<float>(picture.area.y1 - picture.area.y0)};
    // As much of it as has sunk is missing below.
    const float sunk = (shown.figure->groundHeight - now.position.y) / now.y.Length();
    // A figure 2 high that shows as 80 pixels has 40 for each unit. Sunk by 0.5 it loses 20, which
    // is 0.2 of a picture 100 high.
    const float lowest = std::clamp(sunk * top.y / std::max(shown.figure->top.y, 1.0f) / size.y, 0.0f, 1.0f);
    for (const auto& [u, v] : {Vec2{0, lowest}, {1, lowest}, {1, 1}, {0, lowest}, {1, 1}, {0, 1}}) {
        const Vec2 corner = low + Vec2{u, v} * size - foot;
        // Writes the corner as shares of side and top in the old view, to lay it out by those of
        // the new one. With foot (100, 100), side (10, 0) and top (0, 40), the corner (105, 120)
        // has shares 0.5 and 0.5; once the foot is at (130, 100) it lands at (135, 120).
        const float alongSide = (corner.x * top.y - corner.y * top.x) * across,
                    alongTop = (side.x * corner.y - side.y * corner.x) * across;
        const Vec3 at = now.foot + (now.side - now.foot) * alongSide + (now.top - now.foot) * alongTop;
        // Turns y over: row 0 comes to 1 and the last to -1. The depth is clamped so that the near
        // and far planes don't cut the picture away.
        m_corners.insert(m_corners.end(), {at.x / static_cast<float>(screen.x) * 2 - 1,
                                           1 - at.y / static_cast<float>(screen.y) * 2,
                                           std::clamp(at.z, -1.0f, 1.0f), u, v, shown.figure->fade, flash});
    }
}

void FigureRenderer::DrawShown(size_t from, size_t end, const Place& place) const {
    if (from >= end) return;
    CutTo(AreaAround(place.areas));
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    // Pictures are tested against the depth that is there but leave none, since their see-through
    // edges would hide what comes later. Among themselves, the order of drawing decides.
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    const Program* inUse = nullptr;
    glActiveTexture(GL_TEXTURE0);
    glBindVertexArray(m_array);
    for (size_t i = from; i < end; ++i) {
        const Program* const program = FlashOf(*m_shown[i].figure) > 0 ? &m_flashing : &m_plain;
        // Changes the program only where a flashing figure follows a plain one or the reverse.
        if (std::exchange(inUse, program) != program) {
            program->Use();
            glUniform1i(program->Find("picture"), 0);
        }
        glBindTexture(GL_TEXTURE_2D, m_shown[i].texture);
        // Each figure has six corners, and FindShown added them in the order of m_shown, so i
        // leads to both.
        glDrawArrays(GL_TRIANGLES, static_cast<GLint>(i * 6), 6);
    }
}

// Must come after all drawing, since m_shown still names these textures.
void FigureRenderer::ForgetUnused() {
    int pixels = 0;
    // Latest first, so that the limit on pixels falls on those unused the longest.
    std::ranges::sort(m_pictures, std::greater(), &Picture::lastUsed);
    std::erase_if(m_pictures, [&](const Picture& picture) {
        pixels += picture.size.x * picture.size.y;
        const bool isNeeded = picture.look != 0 && m_count - picture.lastUsed < KEPT_COUNT;
        // What this frame used stays even beyond the limit. A picture with look 0 therefore lasts
        // until the next Draw ends. Deleted pictures count in the sum too, so once it is reached,
        // only those of this frame are kept.
        if (picture.lastUsed == m_count || (isNeeded && pixels < MOST_PIXELS)) return false;
        glDeleteTextures(1, &picture.texture);
        return true;
    });
}

}  // namespace platform
