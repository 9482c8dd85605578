#pragma once

#include <optional>
#include <random>
#include <vector>

#include "engine/base/Color.h"
#include "engine/base/Curve.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/Component.h"

namespace engine {

class ParticleSystemRenderer;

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
        Mesh,      // on its triangles, all of them alike, away from them; none are born while there is no mesh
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
    bool startsFull = false;    // a looping one begins as if it had played for a while
    float duration = 5;         // seconds of a round; one that doesn't loop gives birth no longer
    float delay = 0;            // before the first round
    float rate = 10;            // births a second
    std::vector<ParticleBurst> bursts;
    int maxParticles = 1000;    // while that many live, no others are born; 100,000 at most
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

    /// Until the last particle of a round is gone, if it doesn't loop.
    bool IsPlaying() const { return state == State::Playing && !(IsOver() && particles.empty()); }

    bool IsPaused() const { return state == State::Paused; }

    struct Particle {
        Vector3 position, velocity;    // as seen from the object, or in the world
        float part = 0;                // of its life, from 0 to 1
        float pace = 1;                // how much of its life a second takes
        float size = 1;
        Vector2 turn{1, 0};    // cosine and sine
        Color32 color;
    };
    const std::vector<Particle>& GetParticles() const { return particles; }
    /// The box around their middles; nothing without particles.
    const std::optional<Bounds>& GetBounds() const { return bounds; }
    /// The largest `size` among them.
    float GetLargestSize() const { return largestSize; }
    /// How much larger than its `size` a particle is that is born now. Mirrored objects do not turn their pictures over.
    float GetPictureScale() const;
    /// Grows with every change of the particles.
    unsigned GetVersion() const { return version; }

    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    enum class State { Stopped, Playing, Paused };
    struct Births;

    double GetRoundLength() const;
    float GetLongestLife() const;
    bool IsOver() const { return !isLooping && time >= GetRoundLength(); }
    bool MayStandStill();
    void Step(double seconds);
    void MoveOn(float seconds);
    Vector3 GetFall() const;    // what gravity adds to a velocity each second
    void GiveBirths(double seconds);
    bool Add(std::minstd_rand& dice, Births& births, float age);    // false when no more can come

    State state = State::Stopped;
    bool isFilling = false;                    // with the next step: whoever starts it may put its object somewhere first
    double time = 0;                           // since the start of the first round
    double owed = 0;                           // the part of the next steady birth that is due
    std::minstd_rand steadyDice, burstDice;    // apart, so that births mix in the same way at any frame rate
    std::vector<Particle> particles;           // the oldest first, but for bursts
    std::optional<Bounds> bounds;
    float largestSize = 0;
    unsigned version = 1;
    std::optional<Vector3> lastPosition;    // of the object, as it was a step ago
    Ref<ParticleSystemRenderer> drawer;
};

}    // namespace engine
