#include "engine/graphics/components/ReflectionProbe.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/resources/RenderTexture.h"
#include "render/PictureFixture.h"
#include "render/features/Features.h"
#include "render/targets/RenderTarget.h"

namespace client {
namespace {

/// A floor with posts at several distances, in afternoon light.
class ForwardPictureTest : public PictureFixture {
protected:
    ForwardPictureTest() {
        camera.GetTransform().SetPosition({0, 5, -6});
        camera.GetTransform().SetEuler({20, 0, 0});
        RenderSettings::Current().ambient = {0.3f, 0.3f, 0.3f, 1};
        floor.GetTransform().SetLocalScale({20, 1, 20});
    }

    void AddPosts() {
        for (const Vector2& place :
             {Vector2(-2, 1), Vector2(1, 3), Vector2(-3, 9), Vector2(2, 16), Vector2(-6, 28), Vector2(5, 45)}) {
            const float size = 0.5f + place.y * 0.03f;
            posts.push_back({{place.x, size * 2, place.y}, {size, size * 2, size}});
            MeshRenderer& post = Add("Post", Mesh::Cube(), lit, posts.back().center);
            post.GetTransform().SetLocalScale(posts.back().Size());
            post.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);
        }
    }
    /// The brightness of the floor at a point.
    static int FloorAt(const Camera& camera, const std::vector<Color32>& picture, float x, float z) {
        const Vector3 pixel = camera.WorldToScreen({x, 0, z});
        return picture[static_cast<int>(pixel.y) * width + static_cast<int>(pixel.x)].r;
    }

    Ref<Material> lit = Material::Create(SampleShader("Lit"));
    MeshRenderer& floor = Add("Floor", Mesh::Plane(), lit, {});
    std::vector<Bounds> posts;
};

TEST_F(ForwardPictureTest, LampsLightWhatTheyReach) {
    const auto light = [&](float x, float z) { return FloorAt(camera, Picture("lamps"), x, z); };
    EXPECT_EQ(light(0, 2), 76);    // ambient light only
    Light& sun = AddLight(LightType::Directional, {}, {0, -1, 0});
    sun.intensity = 0.2f;
    EXPECT_NEAR(light(0, 2), 128, 1);
    Light& second = AddLight(LightType::Directional, {}, {0, -1, 0});
    second.intensity = 0.1f;
    EXPECT_EQ(light(0, 2), 153);
    DestroyNow(&second.owner);

    Light& lamp = AddLight(LightType::Point, {-3, 1, 2}, {0, 0, 1});
    lamp.range = 4;
    lamp.color = {0.5f, 0, 0, 1};
    Light& spot = AddLight(LightType::Spot, {3, 4, 2}, {0, -1, 0});
    spot.spotAngle = 50;
    spot.range = 8;
    spot.color = {0.5f, 0, 0, 1};
    EXPECT_GT(light(-3, 2), 200);
    EXPECT_GT(light(-3, 2), light(-1.5f, 2) + 30);
    EXPECT_GT(light(-1.5f, 2), 128);
    EXPECT_NEAR(light(0, 7), 128, 1);
    EXPECT_GT(light(3, 2), 170);
    EXPECT_NEAR(light(5.5f, 2), 128, 1);    // within its range, but outside of its cone
}

TEST_F(ForwardPictureTest, EachSideOfAThingGetsTheAmbientLightOfItsDirection) {
    RenderSettings& air = RenderSettings::Current();
    air.ambientMode = AmbientMode::Gradient;
    air.ambient = {0, 0, 0.8f, 1};
    air.ambientEquator = {0, 0.6f, 0, 1};
    air.ambientGround = {0.4f, 0, 0, 1};
    air.reflectionIntensity = 0.2f;    // only for mirroring surfaces
    floor.SetEnabled(false);
    Add("Cube", Mesh::Cube(), lit, {});
    const auto seenFrom = [&](Vector3 place) {
        camera.GetTransform().SetPosition(place);
        camera.GetTransform().SetForward(-place);
        return Picture("ambient")[height / 2 * width + width / 2];
    };
    EXPECT_EQ(seenFrom({0, 3, 0.01f}), Color32(0, 0, 204));
    EXPECT_EQ(seenFrom({0, 0, -3}), Color32(0, 153, 0));
    EXPECT_EQ(seenFrom({0, -3, 0.01f}), Color32(102, 0, 0));
}

TEST_F(ForwardPictureTest, PostEffectsChangeTheColoursOfAMaterial) {
    const auto color = [&](int effects) {
        lit->properties.SetInt("_PostEffectType", effects);
        return Picture("post effects").front();
    };
    RenderSettings::Current().ambient = white;
    lit->properties.SetColor("_Color", red);
    lit->properties.SetColor("_PostEffectParam", {0.5f, 1, 1, 1});
    EXPECT_EQ(color(0), Color32(255, 0, 0));
    EXPECT_EQ(color(1), Color32(76, 76, 76));
    EXPECT_EQ(color(4), Color32(128, 0, 0));
}

TEST_F(ForwardPictureTest, AMirroringSurfaceShowsTheMostImportantProbeAroundIt) {
    const auto room = [](Color32 color) {
        Ref<CubeMap> cube = MakeAsset<CubeMap>();
        for (int face = 0; face < 6; ++face) cube->SetFace(face, 1, std::array{color});
        return cube;
    };
    const auto addProbe = [&](Vector3 position, Color32 color, int importance) -> ReflectionProbe& {
        ReflectionProbe& probe = *SceneObject::Create("Probe").AddComponent<ReflectionProbe>();
        probe.GetTransform().SetPosition(position);
        probe.cubeMap = room(color);
        probe.importance = importance;
        return probe;
    };
    RenderSettings::Current().ambient = black;
    RenderSettings::Current().reflection = room({0, 0, 200});
    lit->SetKeyword("REFLECTION_ON", true);
    lit->properties.SetFloat("_Mirroring", 1);
    camera.GetTransform().SetPosition({0, 9, 0});
    camera.GetTransform().SetEuler({90, 0, 0});
    const auto seen = [&] { return Picture("probe")[height / 2 * width + width / 2]; };

    EXPECT_EQ(seen(), Color32(0, 0, 200)) << "the scene's own";
    addProbe({0, 0, 0}, {200, 0, 0}, 1);
    ReflectionProbe& best = addProbe({0, 3, 0}, {0, 200, 0}, 2);
    addProbe({0, 6, 0}, {200, 200, 200}, 3);    // its bounds end above the floor
    EXPECT_EQ(seen(), Color32(0, 200, 0));
    best.intensity = 0.5f;
    EXPECT_EQ(seen(), Color32(0, 100, 0));
    best.SetEnabled(false);
    EXPECT_EQ(seen(), Color32(200, 0, 0));
    floor.reflectionProbes = 0;
    EXPECT_EQ(seen(), Color32(0, 0, 200));
}

/// The first hit of a ray with some boxes and the floor at height 0.
struct Meeting {
    int object = -1;    // -1: the sky; the floor follows after the boxes
    Vector3 point, normal;
};

Meeting Follow(const Ray& ray, std::span<const Bounds> boxes, float growth = 0, int ignored = -1) {
    Meeting nearest;
    float distance = 1000;
    if (ray.direction.y < 0 && -ray.origin.y / ray.direction.y < distance) {
        distance = -ray.origin.y / ray.direction.y;
        nearest = {static_cast<int>(boxes.size()), ray.At(distance), up};
    }
    for (std::size_t i = 0; i < boxes.size(); ++i) {
        const Vector3 half = boxes[i].extents + growth;
        const Vector3 a = (boxes[i].center - half - ray.origin) / ray.direction,
                      b = (boxes[i].center + half - ray.origin) / ray.direction;
        const Vector3 in = glm::min(a, b), out = glm::max(a, b);
        const float start = std::max({in.x, in.y, in.z, 0.0f}), end = std::min({out.x, out.y, out.z});
        if (static_cast<int>(i) == ignored || start > end || start >= distance) continue;
        distance = start;
        const Vector3 normal(start == in.x, start == in.y, start == in.z);
        nearest = {static_cast<int>(i), ray.At(start), -normal * glm::sign(ray.direction)};
    }
    return nearest;
}

TEST_F(ForwardPictureTest, ShadowsLieExactlyWhereTheSunIsHidden) {
    AddPosts();
    const Vector3 towards = Normalized({-1, 1, -0.4f});
    Light& sun = AddLight(LightType::Directional, {}, -towards);
    sun.intensity = 0.6f;
    const std::vector<Color32> unshadowed = Picture("unshadowed");

    // The expected light of each pixel, where it is certain.
    enum class Place { Lit, Dark, Unsure };
    std::vector<Place> places(unshadowed.size(), Place::Unsure);
    for (int y = 1; y < height - 1; ++y)
        for (int x = 1; x < width - 1; ++x) {
            const auto seen = [&](float dx, float dy) {
                return Follow(camera.ScreenToRay({x + 0.5f + dx, y + 0.5f + dy}), posts);
            };
            const Meeting here = seen(0, 0);
            const float distance = glm::distance(here.point, camera.GetTransform().GetPosition());
            const auto isSame = [&](const Meeting& other) { return other.object == here.object && other.normal == here.normal; };
            if (here.object < 0 || distance > 55 || !isSame(seen(1, 1)) || !isSame(seen(-1, -1)) || !isSame(seen(1, -1)) ||
                !isSame(seen(-1, 1)))
                continue;
            // The edges of shadows may be slightly off, more so far away.
            const float blur = 0.12f + 0.01f * distance;
            const Ray toSun{here.point + here.normal * 0.01f, towards};
            const bool facesSun = glm::dot(here.normal, towards) > 0;
            const bool isDark = facesSun && Follow(toSun, posts, -blur, here.object).object >= 0;
            if (!isDark && facesSun && Follow(toSun, posts, blur, here.object).object >= 0) continue;
            places[y * width + x] = isDark ? Place::Dark : Place::Lit;
        }
    EXPECT_GT(std::count(places.begin(), places.end(), Place::Lit), 5000);
    EXPECT_GT(std::count(places.begin(), places.end(), Place::Dark), 100);

    PipelineShadowSetting& setting = asset->shadow;
    setting.isSupportShadow = setting.isSupportSoftShadow = true;
    setting.screenShadowShader = SampleShader("ScreenShadow");
    for (const ShadowCascadesOption cascades :
         {ShadowCascadesOption::NoCascades, ShadowCascadesOption::TwoCascades, ShadowCascadesOption::FourCascades})
        for (const bool isOnScreen : {false, true})
            for (const ShadowMode mode : {ShadowMode::Hard, ShadowMode::Soft}) {
                setting.shadowCascades = cascades;
                setting.csSplit1 = cascades == ShadowCascadesOption::TwoCascades ? 20 : 3.35f;
                setting.csSplit2 = 10;
                setting.csSplit3 = 23.35f;
                setting.useScreenShadow = isOnScreen;
                sun.shadows = mode;
                const std::string name =
                    Format("shadows {0} {1}{2}", static_cast<int>(cascades), isOnScreen ? "screen " : "", static_cast<int>(mode));
                const std::vector<Color32> picture = Picture(name);
                int wrong = 0;
                for (std::size_t i = 0; i < places.size(); ++i) {
                    if (places[i] == Place::Unsure) continue;
                    const int before = unshadowed[i].r;
                    const int expected = places[i] == Place::Lit ? before : isOnScreen ? before / 2 : 77;
                    wrong += std::abs(picture[i].r - expected) > 6;
                }
                EXPECT_EQ(wrong, 0) << name;
            }
}

TEST_F(ForwardPictureTest, ACameraWithATextureSeesTheShadowsAlsoWhileThereIsAUI) {
    AddPosts();
    Light& sun = AddLight(LightType::Directional, {}, {1, -1, 0.4f});
    sun.shadows = ShadowMode::Hard;
    asset->shadow.isSupportShadow = true;
    Camera& portrait = AddCamera(blue);
    portrait.owner.tag = "Untagged";
    portrait.GetTransform().SetPosition(camera.GetTransform().GetPosition());
    portrait.GetTransform().SetRotation(camera.GetTransform().GetRotation());
    portrait.target = RenderTexture::Create({.width = width, .height = height, .depthBits = 24});
    const auto taken = [&] {
        for (int i = 0; i < 2; ++i) Draw();    // it shows the shadows of the frame before
        return Device::Get().ReadPixels(portrait.target->GetGpu());
    };
    const std::vector<Color32> alone = taken();
    Camera& screens = AddCamera();
    screens.owner.tag = "UICamera";
    screens.depth = 1;
    screens.clearMode = CameraClear::Depth;
    screens.cullingMask = {0};
    EXPECT_EQ(CountDifferent(taken(), alone), 0);
    camera.SetEnabled(false);
    const std::vector<Color32> withoutWorld = taken();
    camera.SetEnabled(true);
    sun.shadows = ShadowMode::Off;
    const std::vector<Color32> withoutShadows = taken();
    EXPECT_GT(CountDifferent(withoutShadows, alone), 100);
    EXPECT_EQ(CountDifferent(withoutWorld, withoutShadows), 0) << "shadows that nothing updates any more";
}

TEST_F(ForwardPictureTest, ASurfaceCanStayFreeOfShadows) {
    AddPosts();
    Light& sun = AddLight(LightType::Directional, {}, {1, -1, 0.4f});
    asset->shadow.isSupportShadow = true;
    const std::vector<Color32> unshadowed = Picture("unshadowed");
    sun.shadows = ShadowMode::Hard;
    EXPECT_GT(CountDifferent(Picture("shadowed floor"), unshadowed), 100);
    floor.receivesShadows = false;
    EXPECT_EQ(CountDifferent(Picture("unshadowed floor"), unshadowed), 0) << "the posts are lit";
}

TEST_F(ForwardPictureTest, WhatALevelHidesCastsNoShadow) {
    AddLight(LightType::Directional, {}, {1, -1, 0.4f}).shadows = ShadowMode::Hard;
    asset->shadow.isSupportShadow = true;
    AddPosts();
    MeshRenderer& tower = Add("Tower", Mesh::Cube(), lit, {-1, 1, 2});
    const auto changeAt = [&](SRPQualityLevel level, RenderingLayerMask layers) {
        asset->quality.qualityLevel = level;
        tower.renderingLayers = static_cast<std::uint32_t>(layers | RenderingLayerMask::ShadowCaster);
        tower.SetEnabled(true);
        const std::vector<Color32> picture = Picture("tower");
        tower.SetEnabled(false);
        return CountDifferent(Picture("no tower"), picture);
    };
    EXPECT_GT(changeAt(SRPQualityLevel::Good, RenderingLayerMask::DefaultLimitInGQ), 100);
    EXPECT_EQ(changeAt(SRPQualityLevel::Normal, RenderingLayerMask::DefaultLimitInGQ), 0);
    EXPECT_GT(changeAt(SRPQualityLevel::Normal, RenderingLayerMask::None), 20) << "it is nothing but a shadow";
}

/// Requests attributes, and runs an action of the test after the opaque objects.
class Demand final : public IFeature {
public:
    explicit Demand(AttributeFlag flags, CameraTagFlag cameras = CameraTagFlag::MainCamera) : flags(flags) {
        Features::Instance().AddFeature(this, cameras, PassEvent::AfterRenderingOpaques, false, nullptr, true);
    }
    void Execute(ProcessStep, PipelineContext&) override {}
    void Execute(PassEvent, PipelineContext& context) override {
        if (action) action(context);
    }
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return flags; }
    std::string_view GetFeatureType() const override { return "Demand"; }

    std::function<void(PipelineContext&)> action;

private:
    AttributeFlag flags;
};

TEST_F(ForwardPictureTest, ACameraOfACornerLeavesTheRestOfTheScreenAlone) {
    AddPosts();
    const Demand main(AttributeFlag::Intermediate);
    const std::vector<Color32> whole = Picture("whole");
    std::vector<Color32> framed = whole;
    for (int y = height / 2; y < height; ++y)
        for (int x = width / 2; x < width; ++x) framed[y * width + x] = {0, 255, 0};
    Camera& corner = AddCamera(green);
    corner.owner.tag = "Untagged";
    corner.depth = 1;
    corner.viewport = {0.5f, 0.5f, 0.5f, 0.5f};
    corner.cullingMask = {0};
    std::optional<Demand> second;
    for (const char* way : {"to the screen", "to a picture of its own"}) {
        corner.clearMode = CameraClear::Color;
        EXPECT_EQ(CountDifferent(Picture("corner"), framed), 0) << way;
        corner.clearMode = CameraClear::Depth;
        EXPECT_EQ(CountDifferent(Picture("corner over the rest"), whole), 0) << way;
        second.emplace(AttributeFlag::Intermediate, CameraTagFlag::Untagged);
    }
}

TEST_F(ForwardPictureTest, AnErrorInAFeatureAffectsOnlyItsFrame) {
    AddPosts();
    const Ref<Material> glass = lit->Copy();
    glass->SetRenderQueue(3000);
    glass->properties.SetColor("_Color", {1, 0, 0, 0.5f});
    Add("Glass", Mesh::Cube(), glass, {0, 0, 4}).GetTransform().SetLocalScale({8, 2, 1});    // partly behind posts
    Demand feature(AttributeFlag::Intermediate);
    const std::vector<Color32> good = Picture("whole");

    const Ref<RenderTexture> own = RenderTexture::Create({.width = 8, .height = 8});
    const TargetId lost = own;
    DestroyNow(own);
    feature.action = [&](PipelineContext& context) {
        RenderTarget::Instance().PushColorRt(context, lost, RenderBufferAction::ColorOnlyStoreClearAll());
        RenderTarget::Instance().Pop(context);
    };
    EXPECT_TRUE(Picture("after a failure") == good) << "its own texture is gone";

    const std::function<void(PipelineContext&)> mishaps[] = {
        [](PipelineContext&) { DestroyNow(RenderTarget::Instance().GetIntermediateColorRT()); },
        [](PipelineContext&) { DestroyNow(RenderTarget::Instance().GetIntermediateDepthRT()); },
        [](PipelineContext&) { DestroyNow(Screen::GetTexture()); },
        [](PipelineContext& context) {
            const auto cmd = CommandBuffer::Take("Mirror");
            cmd->SetInvertedWinding(true);
            cmd->SetScissor({0, 0, 4, 4});
            context.context->Execute(*cmd);
            throw std::runtime_error("the mirror broke");
        }};
    for (const auto& mishap : mishaps) {
        feature.action = mishap;
        Draw();
        FinishDestroys();
        feature.action = nullptr;
        EXPECT_TRUE(Picture("after a failure") == good) << &mishap - mishaps;
    }
}

TEST_F(ForwardPictureTest, ALitMaterialCanBeSeenThrough) {
    RenderSettings::Current().ambient = white;
    lit->SetRenderQueue(3000);
    lit->properties.SetColor("_Color", {1, 0, 0, 0.2f});
    EXPECT_EQ(Picture("glass").front().b, 0);
    lit->properties.SetFloat("_SrcBlend", 5);
    lit->properties.SetFloat("_DstBlend", 10);
    const Color32 pixel = Picture("glass").front();
    EXPECT_EQ(pixel.r, 51);
    EXPECT_EQ(pixel.b, 204);
}

TEST_F(ForwardPictureTest, TheDepthTextureIsTheSameForEachDepthMapOption) {
    AddPosts();
    // Shows the depth texture instead of the scene, with two bytes for each value.
    const Ref<Material> reader = Material::Create(Shader::Create(R"({"name": "Reader", "queue": 3000, "depthTest": "Always"}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
void main() {
    float depth = texture(_CameraDepthTexture, gl_FragCoord.xy / _ScreenParams.xy).r * 255.0;
    fragmentColor = vec4(floor(depth) / 255.0, fract(depth), 0.0, 1.0);
}
#endif
)"));
    MeshRenderer& screen =
        Add("Screen", Mesh::Quad(), reader, camera.GetTransform().GetPosition() + camera.GetTransform().GetForward());
    screen.GetTransform().SetRotation(camera.GetTransform().GetRotation());
    screen.GetTransform().SetLocalScale({3, 3, 3});

    struct Way {
        const char* name;
        DepthMapOption option;
        GPUDrivenFlag flag;
        AttributeFlag demand;
        bool hasDepth;
        bool isWanted = false;    // requested by the camera
    };
    asset->builtinResources->builtinShaders.copyDepthCS = SampleShader("CopyDepth");
    for (const Way& way :
         {Way{"copied", DepthMapOption::DelayBlit, GPUDrivenFlag::GenDepthMap, AttributeFlag::None, true},
          Way{"nobody asks", DepthMapOption::Auto, GPUDrivenFlag::GenDepthMap, AttributeFlag::None, false},
          Way{"no copy wanted", DepthMapOption::DelayBlit, GPUDrivenFlag::None, AttributeFlag::None, false},
          Way{"drawn ahead", DepthMapOption::PerDraw, GPUDrivenFlag::None, AttributeFlag::None, true},
          Way{"ahead on demand", DepthMapOption::Auto, GPUDrivenFlag::GenDepthMap, AttributeFlag::ExpensivePreDepthMap, true},
          Way{"copied on demand", DepthMapOption::Auto, GPUDrivenFlag::GenDepthMap, AttributeFlag::DepthMap, true},
          Way{"copied for the camera", DepthMapOption::Auto, GPUDrivenFlag::GenDepthMap, AttributeFlag::None, true, true}}) {
        camera.wantsDepthTexture = way.isWanted;
        asset->depthmap = way.option;
        asset->gpuDrivenFlag = way.flag;
        const Demand demand(way.demand);
        const std::vector<Color32> picture = Picture(Format("depth {0}", way.name));
        int wrong = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const Meeting meeting = Follow(camera.ScreenToRay({x + 0.5f, y + 0.5f}), posts);
                if (meeting.point.z > 90) continue;    // beyond the end of the floor
                const float expected =
                    way.hasDepth && meeting.object >= 0 ? camera.WorldToScreen(meeting.point).z : camera.farPlane;
                const Color32 pixel = picture[y * width + x];
                const float depth = (pixel.r + pixel.g / 255.0f) / 255 * 2 - 1;
                const float near = camera.nearPlane, far = camera.farPlane;
                const float distance = 2 * near * far / (far + near - depth * (far - near));
                wrong += std::abs(distance - expected) > 0.1f + 0.05f * expected;
            }
        EXPECT_LT(wrong, 50) << way.name;    // pixels at edges
    }
}

}    // namespace
}    // namespace client
