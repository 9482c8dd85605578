#pragma once

#include "engine/object/Component.h"
#include "render/optimize/particles/ParticleModules.h"

namespace client {

/// The clock and the modules of a particle, without anything to draw. Content contains such components. The code that updates one
/// decides what the particle moves.
class GPUParticle : public Component, public ParticleTime {
public:
    static void Describe();

    ParticleType particleType = ParticleType::Mesh;
    bool isLocal = false;
    float startSpeed = 1;
    particleModules::ColorGradient vertColor;
    particleModules::Rotation rotationParticles;
    particleModules::Move moveParticles;
    particleModules::Scale scaleParticles;

    ParticlePlayState GetPlayState() const { return playState; }
    float GetProgress() const { return Progress(); }

    virtual void PlayParticle();    // starts at once, without the delay
    virtual void PauseParticle();
    virtual void StopParticle();
};

}    // namespace client
