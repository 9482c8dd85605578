/*
 * Checks UI effects by their picture: a 400 x 300 canvas is drawn through the render engine and
 * the read pixels are compared at chosen points. The fixture builds its material tables and shader
 * bundle in memory and starts the engine with automatic updates off, so time moves when a test
 * calls Step, or Draw, which steps and then renders. At reads the pixels of the last Draw, so a
 * change in the scene shows up there after another Draw. The managers are shared static state,
 * which is why the destructor empties them for the next test. The last tests apply seeded random
 * changes and destructions.
 */
#include "ui/order/UIEffect.h"

#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "core/util/GameLayers.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "support/AllocationCounter.h"
#include "support/MaterialsFixture.h"
#include "ui/TemplateFixture.h"
#include "ui/order/OverrideOrderGroupMgr.h"
#include "ui/order/UIOverrideOrder.h"

namespace client {
namespace {

/// A screen before a camera, 400 x 300 units and pixels, with effects that are plain green areas.
class UIEffectTest : public TemplateFixture {
protected:
    // Keywords and materials are loaded before the engine starts. The `keywords` member has an
    // initializer, so the asset already exists when this body runs.
    UIEffectTest() : TemplateFixture(false) {
        keywords->keywords = {{1, "NormalGray"}, {2, "Mask_ClipRect"}};
        keywords->OnLoaded();
        LoadMaterials();
        Camera& camera = *SceneObject::Create("UICamera").AddComponent<Camera>();
        camera.isOrthographic = true;
        camera.clearMode = CameraClear::Color;
        camera.background = black;
        // The parts of an effect are put on the layer UIEffect1, not on that of the screen, so the
        // camera has to see both layers or the effects would be missing from the picture.
        camera.cullingMask = GameLayers::MaskOf({screenLayer, GameLayers::UIEffect1});
        canvas->owner.SetLayer(screenLayer);
        canvas->SetMode(CanvasMode::Camera);
        canvas->SetWorldCamera(&camera);
        canvas->owner.AddComponent<CanvasScaler>()->scaleMode = ScaleMode::ConstantPixelSize;
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        // From here on Step runs the engine's update by hand, so a test knows how many updates
        // have passed.
        SRPEngine::isAutoUpdate = false;
    }
    ~UIEffectTest() override {
        // The scene goes first, so that components are torn down while the material managers and
        // the engine still exist.
        Scene::Clear();
        MaterialMgr::Instance().OnGameStop();
        MaterialDatas::OnGameStop();
        OptimizeShaderKeywordAsset::ClearInstance();
        Clock::SetScale(1);
        SRPEngine::DisposeEngine();
        RenderPipelineAsset::SetActive(nullptr);    // later tests draw without the engine
        SRPEngine::isAutoUpdate = true;
    }

    /// A database with one green material.
    void LoadMaterials() {
        using Tables = DatabaseTables;
        // Collects the strings that the tables refer to by id. Its section is written after the
        // last call of Id, or the id of `_Color` would point to a text that is not in it.
        packs::Texts texts;
        Tables tables;
        const Vector4 color(0, 1, 0, 1);
        tables.names = {packs::Text16("_Color") + texts.Id("_Color")};
        // The value is stored as the raw bytes of four floats, 16 bytes for the green (0, 1, 0,
        // 1).
        tables.values = {std::string(reinterpret_cast<const char*>(&color), sizeof(color))};
        // Set 0 is empty and set 1 holds the colour. The two materials below differ just in their
        // second argument, 0 or 1, and the test takes material 1 as the green one.
        tables.properties = {Tables::Set({}), Tables::Set({Tables::Values(0, 1, 0)})};
        tables.keywords = {packs::Text16("")};
        tables.shaders = {packs::Text16("Effect/Unlit") + packs::Int16(0)};
        tables.materials = {Tables::Material(0, 0, 0, 3000, {}), Tables::Material(0, 1, 0, 3000, {})};
        // The string pool is filled before the tables are read, since the property name in them
        // comes with an id from this pool.
        StringPool::ReadDataInBuffer(texts.Section());
        BundleWriter writer("shaders");
        writer.Add("unlit.shader", "Shader", {{"source", {{"block", 0}}}},
                   {ReadFile(Path(SOURCE_DIR) / "shaders/Unlit.shader").value()});
        // The material names its shader by the asset name used above, so both have to be in the
        // same bundle.
        writer.Add("effect_unlit.mat", "Material", {{"shader", "unlit.shader"}});
        bundle = AssetBundle::LoadFromMemory(writer.Write());
        // A failed ASSERT leaves this helper but not the constructor, which goes on with `green`
        // unset. GoogleTest then skips the body of the test.
        ASSERT_TRUE(MaterialDatas::ReadDataInBuffer(tables.Write()));
        MaterialDatas::Initialize(bundle);
        green = MaterialDatas::GetSharedMaterial(1);
    }
    /// Adds an effect that fills its rectangle.
    UIEffect& AddEffect(SceneObject& parent, const Rectangle& place, bool isSupportMask = false) {
        // The part is a unit quad at the centre of the object, scaled to the size of the
        // rectangle. For {120, 100, 80, 80} it covers x from 120 to 200. The effect is added after
        // the part, so it finds the renderer when it starts.
        SceneObject& object = Add("Sparkle", parent, place);
        SceneObject& part = SceneObject::Create("Part", &object);
        part.GetTransform().SetLocalPosition({0, 0, 0});
        part.GetTransform().SetLocalScale({place.width, place.height, 1});
        part.AddComponent<MeshFilter>()->mesh = Mesh::Quad();
        part.AddComponent<MeshRenderer>()->SetMaterial(green);
        UIEffect& effect = *object.AddComponent<UIEffect>();
        effect.SetIsSupportMask(isSupportMask);
        return effect;
    }
    // The result is dereferenced without a check, so the effect must still have its part.
    static MeshRenderer& PartOf(const UIEffect& effect) { return *effect.owner.GetComponentInChildren<MeshRenderer>(true); }
    // This is whatever material the part shows at the moment: its name equals that of `green`
    // until the effect needs one of its own. Ask again after a Draw instead of keeping the
    // reference.
    static Material& CloneOf(const UIEffect& effect) { return *PartOf(effect).GetMaterial(); }

    // One frame of the game. The engine and the order groups are updated before the frame runs,
    // and the material managers after it, when components have taken or given back their
    // materials.
    static void Step() {
        SRPEngine::ExecuteUpdate();
        OverrideOrderGroupMgr::Instance().Update();
        RunFrame();
        MaterialMgr::Instance().Update();
        MaterialDatas::Update();
    }
    void Draw() {
        // Some changes need more than one frame to reach the renderers, so the picture is taken
        // after three.
        for (int i = 0; i < 3; ++i) Step();
        Graphics::Render();
        pixels = Screen::ReadPixels();
    }
    // Pixels lie row by row, so (130, 140) is index 140 * 400 + 130 = 56130. There is no range
    // check: x must be below 400, y below 300, and Draw must have run.
    Color32 At(int x, int y) const { return pixels[y * 400 + x]; }

    /// A white disc on a transparent background.
    static Ref<Sprite> Disc() {
        constexpr int size = 64;
        Ref<Texture> texture = Texture::Create(size, size);
        std::vector<Color32> colors;
        for (int i = 0; i < size * size; ++i) {
            // The centre 31.5 lies between pixels 31 and 32, which makes the disc symmetric. The
            // corner pixel (0, 0) is about 44.5 away, beyond the radius of 31, and becomes
            // transparent.
            const Vector2 way(i % size - 31.5f, i / size - 31.5f);
            colors.push_back(glm::length(way) < 31 ? Color32(255, 255, 255) : Color32(255, 255, 255, 0));
        }
        texture->SetPixels(colors);
        return Sprite::Create(texture);
    }
    // The mask takes its shape from the disc. In a rectangle of 80 units a texel is 1.25 units
    // wide, so the radius is 38.75 and the corners are cut off.
    SceneObject& AddMask(const Rectangle& place) {
        SceneObject& object = Add("Round", place);
        AddImage(object, {0, 0, 1, 1}).SetSprite(Disc());
        object.AddComponent<Mask>();
        return object;
    }

    static constexpr int screenLayer = 5;
    // The colours to expect at a point: the black of the camera, the green of the effects, and the
    // blue and red that the tests give to their images.
    static inline const Color32 nothing{0, 0, 0}, effect{0, 255, 0}, picture{0, 0, 255}, count{255, 0, 0};
    Ref<OptimizeShaderKeywordAsset> keywords = MakeAsset<OptimizeShaderKeywordAsset>();
    Ref<AssetBundle> bundle;
    Ref<Material> green;
    std::vector<Color32> pixels;
};

TEST_F(UIEffectTest, ItIsDrawnInTheOrderOfTheTree) {
    canvas->SetSortingOrder(100);
    AddImage(Add("Icon", {100, 100, 80, 80}), {0, 0, 1, 1});
    // The three rectangles are shifted by 20 each, so x = 110 meets the icon alone, 130 the icon
    // and the effect, and 150 all three. The topmost colour tells who was drawn last.
    UIEffect& sparkle = AddEffect(canvas->owner, {120, 100, 80, 80});
    SceneObject& label = Add("Count", {140, 100, 80, 80});
    AddImage(label, {1, 0, 0, 1});
    label.AddComponent<UIOverrideOrder>();
    label.SetLayer(screenLayer);
    Draw();
    EXPECT_EQ(At(110, 140), picture);
    EXPECT_EQ(At(130, 140), effect);
    EXPECT_EQ(At(150, 140), count);
    EXPECT_EQ(PartOf(sparkle).owner.GetLayer(), static_cast<int>(GameLayers::UIEffect1));

    // The next screen lies over all of it.
    Canvas& next = AddCanvas("Message", nullptr);
    next.owner.SetLayer(screenLayer);
    next.SetMode(CanvasMode::Camera);
    next.SetWorldCamera(canvas->GetWorldCamera());
    next.SetSortingOrder(160);
    // The box covers y from 130 to 150. The points at y = 140 therefore turn blue, while (130,
    // 110) lies above or below the strip and still shows the effect.
    AddImage(Add("Box", next.owner, {100, 130, 200, 20}), {0, 0, 1, 1});
    Draw();
    EXPECT_EQ(At(130, 140), picture);
    EXPECT_EQ(At(150, 140), picture);
    EXPECT_EQ(At(130, 110), effect);
}

TEST_F(UIEffectTest, ItsRenderersShareTheOrdersThatItGets) {
    SceneObject& object = Add("Sparkle", {0, 0, 10, 10});
    std::vector<MeshRenderer*> parts;
    // Two parts share the order 0 and one has 5, so there are two distinct orders to map, and the
    // gap between them should close.
    for (const int order : {0, 5, 0}) {
        parts.push_back(SceneObject::Create("Part", &object).AddComponent<MeshRenderer>());
        parts.back()->sortingOrder = order;
    }
    UIEffect& sparkle = *object.AddComponent<UIEffect>();
    sparkle.orderOffset = 10;
    const auto orders = [&](int first, int most) {
        // Starts at a value that is no valid result, so an output that was not written would be
        // noticed.
        int taken = -1;
        sparkle.SetOverrideOrder(first, 60, most, taken);
        // Listed by original order, 0, 0 and 5, rather than by creation.
        return std::array{parts[0]->sortingOrder, parts[2]->sortingOrder, parts[1]->sortingOrder, taken};
    };
    // 41 plus the offset 10 gives 51 for both parts of order 0, and the part of order 5 gets the
    // next one, 52.
    EXPECT_EQ(orders(41, 99), (std::array{51, 51, 52, 1}));
    // With 99 as the limit, 120 and 121 are both cut to 98. With the offset 10 that is 108, so the
    // distinction between the parts is lost but the band is not exceeded.
    EXPECT_EQ(orders(120, 99), (std::array{108, 108, 108, 1})) << "a full band";
    Destroy(&parts[0]->owner);
    Destroy(&parts[2]->owner);
    // Destroy is deferred, so the two renderers have to be really gone before the next orders are
    // given out.
    FinishDestroys();
    int taken = -1;
    sparkle.SetOverrideOrder(41, 60, 99, taken);
    // The remaining part keeps the second place, 52, and does not move up to 51 although nothing
    // uses the first place now.
    EXPECT_EQ(parts[1]->sortingOrder, 52);
}

TEST_F(UIEffectTest, ItFadesWithItsCanvasGroups) {
    SceneObject &window = Add("Window", {0, 0, 400, 300}), &panel = Add("Panel", window, {0, 0, 400, 300});
    auto& outer = *window.AddComponent<CanvasGroup>();
    auto& inner = *panel.AddComponent<CanvasGroup>();
    UIEffect& sparkle = AddEffect(panel, {100, 100, 80, 80});
    Draw();
    EXPECT_EQ(At(140, 140).g, 255);
    EXPECT_EQ(CloneOf(sparkle).name, green->name) << "it needs no materials of its own yet";
    inner.SetAlpha(0.5f);
    Draw();
    // The effect is blended over black, so its green shows the opacity directly: 0.5 * 255 is
    // about 128. With both groups at 0.5 it is 0.25 * 255, about 64.
    EXPECT_NEAR(At(140, 140).g, 128, 1);
    outer.SetAlpha(0.5f);
    Draw();
    EXPECT_NEAR(At(140, 140).g, 64, 1);
    // A disabled group no longer counts, although its alpha is still 0.5. With the outer one back
    // at 1 the effect is opaque again.
    inner.SetEnabled(false);
    outer.SetAlpha(1);
    Draw();
    EXPECT_EQ(At(140, 140).g, 255);
    // Fading must happen on a material of the effect's own. Written to the shared one, it would
    // fade other users of `green` too.
    EXPECT_EQ(green->GetFloat("_AlphaMultiplier"), 1) << "others show it as it was";
}

TEST_F(UIEffectTest, ARectangleCutsItAndAScrollHidesIt) {
    SceneObject &list = Add("List", {100, 100, 100, 100}), &content = Add("Content", list, {0, 0, 100, 100});
    list.AddComponent<RectMask2D>();
    // The effect covers x from 150 to 230 and the list ends at 200, so 199 is the last green
    // pixel.
    UIEffect& sparkle = AddEffect(content, {50, 0, 80, 80});
    Draw();
    EXPECT_EQ(At(199, 140), effect);
    EXPECT_EQ(At(200, 140), nothing);
    // List and effect move together by 30, so the cut has to follow to x = 170 although the effect
    // has kept its place within the list.
    RectOf(list).SetAnchoredPosition(RectOf(list).GetAnchoredPosition() + Vector2(-30, 0));    // the window slides
    Draw();
    EXPECT_EQ(At(169, 140), effect);
    EXPECT_EQ(At(170, 140), nothing);

    const Vector2 place = RectOf(content).GetAnchoredPosition();
    // This moves the effect wholly out of the list's rectangle. Its renderer is then switched off
    // rather than clipped to nothing, and has to come back on its return.
    RectOf(content).SetAnchoredPosition(place + Vector2(0, 200));
    Draw();
    EXPECT_FALSE(PartOf(sparkle).IsEnabled());
    RectOf(content).SetAnchoredPosition(place);
    Draw();
    EXPECT_TRUE(PartOf(sparkle).IsEnabled());
    EXPECT_EQ(At(169, 140), effect);

    // Without a second argument the effect keeps its place on the screen, x from 120 to 200, so
    // pixel 170 turns green once the list no longer cuts it.
    sparkle.owner.SetParent(&canvas->owner);
    Draw();
    EXPECT_EQ(At(170, 140), effect) << "nothing cuts it there";

    SceneObject& closed = Add("Closed", {0, 0, 400, 300});
    closed.SetActive(false);
    // The rectangle is measured from the centre of the canvas: x = -200 is the left edge of the
    // screen, and a width of 60 puts the cut at pixel 60. It is set before the effect has ever
    // been active and must survive its activation.
    AddEffect(closed, {20, 20, 80, 80}).SetClipRect({-200, -150, 60, 300}, true);
    closed.SetActive(true);
    Draw();
    EXPECT_EQ(At(59, 60), effect);
    EXPECT_EQ(At(60, 60), nothing) << "cut by a script while its window was closed";
}

TEST_F(UIEffectTest, ItIsClippedAfterMovingWhileDisabled) {
    Canvas& old = AddCanvas("Old", nullptr);
    old.SetMode(CanvasMode::Camera);
    old.SetWorldCamera(SceneObject::Create("Old camera").AddComponent<Camera>());
    UIEffect& sparkle = AddEffect(old.owner, {0, 0, 80, 80});
    Draw();
    // From here on the effect is inactive, so it must look up its canvas and its clipping anew
    // when it is switched on instead of relying on what it knew here.
    sparkle.owner.SetActive(false);
    SceneObject& list = Add("List", {100, 100, 100, 100});
    list.AddComponent<RectMask2D>();
    sparkle.owner.SetParent(&list, false);
    // The position is that of the centre, so in the list at x = 100 the effect covers 150 to 230
    // and is cut at 200.
    RectOf(sparkle.owner).SetAnchoredPosition({90, 40});
    // The old camera and canvas are given up before the effect wakes, so anything it still held of
    // them would be stale.
    Destroy(&old.GetWorldCamera()->owner);
    Destroy(&old.owner);
    sparkle.owner.SetActive(true);
    Draw();
    EXPECT_EQ(At(199, 140), effect);
    EXPECT_EQ(At(200, 140), nothing);
}

TEST_F(UIEffectTest, ARoundMaskCutsItAndLeavesNoMark) {
    SceneObject& round = AddMask({100, 100, 80, 80});
    // It extends 20 units beyond the mask on each side and covers x and y from 80 to 200. Thus
    // (90, 140) shows whether the mask cuts it.
    UIEffect& sparkle = AddEffect(round, {-20, -20, 120, 120}, true);
    // The mask of a later screen shows a part of a picture that extends over the first mask.
    Canvas& later = AddCanvas("Later", nullptr);
    later.owner.SetLayer(screenLayer);
    later.SetMode(CanvasMode::Camera);
    later.SetWorldCamera(canvas->GetWorldCamera());
    later.SetSortingOrder(60);
    // The second mask is a small square from 130 to 140, while its picture covers 100 to 200. If
    // the first mask left its stencil behind, red could also appear at (150, 150).
    SceneObject& window = Add("Window", later.owner, {130, 130, 10, 10});
    AddImage(window, {1, 0, 0, 1});
    window.AddComponent<Mask>();
    AddImage(Add("Picture", window, {-30, -30, 100, 100}), {1, 0, 0, 1});
    Draw();
    EXPECT_EQ(At(135, 135), count);
    EXPECT_EQ(At(150, 150), effect);
    EXPECT_EQ(At(104, 104), nothing) << "a corner of the disc's rectangle";
    EXPECT_EQ(At(90, 140), nothing);

    // Without mask support the effect fills its whole rectangle, yet the later screen must still
    // cover it at (135, 135).
    sparkle.SetIsSupportMask(false);
    Draw();
    EXPECT_EQ(At(90, 140), effect);
    EXPECT_EQ(At(135, 135), count);
    sparkle.SetIsSupportMask(true);
    Draw();
    EXPECT_EQ(At(90, 140), nothing);
    EXPECT_EQ(At(150, 150), effect);

    // The graphic builds its material again, and the effect must still match the stencil of the
    // mask afterwards.
    round.GetComponent<Graphic>()->MarkMaterialDirty();    // as after a change of its picture
    Draw();
    EXPECT_EQ(At(150, 150), effect);
    round.GetComponent<Mask>()->SetEnabled(false);
    Draw();
    EXPECT_EQ(At(90, 140), effect) << "nothing cuts it now";
    round.GetComponent<Mask>()->SetEnabled(true);
    Draw();
    EXPECT_EQ(At(90, 140), nothing);
    sparkle.owner.SetParent(&canvas->owner);
    Draw();
    EXPECT_EQ(At(90, 140), effect) << "it has left the mask";
}

TEST_F(UIEffectTest, EffectsUnderOneMaskShareItsClearMask) {
    SceneObject& round = AddMask({100, 100, 80, 80});
    // Draws first, so that clear masks that are no longer needed have time to go before they are
    // counted.
    const auto cleaners = [&] {
        Draw();
        return round.GetComponentsInChildren<ClearMaskGraphic>(true).size();
    };
    UIEffect &first = AddEffect(round, {0, 0, 40, 80}, true), &second = AddEffect(round, {40, 0, 60, 80}, true);
    EXPECT_EQ(cleaners(), 1u);
    EXPECT_EQ(At(130, 140), effect);
    EXPECT_EQ(At(160, 140), effect);
    SceneObject& otherMask = AddMask({200, 100, 80, 80});
    // With `false` the effect keeps its local place and moves along to the other mask, now
    // covering x from 200 to 240.
    first.owner.SetParent(&otherMask, false);
    EXPECT_EQ(cleaners(), 1u) << "the second still needs it";
    EXPECT_EQ(otherMask.GetComponentsInChildren<ClearMaskGraphic>(true).size(), 1u);
    EXPECT_EQ(At(160, 140), effect);
    EXPECT_EQ(At(230, 140), effect);
    first.owner.SetParent(&round, false);
    second.owner.SetActive(false);
    first.owner.SetActive(false);
    // The stencil of the mask is to be cleared by one side: by the graphic's own pop material if
    // no ClearMaskGraphic is left, or else by the ClearMaskGraphic, and then there is no pop
    // material. Either outcome is accepted.
    EXPECT_EQ(round.GetComponent<Graphic>()->GetRenderer().GetPopMaterialCount(), cleaners() == 0 ? 1 : 0);
}

TEST_F(UIEffectTest, AMaskOnACanvasOfItsOwnHasItsOwnClearMask) {
    SceneObject &outer = AddMask({100, 100, 120, 120}), &lifted = Add("Lifted", outer, {40, 0, 80, 80});
    lifted.SetLayer(screenLayer);
    lifted.AddComponent<UIOverrideOrder>();
    SceneObject& inner = Add("Inner", lifted, {0, 0, 80, 80});
    AddImage(inner, {0, 0, 1, 1}).SetSprite(Disc());
    inner.AddComponent<Mask>();
    Draw();
    // The inner mask gets its clear mask first. The outer one then has a ClearMaskGraphic
    // somewhere below it already, but on another canvas, and must not take it for its own.
    AddEffect(inner, {0, 0, 40, 40}, true);
    AddEffect(outer, {0, 0, 40, 40}, true);
    // A clear mask has to be the last child, so that it is drawn after whatever the mask cuts.
    for (const SceneObject* mask : {&inner, &outer})
        EXPECT_TRUE(mask->GetChildren().back()->GetComponent<ClearMaskGraphic>()) << mask->name;
}

TEST_F(UIEffectTest, ItMovesInAPausedGameOnlyIfItIgnoresTheTimeScale) {
    const auto play = [&](bool ignoresTimeScale) {
        SceneObject& object = Add("Sparkle", {0, 0, 10, 10});
        object.AddComponent<ParticleSystemRenderer>();
        ParticleSystem& system = *object.AddComponent<ParticleSystem>();
        system.rate = 0;
        system.isLooping = false;
        system.duration = 1;
        system.life = {1, 1};
        // With a rate of 0 this burst is the sole source: one particle at time 0 that lives for
        // one second.
        system.bursts = {{0, 1}};
        object.AddComponent<UIEffect>()->IsIgnoreTimeScale = ignoresTimeScale;
        for (int i = 0; i < 3; ++i) Step();
        return &system;
    };
    Clock::SetStep(0.1);
    // The second call also steps the first system, so `still` is about 0.6 s old and `moving` 0.3
    // s. Both particles are within their life of 1 s.
    ParticleSystem &still = *play(false), &moving = *play(true);
    ASSERT_EQ(still.GetParticles().size(), 1u);
    ASSERT_EQ(moving.GetParticles().size(), 1u);
    Clock::SetScale(0);
    // One step passes after the pause before the ages are noted, so they are measured with the new
    // scale in force.
    Step();
    const float stillAt = still.GetParticles()[0].part, movingAt = moving.GetParticles()[0].part;
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(still.GetParticles()[0].part, stillAt);
    ASSERT_EQ(moving.GetParticles().size(), 1u);
    // Three steps of 0.1 s are 0.3 of a life of one second, despite the time scale of 0.
    EXPECT_NEAR(moving.GetParticles()[0].part, movingAt + 0.3f, 0.01f);
    // Three more seconds outlast both the particle and the duration of the system, so a second
    // burst would show here.
    for (int i = 0; i < 30; ++i) Step();
    EXPECT_TRUE(moving.GetParticles().empty()) << "it must not start again";
}

TEST_F(UIEffectTest, AnUnchangedEffectCostsNothing) {
    SceneObject& list = Add("List", {100, 100, 100, 100});
    list.AddComponent<RectMask2D>();
    UIEffect& cut = AddEffect(list, {50, 0, 80, 80});
    UIEffect& masked = AddEffect(AddMask({100, 200, 80, 80}), {0, 0, 80, 80}, true);
    Draw();
    const auto versions = [&] {
        return std::pair(CloneOf(cut).properties.GetVersion(), CloneOf(masked).properties.GetVersion());
    };
    const auto before = versions();
    const int allocations = CountAllocations();
    // After Draw the scene is settled, so a further step must neither allocate nor write to the
    // properties of the clipped and the masked material, even with equal values.
    Step();
    EXPECT_EQ(CountAllocations(), allocations);
    EXPECT_EQ(versions(), before);
}

TEST_F(UIEffectTest, WindowsLeaveNothingBehind) {
    const auto visit = [&] {
        SceneObject& window = AddMask({100, 100, 100, 100});
        AddEffect(window, {0, 0, 80, 80}, true);
        UIEffect& faded = AddEffect(window, {0, 0, 80, 80}, true);
        // The fading makes this effect need a material that differs from that of its neighbour, so
        // its release is covered too.
        faded.owner.AddComponent<CanvasGroup>()->SetAlpha(0.5f);
        Draw();
        Destroy(&window);
        Draw();
        for (int i = 0; i < 5; ++i) Step();    // materials are released one by one
        // Pooled materials are kept for later use and would look like leaks, so they are taken off
        // the count of living objects.
        return std::array{Object::CountAlive() - MaterialDatas::GetMaterialPoolCount(), MaterialDatas::GetUsingMaterialCount(),
                          static_cast<int>(StencilMaterials::Count()), static_cast<int>(Canvas::All().size())};
    };
    // The first visit fills pools and caches, so the second one supplies the counts that the
    // others must repeat.
    visit();
    const auto first = visit();
    for (int i = 0; i < 50; ++i) ASSERT_EQ(visit(), first) << i;
}

TEST_F(UIEffectTest, AnyObjectOfTheScreenMayBeDestroyedInAnyFrame) {
    // The seed is fixed, so a failure comes back with the same sequence of steps.
    std::minstd_rand dice(3);
    for (int round = 0; round < 60; ++round) {
        Canvas& screen = AddCanvas("Screen", nullptr);
        screen.SetMode(CanvasMode::Camera);
        Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
        camera.isOrthographic = true;
        screen.SetWorldCamera(&camera);
        auto* scaler = screen.owner.AddComponent<CanvasScaler>();
        SceneObject &list = Add("List", screen.owner, {0, 0, 200, 200}), &window = Add("Window", list, {0, 0, 100, 100});
        auto* rectMask = list.AddComponent<RectMask2D>();
        Image& image = AddImage(window);
        auto* mask = window.AddComponent<Mask>();
        std::vector<Ref<Object>> victims = {&screen,  &camera, scaler, &list,         &window,
                                            rectMask, &image,  mask,   &screen.owner, &camera.owner};
        // The null entry stands for the root of the scene. The fixture's canvas may receive
        // objects but is itself neither moved nor destroyed.
        std::vector<Ref<SceneObject>> places = {&list, &window, &screen.owner, &canvas->owner, nullptr};
        for (int i = 0; i < 3; ++i) {
            UIEffect& sparkle = AddEffect(window, {0, 0, 50, 50}, dice() % 2);
            victims.insert(victims.end(), {&sparkle, &sparkle.owner, &PartOf(sparkle), &PartOf(sparkle).owner});
            places.emplace_back(&sparkle.owner);
        }
        for (int i = 0; i < 12; ++i) {
            if (dice() % 2) Step();
            // Clear masks appear while the frames run, so they are looked up here and join the
            // victims, where one may be listed several times.
            if (places[1])
                if (auto* cleaner = places[1]->GetComponentInChildren<ClearMaskGraphic>(true))
                    victims.emplace_back(&cleaner->owner);
            const Ref<Object> victim = victims[dice() % victims.size()];
            const Ref<SceneObject> place = places[dice() % places.size()], other = places[dice() % places.size()];
            // One time in three something is destroyed. Otherwise an object is moved, unless it is
            // gone, is the shared canvas, or would end up below itself, which would make a cycle.
            if (dice() % 3 == 0)
                Destroy(victim.Get());
            else if (place && place != Ref<SceneObject>(&canvas->owner) && place != other && !(other && other->IsChildOf(*place)))
                place->SetParent(other.Get(), dice() % 2);
        }
        // There is no picture to compare: the test passes if updating and rendering get through
        // whatever is left of the screen.
        Step();
        Graphics::Render();
        for (const Ref<SceneObject>& place : places)
            if (place && place != Ref<SceneObject>(&canvas->owner)) Destroy(place.Get());
        Step();
    }
}

// After random changes, a screen looks like one that was built in this state.
TEST_F(UIEffectTest, AnyCourseOfChangesLooksLikeANewScreen) {
    SceneObject* screen = nullptr;
    // The starting values describe what `build` creates, so the first screen and the state agree
    // before any change.
    struct State {
        bool isRoundMask = true, isInMask = true, isSupportMask = true, isActive = true;
        float alpha = 1, x = 0;
    } state;
    SceneObject *mask = nullptr, *list = nullptr;
    UIEffect* sparkle = nullptr;
    const auto build = [&] {
        screen = &Add("Screen", {0, 0, 400, 300});
        screen->AddComponent<CanvasGroup>();
        list = &Add("List", *screen, {50, 50, 200, 100});
        list->AddComponent<RectMask2D>();
        mask = &Add("Round", *list, {20, 10, 80, 80});
        AddImage(*mask, {0, 0, 1, 1}).SetSprite(Disc());
        mask->AddComponent<Mask>();
        sparkle = &AddEffect(*mask, {-20, -20, 120, 120}, true);
    };
    // Brings the current screen to `state`. It serves the changed and the new screen alike, so a
    // difference in their pictures must come from what happened before.
    const auto apply = [&] {
        screen->GetComponent<CanvasGroup>()->SetAlpha(state.alpha);
        mask->GetComponent<Mask>()->SetEnabled(state.isRoundMask);
        SceneObject* parent = state.isInMask ? mask : list;
        // With `false` the effect keeps its local position, so its place depends on the present
        // parent and not on the path it took.
        if (sparkle->owner.GetParent() != parent) sparkle->owner.SetParent(parent, false);
        sparkle->SetIsSupportMask(state.isSupportMask);
        sparkle->owner.SetActive(state.isActive);
        // The centre (60, 50) is that of the rectangle {20, 10, 80, 80} in `build`, so x = 0
        // leaves the mask where it was.
        RectOf(*mask).SetAnchoredPosition({60 + state.x, 50});
    };
    build();
    std::minstd_rand dice(7);
    for (int round = 0; round < 25; ++round) {
        for (int change = 0; change < 4; ++change) {
            switch (dice() % 6) {
                case 0:
                    state.isRoundMask = !state.isRoundMask;
                    break;
                case 1:
                    state.isInMask = !state.isInMask;
                    break;
                case 2:
                    state.isSupportMask = !state.isSupportMask;
                    break;
                case 3:
                    state.isActive = !state.isActive;
                    break;
                case 4:
                    state.alpha = static_cast<float>(dice() % 3) / 2;
                    break;
                default:
                    // The list is 200 wide and the mask starts at 20 in it, so from 180 on the
                    // mask has left the list and nothing is to be seen.
                    state.x = static_cast<float>(dice() % 300);
                    break;
            }
            apply();
            // Without a step the next change falls into the same frame, so combinations within one
            // frame are tried as well.
            if (dice() % 2) Step();
        }
        Draw();
        // A copy, since the next Draw overwrites `pixels`.
        const std::vector<Color32> changed = pixels;
        SceneObject* const old = screen;
        SceneObject* const oldMask = std::exchange(mask, nullptr);
        SceneObject* const oldList = list;
        UIEffect* const oldSparkle = sparkle;
        // The old screen is hidden but kept, so the second picture shows the new one alone.
        old->SetActive(false);
        build();
        apply();
        Draw();
        // Comparing to a bool keeps a failure from printing two lists of 120000 pixels. The state
        // is printed instead.
        ASSERT_EQ(pixels == changed, true) << "round " << round << ": mask " << state.isRoundMask << ", inside " << state.isInMask
                                           << ", supports " << state.isSupportMask << ", active " << state.isActive << ", alpha "
                                           << state.alpha << ", x " << state.x;
        // The new screen has to be gone at once, before the old one is shown again. The next round
        // goes on with the old one, so its history grows over the 25 rounds.
        DestroyNow(screen);
        screen = old;
        mask = oldMask;
        list = oldList;
        sparkle = oldSparkle;
        screen->SetActive(true);
    }
}

}    // namespace
}    // namespace client
