#include "platform/graphics/Particles.h"

#include <vector>

#include "platform/motion/Effects.h"
#include "platform/object/SceneObject.h"
#include "platform/render/UiPainter.h"
#include "platform/render/World.h"

namespace platform {

namespace {

bool IsOnCanvas(const SceneObject* object) {
    for (; object; object = object->Parent()) {
        if (object->Rect()) return true;
    }
    return false;
}

}  // namespace

void AddParticles(World& world, uint32_t layerMask) {
    std::vector<Particle> particles;
    for (const MovingComponent* moving : MovingComponent::All()) {
        if (!moving || !moving->IsActiveAndEnabled()) continue;
        const auto* const system = dynamic_cast<const ParticleSystem*>(moving);
        const SceneObject* const object = moving->Object();
        if (!system || !(layerMask >> object->Layer() & 1) || IsOnCanvas(object)) continue;
        particles.clear();
        system->Collect(particles);
        const Affine& place = object->World();
        const float scale = place.m_y.Length();
        for (const Particle& particle : particles) {
            const float half = particle.m_size * scale / 2;
            world.glows.push_back({place.Point(particle.m_position), {half, half}, particle.m_colour});
        }
    }
}

void PaintParticles(UiPainter& paint, const ParticleSystem& system) {
    std::vector<Particle> particles;
    system.Collect(particles);
    for (const Particle& particle : particles) {
        const float half = particle.m_size / 4;
        const Rect spot{particle.m_position.x - half, particle.m_position.y - half, 2 * half, 2 * half};
        paint.Shadow(spot, half, {.drop = 0, .blur = half, .colour = particle.m_colour});
    }
}

}  // namespace platform
