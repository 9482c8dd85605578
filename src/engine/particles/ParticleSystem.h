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
    Automatic,    // pauses if it loops, otherwise continues
    Pause,        // pauses
    Always,       // continues
};

/// Where particles start and in which direction they fly, relative to the object. Forwards is its z axis.
struct EmissionShape {
    enum class Kind {
        Sphere,    // anywhere in a ball, flying outwards
        Cone,      // anywhere on a disc, flying forwards and up to `angle` to the side
        Box,       // anywhere in a box, flying forwards
        Mesh,      // on the surface of `mesh`, flying away from it; each triangle is equally likely; no mesh, no particles
    };
    Kind kind = Kind::Cone;
    bool isOn = true;    // false: all start at the object and fly forwards
    float radius = 1;
    float angle = 25;    // degrees
    Vector3 size{1, 1, 1};
    Ref<Mesh> mesh;
};

struct ParticleBurst {
    float time = 0;    // seconds since the start of each round
    int count = 0;
};

/// An effect of many small pictures or meshes. The `ParticleSystemRenderer` on the same object draws them.
///     system->rate = 20;
///     system->life = {1, 2};    // each particle gets a value between the two
///     system->Play();
/// `Play`, `Pause`, `Stop` and `Simulate` affect only this system, not those on child objects.
/// Disabling the component removes all particles, so that pooled objects start clean.
class ParticleSystem final : public Component {
public:
    static void Describe();

    // When particles are emitted
    bool playsWhenEnabled = true;
    bool isLooping = true;
    bool startsFull = false;    // a looping system starts as if it had been playing for a while
    float duration = 5;         // seconds of a round; a system that does not loop stops emitting after it
    float delay = 0;            // seconds before the first round
    float rate = 10;            // particles emitted per second
    std::vector<ParticleBurst> bursts;
    int maxParticles = 1000;    // no particles are emitted while this many exist; 100,000 at most
    float simulationSpeed = 1;
    ParticleCulling cullingMode = ParticleCulling::Automatic;
    int seed = 0;    // the same seed gives the same picture; 0: a random seed each time

    // Initial values; each particle gets a random value between the two
    EmissionShape shape;
    Vector2 life{5, 5};     // seconds
    Vector2 speed{5, 5};    // units per second
    Vector2 size{1, 1};
    Vector2 turn{0, 0};    // degrees around the viewing direction
    Color color = white, otherColor = white;

    // How particles change
    bool isInWorld = false;                 // true: particles stay behind when the object moves; false: they move with it
    float gravity = 0;                      // downward acceleration, in units per second squared
    Gradient colorOverLife;                 // from 0, the start of a life, to 1, its end
    Curve sizeOverLife;                     // multiplies the size; without keys the size stays the same
    int sheetColumns = 1, sheetRows = 1;    // the texture has this many frames, which are shown in turn over a life

    /// Continues after a pause, otherwise starts from the beginning. Does nothing if the system is already playing.
    void Play();
    /// Freezes all particles. They stay visible.
    void Pause();
    /// Stops emitting. Existing particles live on, even if the system was paused.
    void Stop();
    /// Advances the system manually, even while the game is paused. The system is paused afterwards; `Play` continues it.
    void Simulate(float seconds);
    /// Removes all particles immediately.
    void Clear();

    /// If the system does not loop, true until the last particle has disappeared.
    bool IsPlaying() const { return state == State::Playing && !(IsOver() && particles.empty()); }

    bool IsPaused() const { return state == State::Paused; }

    struct Particle {
        Vector3 position, velocity;    // relative to the object, or in world space if `isInWorld`
        float part = 0;                // elapsed part of its life, from 0 to 1
        float pace = 1;                // part of its life that passes in a second
        float size = 1;
        Vector2 turn{1, 0};    // cosine and sine
        Color32 color;
    };
    const std::vector<Particle>& GetParticles() const { return particles; }
    /// The bounding box of the particles' centres. Empty without particles.
    const std::optional<Bounds>& GetBounds() const { return bounds; }
    /// The largest `size` of all particles.
    float GetLargestSize() const { return largestSize; }
    /// The object's scale, as applied to pictures. Never negative, so that mirrored objects don't flip their pictures.
    float GetPictureScale() const;
    /// Increases with every change of the particles.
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
    Vector3 GetFall() const;    // change of velocity by gravity, per second
    void GiveBirths(double seconds);
    bool Add(std::minstd_rand& dice, Births& births, float age);    // false if no more can be added

    State state = State::Stopped;
    // Emit a full set of particles in the next step; the object may still be moved before that.
    bool isFilling = false;
    double time = 0;                           // seconds since the start of the first round
    double owed = 0;                           // the fraction of the next particle that is due at the steady rate
    std::minstd_rand steadyDice, burstDice;    // separate, so that the random values don't depend on the frame rate
    std::vector<Particle> particles;           // sorted by age, oldest first, except for bursts
    std::optional<Bounds> bounds;
    float largestSize = 0;
    unsigned version = 1;
    std::optional<Vector3> lastPosition;    // position of the object in the last step
    Ref<ParticleSystemRenderer> drawer;
};

}    // namespace engine
