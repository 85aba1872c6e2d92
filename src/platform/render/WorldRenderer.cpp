/*
 * Draws a World into the bound framebuffer with OpenGL, one queue after another in rising order.
 * Draw sets up depth and blending, FindQueues gathers the queue numbers, and DrawQueue runs the
 * passes of each, whose order and depth writing decide what covers what. Solids are drawn from
 * their own Mesh, which uploads itself when first drawn. Decals, shadows, glows and ribbons are
 * instead gathered as corners in m_corners, which each pass clears, fills and sends through the
 * one buffer that Upload refills. The passes share GL state, so each puts back the blending and
 * culling it changed.
 */
#include "platform/render/WorldRenderer.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <string>
#include <utility>

#include "platform/graphics/Texture.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/World.h"

namespace platform {

namespace {

// The light is worked out linearly and brought to screen values, softly bent at the bright end, at the very
// end.
const std::string LIGHT = R"(
uniform vec3 lamp, lampColour, sky, ground, key, keyColour, eye, fogColour;
uniform float lampReach;
uniform vec2 fog;
vec3 shade(vec3 at, vec3 normal, vec3 colour, float gloss) {
    vec3 view = normalize(eye - at), toLamp = lamp - at;
    float reach = dot(toLamp, toLamp);
    toLamp *= inversesqrt(reach);
    float falloff = 1.0 / (1.0 + pow(reach / (lampReach * lampReach), 1.1));
    float lit = max(0.0, (dot(normal, toLamp) + 0.35) / 1.35);
    float keyLit = max(0.0, dot(normal, key));
    vec3 ambient = mix(ground, sky, normal.y * 0.5 + 0.5);
    // Highlights are high powers of a cosine, made of its square: that takes neither a root nor pow.
    vec3 keyHalf = key + view, lampHalf = toLamp + view;
    float k = max(0.0, dot(normal, keyHalf)), l = max(0.0, dot(normal, lampHalf));
    k *= k / max(dot(keyHalf, keyHalf), 1e-6);
    l *= l / max(dot(lampHalf, lampHalf), 1e-6);
    float k2 = k * k, k4 = k2 * k2, k8 = k4 * k4, l2 = l * l, l4 = l2 * l2, l8 = l4 * l4;
    float away = 1.0 - max(0.0, dot(normal, view));
    float keyShine = k8 * k8 * k8, lampShine = l8 * l8 * l2 * falloff, rim = away * away * away;
    return colour * (ambient + keyColour * keyLit + lampColour * (lit * falloff)) +
           gloss * (keyColour * (keyShine * 0.9) + lampColour * (lampShine * 0.7) + sky * (rim * 0.35));
}
vec3 finish(vec3 c, float depth) {
    c = mix(c, fogColour, clamp((depth - fog.x) / (fog.y - fog.x), 0.0, 1.0));
    c = sqrt(c * (1.0 + c * 0.12) / (1.0 + c * 0.42));
    // The root's power 2 / 2.2, which makes 1 / 2.2 of the whole, to a tenth of a step of 255.
    return c * (0.024302 + c * (0.808385 + c * 0.862798)) / (0.014368 + c * (0.680737 + c));
}
)";

// The mask replaces the tinted paint by its alpha, before any light. stuff.x leads from the shaded
// colour to 2.2 times the plain one, stuff.y is the gloss.
const std::string SOLID_LIGHT = LIGHT + R"(
uniform vec4 tint, mask;
uniform float glow;
vec3 light(vec3 at, vec3 normal, vec3 paint, vec2 stuff, float depth) {
    vec3 colour = mix(paint * tint.rgb, mask.rgb, mask.a);
    vec3 c = mix(shade(at, normal, colour, stuff.y), colour * 2.2, stuff.x);
    return finish(c + colour * glow, depth);
}
)";
// The locations follow the order of the offsets in Mesh::Draw; change both together.
const std::string SOLID_CORNER = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 colour;
layout(location = 3) in vec2 material;
uniform mat4 toClip, place;
)";
const std::string SOLID_VERTEX = SOLID_CORNER + R"(
out vec3 at, up, paint;
out vec2 stuff;
out float depth;
void main() {
    at = (place * vec4(position, 1.0)).xyz;
    up = mat3(place) * normal;
    paint = colour;
    stuff = material;
    gl_Position = toClip * vec4(at, 1.0);
    depth = gl_Position.w;
}
)";
// The normal is normalised again for each pixel, since blending between corners shortens it.
const std::string SOLID_FRAGMENT = SOLID_LIGHT + R"(
in vec3 at, up, paint;
in vec2 stuff;
in float depth;
out vec4 pixel;
void main() { pixel = vec4(light(at, normalize(up), paint, stuff, depth), tint.a); }
)";
// Small things have so many corners that their light need not be worked out for each pixel.
const std::string SMALL_VERTEX = SOLID_LIGHT + SOLID_CORNER + R"(
out vec4 lit;
void main() {
    vec3 at = (place * vec4(position, 1.0)).xyz;
    gl_Position = toClip * vec4(at, 1.0);
    lit = vec4(light(at, normalize(mat3(place) * normal), colour, material, gl_Position.w), tint.a);
}
)";
const std::string SMALL_FRAGMENT = R"(
in vec4 lit;
out vec4 pixel;
void main() { pixel = lit; }
)";
// Taking nearer * w from z becomes a plain shift by `nearer` once the GPU divides by w, so the
// offset in depth is the same at any distance from the eye.
const std::string QUAD_VERTEX = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 texel;
layout(location = 3) in vec4 colour;
uniform mat4 toClip;
uniform float nearer;
out vec3 at, up;
out vec2 uv;
out vec4 tint;
out float depth;
void main() {
    at = position;
    up = normal;
    uv = texel;
    tint = colour;
    gl_Position = toClip * vec4(position, 1.0);
    depth = gl_Position.w;
    gl_Position.z -= nearer * gl_Position.w;
}
)";
// Goes before LIT or SHINING, which supply light(), and DECAL_FRAGMENT, which calls it; GLSL needs
// them in this order.
const std::string DECAL_INPUT = LIGHT + R"(
in vec3 at, up;
in vec2 uv;
in vec4 tint;
in float depth;
uniform sampler2D picture;
uniform float isTarget;
out vec4 pixel;
)";
const std::string DECAL_FRAGMENT = R"(
void main() {
    // One level sharper than its size asks for: signs are small, and seen from the side.
    vec4 t = texture(picture, uv, -1.0);
    // What was drawn into a target holds its alpha in the colours already.
    if (isTarget > 0.0) t.rgb /= max(t.a, 0.004);
    vec3 colour = pow(t.rgb * tint.rgb, vec3(2.2));
    pixel = vec4(finish(light(colour), depth), t.a * tint.a);
}
)";
// At a glow of 1 this gives colour * 1.9, just what SHINING gives, so a decal doesn't jump when
// DrawDecals moves it to the other program.
const std::string LIT = R"(
uniform float glow;
vec3 light(vec3 colour) { return mix(shade(at, normalize(up), colour, 0.0), colour * 1.9, glow); }
)";
const std::string SHINING = "vec3 light(vec3 colour) { return colour * 1.9; }\n";
// `a` falls from 1 in the middle to 0 at a uv length of 1. Half way out, a shadow has 0.25 * 2 =
// 0.5 of its alpha and a light 0.25 * 0.9 = 0.225. The noise, at most half a step of 255, breaks
// up bands in the soft slope; step() keeps it out of the empty corners. The tint is written as it
// is, without finish().
const std::string SPOT_FRAGMENT = R"(
in vec2 uv;
in vec4 tint;
uniform float isLight;
out vec4 pixel;
void main() {
    float a = clamp(1.0 - length(uv), 0.0, 1.0);
    float noise = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.06711, 0.00584)))) - 0.5;
    pixel = vec4(tint.rgb, tint.a * a * a * mix(3.0 - 2.0 * a, 0.8 + 0.2 * a, isLight) + noise / 255.0 * step(0.001, a));
}
)";

// AddFacing and DrawRibbons look only at the signs, to choose between two ends.
constexpr float CORNERS[6][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, -1}, {1, 1}, {-1, 1}};

// Scales after the conversion, so `times` is an amount of light: 0.5 becomes about 0.218, and with
// a `times` of 2 about 0.435. Alpha is dropped; callers pass it on themselves.
Vec3 Linear(const Colour& c, float times = 1) {
    return Vec3{std::pow(c.r, 2.2f), std::pow(c.g, 2.2f), std::pow(c.b, 2.2f)} * times;
}

// GL names of destroyed meshes, kept until DeleteForgotten; so destroying a Mesh makes no GL call.
std::vector<GLuint> s_oldBuffers, s_oldArrays;

}  // namespace

// Neighbours share most of their corners, which are then worked out once instead of six times.
Mesh::Mesh(std::vector<MeshVertex> triangles) {
    // Counts from 1, so that 0 is not the number of an early mesh.
    static uint64_t lastNumber = 0;
    m_number = ++lastNumber;
    constexpr uint32_t EMPTY = 0xFFFFFFFF;
    // A power of two, so that a mask can wrap the slot, and at least twice the corners: 100
    // corners need 200 and get 256. At most half full, the table always has an empty slot to end
    // the search below.
    size_t slots = 64;
    while (slots < triangles.size() * 2)
        slots *= 2;
    std::vector<uint32_t> table(slots, EMPTY);
    m_indices.reserve(triangles.size());
    // Starting at a real corner keeps the origin out of the bounds when the mesh lies away from
    // it.
    if (!triangles.empty()) m_low = m_high = triangles[0].position;
    for (const MeshVertex& corner : triangles) {
        const Vec3& at = corner.position;
        m_low = {std::min(m_low.x, at.x), std::min(m_low.y, at.y), std::min(m_low.z, at.z)};
        m_high = {std::max(m_high.x, at.x), std::max(m_high.y, at.y), std::max(m_high.z, at.z)};
        // Corners are hashed and compared by their bytes, so they are shared only when wholly
        // identical; 0.0 and -0.0 make two corners.
        uint32_t words[sizeof(MeshVertex) / 4];
        std::memcpy(words, &corner, sizeof words);
        uint64_t hash = 0;
        for (const uint32_t word : words)
            hash = (hash ^ word) * 0x9E3779B97F4A7C15u;
        // The multiplication mixes upwards, leaving the lowest bits the poorest; the shift passes
        // over them.
        size_t slot = (hash >> 20) & (slots - 1);
        // A slot taken by a different corner sends the search to the next one, round the end if
        // need be.
        while (table[slot] != EMPTY && std::memcmp(&m_corners[table[slot]], &corner, sizeof corner) != 0) {
            slot = (slot + 1) & (slots - 1);
        }
        // The table holds places in m_corners, and a new corner's place is the size before it is
        // added.
        if (table[slot] == EMPTY) {
            table[slot] = static_cast<uint32_t>(m_corners.size());
            m_corners.push_back(corner);
        }
        m_indices.push_back(table[slot]);
    }
}

Mesh::~Mesh() {
    // Without an array the mesh was never drawn and owns nothing in GL.
    if (!m_array) return;
    s_oldBuffers.insert(s_oldBuffers.end(), {m_buffers[0], m_buffers[1]});
    s_oldArrays.push_back(m_array);
}

// Needs the GL context to be current.
void Mesh::DeleteForgotten() {
    if (!s_oldBuffers.empty())
        glDeleteBuffers(static_cast<GLsizei>(s_oldBuffers.size()), s_oldBuffers.data());
    if (!s_oldArrays.empty())
        glDeleteVertexArrays(static_cast<GLsizei>(s_oldArrays.size()), s_oldArrays.data());
    // Without this the next call would delete the same names again, which GL may have given to new
    // objects by then.
    s_oldBuffers.clear();
    s_oldArrays.clear();
}

void Mesh::Draw() const {
    if (m_indices.empty()) return;
    // The upload happens once, at the first draw; later changes to m_corners or m_indices would
    // not reach the GPU.
    if (!m_array) {
        const auto bytes = [](const auto& all) {
            return static_cast<GLsizeiptr>(all.size() * sizeof all[0]);
        };
        glGenVertexArrays(1, &m_array);
        glBindVertexArray(m_array);
        glGenBuffers(2, m_buffers);
        glBindBuffer(GL_ARRAY_BUFFER, m_buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, bytes(m_corners), m_corners.data(), GL_STATIC_DRAW);
        // The vertex array remembers its index buffer, so this must be bound while m_array is.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, bytes(m_indices), m_indices.data(), GL_STATIC_DRAW);
        // The colour is read as three floats from r on, the material as two from glow on, so the
        // fields of MeshVertex must keep their order.
        const size_t offsets[] = {offsetof(MeshVertex, position), offsetof(MeshVertex, normal),
                                  offsetof(MeshVertex, r), offsetof(MeshVertex, glow)};
        for (GLuint i = 0; i < 4; ++i) {
            glEnableVertexAttribArray(i);
            glVertexAttribPointer(i, i == 3 ? 2 : 3, GL_FLOAT, GL_FALSE, sizeof(MeshVertex),
                                  reinterpret_cast<const void*>(offsets[i]));
        }
    }
    glBindVertexArray(m_array);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(m_indices.size()), GL_UNSIGNED_INT, nullptr);
}

WorldRenderer::WorldRenderer()
    : m_solid("solid", SOLID_VERTEX, SOLID_FRAGMENT),
      m_small("small solid", SMALL_VERTEX, SMALL_FRAGMENT),
      m_decal("decal", QUAD_VERTEX, DECAL_INPUT + LIT + DECAL_FRAGMENT),
      m_shining("shining decal", QUAD_VERTEX, DECAL_INPUT + SHINING + DECAL_FRAGMENT),
      m_spot("spot", QUAD_VERTEX, SPOT_FRAGMENT) {
    // The layout is recorded once and refers to m_buffer by name, so it still holds after Upload
    // gives that buffer new contents. A GL context must be current here.
    glGenVertexArrays(1, &m_array);
    glBindVertexArray(m_array);
    glGenBuffers(1, &m_buffer);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    const size_t offsets[] = {offsetof(Corner, position), offsetof(Corner, normal), offsetof(Corner, uv),
                              offsetof(Corner, colour)};
    // Sizes of position, normal, texel and colour, as QUAD_VERTEX declares them.
    constexpr GLint counts[] = {3, 3, 2, 4};
    for (GLuint i = 0; i < 4; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, counts[i], GL_FLOAT, GL_FALSE, sizeof(Corner),
                              reinterpret_cast<const void*>(offsets[i]));
    }
}

namespace {
void MixStraight() {
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}
}  // namespace

template <class Thing>
bool WorldRenderer::Job::Includes(const Thing& thing) const {
    if (thing.queue != queue) return false;
    // Decided when compiling: a type without isScenery counts as part of the rest, and is left out
    // only when scenery alone is drawn.
    if constexpr (requires { thing.isScenery; }) {
        return part == Part::All || thing.isScenery == (part == Part::Scenery);
    } else {
        return part != Part::Scenery;
    }
}

void WorldRenderer::Draw(const World& world, Int2 size, Part part, bool isTurned,
                         const std::vector<PixelArea>& areas) {
    CutTo(AreaAround(areas));
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    // Has to come before the clear, as glClear leaves the depths alone while writing them is off.
    glDepthMask(GL_TRUE);
    // The rest is drawn over scenery from an earlier call and is tested against its depths, so
    // these must stay. They are not cleared between queues either: something near in an early
    // queue still hides what lies behind it in a later one.
    if (part != Part::Rest) glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_BLEND);
    MixStraight();
    Job job{world, size, part, isTurned, areas};
    FindQueues(job);
    for (const int queue : m_queues) {
        job.queue = queue;
        DrawQueue(job);
    }
    // DrawQueue ends with depth writing off, which would hinder the next clear of whoever draws
    // afterwards.
    glDepthMask(GL_TRUE);
    glDisable(GL_DEPTH_TEST);
}

void WorldRenderer::FindQueues(const Job& job) {
    m_queues.clear();
    const auto look = [&](const auto& things) {
        for (const auto& thing : things) {
            // Neighbours often share a queue; this spares them the search. Queues 2, 2, 0, 2 give
            // 2, 0 here and 0, 2 after sorting.
            if (!m_queues.empty() && m_queues.back() == thing.queue) continue;
            if (std::find(m_queues.begin(), m_queues.end(), thing.queue) == m_queues.end())
                m_queues.push_back(thing.queue);
        }
    };
    look(job.world.solids);
    look(job.world.decals);
    look(job.world.shadows);
    look(job.world.glows);
    look(job.world.ribbons);
    std::sort(m_queues.begin(), m_queues.end());
}

// The ground first, then what lies on it, then what stands there, at last the light in the air.
void WorldRenderer::DrawQueue(const Job& job) {
    glDepthMask(GL_TRUE);
    DrawSolids(job, true);
    // Flat things are tested against the depths but leave none, so that overlapping ones blend
    // instead of cutting each other off.
    glDepthMask(GL_FALSE);
    DrawShadows(job);
    DrawDecals(job, true);
    DrawGlows(job, true, false);
    glDepthMask(GL_TRUE);
    // Standing solids write depth again, so the decals, glows and ribbons after them vanish behind
    // them.
    DrawSolids(job, false);
    glDepthMask(GL_FALSE);
    DrawDecals(job, false);
    DrawGlows(job, false, true);
    DrawRibbons(job);
    DrawGlows(job, false, false);
}

Matrix4 ToClip(const World& world, Int2 size, bool isTurned) {
    Matrix4 toClip = world.camera.ToClip(static_cast<float>(size.x) / static_cast<float>(size.y));
    if (isTurned) {
        // These four make up the second row of the column-major matrix. Negating it flips clip y,
        // and with it the winding of triangles, which DrawSolids makes up for. The height in
        // `size` must not be 0.
        for (const int y : {1, 5, 9, 13})
            toClip.m[y] = -toClip.m[y];
    }
    return toClip;
}
Matrix4 WorldRenderer::Job::ToClip() const {
    // The namespace is named because the member function hides the free one.
    return platform::ToClip(world, size, isTurned);
}

void WorldRenderer::Use(const Program& program, const Job& job) const {
    const Matrix4 toClip = job.ToClip();
    const WorldLight& light = job.world.light;
    // Must come first: glUniform sets values in the program in use.
    program.Use();
    const auto vector = [&](const char* name, const Vec3& v) {
        glUniform3f(program.Find(name), v.x, v.y, v.z);
    };
    glUniformMatrix4fv(program.Find("toClip"), 1, GL_FALSE, toClip.m);
    vector("lamp", light.lamp);
    vector("lampColour", Linear(light.lampColour, light.lampPower));
    vector("sky", Linear(light.sky, light.ambient));
    vector("ground", Linear(light.ground, light.ambient));
    // shade() takes this as a unit vector in its cosines.
    vector("key", light.key.Normalised());
    vector("keyColour", Linear(light.keyColour, light.keyPower));
    vector("eye", job.world.camera.eye);
    vector("fogColour", Linear(light.fog));
    glUniform1f(program.Find("lampReach"), light.lampReach);
    glUniform2f(program.Find("fog"), light.fogNear, light.fogFar);
}

// Pixels that one unit of its own covers.
float WorldRenderer::ScaleOf(const Solid& solid, const Job& job) {
    const WorldCamera& camera = job.world.camera;
    // Half the height of the view, in world units, where the solid is. Dividing by 360 both halves
    // the angle and turns degrees into radians: 60 degrees at a distance of 10 give 10 * tan(30°),
    // about 5.77.
    const float reach = camera.halfHeight > 0 ? camera.halfHeight
                                              : (solid.place.Translation() - camera.eye).Length() *
                                                    std::tan(camera.fieldOfView * 3.14159265f / 360);
    // With that reach, an unscaled solid, 1080 rows and a part height of 1, this is 1080 / 2 /
    // 5.77, about 94 pixels, which DrawSolids counts as small. A part height of 0.5 doubles it.
    return solid.place.Vector({0, 1, 0}).Length() * static_cast<float>(job.size.y) / camera.part.height / 2 /
           reach;
}

void WorldRenderer::DrawSolids(const Job& job, bool isGround) const {
    constexpr float SMALL = 200;
    // What is kept can be as fine as it likes.
    const auto isSmall = [&](const Solid& solid) { return !solid.isScenery && ScaleOf(solid, job) < SMALL; };
    // Each solid passes the test for just one of the two programs. Those of m_solid are all drawn
    // before those of m_small, so the world's order holds only within one program.
    for (const Program* const program : {&m_solid, &m_small}) {
        DrawSolids(job, *program, [&](const Solid& solid) {
            return solid.isGround == isGround && solid.mesh && solid.tint.a > 0 && job.Includes(solid) &&
                   isSmall(solid) == (program == &m_small);
        });
    }
}

template <class Condition>
void WorldRenderer::DrawSolids(const Job& job, const Program& program, const Condition& isDrawn) const {
    // Spares the program switch when nothing matches. The condition is asked again for each solid
    // below, so it must give the same answer both times.
    if (std::none_of(job.world.solids.begin(), job.world.solids.end(), isDrawn)) return;
    Use(program, job);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
    const GLint place = program.Find("place"), tint = program.Find("tint"), glow = program.Find("glow"),
                mask = program.Find("mask");
    for (const Solid& solid : job.world.solids) {
        if (!isDrawn(solid)) continue;
        glUniformMatrix4fv(place, 1, GL_FALSE, solid.place.m);
        const Vec3 colour = Linear(solid.tint);
        glUniform4f(tint, colour.x, colour.y, colour.z, solid.tint.a);
        glUniform1f(glow, solid.glow);
        const Vec3 over = Linear(solid.mask);
        glUniform4f(mask, over.x, over.y, over.z, solid.mask.a);
        // A mirrored place turns all triangles the other way round, and so does a turned picture.
        const Vec3 x = solid.place.Vector({1, 0, 0}), y = solid.place.Vector({0, 1, 0});
        // The sign of the determinant: scaling x by -1 gives -1 here, hence mirrored. Plain solids
        // have clockwise fronts; mirroring or turning makes them counterclockwise, and both
        // together cancel out.
        const bool isMirrored = Vec3::Dot(Vec3::Cross(x, y), solid.place.Vector({0, 0, 1})) < 0;
        glFrontFace(isMirrored != job.isTurned ? GL_CCW : GL_CW);
        // A translucent solid still writes its depth, so what is drawn later behind it doesn't
        // show through.
        solid.tint.a < 1 ? glEnable(GL_BLEND) : glDisable(GL_BLEND);
        solid.mesh->Draw();
    }
    // The flat passes rely on this: their quads are seen from both sides and need blending.
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
}

// Two triangles around `centre`; uv runs over 0..1 for pictures, else over -1..1.
void WorldRenderer::Add(const Vec3& centre, const Vec3& x, const Vec3& y, const Vec3& normal,
                        const Colour& colour, bool isPicture) {
    // x and y reach from the centre to the edges, so the quad is twice as long each way.
    for (const auto& [u, v] : CORNERS) {
        const Vec2 uv = isPicture ? Vec2{u * 0.5f + 0.5f, v * 0.5f + 0.5f} : Vec2{u, v};
        m_corners.push_back({centre + x * u + y * v, normal, uv, {colour.r, colour.g, colour.b, colour.a}});
    }
}

// Leaves m_array bound, which the glDrawArrays calls after it need. The whole buffer is replaced,
// so only the latest corners can be drawn.
void WorldRenderer::Upload() const {
    glBindVertexArray(m_array);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(m_corners.size() * sizeof(Corner)),
                 m_corners.data(), GL_STREAM_DRAW);
}

void WorldRenderer::DrawDecals(const Job& job, bool isGround) {
    const auto isDrawn = [&](const Decal& decal) {
        return decal.isGround == isGround && decal.texture && job.Includes(decal);
    };
    // The corners of all decals are uploaded at once, six each, and then drawn one decal at a
    // time, because each has its own texture.
    m_corners.clear();
    for (const Decal& decal : job.world.decals) {
        if (!isDrawn(decal)) continue;
        Add(decal.place.Translation(), decal.place.Vector({1, 0, 0}), decal.place.Vector({0, 1, 0}),
            decal.place.Vector({0, 0, 1}).Normalised(), decal.tint, true);
    }
    if (m_corners.empty()) return;
    Upload();
    // Marks shine by themselves, whatever the light.
    for (const Program* const program : {&m_decal, &m_shining}) {
        bool isUsed = false;
        // Moves on by 6 for each drawn decal, even one left to the other program, to stay in step
        // with the corners. If the second of three shines, m_decal draws from 0 and 12, m_shining
        // from 6. The first step leads to 0.
        GLint first = -6;
        for (const Decal& decal : job.world.decals) {
            if (!isDrawn(decal)) continue;
            first += 6;
            if ((decal.glow >= 1) != (program == &m_shining)) continue;
            // The program is set up at its first decal, and not at all if it has none.
            if (!std::exchange(isUsed, true)) Use(*program, job);
            glActiveTexture(GL_TEXTURE0);
            glBindTexture(GL_TEXTURE_2D, GpuTextures::Of(*decal.texture));
            // On the ground nothing stands before it; elsewhere more would shine through who stands there.
            glUniform1f(program->Find("nearer"), isGround ? 0.0006f : 0.00001f);
            glUniform1f(program->Find("glow"), decal.glow);
            glUniform1f(program->Find("isTarget"), decal.texture->IsTarget() ? 1 : 0);
            glDrawArrays(GL_TRIANGLES, first, 6);
        }
    }
}

void WorldRenderer::DrawSpots(const Job& job, float nearer, bool isLight) const {
    if (m_corners.empty()) return;
    Upload();
    Use(m_spot, job);
    glUniform1f(m_spot.Find("nearer"), nearer);
    glUniform1f(m_spot.Find("isLight"), isLight ? 1 : 0);
    // Light is added to what is there, and the framebuffer's alpha stays untouched. The
    // MixStraight below ends this for the passes that follow.
    if (isLight) glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(m_corners.size()));
    MixStraight();
}

void WorldRenderer::DrawShadows(const Job& job) {
    m_corners.clear();
    for (const BlobShadow& shadow : job.world.shadows) {
        if (!job.Includes(shadow)) continue;
        // Degrees about the upright axis; the shadow lies flat in x and z. A turn of 90 lays
        // radius.x along z and radius.y along -x.
        const float angle = shadow.turn * 3.14159265f / 180, c = std::cos(angle), s = std::sin(angle);
        Add(shadow.centre, Vec3{c, 0, s} * shadow.radius.x, Vec3{-s, 0, c} * shadow.radius.y, {},
            {0.015f, 0.03f, 0.05f, shadow.strength}, false);
    }
    DrawSpots(job, 0.0004f, false);
}

// Some are large: only those parts that lie in the areas. Facing the viewer, they are upright on the screen.
void WorldRenderer::AddFacing(const Glow& glow, const Vec3& x, const Vec3& y, const Job& job,
                              const Matrix4& toClip) {
    const Vec2 half{static_cast<float>(job.size.x) / 2, static_cast<float>(job.size.y) / 2};
    float depth = 0;
    // Brings clip coordinates of -1..1 to framebuffer pixels, the measure in which the areas are
    // given.
    const auto pixel = [&](const Vec3& at) { return (toClip.Project(at, &depth).Xy() + Vec2{1, 1}) * half; };
    // As the glow is upright on the screen, the way to this one corner holds its half width and
    // half height. When turned, the y of it is negative.
    const Vec2 centre = pixel(glow.position), reach = pixel(glow.position + x + y) - centre;
    // `depth` comes from the later of the two projections. The lengths are divided by below, so
    // tiny ones must go.
    if (depth < 0.01f || std::fabs(reach.x) < 1e-3f || std::fabs(reach.y) < 1e-3f) return;
    for (const PixelArea& area : job.areas) {
        // The piece of the glow, in its own -1..1, that an area covers. With the middle at 100 and
        // a length of 40, an area from 80 to 200 gives -0.5 to 1; one from 0 to 50 gives -1 to -1,
        // which is empty and skipped. Sorting the ends allows for negative lengths.
        const auto share = [](int from, int to, float middle, float length) {
            const float a = (static_cast<float>(from) - middle) / length,
                        b = (static_cast<float>(to) - middle) / length;
            return Vec2{std::clamp(std::min(a, b), -1.0f, 1.0f), std::clamp(std::max(a, b), -1.0f, 1.0f)};
        };
        const Vec2 across = share(area.x0, area.x1, centre.x, reach.x),
                   up = share(area.y0, area.y1, centre.y, reach.y);
        if (across.x >= across.y || up.x >= up.y) continue;
        for (const auto& [cornerX, cornerY] : CORNERS) {
            const Vec2 at{cornerX < 0 ? across.x : across.y, cornerY < 0 ? up.x : up.y};
            const Colour& c = glow.colour;
            // The cut position serves as uv too, so the pieces fit together into one round glow.
            // Areas must not overlap, or the glow is drawn twice there.
            m_corners.push_back({glow.position + x * at.x + y * at.y, {}, at, {c.r, c.g, c.b, c.a}});
        }
    }
}

void WorldRenderer::DrawGlows(const Job& job, bool isGround, bool isSolid) {
    const Quaternion& turn = job.world.camera.turn;
    // On the ground the axes are those of the world, elsewhere the camera's right and up, which
    // makes the glow face the viewer.
    const Vec3 x = isGround ? Vec3{1, 0, 0} : turn.Rotate({1, 0, 0}),
               y = isGround ? Vec3{0, 0, 1} : turn.Rotate({0, 1, 0});
    m_corners.clear();
    const Matrix4 toClip = job.ToClip();
    for (const Glow& glow : job.world.glows) {
        if (glow.isGround != isGround || glow.isSolid != isSolid || !job.Includes(glow)) continue;
        if (isGround) {
            Add(glow.position, x * glow.size.x, y * glow.size.y, {}, glow.colour, false);
        } else {
            AddFacing(glow, x * glow.size.x, y * glow.size.y, job, toClip);
        }
    }
    // Solid glows cover what is behind them, the others add light.
    DrawSpots(job, isGround ? 0.0004f : 0.004f, !isSolid);
}

void WorldRenderer::DrawRibbons(const Job& job) {
    m_corners.clear();
    for (const Ribbon& ribbon : job.world.ribbons) {
        if (!job.Includes(ribbon)) continue;
        // At right angles to both the ribbon and the line of sight, so the broad side turns
        // towards the eye.
        const Vec3 along = ribbon.to - ribbon.from,
                   side = Vec3::Cross(along, ribbon.from - job.world.camera.eye).Normalised();
        for (const auto& [u, v] : CORNERS) {
            const Colour& c = v > 0 ? ribbon.end : ribbon.start;
            // Soft across, even along.
            m_corners.push_back({(v > 0 ? ribbon.to : ribbon.from) + side * (u * ribbon.halfWidth),
                                 {},
                                 {u, 0},
                                 {c.r, c.g, c.b, c.a}});
        }
    }
    DrawSpots(job, 0.002f, false);
}

}  // namespace platform
