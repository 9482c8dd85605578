#pragma once

#include "engine/object/Transform.h"
#include "render/features/objects/RenderObjects.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Draws the camera's view in a flat mirror into "_ReflectTexture", for shaders such as "Scene/MirrorSurface". The owner adds it
/// to `Features` for `PassEvent::BeforeEarlyDrawPass`.
///     MirrorReflection mirror(RtDimensionSize::Percent50);
///     mirror.SetPlane(&glass.GetTransform(), layers);
class MirrorReflection final : public RenderObjects {
public:
    explicit MirrorReflection(RtDimensionSize rtSise) : rtSise(rtSise) {}
    ~MirrorReflection() override;

    /// The mirror faces along the up axis of the transform.
    void SetPlane(const Ref<Transform>& transform, LayerMask reflectLayers);

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return "SrpEngine.MirrorReflection"; }

private:
    static constexpr float clipPlaneOffset = 0.07f;    // objects closer to the glass than this are cut off, as they would flicker

    const NamedTarget rtHandle{"_ReflectTexture"};
    Ref<Transform> transform;
    RtDimensionSize rtSise;
};

}    // namespace client
