/*
 * Draws a world over scenery that is kept from picture to picture. Draw copies the kept scenery if
 * it is the same, moves it over the ground if the camera is only a little off, and otherwise has
 * DrawScenery draw it anew; m_figures then draws into the same frame. m_kept and m_camera describe
 * what m_scenery holds and must change with it. m_hasDepth tells whether the stage's depths are
 * those of the kept scenery.
 */
#include "platform/render/Stage.h"

#include <algorithm>
#include <iterator>

#include "platform/render/WorldRenderer.h"

namespace platform {

namespace {

constexpr GLbitfield COLOUR = GL_COLOR_BUFFER_BIT, DEPTH = GL_DEPTH_BUFFER_BIT;
constexpr int MOST_STILL = 20;  // pictures that may show the scenery from nearby

// Both cameras see the ground as a plane: a picture of it is the other one, drawn askew.
constexpr const char* MOVED_VERTEX = R"(
layout(location = 0) in vec4 place;
layout(location = 1) in vec3 source;
out vec3 from;
void main() {
    from = source;
    gl_Position = place;
}
)";
// Divides for each pixel and not for each corner, as the old camera's perspective requires, then
// turns -1 to 1 into 0 to 1.
constexpr const char* MOVED_FRAGMENT = R"(
uniform sampler2D picture;
in vec3 from;
out vec4 pixel;
void main() { pixel = texture(picture, from.xy / from.z * 0.5 + 0.5); }
)";

}  // namespace

Stage::Stage(WorldRenderer& worlds, PixelBuffer& samples)
    : m_worlds(worlds),
      m_figures(worlds, samples),
      m_moved("moved scenery", MOVED_VERTEX, MOVED_FRAGMENT),
      m_samples(samples),
      m_scenery(1),
      m_stage(1) {
    glGenVertexArrays(1, &m_array);
    glBindVertexArray(m_array);
    glGenBuffers(1, &m_buffer);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    // Seven floats a corner: four for the place, then three for the source, which start at byte
    // 16.
    for (const GLuint i : {0u, 1u}) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, i == 0 ? 4 : 3, GL_FLOAT, GL_FALSE, 7 * sizeof(float),
                              reinterpret_cast<const void*>(i * 4 * sizeof(float)));
    }
}

void Stage::Fit(Int2 size) {
    m_samples.MakeRoom(size);
    // A new buffer holds nothing, so what was known of the old one's contents must be forgotten.
    if (m_stage.Fit(size)) m_hasDepth = false;
    if (m_scenery.Fit(size)) m_kept = {};
}

bool Stage::IsToBeRefined() {
    // The count is negative while the scenery is exact, and runs from 0 once it is shown moved.
    // This is true just once, at the 20th picture; IsNear then refuses, and the scenery is drawn
    // properly.
    return m_stillPictures >= 0 && ++m_stillPictures == MOST_STILL;
}

bool Stage::Has(const Scenery& scenery, const World& world) const {
    return scenery.look != 0 && scenery == m_last && (scenery == m_kept || IsNear(scenery, world));
}

// A camera that shakes is never far from where it was.
bool Stage::IsNear(const Scenery& scenery, const World& world) const {
    // As a share of the eye's height: from 10 above the ground, less than 0.1 away is near.
    constexpr float REACH = 0.01f;
    const Vec3& eye = world.camera.eye;
    // More than about 37 degrees below the horizon.
    const bool looksDown = world.camera.halfHeight == 0 && world.camera.turn.Rotate({0, 0, 1}).y < -0.6f;
    return m_kept.look != 0 && m_stillPictures < MOST_STILL && looksDown &&
           Vec3::Distance(eye, m_camera.eye) < eye.y * REACH &&
           Scenery{scenery.size, scenery.background, world.SceneryFingerprint(m_camera)} == m_kept;
}

void Stage::Draw(const World& world, const Scenery& scenery, const std::vector<PixelArea>& areas) {
    Fit(scenery.size);
    if (scenery == m_kept || IsNear(scenery, world)) {
        if (scenery == m_kept) {
            m_stillPictures = -1;
            for (const PixelArea& area : areas)
                CopyPixels(m_scenery.Frame(), m_stage.Frame(), area, COLOUR);
        } else {
            // Starts again only for a new view. One that stays the same goes on counting until it
            // is refined.
            if (!(scenery == m_last)) m_stillPictures = 0;
            DrawMoved(world, areas);
        }
        // Depths are taken as they are, without being moved, and stay until the stage's are
        // overwritten.
        if (!m_hasDepth) CopyPixels(m_scenery.Frame(), m_stage.Frame(), PixelArea::Of(scenery.size), DEPTH);
        m_hasDepth = true;
    } else {
        m_stillPictures = -1;
        DrawScenery(world, scenery, areas);
    }
    // Only now, since DrawScenery and the count above compare with the picture before.
    m_last = scenery;
    m_figures.Draw(world, {m_stage.Frame(), scenery.size, areas});
}

void Stage::DrawMoved(const World& world, const std::vector<PixelArea>& areas) const {
    // Empty but for the old camera, which is all that the old matrix needs.
    World before = world.Emptied();
    before.camera = m_camera;
    const Int2 size = m_stage.Size();
    const Matrix4 toClip = ToClip(world, size, true), toOld = ToClip(before, size, true),
                  toWorld = toClip.Inverse();
    std::vector<float> corners;
    for (const Vec2 corner : {Vec2{-1, -1}, {1, -1}, {-1, 1}, {1, 1}}) {
        const Vec3 from = toWorld.Project({corner.x, corner.y, -1}),
                   to = toWorld.Project({corner.x, corner.y, 1});
        // Where the line of sight through this corner meets the height 0: from 8 down to -2 that
        // is 0.8 of the way.
        const Vec3 ground = from + (to - from) * (from.y / (from.y - to.y));
        float depth = 0, oldDepth = 0;
        toClip.Project(ground, &depth);
        const Vec3 old = toOld.Project(ground, &oldDepth);
        // The GPU divides by the fourth number, which gives the corner back. Multiplying both by
        // their depths lets it interpolate evenly over the ground in between.
        corners.insert(corners.end(), {corner.x * depth, corner.y * depth, 0, depth, old.x * oldDepth,
                                       old.y * oldDepth, oldDepth});
    }
    glBindFramebuffer(GL_FRAMEBUFFER, m_stage.Frame());
    glViewport(0, 0, size.x, size.y);
    // Without the test nothing is written to the depths either, so the stage keeps its own.
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    m_moved.Use();
    glUniform1i(m_moved.Find("picture"), 0);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, m_scenery.Picture());
    glBindVertexArray(m_array);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * sizeof(float)), corners.data(),
                 GL_STREAM_DRAW);
    for (const PixelArea& area : areas) {
        CutTo(area);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
}

// Kept from its second picture on: a camera that moves on has no use for it.
void Stage::DrawScenery(const World& world, const Scenery& scenery, const std::vector<PixelArea>& areas) {
    const bool isKeptNow = scenery == m_last;
    const PixelArea whole = PixelArea::Of(scenery.size);
    // What is to be kept must be complete, as later pictures may need other areas of it.
    const std::vector<PixelArea> drawn = isKeptNow ? std::vector{whole} : areas;
    const auto draw = [&](const World& seen, GLuint frame) {
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glViewport(0, 0, scenery.size.x, scenery.size.y);
        m_worlds.Draw(seen, scenery.size, WorldRenderer::Part::Scenery, true, drawn);
    };
    glBindFramebuffer(GL_FRAMEBUFFER, m_samples.Frame());
    CutTo(AreaAround(drawn));
    const Colour& c = scenery.background;
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    glClear(GL_COLOR_BUFFER_BIT);
    draw(world, m_samples.Frame());
    for (const PixelArea& area : drawn)
        CopyPixels(m_samples.Frame(), m_stage.Frame(), area, COLOUR);
    // What moves may be hidden by what stands there, but not by the ground.
    World standing = world.Emptied();
    std::ranges::copy_if(world.solids, std::back_inserter(standing.solids),
                         [](const Solid& solid) { return solid.isScenery && !solid.isGround; });
    // Only the depths are wanted here, because the colours have just been copied from the samples.
    // The mask must be lifted again, or nothing later would show.
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    draw(standing, m_stage.Frame());
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    // Depths drawn in some areas only, or for scenery that isn't kept, don't count.
    m_hasDepth = isKeptNow;
    if (!isKeptNow) return;
    CopyPixels(m_stage.Frame(), m_scenery.Frame(), whole, COLOUR | DEPTH);
    m_kept = scenery;
    m_camera = world.camera;
}

}  // namespace platform
