#pragma once

#include "engine/object/Transform.h"
#include "render/features/objects/RenderObjects.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Draws what the camera sees, as a flat mirror shows it, into "_ReflectTexture": for shaders like "Scene/MirrorSurface". The
/// owner adds it to `Features` for `PassEvent::BeforeEarlyDrawPass`.
///     MirrorReflection mirror(RtDimensionSize::Percent50);
///     mirror.SetPlane(&glass.GetTransform(), layers);
class MirrorReflection final : public RenderObjects {
public:
    explicit MirrorReflection(RtDimensionSize rtSise) : rtSise(rtSise) {}
    ~MirrorReflection() override;

    /// It looks along the upwards axis of its place.
    void SetPlane(const Ref<Transform>& transform, LayerMask reflectLayers);

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    using RenderObjects::Execute;
    std::string_view GetFeatureType() const override { return "SrpEngine.MirrorReflection"; }

private:
    static constexpr float clipPlaneOffset = 0.07f;    // things this near to the glass would flicker

    const NamedTarget rtHandle{"_ReflectTexture"};
    Ref<Transform> transform;
    RtDimensionSize rtSise;
};

}    // namespace client
