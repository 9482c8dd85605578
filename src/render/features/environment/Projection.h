#pragma once

#include <array>

#include "engine/graphics/components/Projector.h"
#include "render/features/IFeature.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {

/// Draws the objects in front of a projector again, with the projector's material. The material gets "_ProjectionMatrix", which
/// maps the world to the projected picture: x / w and y / w are 0 to 1 across it, and z is 0 at the near plane and 1 at the far
/// plane.
///     projection.SetProjector(projector);
///     Features::Instance().AddFeature(&projection, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true, nullptr,
///                                     true);
class Projection : public IFeature {
public:
    /// Position and rotation may change later. Call this again after a change of the planes, the angle or the size.
    void SetProjector(const Ref<Projector>& newProjector);
    void SetIsDraw(bool newIsDraw) { isDraw = newIsDraw; }    // false: only sets the matrix of the material
    /// Draws on transparent objects instead of opaque ones.
    void SetIsInTransparent(bool isInTransparent) { isTransparent = isInTransparent; }

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.Projection"; }

    // The two steps of `Execute`, for callers that do more in between.
    CullingParameters GetCullingParameters(PipelineContext& pipelineContext) const;
    void RenderInCullingResults(PipelineContext& pipelineContext, const CullingResults& results);

protected:
    // The projector as a camera: from the world into its space, and from there into clip space.
    Matrix4 GetView() const;
    const Matrix4& GetFrustum() const { return frustum; }
    /// Draws the objects on these layers. The projector must have a material, which gets the matrix.
    void DrawReceivers(PipelineContext& pipelineContext, const CullingResults& results, const Matrix4& matrix, LayerMask layers,
                       RenderingLayerMask renderingLayers);

    Ref<Projector> projector;
    const std::array<PassTag, 2> passTagList{PassTags::Forward, PassTags::DefaultUnlit};
    bool isDraw = true, isTransparent = false;

private:
    Matrix4 frustum{1.0f};
    Matrix4 projectionMatrix{1.0f};    // from the projector's space, with z forwards, into the projected picture
    CullingResults cullingResults;
};

}    // namespace client
