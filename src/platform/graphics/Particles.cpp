/*
 * Draws the sparks of particle systems in two ways: as glows or ribbons in a World, or as soft
 * round spots through a UiPainter. Both collect the sparks afresh at each call and multiply their
 * colours by the material's tint. The world's camera must be set before sparks are added, because
 * stretched ones are turned by it.
 */
#include "platform/graphics/Particles.h"

#include <cmath>
#include <numbers>
#include <vector>

#include "platform/graphics/Material.h"
#include "platform/motion/Effects.h"
#include "platform/object/SceneObject.h"
#include "platform/render/UiPainter.h"
#include "platform/render/World.h"

namespace platform {

namespace {

// What the system's material makes of its sparks.
Colour TintOf(const ParticleSystem& system) {
    // Both colours are multiplied; one that isn't set counts as white and changes nothing.
    const Material* const material = system.GetMaterial();
    if (!material) return {};
    return material->GetColour("_TintColor") * material->GetColour("_Color");
}

}  // namespace

void AddParticles(World& world, uint32_t layerMask) {
    std::vector<Particle> particles;
    for (const MovingComponent* moving : MovingComponent::All()) {
        if (!moving || !moving->IsActiveAndEnabled()) continue;
        const auto* const system = dynamic_cast<const ParticleSystem*>(moving);
        const SceneObject* const object = moving->Object();
        // Layer 3 passes a mask of 8, as 8 >> 3 & 1 is 1. The cast gives null for moving
        // components of other kinds.
        if (!system || !(layerMask >> object->Layer() & 1) || object->IsInUi()) continue;
        // One vector serves all systems; it is emptied so that no sparks of the previous system
        // are added again.
        particles.clear();
        system->Collect(particles);
        const Affine& place = object->World();
        const float scale = place.m_y.Length();
        const Colour tint = TintOf(*system);
        const int queue = system->GetMaterial() ? system->GetMaterial()->RenderQueue() : USUAL_QUEUE;
        for (const Particle& particle : particles) {
            const float half = particle.m_size * scale / 2;
            // A stretched spark becomes a ribbon along its angle, clear at the tail and coloured
            // at the head. With size 1, stretch 3 and scale 1 it is 3 long and 1 wide; angle 0
            // points up in the picture.
            if (const float stretch = system->Look().m_stretch; stretch > 1) {
                const float angle = particle.m_angle * std::numbers::pi_v<float> / 180;
                const Vec3 at = place.Point(particle.m_position),
                           way = world.camera.turn.Rotate({std::sin(angle), std::cos(angle), 0}) *
                                 (half * stretch);
                const Colour colour = particle.m_colour * tint;
                world.ribbons.push_back({at - way, at + way, half, colour.WithAlpha(0), colour, queue});
                continue;
            }
            world.glows.push_back({.position = place.Point(particle.m_position),
                                   .size = {half, half},
                                   .colour = particle.m_colour * tint,
                                   .queue = queue});
        }
    }
}

void PaintParticles(UiPainter& paint, const ParticleSystem& system) {
    std::vector<Particle> particles;
    system.Collect(particles);
    if (particles.empty()) return;
    // In pixels: lengths of small units would be rounded off.
    const Affine2 place = paint.Transform();
    // With the transform cleared, positions and sizes are converted by hand below, and the clip is
    // in pixels too. The saved one is put back at the end.
    paint.SetTransform({});
    const Material* const material = system.GetMaterial();
    // "_MaxX" alone decides about clipping; a bound that is missing then counts as 0.
    const bool isClipped = material && material->Has("_MaxX");
    if (isClipped) {
        const Vec2 from{material->Float("_MinX"), material->Float("_MinY")};
        paint.PushClip(
            {from.x, from.y, material->Float("_MaxX") - from.x, material->Float("_MaxY") - from.y});
    }
    const Colour tint = TintOf(system);
    for (const Particle& particle : particles) {
        // A size of 8 at scale 1 gives a square 4 wide with corners of radius 2, thus a circle,
        // blurred by 2.
        const float half = particle.m_size / 4 * place.Scale();
        const Vec2 at = place.Apply(particle.m_position.Xy());
        paint.Shadow({at.x - half, at.y - half, 2 * half, 2 * half}, half,
                     {.drop = 0, .blur = half, .colour = particle.m_colour * tint});
    }
    if (isClipped) paint.PopClip();
    paint.SetTransform(place);
}

}  // namespace platform
