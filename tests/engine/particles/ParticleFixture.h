#pragma once

#include "engine/graphics/GraphicsFixture.h"
#include "engine/particles/DescribeParticles.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/particles/TrailRenderer.h"
#include "support/Frames.h"

namespace engine {

class ParticleFixture : public GraphicsFixture {
protected:
    explicit ParticleFixture(bool isSilent) : GraphicsFixture(isSilent) { DescribeParticles(); }
    ~ParticleFixture() override { Clock::SetStep(0); }

    /// A system that emits nothing by itself. Its particles start at the object, fly along z and live for ever.
    static ParticleSystem& AddSystem() {
        SceneObject& object = SceneObject::Create("Effect");
        ParticleSystem& system = *object.AddComponent<ParticleSystem>();
        system.cullingMode = ParticleCulling::Always;
        system.shape.isOn = false;
        system.rate = 0;
        system.life = {1e6f, 1e6f};
        system.speed = {0, 0};
        return system;
    }

    static void RunFrames(int count, double seconds) {
        Clock::SetStep(seconds);
        engine::RunFrames(count);
    }
};

}    // namespace engine
