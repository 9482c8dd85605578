/*
 * Drives whole effects through simulated frames and checks which of their renderers stay drawn
 * under limits of quality, distance, screen size and view, and whether the global totals agree. A
 * test builds an effect with Make or Show, changes a setting, the camera or the effect, lets Frame
 * run updates, rendering and pending destructions, and reads the result with Look. Totals and
 * slots are shared by the whole process, so the fixture's destructor empties the scene, expects
 * the counts to be back at zero and resets the static switches. Culling is spread over frames by a
 * budget, so a change may need several frames to show.
 */
#include "render/optimize/Effects.h"

#include <random>

#include "core/host/SystemInfos.h"
#include "engine/object/FrameCalls.h"
#include "engine/particles/DescribeParticles.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/SRPEffect.h"
#include "render/optimize/SilentPipelineFixture.h"
#include "render/pipeline/PipelineContext.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

class EffectsTest : public SilentPipelineFixture {
protected:
    EffectsTest() {
        DescribeParticles();
        // A particle's life of 0.3 seconds is about three of these steps, so a few frames are
        // enough to fill a system.
        Clock::SetStep(0.1);
        setting.cullings = {{.assetMask = 1, .cullingNear = 5, .screenSizeCulling = 0.1f}};
    }
    ~EffectsTest() override {
        // The scene has to go first, because effects give back their share of the totals and their
        // slots when they are destroyed. A count other than zero after this means that something
        // was added and not taken back.
        Scene::Clear();
        EXPECT_EQ(SRPEffect::totalParticleSystemCount, 0);
        EXPECT_EQ(SRPEffect::totalActParticleSystemCount, 0);
        EXPECT_EQ(Effects::Instance().GetUsedSlotCount(), 0);
        EXPECT_EQ(WebGLBoundsCullings::Instance().GetUsedSlotCount(), 0);
        // This state outlives the fixture. Without the reset, the next test would start with what
        // this one left.
        RendererVisibles::OnGameStop();
        SystemInfos::s_isAssetBundle = false;
        Clock::SetStep(0);
    }

    struct Part {
        float size = 1;
        std::uint32_t limits = 0;    // rendering layers in addition to the first one
    };
    /// An inactive effect of cubes in the middle of the view.
    static SRPEffect& Make(const std::vector<Part>& parts, Vector3 position = {0, 0, 3}, const std::string& name = "Effect") {
        SceneObject& root = SceneObject::Create(name);
        // The components are added while the root is off, so the effect first becomes active with
        // its complete list of renderers. Tests also use this gap to set a mask or an override
        // before the first activation.
        root.SetActive(false);
        root.GetTransform().SetPosition(position);
        SRPEffect& effect = *root.AddComponent<SRPEffect>();
        for (const Part& part : parts) {
            SceneObject& object = SceneObject::Create("Part", &root);
            auto& system = *object.AddComponent<ParticleSystem>();
            system.rate = 100;
            system.life = {0.3f, 0.3f};
            system.speed = {0, 0};
            system.shape.isOn = false;
            auto& renderer = *object.AddComponent<ParticleSystemRenderer>();
            renderer.SetMaterial(Paint(red, R"("passes": [{"tag": "Forward"}])"));
            renderer.renderingLayers |= part.limits;
            object.GetTransform().SetLocalPosition({});
            effect.cullingRendererList.push_back({&renderer, part.size});
        }
        return effect;
    }
    static SRPEffect& Show(const std::vector<Part>& parts, Vector3 position = {0, 0, 3}, const std::string& name = "Effect") {
        SRPEffect& effect = Make(parts, position, name);
        effect.owner.SetActive(true);
        return effect;
    }
    static void Frame(int count = 1) {
        while (count-- > 0) {
            // The calls follow the order of a frame: update, late update, rendering. Pending
            // destructions come last, so the objects stay valid until the frame is drawn.
            Clock::BeginFrame();
            FrameCalls::RunFrame();
            FrameCalls::RunLateFrame();
            Graphics::Render();
            FinishDestroys();
        }
    }
    /// One character for each renderer: drawn or hidden.
    static std::string Look(const SRPEffect& effect) {
        std::string look;
        // A reference to a destroyed renderer tests as null and gives '?', so the other entries
        // keep their position in the string. isForcedOff holds the decision of the culling and
        // says nothing about whether the owner is active.
        for (const auto& item : effect.cullingRendererList) look += !item.renderer ? '?' : item.renderer->isForcedOff ? '-' : 'x';
        return look;
    }

    ModulesSetting::EffectSetting& setting = modules.effect;
};

// Bits for Part::limits. Each one hides a part at the level it names and at the lower ones:
// notInNormal leaves the part visible at Perfect and Good and hides it at Normal and Low.
constexpr std::uint32_t notInGood = 0x20, notInNormal = 0x40, notInLow = 0x80;

// Runs the same round for each cause: shown, hidden, shown again. isStopped separates two kinds of
// hiding: quality and the explicit switch clear the particles, while size, view and distance only
// halt the system, which keeps them for its return.
TEST_F(EffectsTest, EachCullingCheckHidesARendererAndShowsItAgain) {
    modules.webGLEffect.useParticleAvageSizeCulling = true;
    setting.qualityLods = {{.assetMask = 1, .distance = 10, .QualityLevel = SRPQualityLevel::Low}};
    SRPEffect* effect = nullptr;
    const auto setQuality = [&](SRPQualityLevel level) { asset->quality.qualityLevel = level; };
    const auto goTo = [&](float distance) { effect->GetTransform().SetPosition({0, 0, distance}); };
    const struct {
        const char* name;
        std::vector<Part> parts;
        std::function<void()> hide, show;
        bool isStopped;
    } cases[] = {
        {"quality",
         {{1, notInLow}},
         [&] { setQuality(SRPQualityLevel::Low); },
         [&] { setQuality(SRPQualityLevel::Normal); },
         true},
        {"screen size",
         {{1}},
         [&] {
             setting.useCulling = true;
             goTo(100);
         },
         [&] { goTo(6); },
         false},
        {"out of view",
         {{1}},
         [&] {
             setting.useCulling = true;
             goTo(-4);
         },
         [&] { goTo(4); },
         false},
        {"distance",
         {{1, notInLow}},
         [&] {
             setting.useQualityLod = true;
             goTo(100);
         },
         [&] { goTo(6); },
         false},
        {"switched off",
         {{1}},
         [&] { effect->SetForceRendereringOff(true); },
         [&] { effect->SetForceRendereringOff(false); },
         true},
    };
    for (const auto& check : cases) {
        SCOPED_TRACE(check.name);
        effect = &Show(check.parts);
        const Ref<Renderer> renderer = effect->cullingRendererList[0].renderer;
        const ParticleSystem& system = *renderer->owner.GetComponent<ParticleSystem>();
        Frame(3);
        EXPECT_EQ(Look(*effect), "x");
        EXPECT_TRUE(renderer->IsVisible());
        check.hide();
        Frame(10);    // enough for a round over the slots that other tests have left
        EXPECT_EQ(Look(*effect), "-");
        EXPECT_FALSE(renderer->IsVisible());
        EXPECT_EQ(SRPEffect::totalActParticleSystemCount, 0);
        EXPECT_FALSE(system.IsPlaying());
        EXPECT_EQ(system.GetParticles().empty(), check.isStopped) << "those that only wait keep their particles";
        check.show();
        Frame(10);
        EXPECT_EQ(Look(*effect), "x");
        EXPECT_TRUE(renderer->IsVisible());
        EXPECT_EQ(SRPEffect::totalActParticleSystemCount, 1);
        EXPECT_TRUE(system.IsPlaying());
        // The next case needs a fresh start. This effect would still count in the totals, and the
        // settings that hide() turned on would act on the next effect too.
        DestroyNow(&effect->owner);
        setting.useCulling = setting.useQualityLod = false;
        setQuality(SRPQualityLevel::Perfect);
        setting.isDirty = true;
    }
    // The average of all sizes below 20 is 4. Smaller renderers are always hidden.
    EXPECT_EQ(Look(Show({{1}, {4}, {7}, {20}})), "-xxx");
    EXPECT_EQ(Look(Show({{1}, {4}, {7}})), "xxx") << "three renderers are not too many";
}

TEST_F(EffectsTest, AnEffectComesBackIntoViewDespiteParticlesItLeftBehind) {
    setting.useCulling = true;
    SRPEffect& effect = Show({{1}});
    // These particles are placed in the world and do not move with the effect. After the jump to x
    // = 300, old ones can still lie near the origin, far from the effect itself.
    effect.cullingRendererList[0].renderer->owner.GetComponent<ParticleSystem>()->isInWorld = true;
    Frame(20);
    EXPECT_EQ(Look(effect), "x");
    effect.GetTransform().SetPosition({300, 0, 3});
    Frame(40);
    EXPECT_EQ(Look(effect), "-");
    effect.GetTransform().SetPosition({0, 0, 3});
    Frame(5);
    EXPECT_EQ(Look(effect), "x");
    DestroyNow(&effect.owner);
}

TEST_F(EffectsTest, AMirroredEffectIsSeenLikeAnyOther) {
    setting.useCulling = true;
    SRPEffect& effect = Show({{1}});
    effect.GetTransform().SetPosition({0, 0, 6});
    // Negative scales swap the minimum and maximum of a box. If the culling took the swapped box
    // as it is, the effect could fail the view test although it stands in view at z = 6.
    effect.GetTransform().SetLocalScale({-1, -1, -1});
    Frame(5);
    EXPECT_EQ(Look(effect), "x");
}

TEST_F(EffectsTest, APartIsSeenWhenItsEffectTurnsItIntoView) {
    setting.useCulling = true;
    SRPEffect& effect = Show({{1}, {3}});
    // The part lies at z = 3 - 7 = -4, out of view. Turning the root by 180 degrees puts it at 3 +
    // 7 = 10, in view. Only the root is changed, so the check has to follow the parent's
    // transform, not just the part's own values.
    effect.cullingRendererList[1].renderer->GetTransform().SetLocalPosition({0, 0, -7});
    Frame(5);
    EXPECT_EQ(Look(effect), "x-");
    effect.GetTransform().SetEuler({0, 180, 0});
    Frame(5);
    EXPECT_EQ(Look(effect), "xx");
}

TEST_F(EffectsTest, HiddenPartsNeverStartAndComeBackWithTheQuality) {
    for (const ParticleCulling mode : {ParticleCulling::Automatic, ParticleCulling::Pause, ParticleCulling::Always}) {
        SCOPED_TRACE(static_cast<int>(mode));
        asset->quality.qualityLevel = SRPQualityLevel::Low;
        // The effect is built at Low, where its one part is hidden, and two activations must not
        // emit a single particle. The third one starts hidden as well; then the change to Normal
        // has to start the system, whatever its cullingMode.
        SRPEffect& effect = Make({{1, notInLow}});
        ParticleSystem& system = *effect.cullingRendererList[0].renderer->owner.GetComponent<ParticleSystem>();
        system.cullingMode = mode;
        for (int i = 0; i < 2; ++i) {    // also when the effect is reused from the pool
            effect.owner.SetActive(true);
            Frame(3);
            EXPECT_TRUE(system.GetParticles().empty());
            effect.owner.SetActive(false);
        }
        effect.owner.SetActive(true);
        Frame(3);
        asset->quality.qualityLevel = SRPQualityLevel::Normal;
        Frame(5);
        EXPECT_FALSE(system.GetParticles().empty());
    }
}

TEST_F(EffectsTest, OnlyTheMainCameraHidesEffects) {
    setting.useCulling = setting.useQualityLod = true;
    setting.qualityLods = {{.assetMask = 1, .distance = 10, .QualityLevel = SRPQualityLevel::Low}};
    setting.budgetPerFrame = 0;    // one effect for each camera
    // Has the same tag, draws before the main camera, and is far from the effects.
    Camera& other = AddCamera();
    other.depth = -1;
    other.cullingMask = {};
    // From z = 50 the effects at z = 3 are 47 away, beyond the lod distance of 10. If this camera
    // took part in the decision, the parts would get the level Low and disappear.
    other.GetTransform().SetPosition({0, 0, 50});
    for (int i = 0; i < 2; ++i) Show({{1, notInLow}});
    Frame(10);
    std::string trace;
    RenderTrace::WriteTo(&trace);
    Frame();
    RenderTrace::WriteTo(nullptr);
    std::size_t drawn = 0;
    // Without the ++at, find would return the same match forever.
    for (std::size_t at = 0; (at = trace.find("draw Particles", at)) != std::string::npos; ++at) ++drawn;
    EXPECT_EQ(drawn, 2);
}

TEST_F(EffectsTest, LowerQualityLevelsThinAnEffectOut) {
    SRPEffect& effect = Show({{1}, {1, notInGood}, {1, notInNormal}, {1, notInLow}});
    const auto at = [&](int level) {
        asset->quality.qualityLevel = static_cast<SRPQualityLevel>(level);
        Frame();
        return Look(effect);
    };
    // Four characters for each level: xxxx at 0, x-xx at 1, x--x at 2 and x--- at 3.
    EXPECT_EQ(at(0) + at(1) + at(2) + at(3), "xxxxx-xxx--xx---");
    // The bias is added to the level, and the sum does not go past the lowest one: 0 becomes 1 and
    // gives x-xx, while 3 stays 3 and gives x---.
    modules.webGLEffect.qualityLodBias = 1;
    EXPECT_EQ(at(0) + at(3), "x-xxx---");
    // An override replaces both the level and the bias, so the two calls give the look of level 2,
    // x--x.
    effect.SetOverrideQualityLevel(2);
    EXPECT_EQ(at(0) + at(3), "x--xx--x");
    effect.DisableOptimizeInUI();
    EXPECT_EQ(at(3), "xxxx");
    effect.SetForceRendereringOff(true);
    EXPECT_EQ(Look(effect), "xxxx") << "in the UI no check counts";
    effect.SetForceRendereringOff(false);
    // The override does not survive the time in the UI: level 3 gives x--- again, and level 1 plus
    // the bias of 1 gives x--x.
    effect.ResumeOptimizeInUI();
    EXPECT_EQ(at(3) + at(1), "x---x--x");

    // Level 1 plus the bias of 1 would hide the part below. The flag keeps it visible from its
    // first activation.
    Effects::Instance().isDisableOptimizeInUI = true;
    EXPECT_EQ(Look(Show({{1, notInGood}})), "x") << "new ones are complete from now on";
}

TEST_F(EffectsTest, AnEffectThatIsOffCountsNothing) {
    SRPEffect& effect = Make({{1}, {1, notInLow}});
    // An override can be set before the first activation. It must not touch the totals yet, but it
    // applies as soon as the effect is on: one of the two renderers is drawn.
    effect.SetOverrideQualityLevel(3);
    EXPECT_EQ(SRPEffect::totalActParticleSystemCount, 0);
    effect.owner.SetActive(true);
    EXPECT_EQ(SRPEffect::totalActParticleSystemCount, 1);
    EXPECT_EQ(SRPEffect::totalParticleSystemCount, 2);
    effect.owner.SetActive(false);
    // Level 0 allows both renderers while the effect is off. If the newly allowed one were added
    // to the total now, the activation below could count it twice.
    effect.SetOverrideQualityLevel(0);
    EXPECT_EQ(SRPEffect::totalActParticleSystemCount, 0);
    effect.owner.SetActive(true);
    EXPECT_EQ(SRPEffect::totalActParticleSystemCount, 2);
}

TEST_F(EffectsTest, ThousandsOfNewEffectsAreServedOverSomeFrames) {
    constexpr int count = 1000, costOfOne = 111;    // one for the start, ten for the renderer, a hundred for the box
    setting.useCulling = true;
    // Odd effects stand in view at z = 3 and even ones out of view at z = -3, so half of the
    // thousand should remain drawn.
    for (int i = 0; i < count; ++i) Show({{1, notInLow}}, {0, 0, i % 2 ? 3.0f : -3.0f});
    const auto& cullings = WebGLBoundsCullings::Instance();
    for (int served = 0; served < count;) {
        Frame();
        const int now = cullings.GetUsedSlotCount();
        // Each frame has to make progress, but no more than the budget pays for. The extra one
        // allows for the effect during which the budget runs out.
        ASSERT_GT(now, served);
        ASSERT_LE(now - served, setting.budgetPerFrame / costOfOne + 1);
        served = now;
    }
    // 1000 / 50 + 1 = 21 frames give the culling time to get round to the slots.
    Frame(count / 50 + 1);
    EXPECT_EQ(SRPEffect::totalActParticleSystemCount, count / 2);

    // Once nothing changes any more, further frames must not allocate, even with a thousand
    // effects.
    const int allocations = CountAllocations();
    Frame(5);
    EXPECT_EQ(CountAllocations(), allocations);

    setting.budgetPerFrame = 0;
    // Without culling, the 500 effects out of view return within these frames in spite of the
    // budget of 0. The new quality level, which hides them, reaches one effect a frame, so 20
    // frames leave 1000 - 20 = 980.
    setting.useCulling = false;
    setting.isDirty = true;
    asset->quality.qualityLevel = SRPQualityLevel::Low;
    Frame(20);
    EXPECT_EQ(SRPEffect::totalActParticleSystemCount, count - 20) << "one effect a frame";
}

TEST_F(EffectsTest, CopiesOfAnEffectShareTheirPlaceInTheDrawingOrder) {
    const auto order = [](const SRPEffect& effect) { return effect.cullingRendererList.back().renderer->sortingOrder; };
    EXPECT_EQ(order(Show({{}})), 0);
    setting.useOrder = true;
    // The name decides the place, in steps of two: Fire comes first and gets 0, Smoke 2 and Rain
    // 4. The second Fire shares the 0 of the first.
    SRPEffect& fire = Show({{}, {}}, {}, "Fire");
    EXPECT_EQ(order(Show({{}}, {}, "Smoke")), 2);
    EXPECT_EQ(order(Show({{}}, {}, "Fire")), 0);
    EXPECT_EQ(order(Show({{}}, {}, "Rain")), 4);
    // Names added in the meantime must not push the effect to a new place when it is activated
    // again.
    fire.owner.SetActive(false);
    fire.owner.SetActive(true);
    EXPECT_EQ(order(fire), 0);
    SRPEffect& scene = Make({{}}, {}, "Rain");
    // The name Rain alone would give 4, but an effect with the Scene mask stays out of the order
    // and keeps 0. The mask has to be set before the activation, which is when the order is
    // assigned.
    scene.assetMask = AssetMaskFlag::Scene;
    scene.owner.SetActive(true);
    EXPECT_EQ(order(scene), 0);
}

TEST_F(EffectsTest, EffectsOfTheWorldSlowDownWithoutAMainCamera) {
    SystemInfos::s_isAssetBundle = modules.webGLEffect.useDynaimcSimulationSpeed = true;
    asset->quality.qualityLevel = SRPQualityLevel::Good;
    SRPEffect &world = Show({{}}), &shown = Show({{}});
    // This one counts as shown in the UI and keeps its full speed when the main camera is off.
    shown.DisableOptimizeInUI();
    const auto speed = [](const SRPEffect& effect) {
        return effect.cullingRendererList[0].renderer->owner.GetComponent<ParticleSystem>()->simulationSpeed;
    };
    const auto speeds = [&] {
        Frame(2);
        return std::pair(speed(world), speed(shown));
    };
    EXPECT_EQ(speeds(), std::pair(1.0f, 1.0f));
    camera.SetEnabled(false);
    EXPECT_EQ(speeds(), std::pair(0.1f, 1.0f));
    // The flag wins over the missing camera: the speed goes back from 0.1 to 1 while the camera is
    // still off.
    Effects::Instance().isDynamicSimulationSpeedOff = true;
    EXPECT_EQ(speeds(), std::pair(1.0f, 1.0f));
    Effects::Instance().isDynamicSimulationSpeedOff = false;
    camera.SetEnabled(true);
    EXPECT_EQ(speeds(), std::pair(1.0f, 1.0f));
}

TEST_F(EffectsTest, DestroyedRenderersDoNotAffectTheOthers) {
    setting.useCulling = true;
    SRPEffect& effect = Show({{}, {}, {}, {}});
    // One entry becomes empty and another refers to a destroyed object, but both stay in the list.
    // The boxes of the remaining parts must still match their own entries; a shift would judge one
    // part by the box of another.
    effect.cullingRendererList[1].renderer = nullptr;
    DestroyNow(&effect.cullingRendererList[0].renderer->owner);
    effect.cullingRendererList[3].renderer->GetTransform().SetPosition({0, 0, -50});
    Frame(5);
    EXPECT_EQ(Look(effect), "??x-") << "each is judged by its own box";
    DestroyNow(&effect.cullingRendererList[2].renderer->owner);
    effect.DisableOptimizeInUI();
    effect.ResumeOptimizeInUI();
    asset->quality.qualityLevel = SRPQualityLevel::Low;
    Frame(2);
    // The list has the entries 0 to 3, so -1 and 4 lie just outside. The calls must return
    // normally, with results that add up to 2.
    EXPECT_EQ(effect.OnCullingInvoke(true, -1) + effect.OnCullingInvoke(false, 4), 2);
}

TEST_F(EffectsTest, TheTotalsAreRightAfterRandomChanges) {
    // The fixed seed repeats the same sequence of numbers, so the step named in a failure message
    // can be reached again.
    std::mt19937 random(3);
    const auto below = [&](int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); };
    modules.webGLEffect.useParticleAvageSizeCulling = true;
    setting.qualityLods = {{.assetMask = 1, .distance = 10, .QualityLevel = SRPQualityLevel::Low}};
    // What the test remembers about an effect. wasActive stays true once it is set, because an
    // effect enters the total of particle systems with its first activation and remains in it
    // while it is off.
    struct Known {
        Ref<SRPEffect> effect;
        bool isInUI = false, wasActive = false;
    };
    std::vector<Known> known;
    for (int step = 0; step < 3000; ++step) {
        if (known.empty() || (known.size() < 30 && below(10) == 0)) {
            // Zero to five parts, so some effects are empty and some have more than the three that
            // the average size check lets pass. The shift by 5 gives any combination of the three
            // limits: 5 << 5 = 0xA0 is notInGood with notInLow.
            std::vector<Part> parts(below(6));
            for (Part& part : parts) part = {static_cast<float>(below(9)), static_cast<std::uint32_t>(below(8)) << 5};
            known.push_back({&Make(parts, {0, 0, below(30) - 10})});
        }
        // Taken after the push_back, which may move the elements of the vector.
        Known& one = known[below(static_cast<int>(known.size()))];
        SRPEffect& effect = *one.effect;
        switch (below(10)) {
            case 0:
                effect.owner.SetActive(!effect.owner.IsActive());
                break;
            case 1:
                // The range is -1 to 3, so a value below the first level is tried too.
                effect.SetOverrideQualityLevel(below(5) - 1);
                break;
            case 2:
                effect.SetForceRendereringOff(below(2) == 0);
                break;
            case 3:
                one.isInUI = !one.isInUI;
                one.isInUI ? effect.DisableOptimizeInUI() : effect.ResumeOptimizeInUI();
                break;
            case 4:
                effect.GetTransform().SetPosition({0, 0, below(30) - 10});
                break;
            case 5:
                asset->quality.qualityLevel = static_cast<SRPQualityLevel>(below(4));
                break;
            case 6:
                setting.useCulling = below(2) == 0;
                setting.useQualityLod = below(2) == 0;
                modules.MarkDirty();
                break;
            case 7:
                // After this, the effect must not be used any more. Its entry in known now holds a
                // null reference and is dropped by the erase_if below, before the totals are
                // counted.
                if (below(4) == 0) DestroyNow(&effect.owner);
                break;
            default:
                Frame();
        }
        std::erase_if(known, [](const Known& gone) { return !gone.effect; });

        // The expected totals are counted anew from the renderers after each step, so a mistake
        // shows up at the step that made it. An effect that has been switched off still counts in
        // all, but not in drawn.
        int all = 0, drawn = 0;
        for (Known& each : known) {
            const std::string look = Look(*each.effect);
            const bool isActive = each.effect->owner.IsActive();
            each.wasActive |= isActive;
            if (each.wasActive) all += static_cast<int>(look.size());
            if (isActive) drawn += static_cast<int>(std::count(look.begin(), look.end(), 'x'));
            if (each.isInUI) {
                ASSERT_EQ(look.find('-'), std::string::npos) << "step " << step;
            }
        }
        ASSERT_EQ(SRPEffect::totalParticleSystemCount, all) << "step " << step;
        ASSERT_EQ(SRPEffect::totalActParticleSystemCount, drawn) << "step " << step;
    }
}

TEST_F(EffectsTest, SoftParticlesAskForTheDepthMapWhileTheyAreOn) {
    SRPEffect& effect = Make({{}});
    effect.assetMask = AssetMaskFlag::SoftParticle;
    PipelineContext context;
    // No frame runs in this test, so the answer has to follow the activation itself.
    const auto needed = [&] { return Effects::Instance().GetAttributeFlag(context); };
    EXPECT_EQ(needed(), AttributeFlag::None);
    effect.owner.SetActive(true);
    EXPECT_EQ(needed(), AttributeFlag::DepthMap);
    effect.owner.SetActive(false);
    EXPECT_EQ(needed(), AttributeFlag::None);

    effect.owner.SetActive(true);
    // The mask changes while the effect is on. Its request has to end now and must not be taken
    // back a second time when the effect is switched off: a count of -1 would only reach 0 with
    // the next soft effect, and the depth map would be missing.
    effect.assetMask = AssetMaskFlag::UI;    // a screen uses it
    effect.DisableOptimizeInUI();
    EXPECT_EQ(needed(), AttributeFlag::None);
    effect.owner.SetActive(false);
    SRPEffect& other = Make({{}});
    other.assetMask = AssetMaskFlag::SoftParticle;
    other.owner.SetActive(true);
    EXPECT_EQ(needed(), AttributeFlag::DepthMap);
}

}    // namespace
}    // namespace client
