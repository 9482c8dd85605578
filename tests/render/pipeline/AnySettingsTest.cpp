#include <random>

#include "engine/object/FrameCalls.h"
#include "engine/physics/Physics.h"
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/features/JxFeaturesSettings.h"
#include "render/features/environment/BackgroundDome.h"
#include "render/features/environment/LensFareCom.h"
#include "render/features/environment/Sky.h"
#include "render/features/environment/SrpMatHeightFog.h"
#include "render/features/objects/ConfiguredRenderFeature.h"
#include "render/features/objects/ConfiguredRenderObjects.h"
#include "render/features/objects/SSAO.h"
#include "render/features/screen/Blur.h"
#include "render/features/screen/BlurNewV9.h"
#include "render/features/screen/Grab.h"
#include "render/features/screen/GrabV9.h"
#include "render/features/water/PlaneReflection.h"
#include "render/features/water/ProjectorStartup.h"
#include "render/features/water/ReflectionCom.h"
#include "render/features/water/SRPScenePlanarReflections.h"
#include "render/features/water/SRPSceneReflectionSetting.h"
#include "render/features/water/UnderWaterStartup.h"
#include "render/post/PostProcessing.h"
#include "render/targets/RenderTextures.h"
#include "support/Rounds.h"

namespace client {
namespace {

/// A scene with everything that the pipeline can draw. Each part can be switched on and off.
class AnySettingsTest : public PictureFixture {
protected:
    AnySettingsTest() {
        DescribeFeatures();
        DescribePhysics();
        Clock::SetStep(0.04);
        AddResources();
        AddScene();
        AddParts();
        Calm();
    }
    ~AnySettingsTest() override {
        while (!features.empty()) features.pop_back();
        Clock::SetStep(0);
    }

    void AddResources() {
        PipelineResources& resources = *asset->builtinResources;
        resources.builtinShaders.blit = SampleShader("Blit");
        resources.builtinShaders.copyDepthCS = SampleShader("CopyDepth");
        resources.featureMaterials = {.blur = Material::Create(SampleShader("Blur")),
                                      .lensFlare = Material::Create(SampleShader("LensFlare")),
                                      .ssao = Material::Create(SampleShader("SSAO"))};
        resources.postShaders = {.bloom = SampleShader("Bloom"), .uber = SampleShader("FinalBlitSmooth")};
        asset->cullingSetting->hiz.genHizMipmapCS = SampleShader("GenHizMipmapCS");
        asset->cullingSetting->hiz.genHizMipmap = SampleShader("GenHizMipmap");
        const auto settings = MakeAsset<JxFeaturesSettings>();
        settings->lensFare.enable = true;
        settings->OnLoaded();
        asset->featuresSetting = settings;
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
        const auto list = [&](std::shared_ptr<SrpFeaturesComponent> component, const char* type) {
            component->typeFeatureFullName = type;
            asset->srpFeaturesSetting->components.push_back(std::move(component));
        };
        for (const char* type :
             {"SrpEngine.Feature.Blur", "SrpEngine.Feature.Grab", "BlurNewV9", "GrabV9", "SrpEngine.Feature.SrpMatHeightFog",
              "SrpEngine.ProjectorEx", "SrpEngine.UnderWater", "SrpEngine.Feature.SSAO",
              "SrpEngine.Feature.ConfiguredRenderFeature", "SrpEngine.Feature.ConfiguredRenderObjects"})
            list(std::make_shared<SrpFeaturesComponent>(), type);
        list(reflections, "SrpEngine.Feature.SRPScenePlanarReflections");
    }

    static MeshRenderer& AddThing(const std::string& name, const Ref<Mesh>& mesh, const Ref<Material>& material, Vector3 place,
                                  Vector3 size, Vector3 turn = {}) {
        MeshRenderer& thing = Add(name, mesh, material, place);
        thing.GetTransform().SetLocalScale(size);
        thing.GetTransform().SetEuler(turn);
        thing.renderingLayers = 1 | 2 | 4 | 256;
        return thing;
    }
    static Ref<Material> Lit(Color color, std::initializer_list<const char*> keywords = {}) {
        const Ref<Material> material = Material::Create(SampleShader("Lit"));
        material->properties.SetColor("_Color", color);
        for (const char* keyword : keywords) material->SetKeyword(keyword, true);
        return material;
    }

    void AddScene() {
        camera.GetTransform().SetPosition({0, 3, -8});
        camera.GetTransform().SetEuler({18, 0, 0});
        AddThing("Ground", Mesh::Plane(), Lit({0.5f, 0.6f, 0.3f, 1}), {0, 0, 3}, {3, 1, 3});
        AddThing("Red", Mesh::Cube(), Lit(red), {-2, 1, 3}, {1, 2, 1}, {0, 20, 0});
        AddThing("Shiny", Mesh::Sphere(), Lit(white, {"REFLECTION_ON"}), {1, 1, 2}, {2, 2, 2});
        const Ref<Material> holes = Lit(green, {"ALPHA_TEST"});
        holes->SetRenderQueue(2450);
        AddThing("Holes", Mesh::Cube(), holes, {3, 1, 5}, {1, 2, 1});
        AddThing("Glass", Mesh::Quad(), Paint({0.2f, 0.4f, 1, 0.4f}, R"("queue": 3000, "blend": "Alpha")"), {0, 1, 0}, {2, 1, 1});
        AddLight(LightType::Directional, {0, 9, 0}, {0.4f, -1, 0.5f}).shadows = ShadowMode::Soft;
        Light& lamp = AddLight(LightType::Point, {-1, 2, 1}, forward);
        lamp.range = 6;
        lamp.color = {1, 0.5f, 0, 1};
    }

    template <class T>
    T& AddPart(SceneObject& object) {
        object.SetActive(false);
        parts.push_back(&object);
        return *object.AddComponent<T>();
    }
    template <class T>
    T& AddPart(const char* name) {
        return AddPart<T>(SceneObject::Create(name));
    }

    void AddParts() {
        const Ref<Material> sea = Material::Create(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "sample/shaders/Sea.shader")));
        sea->SetKeyword("ENABLE_DEPTH", true);
        MeshRenderer& water = AddThing("Water", Mesh::Plane(), sea, {0, 0.3f, 2}, {1, 1, 1});
        auto& mirroring = AddPart<SRPScenePlanarReflections>(water.owner);
        mirroring.planars = {&water.owner};
        AddPart<ReflectionCom>(
            AddThing("Mirror", Mesh::Quad(), Material::Create(SampleShader("MirrorSurface")), {-3, 2, 4}, {2, 2, 1}, {0, 30, 0})
                .owner)
            .m_reflectionLayers = {~0};
        AddPart<PlaneReflection>(
            AddThing("Plane", Mesh::Plane(), Material::Create(SampleShader("PlaneMirror")), {2, 0.2f, 0}, {0.2f, 1, 0.2f}).owner)
            .m_ReflectLayers = {~0};
        AddPart<UnderWaterStartup>("Diver").material = Material::Create(SampleShader("UnderWater"));
        AddPart<SrpMatHeightFog>("Mist").heightStart = 0;
        auto& dome = AddPart<BackgroundDome>("Dome");
        dome.shader = SampleShader("Dome");
        dome.texture = Texture::Gray();
        const Ref<Mesh> ball = MakeAsset<Mesh>();
        ball->Decode(Mesh::Sphere()->Encode());
        dome.ChangeMesh(ball);
        AddPart<Sky>("Sky").SkyboxShader = SampleShader("GradientSky");

        SceneObject& projector = SceneObject::Create("Projector");
        projector.GetTransform().SetPosition({0, 6, 2});
        projector.GetTransform().SetEuler({90, 0, 0});
        Projector& lens = *projector.AddComponent<Projector>();
        lens.material = Material::Create(SampleShader("LightPattern"));
        lens.isOrthographic = true;
        AddPart<ProjectorStartup>(projector).frames = {Texture::White()};

        LensFareCom& flare = AddPart<LensFareCom>("Flare");
        flare.GetTransform().SetPosition({0, 3, 20});
        flare.lightData.asset = MakeAsset<LensFlareAsset>();
        flare.lightData.asset->flareSprite = Texture::White();
        flare.lightData.asset->spriteBlocks = {{.block = {0, 0, 1, 1}, .scale = 5}};

        for (const char* tag : {"UISceneCamera", "UICamera", "Watching"}) {
            Camera& other = AddPart<Camera>(tag);
            other.owner.tag = tag;
            other.depth = static_cast<float>(parts.size());
            other.clearMode = CameraClear::Depth;
            cameras.push_back(&other);
        }
        cameras.back()->target = RenderTexture::Create({.width = 40, .height = 30, .depthBits = 24});

        volume.profile = MakeAsset<VolumeProfile>();
        const auto bloom = std::make_shared<Bloom>();
        bloom->intensity.overrideState = bloom->threshold.overrideState = true;
        bloom->intensity.Set(2);
        bloom->threshold.Set(0.3f);
        volume.profile->components = {bloom};

        change->material = Material::Create(Shader::Create(R"({"name": "Change", "cull": "Off", "depthTest": "Always"}
---
interpolated vec2 uv;
#ifdef VERTEX
void main() { uv = vertexUv0.xy; gl_Position = vec4(vertexPosition.xy, 0.0, 1.0); }
#else
uniform sampler2D _MainTex;
void main() { fragmentColor = texture(_MainTex, uv).grba; }
#endif
)"));
        occlusion->useSSAO = true;
    }

    // Random values

    int Below(int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); }
    bool Maybe() { return Below(3) == 0; }
    template <class T>
    T Any(std::initializer_list<T> values) {
        return values.begin()[Below(static_cast<int>(values.size()))];
    }

    /// Switches all optional parts off.
    void Calm() {
        for (const Ref<SceneObject>& part : parts) part->SetActive(false);
        features.clear();
        volume.SetEnabled(false);
        camera.clearMode = CameraClear::Color;
        camera.viewport = {0, 0, 1, 1};
        camera.wantsDepthTexture = false;
        asset->gpuDrivenFlag = GPUDrivenFlag::None;
        asset->depthmap = DepthMapOption::Auto;
        asset->quality = {};
        asset->shadow = {};
        asset->postProcessing = {};
        asset->optimizeSetting = MakeAsset<PipelineOptimizeSetting>();
        asset->cullingSetting->hiz.useHiz = false;
        asset->renderFeatures.clear();
        asset->MarkDirty();
    }

    void ChangeSettings() {
        using enum RtDimensionSize;
        asset->gpuDrivenFlag = Any({GPUDrivenFlag::None, GPUDrivenFlag::GenDepthMap});
        asset->depthmap = Any({DepthMapOption::Auto, DepthMapOption::PerDraw, DepthMapOption::DelayBlit});
        asset->quality = {.qualityLevel = Any({SRPQualityLevel::Perfect, SRPQualityLevel::Low}),
                          .isHDR = Maybe(),
                          .colorFormat = Any({ColorRtForamt::Default, ColorRtForamt::RGB565}),
                          .shaderQuality = Any({ShaderQuality::Default, ShaderQuality::Low}),
                          .mainCameraResolution = Any({Full, Percent70, Percent10}),
                          .mainCameraTransparentResolution = Any({Full, Percent50}),
                          .uiCameraResolution = Any({Full, Percent90})};
        asset->shadow = {.isSupportShadow = !Maybe(),
                         .isSupportSoftShadow = Maybe(),
                         .shadowmapResolution = Any({ShadowmapResolution::Resolution2048, ShadowmapResolution::Resolution1024}),
                         .shadowCascades = Any({ShadowCascadesOption::NoCascades, ShadowCascadesOption::TwoCascades,
                                                ShadowCascadesOption::FourCascades}),
                         .useScreenShadow = Maybe(),
                         .screenShadowShader = screenShadow};
        using enum PipelinePostProcessingSetting::PostProcessingFlag;
        asset->postProcessing = {.scenePostProcessing = Any({None, Bloom}),
                                 .uiPostProcessing = Any({None, Bloom}),
                                 .bloomPrefilterSize = Any({Full, Percent10}),
                                 .bloomPyramidSize = Any({0, 3, 8})};
        asset->optimizeSetting->useForwardMidLod = Maybe();
        asset->optimizeSetting->preZSetting = {.usePreZ = Maybe(), .onlyAlphaTest = Maybe()};
        asset->cullingSetting->hiz.useHiz = Maybe();
        asset->cullingSetting->hiz.isGPUDriven = Maybe();
        change->renderType =
            Any({ConfiguredRenderFeature::RenderType::GenerateRT, ConfiguredRenderFeature::RenderType::ProcessIRT});
        again->isRenderToRT = Maybe();
        asset->renderFeatures.clear();
        for (const Ref<BaseConfiguredRender>& feature :
             {Ref<BaseConfiguredRender>(change), Ref<BaseConfiguredRender>(again), Ref<BaseConfiguredRender>(occlusion)}) {
            feature->passEvent = static_cast<PassEvent>(Below(6));
            feature->isDirty = true;
            if (Maybe()) asset->renderFeatures.push_back(feature);
        }
        reflections->useReflectionTex.Set(Maybe());
        reflections->useRefractionTex.Set(Maybe());
        reflections->useDepthTex.Set(Maybe());
        asset->MarkDirty();
    }

    void ChangeScene() {
        for (const Ref<SceneObject>& part : parts) part->SetActive(Maybe());
        volume.SetEnabled(Maybe());
        camera.clearMode = Any({CameraClear::Color, CameraClear::Sky, CameraClear::Depth, CameraClear::Nothing});
        camera.viewport = Any({Rectangle{0, 0, 1, 1}, Rectangle{0.25f, 0.1f, 0.5f, 0.8f}});
        camera.wantsDepthTexture = Maybe();
        for (Camera* other : cameras) other->clearMode = Any({CameraClear::Depth, CameraClear::Color, CameraClear::Nothing});
        features.clear();
        const TargetId picture = RenderTexture::Create({.width = 30, .height = 20});
        if (Maybe()) AddFeature<Blur>().SetOverrideDestRt(Any({TargetId(), picture}));
        if (Maybe()) AddFeature<Grab>().SetOverrideDestRt(Any({TargetId(), picture}));
        if (Maybe()) AddFeature<GrabV9>("Main").SetOverrideDestRt(Any({TargetId(), picture}));
        if (Maybe()) {
            auto& blur = AddFeature<BlurNewV9>("Main");
            blur.SetValueAll(1.5f, Below(11));
            blur.SetOverrideDestRt(picture, Any({RtDimensionSize::Full, RtDimensionSize::Percent10}));
        }
    }
    template <class T, class... Arguments>
    T& AddFeature(Arguments... arguments) {
        auto feature = std::make_unique<T>(arguments...);
        T& added = *feature;
        Features::Instance().AddFeature(&added, Any({CameraTagFlag::MainCamera, CameraTagFlag::UICamera}),
                                        static_cast<PassEvent>(Below(6)), false);
        features.push_back(std::move(feature));
        return added;
    }

    static void RunFrame() {
        Draw();
        Graphics::Present();
        FrameCalls::RunFrame();
        FrameCalls::RunLateFrame();
        FinishDestroys();
    }

    std::mt19937 random;
    std::vector<Ref<SceneObject>> parts;
    std::vector<Camera*> cameras;
    std::vector<std::unique_ptr<IFeature>> features;
    Volume& volume = *camera.owner.AddComponent<Volume>();
    const std::shared_ptr<SRPSceneReflectionSetting> reflections = std::make_shared<SRPSceneReflectionSetting>();
    const Ref<ConfiguredRenderFeature> change = MakeAsset<ConfiguredRenderFeature>();
    const Ref<ConfiguredRenderObjects> again = MakeAsset<ConfiguredRenderObjects>();
    const Ref<SSAO> occlusion = MakeAsset<SSAO>();
    const Ref<Shader> screenShadow = SampleShader("ScreenShadow");
};

TEST_F(AnySettingsTest, LeaveNoTraceInLaterPictures) {
    const int steps = Rounds(4);
    RunFrame();
    const std::vector<Color32> plain = Picture("plain scene");
    for (int step = 0; step < steps; ++step) {
        random.seed(step);
        for (int change = 0; change < 3; ++change) {
            if (!Maybe()) ChangeSettings();
            if (!Maybe()) ChangeScene();
            for (int frame = 0; frame < 2; ++frame) RunFrame();
        }
        Picture(Format("any settings {0}", step % 20));
        Calm();
        RunFrame();
        ASSERT_EQ(CountDifferent(Picture("plain scene again"), plain), 0) << "after step " << step;
        ASSERT_THAT(log.WarningsAndErrors(), testing::IsEmpty()) << "after step " << step;
    }
}

}    // namespace
}    // namespace client
