/*
 * Simulates the particles of one object: emits them at a steady rate and in bursts, moves them
 * under gravity and drops them when their life ends. OnLateFrame runs Step, which first ages the
 * existing particles, then adds those born during the step, then measures the bounds. Each birth
 * is computed for its own moment inside the step, so a new particle already has the age, position
 * and velocity it reaches by the step's end. Play sets up the clock, the dice and the carried
 * fraction from which later steps continue.
 */
#include "engine/particles/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameOrder.h"
#include "engine/object/SceneObject.h"
#include "engine/object/Transform.h"
#include "engine/particles/ParticleSystemRenderer.h"

namespace engine {

// The strings tie content files to the members. ReadFields refuses a field that the type does not
// have, so renaming an entry breaks files that still use the old name.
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
        .FrameOrder(frameOrder::particles)
        .OnePerObject()
        .Stored("playsWhenEnabled", &ParticleSystem::playsWhenEnabled)
        .Field("isLooping", &ParticleSystem::isLooping)
        .Stored("startsFull", &ParticleSystem::startsFull)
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

namespace {

// Upper limit for one system, whatever maxParticles asks for.
constexpr int mostParticles = 100000;
constexpr float longestStep = 1000;    // in seconds; a step emits only particles that are younger

// From 0 to 1, both ends included.
float Roll(std::minstd_rand& dice) {
    return static_cast<float>(dice() - std::minstd_rand::min()) / (std::minstd_rand::max() - std::minstd_rand::min());
}
float Roll(std::minstd_rand& dice, Vector2 range) { return range.x + (range.y - range.x) * Roll(dice); }

// A height chosen evenly along the axis gives directions spread evenly over the sphere. The max
// keeps a rounding error from giving the root a negative number.
Vector3 RollDirection(std::minstd_rand& dice) {
    const float z = Roll(dice, {-1, 1}), angle = Roll(dice, {0, 2 * pi}), side = std::sqrt(std::max(1 - z * z, 0.0f));
    return {side * std::cos(angle), side * std::sin(angle), z};
}

/// A random start position and direction. Empty if the shape has none.
std::optional<Ray> RollPlace(std::minstd_rand& dice, const EmissionShape& shape) {
    const Mesh* const mesh = shape.mesh.Get();
    // Comes before the isOn test, so the mesh kind needs at least one triangle even when the shape
    // is off.
    if (shape.kind == EmissionShape::Kind::Mesh && (!mesh || mesh->indices.size() < 3)) return std::nullopt;
    if (!shape.isOn) return Ray{{}, forward};
    if (shape.kind == EmissionShape::Kind::Mesh) {
        // Picks a triangle, then its first index: 12 indices make 4 triangles, so this is 0, 3, 6
        // or 9. Indices left over after the last full triangle are never used.
        const std::size_t first = dice() % (mesh->indices.size() / 3) * 3;
        Vector3 corners[3];
        for (int i = 0; i < 3; ++i) {
            const std::uint32_t corner = mesh->indices[first + i];
            if (corner >= mesh->positions.size()) return std::nullopt;
            corners[i] = mesh->positions[corner];
        }
        const Vector3 side = corners[1] - corners[0], otherSide = corners[2] - corners[0];
        float along = Roll(dice), across = Roll(dice);
        // The two rolls cover a parallelogram; its far half is folded back onto the triangle. For
        // example, 0.75 and 0.5 become 0.25 and 0.5.
        if (along + across > 1) along = 1 - along, across = 1 - across;
        return Ray{corners[0] + side * along + otherSide * across, Normalized(glm::cross(side, otherSide))};
    }
    if (shape.kind == EmissionShape::Kind::Sphere) {
        const Vector3 direction = RollDirection(dice);
        // The cube root fills the ball evenly, as volume grows with the cube of the radius: a roll
        // of 0.125 gives half the radius, which encloses an eighth of the volume.
        return Ray{direction * shape.radius * std::cbrt(Roll(dice)), direction};
    }
    if (shape.kind == EmissionShape::Kind::Box) {
        const Vector3 part(Roll(dice, {-0.5f, 0.5f}), Roll(dice, {-0.5f, 0.5f}), Roll(dice, {-0.5f, 0.5f}));
        return Ray{part * shape.size, forward};
    }
    // The square root spreads the starts evenly over the disc. The same part sets the tilt, so
    // particles leave straight at the centre and at the full angle on the rim: with an angle of
    // 30, a roll of 0.25 gives half the radius and 15 degrees.
    const float angle = Roll(dice, {0, 2 * pi}), part = std::sqrt(Roll(dice)), tilt = part * shape.angle * degreesToRadians;
    const Vector3 aside(std::cos(angle), std::sin(angle), 0);
    return Ray{aside * part * shape.radius, aside * std::sin(tilt) + forward * std::cos(tilt)};
}

}    // namespace

/// Values that all particles emitted in one step share.
struct ParticleSystem::Births {
    std::size_t room;     // maximum number of particles
    std::size_t tries;    // how many more may be emitted; some of them have already died when the step ends
    // Stays the identity unless isInWorld is set; particles are then kept in the object's own
    // space.
    Matrix4 place{1.0f};
    float scale = 1;
    Vector3 way;    // back along the path of the object, for each second of a particle's age
    Vector3 fall;
};

void ParticleSystem::OnEnabled() {
    if (playsWhenEnabled) Play();
}

// Unlike Stop, which lets living particles finish, this removes them at once.
void ParticleSystem::OnDisabled() {
    Clear();
    state = State::Stopped;
}

// Does nothing while the system is playing and not over. A paused system goes on with its old time
// and dice; a stopped or finished one starts again, and particles still alive from the last run
// stay.
void ParticleSystem::Play() {
    if (state == State::Playing && !IsOver()) return;
    if (std::exchange(state, State::Playing) == State::Paused) return;
    // A negative time counts down the delay, as GiveBirths emits nothing before 0.
    time = delay > 0 ? -delay : 0;
    owed = 0;
    lastPosition.reset();
    const unsigned start = seed != 0 ? static_cast<unsigned>(seed) : static_cast<unsigned>(Random::Below(1 << 30));
    // Spread the seeds, as similar seeds would start with similar values.
    steadyDice.seed(start * 2654435761u);
    // Bursts have their own dice, so changing them does not shift the random values of the steady
    // particles.
    burstDice.seed(start * 2654435761u + 40503u);
    isFilling = startsFull && isLooping;
}

void ParticleSystem::Pause() {
    if (state == State::Playing) state = State::Paused;
}

// Living particles remain, and OnLateFrame keeps moving them until the last one is gone.
void ParticleSystem::Stop() {
    state = State::Stopped;
    isFilling = false;
}

// Pause has no effect on a stopped system, so there this only moves the remaining particles.
void ParticleSystem::Simulate(float seconds) {
    Step(seconds * simulationSpeed);
    Pause();
}

void ParticleSystem::Clear() {
    particles.clear();
    bounds.reset();
    ++version;
}

void ParticleSystem::OnLateFrame() {
    if (state == State::Stopped && particles.empty()) return;
    if (state == State::Paused || MayStandStill())
        lastPosition.reset();    // the object may move in the meantime, and must not emit particles along that way
    else
        Step(Clock::FrameTime() * simulationSpeed);
}

// A stopped system must keep stepping, or its last particles would never die.
bool ParticleSystem::MayStandStill() {
    if (state == State::Stopped || cullingMode == ParticleCulling::Always) return false;
    // A looping system must first play for one lifetime, so that its bounds are complete. Its particles may be visible even if
    // the object is not.
    if (cullingMode == ParticleCulling::Automatic && (!isLooping || time <= GetLongestLife())) return false;
    // The renderer is looked up until one is found and then kept. Without one nothing can be seen,
    // so the system may rest.
    if (!drawer) drawer = owner.GetComponent<ParticleSystemRenderer>();
    return !drawer || !drawer->IsVisible();
}

float ParticleSystem::GetPictureScale() const { return std::abs(GetTransform().GetWorldScale().x); }

// The lower limit keeps GiveBirths from dividing by zero and from looping over countless tiny
// rounds.
double ParticleSystem::GetRoundLength() const { return duration > 0.05f ? duration : 0.05; }

float ParticleSystem::GetLongestLife() const {
    const float longest = life.x > life.y ? life.x : life.y;
    return longest < longestStep ? longest : longestStep;
}

void ParticleSystem::Step(double seconds) {
    // Filling happens once, in the first step after Play: one extra lifetime is simulated, so the
    // system looks as if it had long been running. This comes before the test for zero, so even a
    // step of 0 seconds can fill.
    if (std::exchange(isFilling, false)) seconds += GetLongestLife();
    if (!(seconds > 0)) return;
    seconds = std::min(seconds, 1e6);
    // The old particles must move before the births, because new ones arrive with their age
    // already applied and would otherwise move twice.
    MoveOn(static_cast<float>(seconds));
    if (state != State::Stopped && !IsOver()) GiveBirths(seconds);
    ++version;

    bounds.reset();
    if (particles.empty()) return;
    Vector3 low = particles.front().position, high = low;
    largestSize = 0;
    for (const Particle& particle : particles) {
        largestSize = std::max(largestSize, std::abs(particle.size));
        low = glm::min(low, particle.position);
        high = glm::max(high, particle.position);
    }
    if (IsFinite(low) && IsFinite(high))
        bounds = Bounds::FromMinMax(low, high);
    else
        Clear();
}

// Packs the survivors to the front of the same list, in their old order. The write position never
// passes the read position, so no unread particle is overwritten.
void ParticleSystem::MoveOn(float seconds) {
    const Vector3 fall = GetFall();
    std::size_t kept = 0;
    for (const Particle& particle : particles) {
        // The part of its life that is over, from 0 to 1. With a life of 2 seconds the pace is
        // 0.5, so a step of 0.5 seconds adds 0.25.
        const float part = particle.part + particle.pace * seconds;
        if (part >= 1) continue;
        Particle& moved = particles[kept++];
        if (&moved != &particle) moved = particle;
        moved.part = part;
        // Uses the velocity from before the step plus half the gain, which is exact for constant
        // gravity, so the path does not depend on the step length. The velocity must therefore
        // change afterwards.
        moved.position += (moved.velocity + fall * (seconds * 0.5f)) * seconds;
        moved.velocity += fall * seconds;
    }
    particles.resize(kept);
}

Vector3 ParticleSystem::GetFall() const {
    if (gravity == 0) return {};
    const Vector3 fall(0, -gravity, 0);
    // Gravity points down in the world, so it is turned into the object's space when the particles
    // live there.
    return isInWorld ? fall : TransformVector(GetTransform().GetWorldToLocal(), fall);
}

void ParticleSystem::GiveBirths(double seconds) {
    const double start = time;
    time += seconds;
    const auto room = static_cast<std::size_t>(std::clamp(maxParticles, 0, mostParticles));
    // Limiting the tries to the room bounds the work of a very long step.
    Births births{.room = room, .tries = room, .fall = GetFall()};
    if (isInWorld) {
        const Transform& transform = GetTransform();
        const Vector3 position = transform.GetPosition();
        births.place = transform.GetLocalToWorld();
        births.scale = GetPictureScale();
        // An object that went from 0 to 2 in 0.5 seconds gives -4, so a particle of age 0.25
        // starts at 1, halfway along.
        if (lastPosition) births.way = (*lastPosition - position) / static_cast<float>(seconds);
        lastPosition = position;
    }

    const double round = GetRoundLength(), end = isLooping ? time : std::min(time, round);
    // After a long step, particles emitted before this time are already dead.
    const double from = std::max({start, 0.0, time - GetLongestLife()});
    if (from >= end) return;
    for (double number = std::floor(from / round); number * round < end && births.tries > 0; ++number)
        for (const ParticleBurst& burst : bursts) {
            // Each moment belongs to the span from "from" up to but not including "end", so
            // neighbouring steps never fire a burst twice. With rounds of 2 seconds and a burst at
            // 0.5, a step from 3.9 to 4.6 fires the one at 4.5, with age 0.1.
            const double moment = number * round + burst.time;
            if (!(burst.time >= 0 && burst.time < round) || moment < from || moment >= end) continue;
            for (int i = 0; i < burst.count && Add(burstDice, births, static_cast<float>(time - moment)); ++i) {
            }
        }

    // The fraction of a particle left over is carried to the next step. At rate 10, a step of 0.25
    // seconds makes 2.5 due: two are born, with ages 0.15 and 0.05, and 0.5 stays owed. At rate 0
    // less than one is due, so the loop below never divides by zero.
    const double pace = rate > 0 ? std::min(rate, 1e9f) : 0, due = owed + (end - from) * pace;
    owed = due - std::floor(due);
    for (int i = static_cast<int>(std::min<double>(due, room)) - 1; i >= 0; --i)
        if (!Add(steadyDice, births, static_cast<float>(time - end + (owed + i) / pace))) break;
}

// False means that there is no more room or no tries are left, and the caller stops. A particle
// that is already dead or has no place still returns true, so that the next one is tried.
bool ParticleSystem::Add(std::minstd_rand& dice, Births& births, float age) {
    if (particles.size() >= births.room || births.tries == 0) return false;
    --births.tries;
    const float seconds = Roll(dice, life), start = Roll(dice, speed), angle = Roll(dice, turn) * degreesToRadians;
    Particle particle{.part = age / seconds,
                      .pace = 1 / seconds,
                      .size = Roll(dice, size) * births.scale,
                      .turn = {std::cos(angle), std::sin(angle)},
                      .color = Color::Mix(color, otherColor, Roll(dice))};
    const std::optional<Ray> place = RollPlace(dice, shape);
    // Written this way round, the test also rejects a life of zero, for which the divisions above
    // give no usable values.
    if (!place || !(seconds > age)) return true;
    particle.velocity = TransformVector(births.place, place->direction * start);
    // The same motion as in MoveOn, applied for the whole age at once, plus the way back to where
    // the object was at the birth.
    particle.position =
        TransformPoint(births.place, place->origin) + (births.way + particle.velocity + births.fall * (age * 0.5f)) * age;
    particle.velocity += births.fall * age;
    if (IsFinite(particle.position) && IsFinite(particle.velocity) && IsFinite(Vector3(particle.turn, particle.size)))
        particles.push_back(particle);
    return true;
}

}    // namespace engine
