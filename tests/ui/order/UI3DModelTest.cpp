/*
 * Tests a stage that shows 3D figures between the pictures of a UI screen. A figure is hung below
 * the stage and announced with `OnAddSceneObject`; the stage then changes the layers, sorting
 * orders and materials of its parts, and undoes this when they leave or the stage goes off.
 * `Frame` drives the engine one step, since orders, clip rectangles and changes made behind the
 * stage's back are taken up during frames, while grey, removal and switching off work at once.
 * Most tests compare a part's state before, during and after its stay. The last test covers the
 * components that turn pictures grey.
 */
#include "ui/order/UI3DModel.h"

#include <random>

#include "assets/pools/materials/MaterialMgr.h"
#include "core/util/GameLayers.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "render/kernel/SRPScheduler.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "render/optimize/SRPEffect.h"
#include "support/AllocationCounter.h"
#include "support/MaterialsFixture.h"
#include "ui/order/OverrideOrderGroupMgr.h"
#include "ui/order/UIGrey.h"

namespace client {
namespace {

/// A stage for figures in the middle of a screen, and figures of cubes with materials of the database.
class UI3DModelTest : public MaterialsFixture {
protected:
    UI3DModelTest() {
        keywords = MakeAsset<OptimizeShaderKeywordAsset>();
        // The keys are bits that can be combined in a material's effect value, so grey and cut
        // together give 3.
        keywords->keywords = {{gray, "NormalGray"}, {cut, "Mask_ClipRect"}};
        keywords->OnLoaded();
        camera = SceneObject::Create("Camera").AddComponent<Camera>();
        camera->isOrthographic = true;
        camera->GetTransform().SetPosition({0, 0, -100});
        canvas = SceneObject::Create("Screen").AddComponent<Canvas>();
        canvas->SetMode(CanvasMode::Camera);
        canvas->SetWorldCamera(camera);
        // With the screen at 40, the first order for a part is 41, and the default interval of 60
        // ends at 99.
        canvas->SetSortingOrder(40);
        canvas->owner.AddComponent<CanvasScaler>();
        window = &SceneObject::Create("Window", &canvas->owner);
        window->AddComponent<RectTransform>();
        model = SceneObject::Create("Stage", window).AddComponent<UI3DModel>();
        // The figure starts outside the stage, so a test can prepare its parts before `Enter`.
        figure = &SceneObject::Create("Figure");
    }
    ~UI3DModelTest() override {
        // The objects go first, while the order manager and the keyword asset are still there for
        // whatever they undo on their way out.
        Scene::Clear();
        OverrideOrderGroupMgr::Instance().OnGameStop();
        OptimizeShaderKeywordAsset::ClearInstance();
    }

    // `order` is the part's own order within the figure, which the stage later replaces with one
    // that fits the screen.
    Renderer& AddPart(Id material, int order = 0, int layer = GameLayers::Default) {
        SceneObject& part = SceneObject::Create("Part", figure);
        part.SetLayer(layer);
        Renderer& renderer = *part.AddComponent<MeshRenderer>();
        renderer.SetMaterial(MaterialDatas::GetSharedMaterial(material));
        renderer.sortingOrder = order;
        return renderer;
    }
    // The stage must be the parent before it is told of the figure; the frame afterwards hands out
    // the orders.
    void Enter() {
        figure->SetParent(&model->owner);
        model->OnAddSceneObject(figure);
        Frame();
    }
    // The order manager runs before the UI update, and objects due for destruction go last, when
    // nothing in this frame will use them any more.
    static void Frame(double seconds = 0.05) {
        Pass(1, seconds);
        SRPScheduler::Instance().Update();
        FrameCalls::RunFrame();
        OverrideOrderGroupMgr::Instance().Update();
        UI::Update();
        FinishDestroys();
    }
    static int EffectsOf(const Renderer& renderer) { return renderer.GetMaterial()->GetInt("_PostEffectType"); }
    static int QueueOf(const Renderer& renderer) { return renderer.GetMaterial()->GetRenderQueue(); }

    static constexpr int gray = 1, cut = 2;
    Ref<OptimizeShaderKeywordAsset> keywords;
    Ref<Camera> camera;
    Ref<Canvas> canvas;
    Ref<UI3DModel> model;
    SceneObject *window, *figure;
};

TEST_F(UI3DModelTest, PartsKeepTheirOrderAndParticlesLieOverThem) {
    Renderer& sparks = AddPart(Glass);
    sparks.owner.AddComponent<ParticleSystem>();
    Renderer& hat = AddPart(Stone, 1);
    Renderer &body = AddPart(Stone), &cloak = AddPart(Roof);
    Enter();
    // Own orders 0 and 1 become 41 and 42. The particles have order 0 as well, but they come after
    // every solid part and get 43.
    EXPECT_EQ((std::vector{body.sortingOrder, cloak.sortingOrder, hat.sortingOrder, sparks.sortingOrder}),
              (std::vector{41, 41, 42, 43}));
    int steps = 0;
    // Three orders are needed, so two steps are reported after the first. From 98 there is no room
    // for them below 99, so all parts are pressed onto 98.
    model->SetOverrideOrder(98, 60, 99, steps);
    EXPECT_EQ(steps, 2);
    EXPECT_EQ((std::vector{body.sortingOrder, hat.sortingOrder, sparks.sortingOrder}), (std::vector{98, 98, 98}))
        << "one below the top";
}

TEST_F(UI3DModelTest, PartsThatLeaveGetTheirLayersAndMaterialsBack) {
    Renderer &body = AddPart(Stone), &glass = AddPart(Glass);
    // A part already on the terrain layer is left alone: its layer and its queue of 2450 are the
    // same at the end.
    Renderer& ground = AddPart(Roof, 0, GameLayers::UI3DTerrain);
    const Ref<Material> shared = glass.GetMaterial();
    Enter();
    EXPECT_EQ(body.owner.GetLayer(), GameLayers::UI3D);
    EXPECT_EQ(QueueOf(body), 3000);
    // Glass is already in queue 3000, so it keeps the shared material until an effect has to be
    // written. Grey then forces a clone, as writing to the shared one would change its other
    // users.
    EXPECT_EQ(glass.GetMaterial(), shared) << "it needs no clone";
    model->SetIsGrey(true);
    EXPECT_EQ(EffectsOf(body), gray);
    EXPECT_EQ(EffectsOf(glass), gray);
    EXPECT_NE(glass.GetMaterial(), shared);

    const auto expectBack = [&] {
        EXPECT_EQ(body.owner.GetLayer(), GameLayers::Default);
        EXPECT_EQ((std::vector{QueueOf(body), QueueOf(glass), EffectsOf(body), EffectsOf(glass)}),
                  (std::vector{2000, 3000, 0, 0}));
        EXPECT_EQ(body.sortingOrder, 0);
    };
    model->OnRemoveSceneObject(figure);
    expectBack();
    model->OnAddSceneObject(figure);
    // Grey belongs to the stage, not to the figure, so a figure added later turns grey without
    // another call.
    EXPECT_EQ(EffectsOf(body), gray);
    // Here the stage has to find out by itself that the figure is gone, which is why frames pass
    // before the check.
    figure->SetParent(nullptr);    // without a call of `OnRemoveSceneObject`
    Frame();
    Frame();
    expectBack();
    Enter();
    EXPECT_EQ(QueueOf(body), 3000);
    // No frame passes between switching the screen off and the check: the parts must be restored
    // at once.
    canvas->owner.SetActive(false);
    expectBack();
    canvas->owner.SetActive(true);
    EXPECT_EQ(EffectsOf(body), 0) << "grey ends with the screen";
    EXPECT_EQ(QueueOf(body), 3000);
    EXPECT_EQ(ground.owner.GetLayer(), GameLayers::UI3DTerrain);
    EXPECT_EQ(QueueOf(ground), 2450);
    // Null is accepted by both calls and does nothing that would end the test.
    model->OnAddSceneObject(nullptr);
    model->OnRemoveSceneObject(nullptr);
}

TEST_F(UI3DModelTest, AFigureWithOtherClothesIsDrawnToo) {
    Renderer& body = AddPart(Stone);
    Enter();
    // The new material comes with queue 2450, so 3000 afterwards shows that the stage has taken up
    // the replacement.
    MaterialMgr::Instance().SetSharedMaterial(&body, MaterialDatas::GetSharedMaterial(Roof));
    // A longer frame than usual, so that enough time passes for the stage to notice the other
    // material.
    Frame(0.2);
    EXPECT_EQ(QueueOf(body), 3000);
    MaterialMgr::Instance().ResumeSharedMaterials(&body);
    MaterialMgr::Instance().GetClonedMaterials(&body);    // as an effect on the figure does
    Frame(0.2);
    EXPECT_EQ(QueueOf(body), 3000);
}

TEST_F(UI3DModelTest, AnEffectOnAFigureWaitsUntilAllOfItShows) {
    Publish("effects/fire", {{"small.template"}});
    const auto frames = [] {
        // Fifteen frames of 0.05 seconds leave 0.75 seconds for the effect to load and show.
        for (int i = 0; i < 15; ++i) Frame();
    };
    Renderer& body = AddPart(Stone);
    auto& attach = *figure->AddComponent<SceneObjectAttach>();
    attach.SetBundleName("effects/fire");
    attach.SetAssetName("small");
    // One renderer that is forced off is enough to hold back the effect on the whole figure.
    body.isForcedOff = true;    // a part of it is not loaded yet
    Enter();
    frames();
    EXPECT_EQ(Probe::enabled, 0);
    body.isForcedOff = false;
    frames();
    EXPECT_EQ(Probe::enabled, 1);

    body.isForcedOff = true;
    // Announcing the same figure again makes the stage wait anew, and the effect that already
    // showed is hidden.
    model->OnAddSceneObject(figure);
    frames();
    EXPECT_EQ(Probe::enabled, 0);
    model->OnRemoveSceneObject(figure);
    figure->SetParent(nullptr);
    // The body is still forced off, so the effect can only show because the figure is no longer on
    // a stage.
    frames();
    EXPECT_EQ(Probe::enabled, 1) << "outside it shows as ever";
    DestroyNow(figure);
}

TEST_F(UI3DModelTest, EffectsAreCompleteWhileTheirScreenIsShown) {
    Renderer& sparks = AddPart(Glass);
    sparks.renderingLayers = static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInPQ);
    auto& effect = *figure->AddComponent<SRPEffect>();
    effect.cullingRendererList = {{&sparks, 1}};
    effect.SetQualityLevel(static_cast<int>(SRPQualityLevel::Low));
    // Low quality has to switch the sparks off first, otherwise seeing them on the stage would
    // prove nothing.
    ASSERT_TRUE(sparks.isForcedOff);
    Enter();
    EXPECT_FALSE(sparks.isForcedOff);
    canvas->owner.SetActive(false);
    canvas->owner.SetActive(true);
    EXPECT_FALSE(sparks.isForcedOff) << "shown again";
    model->OnRemoveSceneObject(figure);
    // On removal the quality level applies again, without a frame in between.
    EXPECT_TRUE(sparks.isForcedOff) << "back in the world";
}

TEST_F(UI3DModelTest, AMaskCutsItWhereverItMovesAndAfterAResize) {
    auto& rect = static_cast<RectTransform&>(window->GetTransform());
    rect.SetSizeDelta({100, 60});
    auto* mask = window->AddComponent<RectMask2D>();
    Renderer& body = AddPart(Stone);
    model->SetIsSupportClip(true);
    Enter();
    // Works out the expected rectangle anew from the window's corners as the camera sees them: the
    // lower left in x and y, the upper right in z and w, in pixels.
    const auto expectCut = [&](const char* when) {
        EXPECT_EQ(EffectsOf(body), cut) << when;
        const std::array<Vector3, 4> corners = rect.GetWorldCorners();
        const Vector3 low = camera->WorldToScreen(corners[0]), high = camera->WorldToScreen(corners[2]);
        const Vector4 clip = body.GetMaterial()->GetVector("_ClipRect");
        EXPECT_LT(glm::distance(clip, Vector4(low.x, low.y, high.x, high.y)), 0.01f) << when;
    };
    expectCut("at first");
    model->SetIsGrey(true);
    // Both bits are set at once, and taking grey away must leave the cut in place.
    EXPECT_EQ(EffectsOf(body), cut | gray);
    model->SetIsGrey(false);
    rect.SetAnchoredPosition({30, 10});
    Frame();
    expectCut("moved");
    canvas->owner.GetComponent<CanvasScaler>()->referenceResolution = {400, 300};
    // Two frames, as the new scale has to reach the window before the stage can read its corners.
    Frame();
    Frame();
    expectCut("resized");
    const int width = Screen::GetWidth(), height = Screen::GetHeight();
    // The rectangle is in pixels, so it must be renewed even though the shape of the screen stays
    // the same.
    Screen::Resize(2 * width, 2 * height);
    Frame();
    Frame();
    expectCut("of the same shape with more pixels");
    Screen::Resize(width, height);
    // No frame has passed since the screen got its old size back, so the stage must also pick that
    // up when it returns.
    model->SetEnabled(false);
    model->SetEnabled(true);
    Frame();
    expectCut("off and on");
    mask->SetEnabled(false);
    Frame();
    EXPECT_EQ(EffectsOf(body), 0) << "no mask";
    mask->SetEnabled(true);
    Frame();
    expectCut("the mask is back");
    model->SetIsSupportClip(false);
    EXPECT_EQ(EffectsOf(body), 0);
    // The stage has followed this mask, and the frame after its destruction must not touch it.
    DestroyNow(mask);
    Frame();
}

TEST_F(UI3DModelTest, NothingIsWrittenOrAllocatedWhileNothingChanges) {
    AddPart(Stone);
    window->AddComponent<RectMask2D>();
    model->SetIsSupportClip(true);
    Enter();
    // The first frames may still create clones and fill buffers; counting starts when things have
    // settled.
    for (int i = 0; i < 5; ++i) Frame();
    const int before = CountAllocations();
    for (int i = 0; i < 10; ++i) {
        // The steps are spelled out instead of calling `Frame`, so the count covers frame calls,
        // orders and UI, without the scheduler or the destruction of objects.
        Clock::Advance(0.05);
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        OverrideOrderGroupMgr::Instance().Update();
        UI::Update();
    }
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(UI3DModelTest, PartsMayBeDestroyedAtAnyTime) {
    const Ref<SceneObject> body(&AddPart(Stone).owner);
    // Nothing but its name ties this canvas to the stage. Entering switches it on and gives it 40
    // + 60 - 1 = 99, above every part.
    SceneObject& clearing = SceneObject::Create("UIClearZDepth", &canvas->owner);
    clearing.AddComponent<Canvas>();
    clearing.SetActive(false);
    Enter();
    EXPECT_EQ(clearing.GetComponent<Canvas>()->GetSortingOrder(), 99);
    EXPECT_TRUE(clearing.IsActive());
    int calls = 0;
    // Called when the stage goes off as well as when it comes back, hence two calls. The part is
    // destroyed in the middle of the first, while the stage is busy with its parts.
    model->OnDisableCall = [&](bool isOn) {
        ++calls;
        if (!isOn) DestroyNow(body);
    };
    model->owner.SetActive(false);
    DestroyNow(&clearing);
    model->owner.SetActive(true);
    Frame();
    EXPECT_EQ(calls, 2);
    // Without a camera the corners cannot be turned into pixels, yet clipping is asked for and a
    // mask is there.
    DestroyNow(camera);
    model->SetIsSupportClip(true);
    window->AddComponent<RectMask2D>();
    Frame();
    DestroyNow(&canvas->owner);
    Frame();
    EXPECT_FALSE(model);
}

/// Two stages whose figures, masks and cameras are added, removed and moved at random must look like newly created ones.
TEST_F(UI3DModelTest, AfterAnyCourseOfEventsAStageLooksLikeANewOne) {
    // The fixed seed lets a failing step be met again.
    std::mt19937 random(11);
    const auto isDue = [&](unsigned one) { return random() % one == 0; };
    SceneObject& other = SceneObject::Create("Other", window);
    const std::array<Ref<UI3DModel>, 2> models{model, other.AddComponent<UI3DModel>()};
    std::vector<Ref<SceneObject>> parts;
    // Describes what the stages change on every active part as text, so two states can be compared
    // in one go and a mismatch is readable. The id tells which part it is.
    const auto look = [&] {
        std::string text;
        for (const Ref<SceneObject>& part : parts) {
            const Renderer* renderer = part ? part->GetComponent<Renderer>() : nullptr;
            if (!renderer || !part->IsActive()) continue;
            text += Format("{0}: {1} {2} {3} {4}\n", part.GetId(), part->GetLayer(), QueueOf(*renderer), EffectsOf(*renderer),
                           renderer->sortingOrder);
        }
        return text;
    };
    for (int step = 1; step <= 2000; ++step) {
        std::erase_if(parts, [](const Ref<SceneObject>& part) { return !part; });
        const Ref<UI3DModel>& stage = models[random() % 2];
        // The empty case is kept apart because the size is the divisor.
        const Ref<SceneObject> part = parts.empty() ? nullptr : parts[random() % parts.size()];
        switch (random() % 10) {
            case 0:
            case 1:
                if (parts.size() > 12) break;
                // `AddPart` hangs its part below `figure`, so the member is pointed at a new one
                // each time.
                figure = &SceneObject::Create("Figure", &stage->owner);
                parts.emplace_back(&AddPart(isDue(2) ? Stone : Glass, 0).owner);
                stage->OnAddSceneObject(figure);
                break;
            case 2:
                // The stage is picked at random and may not hold this part, so removing a stranger
                // has to be harmless too.
                if (part) stage->OnRemoveSceneObject(part.Get());
                if (part) part->SetParent(isDue(2) ? nullptr : window);
                break;
            case 3:
                if (part) part->SetParent(&stage->owner);
                if (part) stage->OnAddSceneObject(part.Get());
                break;
            case 4:
                if (part && isDue(3)) DestroyNow(part);
                break;
            case 5:
                stage->SetIsSupportClip(isDue(2));
                break;
            case 6:
                if (RectMask2D* mask = window->GetComponent<RectMask2D>())
                    isDue(2) ? DestroyNow(mask) : mask->SetEnabled(!mask->IsEnabled());
                else
                    window->AddComponent<RectMask2D>();
                break;
            case 7:
                static_cast<RectTransform&>(window->GetTransform()).SetSizeDelta({10.0f + random() % 200, 50});
                break;
            case 8:
                if (isDue(4)) canvas->SetWorldCamera(canvas->GetWorldCamera() ? nullptr : camera);
                break;
            case 9:
                // Directly below the canvas the stage is outside the window and its mask; below
                // the window it is cut again.
                if (isDue(4)) stage->owner.SetParent(isDue(2) ? &canvas->owner : window);
                break;
        }
        // A frame runs after about one step in three, so several events often pile up between two
        // frames.
        if (isDue(3)) Frame();
        if (step % 20) continue;
        // Case 8 may have taken the camera away. It is put back so that both looks are taken under
        // the same conditions.
        canvas->SetWorldCamera(camera);
        for (int i = 0; i < 4; ++i) Frame(0.2);
        const std::string before = look();
        // Off and on makes the stages start over with the same parts. If earlier events had left
        // anything behind, the second look would differ from the first.
        for (const Ref<UI3DModel>& each : models) each->SetEnabled(false);
        for (const Ref<SceneObject>& each : parts)
            ASSERT_TRUE(!each || each->GetLayer() == GameLayers::Default) << "step " << step;
        for (const Ref<UI3DModel>& each : models) each->SetEnabled(true);
        for (int i = 0; i < 4; ++i) Frame(0.2);
        ASSERT_EQ(look(), before) << "step " << step;
    }
}

TEST_F(UI3DModelTest, GreyPicturesLeaveEffectsAlone) {
    const auto add = [&](const char* name) -> Image& { return *SceneObject::Create(name, window).AddComponent<Image>(); };
    Image &picture = add("Picture"), &tagged = add("Tagged"), &sparkle = add("Sparkle");
    tagged.owner.tag = "UIEffect";
    sparkle.owner.SetLayer(GameLayers::UIEffect1);
    const Ref<Material> grey = MaterialDatas::GetSharedMaterial(Glass);
    // Both components must behave alike, so the same checks run for the panel first and then for
    // the button.
    for (const bool isButton : {false, true}) {
        auto* panel = window->GetOrAddComponent<UIGrey>();
        auto* button = window->GetOrAddComponent<UIButtonGrey>();
        const auto set = [&](bool isGrey, const Ref<Material>& material) {
            isButton ? button->SetIsGrey(isGrey, material) : panel->SetIsGrey(isGrey, material);
        };
        set(true, nullptr);
        // Grey without a material changes nothing.
        EXPECT_FALSE(picture.HasOwnMaterial());
        set(true, grey);
        EXPECT_EQ(picture.GetMaterial(), grey);
        // Either mark is enough to be left out: the tag on one picture, the layer on the other.
        EXPECT_FALSE(tagged.HasOwnMaterial() || sparkle.HasOwnMaterial());
        set(false, nullptr);
        EXPECT_FALSE(picture.HasOwnMaterial());
    }
}

}    // namespace
}    // namespace client
