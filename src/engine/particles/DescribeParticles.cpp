/*
 * Passes one call on to the Describe functions of the particle system, its renderer and the trail
 * renderer.
 */
#include "engine/particles/DescribeParticles.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/particles/TrailRenderer.h"

namespace engine {

void DescribeParticles() {
    ParticleSystem::Describe();
    ParticleSystemRenderer::Describe();
    TrailRenderer::Describe();
}

}    // namespace engine
