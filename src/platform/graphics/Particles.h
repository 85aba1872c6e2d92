#pragma once

#include <cstdint>

namespace platform {

class ParticleSystem;
class UiPainter;
class World;

// The sparks of all systems that fly in the world. Those on canvases are left to PaintParticles.
void AddParticles(World& world, uint32_t layerMask);

// The sparks of one system on a canvas, in the painter's present units.
void PaintParticles(UiPainter& paint, const ParticleSystem& system);

}  // namespace platform
