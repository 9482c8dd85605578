#pragma once

#include <vector>

#include "engine/base/Color.h"
#include "engine/base/Curve.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/Component.h"

namespace engine {

/// What a system does while no camera sees it.
enum class ParticleCulling {
    Automatic,    // it stands still if it loops, else it goes on
    Pause,        // it stands still
    Always,       // it goes on
};

/// Where particles are born and where they fly, as seen from the object: forwards is along its z axis.
struct EmissionShape {
    enum class Kind {
        Sphere,    // anywhere in a ball, outwards
        Cone,      // on a disc, forwards and up to `angle` aside
        Box,       // anywhere in a box, forwards
        Mesh,      // on its triangles, away from them; none are born while there is no mesh
    };
    Kind kind = Kind::Cone;
    bool isOn = true;    // else all start at the object, forwards
    float radius = 1;
    float angle = 25;    // degrees
    Vector3 size{1, 1, 1};
    Ref<Mesh> mesh;
};

struct ParticleBurst {
    float time = 0;    // since the start of each round
    int count = 0;
};

/// An effect of many small pictures or meshes. A `ParticleSystemRenderer` on the same object draws them.
///     system->rate = 20;
///     system->life = {1, 2};    // each particle gets a value between the two
///     system->Play();
/// `Play`, `Pause`, `Stop` and `Simulate` are about this system alone, not about those below its object.
/// Disabling removes all particles, so that an object that is used again starts clean.
class ParticleSystem final : public Component {
public:
    static void Describe();

    // When particles are born
    bool playsWhenEnabled = true;
    bool isLooping = true;
    float duration = 5;    // seconds of a round; one that doesn't loop gives birth no longer
    float delay = 0;       // before the first round
    float rate = 10;       // births a second
    std::vector<ParticleBurst> bursts;
    int maxParticles = 1000;    // while that many live, no others are born
    float simulationSpeed = 1;
    ParticleCulling cullingMode = ParticleCulling::Automatic;
    int seed = 0;    // the same one gives the same picture; 0: another one each time

    // What they are like at birth: each gets a value between the two
    EmissionShape shape;
    Vector2 life{5, 5};     // seconds
    Vector2 speed{5, 5};    // a second
    Vector2 size{1, 1};
    Vector2 turn{0, 0};    // degrees
    Color color = white, otherColor = white;

    // What becomes of them
    bool isInWorld = false;                 // they stay behind when the object moves; else they move along
    float gravity = 0;                      // how much faster they fall each second
    Gradient colorOverLife;                 // times are parts of a life, from 0 to 1
    Curve sizeOverLife;                     // a factor; without keys the size stays
    int sheetColumns = 1, sheetRows = 1;    // the picture holds so many frames, shown in turn over a life

    /// Goes on after a pause, else starts from the beginning. One that plays already is left alone.
    void Play();
    /// All stands still, and stays seen.
    void Pause();
    /// No more births; those alive live on, also after a pause.
    void Stop();
    /// Moves it on by hand, also while the game's time stands still. Then it is paused: `Play` lets it go on.
    void Simulate(float seconds);
    /// Removes all particles at once.
    void Clear();

    bool IsPlaying() const { return state == State::Playing; }
    int GetParticleCount() const { return 0; }

private:
    enum class State { Stopped, Playing, Paused };
    State state = State::Stopped;
};

}    // namespace engine
