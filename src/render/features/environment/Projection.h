#pragma once

#include <array>

#include "engine/graphics/components/Projector.h"
#include "render/features/IFeature.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {

/// Draws what lies before a projector once more, with the projector's material. That gets "_ProjectionMatrix", which leads
/// from the world into the picture: x and y by w from 0 to 1 across it, z from 0 at the near plane to 1 at the far one.
///     projection.SetProjector(projector);
///     Features::Instance().AddFeature(&projection, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true, nullptr, true);
class Projection : public IFeature {
public:
    /// Its place and rotation are followed. After a change of its planes, angle or size call this again.
    void SetProjector(const Ref<Projector>& newProjector);
    void SetIsDraw(bool newIsDraw) { isDraw = newIsDraw; }    // false: the material gets its matrix, and nothing is drawn
    void SetIsInTransparent(bool isInTransparent) { isTransparent = isInTransparent; }    // what is seen through, not the rest

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }
    std::string_view GetFeatureType() const override { return "SrpEngine.Feature.Projection"; }

    // The two steps, for those who do more in between.
    CullingParameters GetCullingParameters(PipelineContext& pipelineContext) const;
    void RenderInCullingResults(PipelineContext& pipelineContext, const CullingResults& results);

protected:
    // The projector as a camera: from the world into its space, and from there into clip space.
    Matrix4 GetView() const;
    const Matrix4& GetFrustum() const { return frustum; }
    /// Draws what lies on these layers. The projector needs a material, which gets the matrix.
    void DrawReceivers(PipelineContext& pipelineContext, const CullingResults& results, const Matrix4& matrix, LayerMask layers,
                       RenderingLayerMask renderingLayers);

    Ref<Projector> projector;
    const std::array<PassTag, 2> passTagList{PassTags::Forward, PassTags::DefaultUnlit};
    bool isDraw = true, isTransparent = false;

private:
    Matrix4 frustum{1.0f};
    Matrix4 projectionMatrix{1.0f};    // from its own space, with z forwards, into the picture
    CullingResults cullingResults;
};

}    // namespace client
