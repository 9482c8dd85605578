/*
 * Turns a particle's progress through its life into a position, rotation, scale, colour and
 * texture cell, and registers the module types for storage. `UpdateTime` moves the clock,
 * `Progress` makes a fraction of it, and the `Get` methods take such a fraction. These methods are
 * const and keep nothing between calls, so they can run in any order and for any progress.
 * `DescribeParticleModules` links the fields to the names under which they are stored.
 */
#include "render/optimize/particles/ParticleModules.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Describe.h"

namespace client {
namespace {

// Each instantiation of `ParticleValue` is a type of its own, so each is registered separately
// under its own name, with the same two fields.
template <class Value>
void DescribeParticleValue(const char* name) {
    Description<ParticleValue<Value>>(name).Stored("id", &ParticleValue<Value>::id).Stored("value", &ParticleValue<Value>::value);
}

Vector3 At(const Curve& x, const Curve& y, const Curve& z, float progress) {
    return {x.At(progress), y.At(progress), z.At(progress)};
}

}    // namespace

// Only Waiting and Playing move a clock; Stop and Pause leave both as they are, so a paused
// particle goes on from the same place once its state is Playing again. The step that ends the
// delay only changes the state: `passTime` starts to grow with the next call.
void ParticleTime::UpdateTime(float deltaTime) {
    if (playState == ParticlePlayState::Playing) {
        passTime += deltaTime;
        if (passTime < duration) return;
        if (isLoop) {
            // Keeps what exceeds the duration, even if one step spans several rounds: 5.5 seconds
            // with a duration of 2 become 1.5. A duration of 0 has no remainder, so the clock
            // stays at 0.
            passTime = duration > 0 ? std::fmod(passTime, duration) : 0;
        } else {
            // Ends exactly at the duration, so that `Progress` gives 1 and the modules hold their
            // final values.
            passTime = duration;
            playState = ParticlePlayState::Stop;
        }
    } else if (playState == ParticlePlayState::Waiting) {
        delayPassTime += deltaTime;
        if (startDelay <= delayPassTime) playState = ParticlePlayState::Playing;
    }
}

namespace particleModules {

Vector3 Move::GetTrsMove(float progress) const {
    if (!enable) return {};
    // The power bends the path of each axis and 1 keeps it even. At progress 0.5, a power of 2 and
    // a distance of 10 give 0.25 * 10 = 2.5. Progress must not be negative, because a fractional
    // power of it has no real result.
    if (type == MoveType::TargetDistance) return glm::pow(Vector3(progress), moveAxesPow) * moveDistance;
    if (type != MoveType::Square) return At(curveX, curveY, curveZ, progress) * curveDisScale;

    // Moves around the square once a round, starting at its top left corner.
    const float side = moveSquareDistance.x, half = side / 2, rounds = moveSquareDistance.y * progress;
    // The fraction of the current round, at least 0 and below 1: 2.25 rounds give 0.25. As `floor`
    // rounds down, negative rounds work too and run the other way: -0.25 gives 0.75.
    const float part = rounds - std::floor(rounds);
    Vector2 place;
    // Each quarter of the round covers one side, hence the factor 4. With a side of 2, part 0.125
    // gives (0, 1), the middle of the top, and 0.375 gives (1, 0), the middle of the right side.
    // Neighbouring branches agree at their shared corner, so the path has no jumps.
    if (part <= 0.25f)
        place = {side * 4 * part - half, half};
    else if (part <= 0.5f)
        place = {half, side * (1 - 4 * (part - 0.25f)) - half};
    else if (part <= 0.75f)
        place = {side * (1 - 4 * (part - 0.5f)) - half, -half};
    else
        place = {-half, side * 4 * (part - 0.75f) - half};
    // The square was laid out in x and y. Here it is turned into the plane at right angles to the
    // chosen axis, whose own coordinate stays 0.
    switch (squareMoveDir) {
        case SquareMoveDir::Y:
            return {place.y, 0, place.x};
        case SquareMoveDir::X:
            return {0, place.x, place.y};
        default:
            return {place, 0};
    }
}

Vector3 Rotation::GetTrsRotation(float progress) const {
    if (!enable) return {};
    // `axesVelocity` is the angle reached at progress 1, not a speed: 90 with a power of 1 gives
    // 45 at progress 0.5.
    if (type == ParticleRotationType::TargetEuler) return glm::pow(Vector3(progress), axesVelocityPow) * axesVelocity;
    return At(curveX, curveY, curveZ, progress) * curveScale;
}

// The neutral scale is 1, not 0 as for movement and rotation. The offset is added last and isn't
// scaled: a target of 2 with an offset of 0.5 runs from 0.5 to 2.5.
Vector3 Scale::GetTrsScale(float progress) const {
    if (!enable) return Vector3(1);
    if (type == ParticleScaleType::TargetScale)
        return glm::pow(Vector3(progress), Vector3(scaleAxesPow)) * scaleTarget + scaleAxesOffset;
    // Only the x parts of the curve scale and offset count here; those of y and z are ignored.
    if (enableFollowCurveX) return Vector3(curveX.At(progress) * curveScale.x + scaleAxesOffset.x);
    return At(curveX, curveY, curveZ, progress) * curveScale + scaleAxesOffset;
}

Color ColorGradient::GetColor(float progress) const { return enable ? gradient.At(progress) : white; }

// Picks a cell by its index, counted from the top left, and converts it to texture coordinates.
// The lower limit of 1 for `cells` also keeps the divisions below from dividing by zero.
Vector4 UVAnimation::GetSheet(float progress) const {
    if (!enable) return {0, 0, 1, 1};
    const Vector2 cells = glm::max(tiles, Vector2(1));    // without cells, the whole texture is one cell
    const float rounds = cycles * progress;
    // The last index is `count - 1`, so a curve value of 1 selects the last cell. With 8 cells,
    // 0.5 gives 3.5 and thus cell 3.
    const float frame = std::floor(lifeCurve.At(rounds - std::floor(rounds)) * static_cast<float>(count - 1));
    const float row = std::floor(frame / cells.x);
    // Rows count from the top but the result is a bottom edge, so the row is subtracted. With 4 by
    // 2 cells, frame 5 is column 1 of row 1: left 0.25, bottom 0. Frame 0 has its bottom at 0.5.
    return {(frame - row * cells.x) / cells.x, (cells.y - row - 1) / cells.y, cells.x, cells.y};
}

// The z curve goes into x of the result and the w curve into y.
Vector4 UV0ZWAnimation::GetUV(float progress) const {
    return enable ? Vector4(uvZCurve.At(progress), uvWCurve.At(progress), 0, 0) : Vector4();
}

}    // namespace particleModules

// The strings are separate from the C++ names, so renaming a field in code must leave its string
// alone. A new module field needs its own `Stored` entry here.
void DescribeParticleModules() {
    using namespace particleModules;
    using MoveType = Move::MoveType;
    using SquareMoveDir = Move::SquareMoveDir;
    using ParticleRotationType = Rotation::ParticleRotationType;
    using ParticleScaleType = Scale::ParticleScaleType;
    using ColorGradientType = ColorGradient::ColorGradientType;
    DescribeEnum<ParticlePlayState>("ParticlePlayState", {{"Stop", ParticlePlayState::Stop},
                                                          {"Waiting", ParticlePlayState::Waiting},
                                                          {"Playing", ParticlePlayState::Playing},
                                                          {"Pause", ParticlePlayState::Pause}});
    DescribeEnum<ParticleType>(
        "ParticleType",
        {{"Mesh", ParticleType::Mesh}, {"LoopMesh", ParticleType::LoopMesh}, {"Particle", ParticleType::Particle}});
    DescribeEnum<MoveType>(
        "MoveType", {{"TargetDistance", MoveType::TargetDistance}, {"Square", MoveType::Square}, {"Curve", MoveType::Curve}});
    DescribeEnum<SquareMoveDir>("SquareMoveDir", {{"Z", SquareMoveDir::Z}, {"Y", SquareMoveDir::Y}, {"X", SquareMoveDir::X}});
    DescribeEnum<ParticleRotationType>(
        "ParticleRotationType", {{"TargetEuler", ParticleRotationType::TargetEuler}, {"Curve", ParticleRotationType::Curve}});
    DescribeEnum<ParticleScaleType>("ParticleScaleType",
                                    {{"TargetScale", ParticleScaleType::TargetScale}, {"Curve", ParticleScaleType::Curve}});
    DescribeEnum<ColorGradientType>("ColorGradientType", {{"life", ColorGradientType::life}});

    Description<Move>("ParticleMove")
        .Stored("enable", &Move::enable)
        .Stored("type", &Move::type)
        .Stored("moveDistance", &Move::moveDistance)
        .Stored("moveAxesPow", &Move::moveAxesPow)
        .Stored("moveSquareDistance", &Move::moveSquareDistance)
        .Stored("squareMoveDir", &Move::squareMoveDir)
        .Stored("curveX", &Move::curveX)
        .Stored("curveY", &Move::curveY)
        .Stored("curveZ", &Move::curveZ)
        .Stored("curveDisScale", &Move::curveDisScale);
    Description<Rotation>("ParticleRotation")
        .Stored("enable", &Rotation::enable)
        .Stored("type", &Rotation::type)
        .Stored("axesVelocity", &Rotation::axesVelocity)
        .Stored("axesVelocityPow", &Rotation::axesVelocityPow)
        .Stored("curveX", &Rotation::curveX)
        .Stored("curveY", &Rotation::curveY)
        .Stored("curveZ", &Rotation::curveZ)
        .Stored("curveScale", &Rotation::curveScale);
    Description<Scale>("ParticleScale")
        .Stored("enable", &Scale::enable)
        .Stored("type", &Scale::type)
        .Stored("scaleTarget", &Scale::scaleTarget)
        .Stored("scaleAxesPow", &Scale::scaleAxesPow)
        .Stored("scaleAxesOffset", &Scale::scaleAxesOffset)
        .Stored("enableFollowCurveX", &Scale::enableFollowCurveX)
        .Stored("curveX", &Scale::curveX)
        .Stored("curveY", &Scale::curveY)
        .Stored("curveZ", &Scale::curveZ)
        .Stored("curveScale", &Scale::curveScale);
    Description<ColorGradient>("ParticleColorGradient")
        .Stored("enable", &ColorGradient::enable)
        .Stored("type", &ColorGradient::type)
        .Stored("gradient", &ColorGradient::gradient);
    Description<UVAnimation>("ParticleUVAnimation")
        .Stored("tiles", &UVAnimation::tiles)
        .Stored("lifeCurve", &UVAnimation::lifeCurve)
        .Stored("count", &UVAnimation::count)
        .Stored("cycles", &UVAnimation::cycles)
        .Stored("enable", &UVAnimation::enable);
    Description<UV0ZWAnimation>("ParticleUV0ZWAnimation")
        .Stored("enable", &UV0ZWAnimation::enable)
        .Stored("uvZCurve", &UV0ZWAnimation::uvZCurve)
        .Stored("uvWCurve", &UV0ZWAnimation::uvWCurve);

    DescribeParticleValue<int>("ParticleIntValue");
    DescribeParticleValue<float>("ParticleFloatValue");
    DescribeParticleValue<Vector4>("ParticleVector4Value");
    DescribeParticleValue<Vector3>("ParticleVector3IntValue");
    DescribeParticleValue<Curve>("ParticleAnimCurveValue");
    DescribeParticleValue<Gradient>("ParticleGradientValue");
}

}    // namespace client
