#pragma once

#include "core/Client.h"
#include "engine/base/Curve.h"
#include "engine/base/Maths.h"

namespace client {

enum class ParticlePlayState { Stop, Waiting, Playing, Pause };
enum class ParticleType { Mesh, LoopMesh, Particle };

/// The clock of a particle that plays for a fixed time: it waits, then plays once or over and over.
struct ParticleTime {
    ParticlePlayState playState = ParticlePlayState::Stop;
    bool isLoop = false;
    float duration = 20;    // seconds
    float startTime = 0;    // where in its life a play starts
    float startDelay = 0;
    float delayPassTime = 0, passTime = 0;    // waited and played so far

    /// How much of its life is over, from 0 to 1.
    float Progress() const { return duration > 0 ? passTime / duration : 0; }
    /// Waiting ends here, and so does a play that is not repeated.
    void UpdateTime(float deltaTime);
};

/// What changes over the life of a mesh particle. Each module answers for a progress from 0 to 1; one that is not enabled
/// changes nothing.
namespace particleModules {

struct Move {
    enum class MoveType { TargetDistance, Square, Curve };
    enum class SquareMoveDir { Z, Y, X };    // the axis around which it runs

    bool enable = false;
    MoveType type = MoveType::Curve;
    Vector3 moveDistance, moveAxesPow{1, 1, 1};
    Vector2 moveSquareDistance;    // length of a side, rounds in a life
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
    Vector4 scaleAxesPow{1, 1, 1, 0};    // the last one has no meaning
    Vector3 scaleAxesOffset;
    bool enableFollowCurveX = true;    // all axes grow like x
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

/// Plays the cells of a picture, row by row from the top.
struct UVAnimation {
    Vector2 tiles{1, 1};    // whole numbers
    Curve lifeCurve;        // from the first cell at 0 to the last one at 1
    int count = 1;
    float cycles = 1;
    bool enable = false;

    /// Left and bottom edge of the cell, then the numbers of cells in both directions.
    Vector4 GetSheet(float progress) const;
};

/// Two more numbers for the shader.
struct UV0ZWAnimation {
    bool enable = false;
    Curve uvZCurve, uvWCurve;

    Vector4 GetUV(float progress) const;
};

}    // namespace particleModules

/// One value of a module as content holds it: the id names the module and its field, see `MeshParticleRenderer.cpp`.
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
