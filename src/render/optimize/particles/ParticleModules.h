#pragma once

#include "core/Client.h"
#include "engine/base/Curve.h"
#include "engine/base/Maths.h"

namespace client {

enum class ParticlePlayState { Stop, Waiting, Playing, Pause };
enum class ParticleType { Mesh, LoopMesh, Particle };

/// The clock of a particle with a fixed duration. After a delay it plays once or in a loop.
struct ParticleTime {
    ParticlePlayState playState = ParticlePlayState::Stop;
    bool isLoop = false;
    float duration = 20;    // seconds
    float startTime = 0;    // position in the particle's life at which it starts to play
    float startDelay = 0;
    float delayPassTime = 0, passTime = 0;    // seconds waited and played so far

    /// The elapsed part of its life, from 0 to 1.
    float Progress() const { return duration > 0 ? passTime / duration : 0; }
    /// Starts to play when the delay is over. Stops at the end, unless the particle loops.
    void UpdateTime(float deltaTime);
};

/// The values that change over the life of a mesh particle. Each module returns its value for a progress from 0 to 1. A disabled
/// module changes nothing.
namespace particleModules {

struct Move {
    enum class MoveType { TargetDistance, Square, Curve };
    enum class SquareMoveDir { Z, Y, X };    // the axis that it moves around

    bool enable = false;
    MoveType type = MoveType::Curve;
    Vector3 moveDistance, moveAxesPow{1, 1, 1};
    Vector2 moveSquareDistance;    // length of a side, and rounds in a lifetime
    SquareMoveDir squareMoveDir = SquareMoveDir::Z;
    Curve curveX, curveY, curveZ;
    Vector3 curveDisScale;

    Vector3 GetTrsMove(float progress) const;
};

struct Rotation {
    enum class ParticleRotationType { TargetEuler, Curve };

    bool enable = false;
    ParticleRotationType type = ParticleRotationType::TargetEuler;
    Vector3 axesVelocity, axesVelocityPow{1, 1, 1};    // degrees
    Curve curveX, curveY, curveZ;
    Vector3 curveScale{1, 1, 1};

    Vector3 GetTrsRotation(float progress) const;
};

struct Scale {
    enum class ParticleScaleType { TargetScale, Curve };

    bool enable = false;
    ParticleScaleType type = ParticleScaleType::Curve;
    Vector3 scaleTarget{1, 1, 1};
    Vector4 scaleAxesPow{1, 1, 1, 0};    // w is not used
    Vector3 scaleAxesOffset;
    bool enableFollowCurveX = true;    // all axes use the curve of x
    Curve curveX, curveY, curveZ;
    Vector3 curveScale{1, 1, 1};

    Vector3 GetTrsScale(float progress) const;
};

struct ColorGradient {
    enum class ColorGradientType { life };

    bool enable = true;
    ColorGradientType type = ColorGradientType::life;
    Gradient gradient;

    Color GetColor(float progress) const;
};

/// Plays the cells of a texture as an animation, row by row from the top.
struct UVAnimation {
    Vector2 tiles{1, 1};    // whole numbers
    Curve lifeCurve;        // from the first cell at 0 to the last one at 1
    int count = 1;
    float cycles = 1;
    bool enable = false;

    /// The left and bottom edges of the cell, then the number of columns and rows.
    Vector4 GetSheet(float progress) const;
};

/// Two additional values for the shader.
struct UV0ZWAnimation {
    bool enable = false;
    Curve uvZCurve, uvWCurve;

    Vector4 GetUV(float progress) const;
};

}    // namespace particleModules

/// A value of a module as stored in content. The id selects the module and its field, see `MeshParticleRenderer.cpp`.
template <class T>
struct ParticleValue {
    int id = 0;
    T value{};
};
using ParticleIntValue = ParticleValue<int>;
using ParticleFloatValue = ParticleValue<float>;
using ParticleVector4Value = ParticleValue<Vector4>;
using ParticleVector3IntValue = ParticleValue<Vector3>;    // whole numbers
using ParticleAnimCurveValue = ParticleValue<Curve>;
using ParticleGradientValue = ParticleValue<Gradient>;

void DescribeParticleModules();

}    // namespace client
