#pragma once

#include "render/features/environment/Projection.h"
#include "render/targets/RenderTarget.h"

namespace client {

/// Shadows without a shadow map. The casters are drawn from the projector's view into "_ProjectionShadowTexture". Then the
/// receivers are drawn once more with the projector's material, which reads that texture; see the shader "Scene/ProjectedShadow".
/// Its "_ProjectionMatrix" transforms from world space to the clip space in which the texture was drawn, so that depths can be
/// compared.
///
/// All instances share one texture. In the world, an instance draws its casters again if another one has used the texture in
/// between. In the UI, only the shadow of the last projector is visible.
class JxShadowProject final : public Projection {
public:
    JxShadowProject() { ++shadowRtRef; }
    ~JxShadowProject() override { Dispose(); }

    /// `newOverrideMaterial` replaces the materials of the casters; null keeps them.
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
    static inline int shadowRtRef = 0;    // number of instances
    static inline const JxShadowProject* drawnLast = nullptr;

    Ref<Projector> source;    // kept even while the projector can't be used
    LayerMask castShadowLayerMask;
    Ref<Material> overrideMaterial;
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    CullingResults cullingResults;    // what the projector sees
    bool isInUI = false;
};

}    // namespace client
