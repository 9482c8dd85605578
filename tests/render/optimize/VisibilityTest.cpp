/*
 * Checks what decides whether something is shown: the reasons kept for each renderer, the tags by
 * which a tool hides a whole kind, the canvases that follow the main camera, and the bits that
 * choose a material's post effects. These parts keep static records that are filled by calls and
 * emptied by `OnGameStop` or `ClearInstance`. The fixture therefore clears all of them after a
 * test, or renderers and canvases that are gone would be left for the next one.
 */
#include "engine/graphics/GraphicsFixture.h"
#include "engine/object/FrameCalls.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Graphic.h"
#include "render/optimize/DescribeOptimize.h"
#include "render/optimize/MainCamerCullUIs.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/Renderers.h"

namespace client {
namespace {

class VisibilityTest : public GraphicsFixture {
protected:
    using enum RendererVisibles::RenderingReason;
    using enum Renderers::RendererTag;

    VisibilityTest() : GraphicsFixture(true) {
        DescribeUI();
        DescribeOptimize();
    }
    ~VisibilityTest() override {
        RendererVisibles::OnGameStop();
        Renderers::OnGameStop();
        MainCamerCullUIs::OnGameStop();
        OptimizeShaderKeywordAsset::ClearInstance();
    }
    // `Mesh` is also the name of a reason in this class, but a name before `::` is looked up only
    // among types and namespaces.
    static MeshRenderer& AddRenderer() { return Add("Thing", Mesh::Cube(), Paint(red), {}); }
};

TEST_F(VisibilityTest, ARendererIsDrawnWhenNoReasonToHideItIsLeft) {
    MeshRenderer& renderer = AddRenderer();
    // Returns the flag of the renderer after the change, so each line checks the sum of all
    // reasons and not just its own.
    const auto set = [&](bool isOff, auto reason) {
        RendererVisibles::SetForceRenderingOff(&renderer, isOff, reason);
        return renderer.isForcedOff;
    };
    EXPECT_TRUE(set(true, Material));
    EXPECT_TRUE(set(true, Culling));
    // Reasons are a set and not a counter: after two calls that add `Culling`, one call removes
    // it. The renderer stays hidden only because `Material` is left.
    EXPECT_TRUE(set(true, Culling));
    EXPECT_TRUE(set(false, Culling));
    EXPECT_FALSE(RendererVisibles::IsSetForceReneringOff(renderer, Culling));
    EXPECT_TRUE(RendererVisibles::IsSetForceReneringOff(renderer, Material));
    EXPECT_FALSE(set(false, Material));

    set(true, Mesh);
    // Forgets the reasons but leaves the flag as it is, so a hidden renderer stays hidden until
    // something sets it again.
    RendererVisibles::UnRegister(&renderer);
    EXPECT_TRUE(renderer.isForcedOff);
    EXPECT_FALSE(set(true, None) && set(false, None));    // `UnRegister` has removed the reason `Mesh`
    // A missing renderer has to be ignored.
    RendererVisibles::SetForceRenderingOff(nullptr, true, Material);
}

TEST_F(VisibilityTest, ForgottenRenderersAreReportedOnceAGame) {
    for (int game = 0; game < 2; ++game) {
        std::vector<Ref<MeshRenderer>> renderers;
        SceneObject& object = SceneObject::Create("Many");
        // Calls that hide nothing are counted too. The report comes with renderer 10001, the first
        // above the limit, and renderer 10002 does not repeat it. `OnGameStop` starts the count
        // anew, hence one line for each of the two games.
        for (int i = 0; i < 10002; ++i)
            RendererVisibles::SetForceRenderingOff(object.AddComponent<MeshRenderer>(), false, Culling);
        RendererVisibles::OnGameStop();
        DestroyNow(&object);
    }
    const std::string line = "[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！10001";
    EXPECT_THAT(log.WarningsAndErrors(), testing::ElementsAre(line, line));
}

TEST_F(VisibilityTest, AToolHidesAllRenderersOfAKind) {
    MeshRenderer &actor = AddRenderer(), &effect = AddRenderer(), &late = AddRenderer(), &gone = AddRenderer();
    Renderers::Add(&actor, Actor);
    Renderers::Add(&actor, Scene);    // keeps its first tag
    Renderers::Add(&effect, Effect);
    Renderers::Add(&gone, Effect);
    Renderers::Add(nullptr, Effect);
    RendererVisibles::SetForceRenderingOff(&effect, true, Culling);
    // It is destroyed without being removed, so hiding its kind next meets an entry whose renderer
    // is gone.
    DestroyNow(&gone.owner);

    Renderers::SetForceRenderingOffInPowerTesting(Effect, true);
    // A renderer that is added while its kind is hidden is hidden at once.
    Renderers::Add(&late, Effect);
    EXPECT_TRUE(late.isForcedOff);
    EXPECT_FALSE(actor.isForcedOff);
    Renderers::Remove(&late);
    Renderers::SetForceRenderingOffInPowerTesting(Effect, false);
    EXPECT_TRUE(late.isForcedOff);      // no longer registered
    EXPECT_TRUE(effect.isForcedOff);    // still hidden by culling
    RendererVisibles::SetForceRenderingOff(&effect, false, Culling);
    EXPECT_FALSE(effect.isForcedOff);
}

TEST_F(VisibilityTest, CanvasesWithTheirOwnOrderAreHiddenWithoutAMainCamera) {
    Camera& camera = AddCamera();
    // The alpha of the canvases is only brought up to date in the late frame, so each change of
    // the camera is followed by one.
    const auto frame = [&](bool isWorldShown) {
        camera.SetEnabled(isWorldShown);
        FrameCalls::RunLateFrame();
    };
    const auto makeCanvas = [] {
        Canvas& canvas = *SceneObject::Create("GraphicCanvas_7").AddComponent<Canvas>();
        Graphic::createOverrideCanvasCallback(canvas);
        return canvas.owner.GetComponent<CanvasGroup>();
    };
    // Sets the callback that `makeCanvas` calls, so it has to come before the first canvas.
    MainCamerCullUIs::Initialize();
    frame(true);
    const CanvasGroup& early = *makeCanvas();
    EXPECT_EQ(early.GetAlpha(), 1);
    AddCamera().target = RenderTexture::Create({.width = 8, .height = 8});    // a portrait does not show the world
    frame(false);
    EXPECT_EQ(early.GetAlpha(), 0);
    const CanvasGroup& late = *makeCanvas();    // hidden from the beginning
    EXPECT_EQ(late.GetAlpha(), 0);
    frame(true);    // in the same frame, although the camera has drawn nothing yet
    // An alpha of 1 is the most a group has here, so the sum is 2 only if both are fully shown.
    EXPECT_EQ(early.GetAlpha() + late.GetAlpha(), 2);

    // This hides the canvases even though the main camera is on. One of them is destroyed
    // meanwhile, and the next frame has to cope with that.
    MainCamerCullUIs::SetAllForceRenderingOff(true);
    DestroyNow(&late.owner);
    frame(true);
    EXPECT_EQ(early.GetAlpha(), 0);
    MainCamerCullUIs::SetAllForceRenderingOff(false);
    frame(true);
    EXPECT_EQ(early.GetAlpha(), 1);
    MainCamerCullUIs::OnGameStop();
    EXPECT_FALSE(Graphic::createOverrideCanvasCallback);
}

TEST_F(VisibilityTest, PostEffectsAreBitsOfAMaterial) {
    const PropertyId type = "_PostEffectType";
    // Written with its namespace because `Material` alone would mean the reason of that name
    // inside this fixture.
    const Ref<engine::Material> material = engine::Material::Create(
        Shader::Create("{\"name\": \"Effects\", \"properties\": {\"_PostEffectType\": {\"int\": 6}}}\n---\n"));
    using Asset = OptimizeShaderKeywordAsset;
    Asset::EnableKeyword(material.Get(), "NormalGray", true);    // the asset with the names is not loaded yet
    EXPECT_EQ(material->GetInt(type), 6);

    Ref<Asset> asset = MakeAsset<Asset>();
    // The second mask is the sign bit, so the stored number turns negative when it is set.
    asset->keywords = {{8, "NormalGray"}, {std::numeric_limits<std::int32_t>::min(), "Highest"}};
    asset->OnLoaded();
    // With `false` the bit joins the others: 6 + 8 = 14. With `true`, as below, it replaces them
    // and only 8 is left.
    Asset::EnableKeyword(material.Get(), "NormalGray", false);
    EXPECT_EQ(material->GetInt(type), 14);
    Asset::EnableKeyword(material.Get(), "NormalGray", true);
    EXPECT_EQ(material->GetInt(type), 8);
    Asset::EnableKeyword(material.Get(), "Highest", false);
    EXPECT_EQ(material->GetInt(type), std::numeric_limits<std::int32_t>::min() + 8);
    Asset::DisableKeyword(material.Get(), "Highest");
    // Disabling twice must clear the bit and not subtract its value, or the second call would
    // damage the 8.
    Asset::DisableKeyword(material.Get(), "Highest");
    EXPECT_EQ(material->GetInt(type), 8);
    Asset::DisablePostEffect(material.Get());
    EXPECT_EQ(material->GetInt(type), 0);
    // An unknown mask gives an empty name and an unknown name gives 0, so each sum equals its
    // known part.
    EXPECT_EQ(asset->GetKeyword(8) + asset->GetKeyword(9), "NormalGray");
    EXPECT_EQ(asset->GetKeywordMask("NormalGray") + asset->GetKeywordMask("Unknown"), 8);

    const Ref<engine::Material> other = Paint(red);
    // A material whose shader lacks the property is left alone and does not gain it. Like the null
    // below, this is not worth a warning, whereas an unknown keyword is.
    Asset::EnableKeyword(other.Get(), "NormalGray", true);
    EXPECT_FALSE(other->properties.Has(type));
    Asset::EnableKeyword(nullptr, "NormalGray", true);
    EXPECT_TRUE(log.WarningsAndErrors().empty());
    Asset::EnableKeyword(material.Get(), "Nothing", true);
    Asset::DisableKeyword(material.Get(), "Nothing");
    EXPECT_THAT(log.WarningsAndErrors(),
                testing::ElementsAre("EnableKeyword Fail! Not Exist Key:Nothing", "DisableKeyword Fail! Not Exist Key:Nothing"));

    Asset::ClearInstance();
    // The reference held here does not keep the asset alive: clearing the instance destroys it,
    // and the reference then tests as empty.
    EXPECT_FALSE(asset);
    EXPECT_FALSE(Asset::Instance());
}

}    // namespace
}    // namespace client
