/*
 * Keeps the list of enabled drawables and turns them into entries of a World: models, ribbons,
 * decals and lamp light. A drawable joins the list when it is enabled and leaves it when disabled;
 * AddTo then reads its state at the moment of the call. Meshes also take a pose from the Animator
 * at or above them, worked out anew from its state, time and values. Sprites that face the viewer
 * read the world's camera, so that must be filled in before they are added. Materials are shared
 * by model address through a table of weak pointers.
 */
#include "platform/graphics/Drawable.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "platform/content/Content.h"
#include "platform/content/Makers.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Texture.h"
#include "platform/motion/Clips.h"
#include "platform/template/Classes.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"

namespace platform {

namespace {

// In no lasting order, since removal moves the last entry. Each entry's m_index is its position
// here.
std::vector<Drawable*> s_drawables;

// Writes the three axes, each followed by 0, then the origin followed by 1, so the translation
// ends up in elements 12 to 14.
Matrix4 MatrixOf(const Affine& a) {
    return {{a.m_x.x, a.m_x.y, a.m_x.z, 0, a.m_y.x, a.m_y.y, a.m_y.z, 0, a.m_z.x, a.m_z.y, a.m_z.z, 0,
             a.m_origin.x, a.m_origin.y, a.m_origin.z, 1}};
}

// True if one of the words occurs anywhere in the state's name, whatever the case: "HeavyAttack02"
// speaks of "attack". Setting bit 32 turns 'A' (65) into 'a' (97) and leaves small letters as they
// are.
bool Speaks(std::string_view state, std::initializer_list<std::string_view> words) {
    return std::any_of(words.begin(), words.end(), [&](std::string_view word) {
        const auto isSame = [](char a, char b) { return (a | 32) == (b | 32); };
        return std::search(state.begin(), state.end(), word.begin(), word.end(), isSame) != state.end();
    });
}

// What a board piece can do with its body: tip, hop, sink.
struct Pose {
    // The sink and the fade run from 0 to 1; the fade multiplies the alpha, and AddTo turns the
    // sink into a distance.
    float tip = 0, lift = 0, sink = 0, fade = 1;
};
Pose PoseOf(const Animator& animator) {
    Pose pose;
    const std::string& state = animator.State();
    const float time = animator.StateTime();
    // Half a sine wave: 1 in the middle, 0 at both ends and outside. An attack is tipped by 12
    // after 0.09 seconds and is level again after 0.18.
    const auto bump = [](float t) { return t > 0 && t < 1 ? std::sin(t * 3.14159265f) : 0.0f; };
    // The first match wins, so a state that speaks of both a hit and a death tips and doesn't
    // sink.
    if (Speaks(state, {"attack", "skill", "cast", "hit"})) {
        pose.tip = 12 * bump(time / 0.18f);
    } else if (Speaks(state, {"die", "dead", "death"})) {
        // After 0.125 seconds both are 0.5; from 0.25 on the piece is wholly sunk and invisible.
        pose.sink = Clamp01(time / 0.25f);
        pose.fade = 1 - pose.sink;
    } else if (Speaks(state, {"win", "victory", "born", "appear", "show"})) {
        // Drops onto the table, with one small bounce.
        pose.lift = 0.5f * (1 - Clamp01(time / 0.16f)) + 0.08f * bump((time - 0.16f) / 0.12f);
    } else if (animator.Value("MoveSpeed") > 0 || Speaks(state, {"run", "walk", "move"})) {
        // In its own time, which stands still with it.
        pose.lift = 0.05f * std::fabs(std::sin(time * 9));
        // Keeps its sign where the lift drops it, so the piece sways to both sides and hops once
        // for each, never dipping below its place.
        pose.tip = 2 * std::sin(time * 9);
    }
    // Pieces lean back; upright ones hide less of what is behind them.
    constexpr float LEAN = 16;
    // Comes on top of the state's own tip: at the height of an attack, with "Upright" at 1, the
    // sum is 28.
    pose.tip += LEAN * animator.Value("Upright");
    return pose;
}

// One for each model, as long as somebody shows it.
std::shared_ptr<Material> MaterialOf(const std::string& address) {
    // The weak pointers let a material go with its last holder. Its key stays, and the next
    // request for that address fills it again.
    static std::unordered_map<std::string, std::weak_ptr<Material>> all;
    std::weak_ptr<Material>& known = all[address];
    std::shared_ptr<Material> material = known.lock();
    if (!material) {
        material = std::make_shared<Material>(Shader::Find("Actor/Default"), "piece");
        known = material;
    }
    return material;
}

}  // namespace

// This is the live list: enabling or disabling a drawable during a loop over it moves entries and
// may invalidate iterators.
const std::vector<Drawable*>& Drawable::All() {
    return s_drawables;
}

void Drawable::OnEnabled() {
    m_index = s_drawables.size();
    s_drawables.push_back(this);
}

// Does nothing for one that isn't listed; the range is checked before the entry is read. With A,
// B, C in the list, disabling A leaves C, B.
void Drawable::OnDisabled() {
    // The last one takes its place.
    if (m_index >= s_drawables.size() || s_drawables[m_index] != this) return;
    s_drawables[m_index] = s_drawables.back();
    // The moved one must learn its new index, or its own removal would later fail the check above.
    s_drawables[m_index]->m_index = m_index;
    s_drawables.pop_back();
}

// There is a material from the start, even without a model, because AddTo takes the first one
// unasked.
MeshRenderer::MeshRenderer() {
    m_materials.push_back(MaterialOf({}));
}

void MeshRenderer::Describe(Description& d) {
    d.Field("model", m_address).Field("shadow", m_casts);
}

// An address may be present without its model, as when only the described field was filled; a
// model that was set directly is kept.
void MeshRenderer::OnCreated() {
    if (!m_model && !m_address.empty()) SetModel(m_address);
}

// An empty address takes the model away. Materials given through SetMaterials outlast the change;
// otherwise those shared under the new address are taken.
void MeshRenderer::SetModel(std::string address) {
    m_address = std::move(address);
    m_model = m_address.empty() ? nullptr : Makers::Get().m_model(m_address);
    if (!m_hasOwnMaterials) m_materials = {MaterialOf(m_address)};
}

// Nulls are dropped. If nothing remains, the present materials stay and still follow the model's
// address.
void MeshRenderer::SetMaterials(std::vector<std::shared_ptr<Material>> materials) {
    std::erase(materials, nullptr);
    if (materials.empty()) return;
    m_materials = std::move(materials);
    m_hasOwnMaterials = true;
}

void MeshRenderer::AddTo(World& world) const {
    if (!m_model) return;
    ModelLook look;
    look.casts = m_casts;
    look.queue = m_materials.front()->RenderQueue();
    for (const std::shared_ptr<Material>& material : m_materials) {
        // The colours of all materials are multiplied into one tint for the whole model. A
        // "_Color" with alpha 0.5 and an "_Alpha" of 0.5 give 0.25.
        const Colour colour = material->GetColour("_Color");
        look.tint = {look.tint.r * colour.r, look.tint.g * colour.g, look.tint.b * colour.b,
                     look.tint.a * colour.a};
        if (material->Has("_Alpha")) look.tint.a *= Clamp01(material->Float("_Alpha"));
        if (!material->Has("_MaskColor")) continue;
        const Colour mask = material->GetColour("_MaskColor");
        // Only the mask with the highest alpha counts; among equals the earlier one stays.
        if (mask.a > look.mask.a) look.mask = mask;
    }
    Matrix4 place = MatrixOf(Object()->World());
    // Read before the pose is applied, so it stays at the object's own height while the piece hops
    // or sinks.
    look.groundHeight = place.Translation().y;
    if (const Animator* const animator = Object()->InParents<Animator>()) {
        Pose pose = PoseOf(*animator);
        // This parameter overrules the sink and fade that the state's name gave.
        if (animator->Value("IsDeath") > 0) {
            // Parameters have no time of their own, so the sinking begins when it is first seen.
            if (!m_diedAt) m_diedAt = Time::Now();
            pose.sink = Clamp01((Time::Now() - *m_diedAt).Seconds() / 0.25f);
            pose.fade = 1 - pose.sink;
        } else {
            // Forgotten once the value is back at 0, so a piece that dies again sinks from the
            // beginning.
            m_diedAt.reset();
        }
        // Multiplied from the right, so the pose acts in the object's own units and axes: fully
        // sunk is 0.8 of them down.
        place = place * Matrix4::From({0, pose.lift - pose.sink * 0.8f, 0},
                                      Quaternion::AboutAxis({1, 0, 0}, -pose.tip));
        look.tint.a *= pose.fade;
    }
    world.Add(*m_model, place, look);
}

void LineRenderer::Describe(Description& d) {
    d.Field("width", m_width).Field("start", m_start).Field("end", m_end).Field("inWorld", m_isInWorld);
}

void LineRenderer::AddTo(World& world) const {
    const Affine& place = Object()->World();
    // Each pair of neighbours makes one ribbon. Adding to i, rather than subtracting from the
    // size, keeps the test right for an empty list.
    for (size_t i = 0; i + 1 < m_points.size(); ++i) {
        const Vec3 from = m_isInWorld ? m_points[i] : place.Point(m_points[i]);
        const Vec3 to = m_isInWorld ? m_points[i + 1] : place.Point(m_points[i + 1]);
        // Colours go by the point's number, not by length: of five points the second is at 0.25.
        // The loop needs two points, so the divisor is at least 1.
        const auto share = [&](size_t k) {
            return static_cast<float>(k) / static_cast<float>(m_points.size() - 1);
        };
        world.ribbons.push_back({from, to, m_width / 2, Colour::Lerp(m_start, m_end, share(i)),
                                 Colour::Lerp(m_start, m_end, share(i + 1)), RenderQueue()});
    }
}

void SpriteRenderer::Show(std::string address) {
    m_address = std::move(address);
    if (m_address.empty()) {
        m_texture = nullptr;
        return;
    }
    // The old texture stays until the new one arrives. A load that ends after another address was
    // asked for is dropped.
    Content::Load<Texture>(m_address).Then(this, [this, wanted = m_address](LoadHandle<Texture>& load) {
        if (wanted == m_address) m_texture = load.Result();
    });
}

void SpriteRenderer::OnCreated() {
    if (!m_texture && !m_address.empty()) Show(m_address);
}

void SpriteRenderer::Describe(Description& d) {
    d.Field("picture", m_address).Field("colour", m_colour).Field("size", m_size).Field("offset", m_offset);
    d.Field("onGround", m_liesOnGround).Field("facesViewer", m_facesViewer);
}

void SpriteRenderer::AddTo(World& world) const {
    if (!m_texture) return;
    // Pictures face the viewer, who looks along z.
    const Matrix4 half = Matrix4::From({m_offset.x, m_offset.y, 0}, {}, {m_size.x / 2, m_size.y / 2, -1});
    Matrix4 place = MatrixOf(Object()->World());
    if (m_facesViewer) {
        // The object's turn is replaced by the camera's, but its size is kept, measured along its
        // y axis and used for all three.
        const float scale = place.Vector({0, 1, 0}).Length();
        place = Matrix4::From(place.Translation(), world.camera.turn, {scale, scale, scale});
    }
    world.decals.push_back({.texture = m_texture,
                            .place = place * half,
                            .tint = m_colour,
                            .glow = 1,
                            .isGround = m_liesOnGround,
                            .queue = RenderQueue()});
}

void Lamp::Describe(Description& d) {
    d.Field("colour", m_colour).Field("power", m_power).Field("reach", m_reach);
}

// A world has room for one lamp, so the last one added overwrites the others.
void Lamp::AddTo(World& world) const {
    world.light.lamp = Object()->Position();
    world.light.lampColour = m_colour;
    world.light.lampPower = m_power;
    world.light.lampReach = m_reach;
}

// Templates hold these strings, so they must stay even if a C++ class is renamed.
void RegisterGraphics() {
    Classes::Add<Camera>("Camera");
    Classes::Add<MeshRenderer>("MeshRenderer");
    Classes::Add<LineRenderer>("LineRenderer");
    Classes::Add<SpriteRenderer>("SpriteRenderer");
    Classes::Add<Lamp>("Lamp");
}

}  // namespace platform
