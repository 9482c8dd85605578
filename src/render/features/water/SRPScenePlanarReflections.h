#pragma once

#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/drawing/CullingResults.h"
#include "engine/graphics/resources/RenderTexture.h"
#include "render/features/IFeature.h"
#include "render/features/water/PlanarReflectionCullings.h"

namespace client {

class SRPSceneReflectionSetting;

/// Lets level surfaces mirror the world, such as water. Its object names them:
///     {"type": "SrpEngine.Feature.SRPScenePlanarReflections", "planars": ["Sea"], "isRealtimeSkyReflection": true}
/// Their shader finds under the place of a pixel on the screen
///     _WaterRefelctionTexture    what is mirrored there, of the renderers on the layer `Reflection`; white: only the sky
///     _SkyReflectionTexture      the sky, drawn with the camera's own view: it must look alike above and below the horizon
///     _GrabTexture               what is opaque and lies behind it; the surface must be transparent to get it
/// and, with the keyword ENABLE_DEPTH, the depth map. The feature profile's `SRPSceneReflectionSetting` says which of them
/// there are.
class SRPScenePlanarReflections final : public Component, public IFeature {
public:
    static void Describe();

    std::vector<Ref<SceneObject>> planars;
    bool isRealtimeSkyReflection = false;    // or a sky that replaces that of the camera is drawn once

    /// The surfaces are looked up anew.
    void OnValidate() { isDirty = true; }

    void Initialize(PipelineContext& pipelineContext);
    void Dispose();

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    std::string_view GetFeatureType() const override { return GetType().name; }

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    struct PlanarRenderItem {
        Ref<Transform> transform;
        Ref<MeshRenderer> renderer;
        Ref<Material> orignalMaterial, material;    // and the one that shows the reflection
        std::string reflectionTextureName;
        Ref<RenderTexture> reflectionTexture;

        void Dispose();
    };
    void SkyReflectionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting);
    void ReflectionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting, PlanarRenderItem& item);
    void RefractionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting);

    std::vector<PlanarRenderItem> renderList;
    PlanarReflectionCullings cullings;
    CullingResults reflected;
    Ref<RenderTexture> skyReflectionRt;
    bool isDirty = true;
    bool isMaterialEnaleDepthOn = false;
    bool hadSkyReflectonTexture = false;
    int lastFrame = 0;    // in which it was asked to draw
};

}    // namespace client
