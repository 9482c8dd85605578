#pragma once

#include <vector>

#include "engine/graphics/components/MeshRenderer.h"
#include "render/optimize/particles/ParticleModules.h"

namespace client {

/// The modules that a mesh particle builds from its lists of values.
enum class GPUParticlePropertyID {
    ENABLE_COLOR_GRADIENT = 1,
    ENABLE_MOVE = 2,
    ENABLE_ROTATION = 4,
    ENABLE_SCALE = 8,
    ENABLE_UVANIMATION = 16,
    ENABLE_UV0_ZW = 32,
};

/// What a mesh particle tells its shader.
struct GPUParticleShaderID {
    static inline const PropertyId vertColorID = "_VertColor";
    static inline const PropertyId billboardScaleID = "_BillboardScale";    // x, y, z, and a number of its own
    static inline const PropertyId billboardRotID = "_BillboardRot";        // degrees
    static inline const PropertyId uvAnimationSheetID = "_UVAnimationSheet";
    static inline const PropertyId uv0_ZWID = "_UV0_ZW";
};

/// Plays the mesh on its object as one particle: it moves, turns, grows and changes its colour and picture over a fixed
/// time. Far cheaper than a particle system for the few large pictures of which most effects consist.
/// It plays whenever it is enabled, and hides its renderer while it waits or has stopped.
class MeshParticleRenderer final : public Component, public ParticleTime {
public:
    static void Describe();

    float minSimulationSpeed = 1 / 60.0f;
    Color color = white;
    // To these the modules add; scales are multiplied.
    Vector3 startLocalPos, startLocalEuler, startLocalScale{1, 1, 1};
    bool isLocal = false;              // else they are where the object is in the world when the play starts
    bool enableFollowScale = false;    // a billboard grows with its object, whose own scale stays as it is
    bool enableBillBoard = false;
    float simulationSpeed = 1;    // how often it is updated: 60 times a second at 1. It does not play slower
    bool forceInvisiblesUpdate = false;
    bool materialDirty = false;
    bool sharedBlock = false;    // all copies of the effect may show the same values
    ParticleType particleType = ParticleType::Mesh;
    ParticlePlayState lastState = ParticlePlayState::Stop;    // before the pause

    particleModules::ColorGradient vertColor;
    particleModules::Move moveParticles;
    particleModules::Rotation rotationParticles;
    particleModules::Scale scaleParticles;
    particleModules::UVAnimation uvAnimation;
    particleModules::UV0ZWAnimation uv0ZWAnimation;

    // The modules as bundles hold them.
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
    void UpdateTrs();
    void UpdateVertColor();
    void UpdateUV();
    void Write(PropertyId id, const Vector4& value);

    Ref<MeshRenderer> meshRenderer;
    float simulationFrameRateTime = 0;    // gathered since the last step
    Vector3 writtenEuler;
    Quaternion writtenRotation = noRotation;    // the same
    // What the shader was told last.
    Vector3 blockLocalScale, blockLocalRot;
    Vector4 blockSheetData, blockUV0_ZW{-1, 0, 0, 0};
    Color blockVertColor{0.0001f, 0, 0, 1};
};

}    // namespace client
