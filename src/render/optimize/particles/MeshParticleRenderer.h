#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/components/MeshRenderer.h"
#include "render/optimize/particles/ParticleModules.h"

namespace client {

/// The modules that a mesh particle fills from its lists of values, as bits.
enum class GPUParticlePropertyID {
    ENABLE_COLOR_GRADIENT = 1,
    ENABLE_MOVE = 2,
    ENABLE_ROTATION = 4,
    ENABLE_SCALE = 8,
    ENABLE_UVANIMATION = 16,
    ENABLE_UV0_ZW = 32,
};

/// The shader properties that a mesh particle sets.
struct GPUParticleShaderID {
    static inline const PropertyId vertColorID = "_VertColor";
    static inline const PropertyId billboardScaleID = "_BillboardScale";    // w is unique to the renderer
    static inline const PropertyId billboardRotID = "_BillboardRot";        // degrees
    static inline const PropertyId uvAnimationSheetID = "_UVAnimationSheet";
    static inline const PropertyId uv0_ZWID = "_UV0_ZW";
};

/// Plays the mesh on its object as a single particle: over a fixed time it moves, turns, scales, and changes its colour and
/// texture. Most effects consist of a few large pictures, for which this is much cheaper than a particle system. It plays while
/// it is enabled, and hides its renderer while it is waiting or stopped.
class MeshParticleRenderer final : public Component, public ParticleTime {
public:
    static void Describe();

    float minSimulationSpeed = 1 / 60.0f;
    Color color = white;
    // The modules add to position and rotation, and multiply the scale.
    Vector3 startLocalPos, startLocalEuler, startLocalScale{1, 1, 1};
    bool isLocal = false;              // false: the object's own position, rotation and scale at the start replace these values
    bool enableFollowScale = false;    // a billboard scales with its object, and the object keeps its own scale
    bool enableBillBoard = false;
    float simulationSpeed = 1;    // updates per second, in multiples of 60. The particle does not play slower
    bool forceInvisiblesUpdate = false;
    bool materialDirty = false;
    bool sharedBlock = false;    // all copies of the effect may share the same shader values
    ParticleType particleType = ParticleType::Mesh;
    ParticlePlayState lastState = ParticlePlayState::Stop;    // state before the pause

    particleModules::ColorGradient vertColor;
    particleModules::Move moveParticles;
    particleModules::Rotation rotationParticles;
    particleModules::Scale scaleParticles;
    particleModules::UVAnimation uvAnimation;
    particleModules::UV0ZWAnimation uv0ZWAnimation;

    // The modules as stored in bundles.
    int enableParticleFunc = 0;    // bits of `GPUParticlePropertyID`
    std::vector<ParticleIntValue> intValueArray;
    std::vector<ParticleFloatValue> floatValueArray;
    std::vector<ParticleVector4Value> vector4ValueArray;
    std::vector<ParticleVector3IntValue> vertor3IntValueArray;
    std::vector<ParticleAnimCurveValue> animCurveValueArray;
    std::vector<ParticleGradientValue> gradientValueArray;

    ParticlePlayState GetPlayState() const { return playState; }
    const Ref<MeshRenderer>& GetMeshRenderer() const { return meshRenderer; }

    void PlayParticle();
    void PauseParticle();
    void ResumeParticle();
    void StopParticle();
    void UpdateParticle(float deltaTime);
    void UpdateTime(float deltaTime);
    void UpdateProperty();
    /// Fills the modules from the lists of values.
    void SetSerializedData();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void SetHidden(bool isHidden);
    void TakeStart();
    void UpdateTrs();
    void UpdateVertColor();
    void UpdateUV();
    Vector4 Write(PropertyId id, const Vector4& value);

    Ref<MeshRenderer> meshRenderer;
    bool isNew = false;                   // has not been updated since its start
    float simulationFrameRateTime = 0;    // time since the last update
    Vector3 writtenEuler;
    Quaternion writtenRotation = noRotation;    // the same rotation as a quaternion
    // The object's local values after the last update.
    std::optional<Vector3> lastPosition, lastScale;
    std::optional<Quaternion> lastRotation;
    // The values that the shader got last. Shared ones may be those of another copy.
    Vector3 blockLocalScale, blockLocalRot;
    Vector4 blockSheetData, blockUV0_ZW{-1, 0, 0, 0}, blockVertColor{0.0001f, 0, 0, 1};
};

}    // namespace client
