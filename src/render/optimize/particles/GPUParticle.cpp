/*
 * Stores the settings of a particle and switches its play state. The methods just set the state
 * and the clock; advancing the time is left to the code that updates the component.
 */
#include "render/optimize/particles/GPUParticle.h"

#include "engine/object/Describe.h"

namespace client {

void GPUParticle::Describe() {
    Description<GPUParticle>("GPUParticle")
        .Base<Component>()
        .Stored("particleType", &GPUParticle::particleType)
        .Stored("isLocal", &GPUParticle::isLocal)
        .Stored("isLoop", &GPUParticle::isLoop)
        .Stored("duration", &GPUParticle::duration)
        .Stored("startTime", &GPUParticle::startTime)
        .Stored("startDelay", &GPUParticle::startDelay)
        .Stored("startSpeed", &GPUParticle::startSpeed)
        .Stored("vertColor", &GPUParticle::vertColor)
        .Stored("rotationParticles", &GPUParticle::rotationParticles)
        .Stored("moveParticles", &GPUParticle::moveParticles)
        .Stored("scaleParticles", &GPUParticle::scaleParticles);
}

// Also restarts a paused particle from 0, as pausing keeps `passTime` but playing resets it.
void GPUParticle::PlayParticle() {
    delayPassTime = passTime = 0;
    playState = ParticlePlayState::Playing;
}

void GPUParticle::PauseParticle() { playState = ParticlePlayState::Pause; }

// Resets the time at once, so `passTime` is already 0 while the particle is stopped.
void GPUParticle::StopParticle() {
    playState = ParticlePlayState::Stop;
    passTime = 0;
}

}    // namespace client
