#pragma once

#include "render/features/environment/Projection.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Shadows without a shadow map: what throws them is drawn as the projector sees it into "_ProjectionShadowTexture", and what they
/// fall on is drawn once more with the projector's material, which finds them there. See "Scene/ProjectedShadow". Here its
/// "_ProjectionMatrix" leads from the world into the clip space in which the texture was drawn, so that depths compare.
///
/// All share one texture. In the world each draws into it again if it has to; on a screen the last projector's shadow shows.
class JxShadowProject final : public Projection {
public:
    JxShadowProject() { ++shadowRtRef; }
    ~JxShadowProject() override { Dispose(); }

    /// What throws a shadow is drawn with the override material, or with its own.
    void SetProjector(const Ref<Projector>& newProjector, const Ref<Material>& newOverrideMaterial,
                      RtDimensionSize newRtDimensionSize);
    void SetIsInUI(bool isNowInUI) { isInUI = isNowInUI; }

    void Execute(PassEvent evt, PipelineContext& pipelineContext) override;
    using Projection::Execute;
    std::string_view GetFeatureType() const override { return "JxShadowProject"; }

private:
    void Dispose();
    void RenderCasterShadow(PipelineContext& pipelineContext);
    void RenderInCullingResults(PipelineContext& pipelineContext, const CullingResults& results);
    static void TakeShadowRt(const PipelineContext& pipelineContext, RtDimensionSize size);

    static inline Ref<RenderTexture> shadowRt;
    static inline int shadowRtRef = 0;    // how many there are
    static inline const JxShadowProject* drawnLast = nullptr;

    Ref<Projector> source;    // also while nothing can lie before it
    LayerMask castShadowLayerMask;
    Ref<Material> overrideMaterial;
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    CullingResults cullingResults;    // of the projector
    bool isInUI = false;
};

}    // namespace client
