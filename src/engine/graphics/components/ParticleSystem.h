#pragma once

#include "engine/object/Component.h"

namespace engine {

/// Holds how an effect of many small pictures behaves. Nothing draws it yet.
class ParticleSystem final : public Component {
public:
    static void Describe();

    float simulationSpeed = 1;
    bool isLooping = true;
    int maxParticles = 1000;

    void Play() { isPlaying = true; }
    void Pause() { isPlaying = false; }
    void Stop() { isPlaying = false; }
    bool IsPlaying() const { return isPlaying; }

private:
    bool isPlaying = false;
};

}    // namespace engine
