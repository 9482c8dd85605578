/*
 * Registers the settings and the playback methods. `isPlaying` is registered with a getter alone,
 * so it changes through `Play`, `Pause` and `Stop`; the last two have the same effect, as no
 * position is kept.
 */
#include "engine/graphics/components/ParticleSystem.h"

#include "engine/object/Describe.h"

namespace engine {

void ParticleSystem::Describe() {
    Description<ParticleSystem>("ParticleSystem")
        .Base<Component>()
        .Field("simulationSpeed", &ParticleSystem::simulationSpeed)
        .Field("isLooping", &ParticleSystem::isLooping)
        .Field("maxParticles", &ParticleSystem::maxParticles)
        .Property("isPlaying", &ParticleSystem::IsPlaying)
        .Method("Play", &ParticleSystem::Play)
        .Method("Pause", &ParticleSystem::Pause)
        .Method("Stop", &ParticleSystem::Stop);
}

}    // namespace engine
