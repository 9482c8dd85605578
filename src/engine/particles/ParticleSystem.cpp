#include "engine/particles/ParticleSystem.h"

#include "engine/object/Describe.h"

namespace engine {

void ParticleSystem::Describe() {
    DescribeEnum<ParticleCulling>(
        "ParticleCulling",
        {{"Automatic", ParticleCulling::Automatic}, {"Pause", ParticleCulling::Pause}, {"Always", ParticleCulling::Always}});
    DescribeEnum<EmissionShape::Kind>("EmissionShape.Kind", {{"Sphere", EmissionShape::Kind::Sphere},
                                                             {"Cone", EmissionShape::Kind::Cone},
                                                             {"Box", EmissionShape::Kind::Box},
                                                             {"Mesh", EmissionShape::Kind::Mesh}});
    Description<EmissionShape>("EmissionShape")
        .Stored("kind", &EmissionShape::kind)
        .Stored("isOn", &EmissionShape::isOn)
        .Stored("radius", &EmissionShape::radius)
        .Stored("angle", &EmissionShape::angle)
        .Stored("size", &EmissionShape::size)
        .Stored("mesh", &EmissionShape::mesh);
    Description<ParticleBurst>("ParticleBurst").Stored("time", &ParticleBurst::time).Stored("count", &ParticleBurst::count);
    Description<ParticleSystem>("ParticleSystem")
        .Base<Component>()
        .OnePerObject()
        .Stored("playsWhenEnabled", &ParticleSystem::playsWhenEnabled)
        .Field("isLooping", &ParticleSystem::isLooping)
        .Stored("duration", &ParticleSystem::duration)
        .Stored("delay", &ParticleSystem::delay)
        .Stored("rate", &ParticleSystem::rate)
        .Stored("bursts", &ParticleSystem::bursts)
        .Field("maxParticles", &ParticleSystem::maxParticles)
        .Field("simulationSpeed", &ParticleSystem::simulationSpeed)
        .Stored("cullingMode", &ParticleSystem::cullingMode)
        .Stored("seed", &ParticleSystem::seed)
        .Stored("shape", &ParticleSystem::shape)
        .Stored("life", &ParticleSystem::life)
        .Stored("speed", &ParticleSystem::speed)
        .Stored("size", &ParticleSystem::size)
        .Stored("turn", &ParticleSystem::turn)
        .Stored("color", &ParticleSystem::color)
        .Stored("otherColor", &ParticleSystem::otherColor)
        .Stored("isInWorld", &ParticleSystem::isInWorld)
        .Stored("gravity", &ParticleSystem::gravity)
        .Stored("colorOverLife", &ParticleSystem::colorOverLife)
        .Stored("sizeOverLife", &ParticleSystem::sizeOverLife)
        .Stored("sheetColumns", &ParticleSystem::sheetColumns)
        .Stored("sheetRows", &ParticleSystem::sheetRows)
        .Property("isPlaying", &ParticleSystem::IsPlaying)
        .Method("Play", &ParticleSystem::Play)
        .Method("Pause", &ParticleSystem::Pause)
        .Method("Stop", &ParticleSystem::Stop);
}

void ParticleSystem::Play() { state = State::Playing; }

void ParticleSystem::Pause() {
    if (state == State::Playing) state = State::Paused;
}

void ParticleSystem::Stop() { state = State::Stopped; }

void ParticleSystem::Simulate(float) { Pause(); }

void ParticleSystem::Clear() {}

}    // namespace engine
