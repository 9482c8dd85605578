#pragma once

#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/drawing/CullingResults.h"
#include "engine/graphics/resources/RenderTexture.h"
#include "render/features/IFeature.h"
#include "render/features/water/PlanarReflectionCullings.h"

namespace client {

class SRPSceneReflectionSetting;

/// Makes horizontal surfaces such as water reflect the world. Its object lists them:
///     {"type": "SrpEngine.Feature.SRPScenePlanarReflections", "planars": ["Sea"], "isRealtimeSkyReflection": true}
/// The surfaces' shader reads these textures by screen position:
///     _WaterRefelctionTexture    reflected renderers of the layer `Reflection`; white where only the sky is reflected
///     _SkyReflectionTexture      the sky as the camera itself sees it, so it must look the same above and below the horizon
///     _GrabTexture               opaque objects behind the surface; only transparent surfaces can use it
/// With the keyword ENABLE_DEPTH it also reads the depth map. The `SRPSceneReflectionSetting` in the feature profile says which
/// of these exist. All of them belong to the view of a main camera. In other views, the surfaces have neither the keyword nor the
/// textures, as at a quality level without reflections.
class SRPScenePlanarReflections final : public Component, public IFeature {
public:
    static void Describe();

    std::vector<Ref<SceneObject>> planars;
    bool isRealtimeSkyReflection = false;    // false: an override sky is drawn only once

    /// Looks up the surfaces again. This also happens when one of them appears or gets another material.
    void OnValidate() { isDirty = true; }
    /// Sets whether the surfaces of all instances show their reflections, and returns the previous value. For code that draws
    /// another view in the frame of a main camera.
    static bool ShowReflections(bool isShowing);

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
        Ref<Material> orignalMaterial, material;    // `material` shows the reflection
        std::string reflectionTextureName;
        Ref<RenderTexture> reflectionTexture;
        bool usesDepth = false;    // `orignalMaterial` has the keyword ENABLE_DEPTH

        void Show(bool isShowing);
        void Dispose();
    };
    bool HasNewSurface() const;
    void BeginView(PipelineContext& pipelineContext);
    static void EndView(PipelineContext& pipelineContext);
    void SkyReflectionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting);
    void ReflectionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting, PlanarRenderItem& item);
    void RefractionPass(PipelineContext& pipelineContext, const SRPSceneReflectionSetting& setting);

    static inline std::vector<SRPScenePlanarReflections*> instances;    // those that are enabled

    std::vector<PlanarRenderItem> renderList;
    PlanarReflectionCullings cullings;
    CullingResults reflected;
    Ref<RenderTexture> skyReflectionRt;
    bool isDirty = true;
    bool isMaterialEnaleDepthOn = false;
    bool hadSkyReflectonTexture = false;
    int lastFrame = 0;    // the last frame in which this drew
};

}    // namespace client
