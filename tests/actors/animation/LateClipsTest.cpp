/*
 * Checks how figures swap short placeholder animation clips for real ones that a pool loads later.
 * The fixture publishes the real clips and builds one controller, one setting and one override
 * table, which the figures of a test share, so a clip loaded for one figure also plays for the
 * others. A test asks for a clip through the setting or a figure, advances the pool, the actors
 * and the engine with Frames, and then reads from the override table what plays in place of a
 * placeholder.
 */
#include "actors/animation/ActorAnimController.h"
#include "actors/animation/ActorAnimControllers.h"
#include "actors/render/ActorFixture.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "render/kernel/SRPEngine.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

/// Figures whose clip "stand" is available at once; "wave" and "bow" are loaded later.
class LateClipsTest : public ActorFixture {
protected:
    LateClipsTest() {
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        // Frames calls ExecuteUpdate itself, so loading advances just when a test asks for it.
        SRPEngine::isAutoUpdate = false;
        AnimationClipPools::Instance().Initialize();
        for (const char* name : {"wave", "bow"}) {
            Publish(std::string("anims/") + name, {{name, "AnimationClip", {{"length", 3}}}});
            Ref<AnimationClip> placeholder = MakeAsset<AnimationClip>();
            placeholder->name = name;
            // A placeholder has the same name as its real clip, so the length tells them apart:
            // 0.1 here against the published 3.
            placeholder->length = 0.1f;
            placeholders.push_back(placeholder);
            setting->overrideClipItems.push_back({placeholder, std::string("anims/") + name, name, 3});
        }
        stand->name = "stand";
        setting->sourceController = overrides;
        // Makes a new reporter on each call, so that the three states do not share one.
        const auto behaviours = [] {
            return std::vector<std::shared_ptr<StateBehaviour>>{std::make_shared<ActorAnimStateReporter>()};
        };
        controller->parameters = {{.name = "bow", .type = AnimatorParameterType::Trigger}};
        controller->layers = {{.states = {{.name = "stand", .clip = stand, .behaviours = behaviours()},
                                          {.name = "wave", .clip = placeholders[0], .behaviours = behaviours()},
                                          {.name = "bow", .clip = placeholders[1], .behaviours = behaviours()}}}};
        controller->OnLoaded();
    }
    ~LateClipsTest() override {
        Scene::Clear();
        AnimationClipPools::Instance().OnGameStop();
        // This is static and the first test lowers it; without the reset the low value would reach
        // the tests that run later.
        WebGLMemory::memoryCapacity = MemoryCapacity::Big;
    }

    ActorAnimController& MakeAnimated() {
        SceneObject& figure = Make({Stone}).owner;
        Animator& animator = *figure.AddComponent<Animator>();
        animator.controller = controller;
        animator.overrides = overrides;
        // The figure stays inactive while the controller is added, so that its animator and
        // setting are filled in before it is first enabled.
        figure.SetActive(false);
        ActorAnimController& late = *figure.AddComponent<ActorAnimController>();
        late.animator = &animator;
        late.setting = setting;
        figure.SetActive(true);
        return late;
    }
    void Frames(int count) {
        while (count-- > 0) {
            AnimationClipPools::Instance().Update();
            ActorFixture::Frame();
            SRPEngine::ExecuteUpdate();
        }
    }
    /// The name of the clip that plays in place of a placeholder.
    std::string Shown(int placeholder) const { return overrides->Find(placeholders[placeholder].Get())->name; }
    bool IsReal(int placeholder) const { return overrides->Find(placeholders[placeholder].Get())->length == 3; }
    // Returns a callback that appends its letter to heard, which thus records both the order and
    // the number of calls. It captures the fixture, so it must not be called after the test.
    Callback<void()> Note(const std::string& what) {
        return [this, what] { heard += what; };
    }

    Ref<ActorAnimControllerSetting> setting = MakeAsset<ActorAnimControllerSetting>();
    Ref<AnimatorOverrides> overrides = MakeAsset<AnimatorOverrides>();
    Ref<AnimatorController> controller = MakeAsset<AnimatorController>();
    Ref<AnimationClip> stand = MakeAsset<AnimationClip>();
    // Index 0 is "wave" and index 1 is "bow", in the order of the constructor's loop; Shown and
    // IsReal take these indexes.
    std::vector<Ref<AnimationClip>> placeholders;
    std::string heard;
};

TEST_F(LateClipsTest, AStateLoadsItsClipWhenItBegins) {
    ActorAnimController &one = MakeAnimated(), &two = MakeAnimated();
    Frames(20);
    EXPECT_TRUE(IsShown(*one.owner.GetComponent<ActorRender>()));
    EXPECT_EQ(AnimationClipPools::Instance().GetClipCount(), 0);
    EXPECT_EQ(one.GetAnimationClipLength(placeholders[0]), 3) << "though it is not loaded";

    // A frame in which nothing is being loaded must not allocate, so the count has to be the same
    // before and after it.
    const int allocations = CountAllocations();
    FrameCalls::RunFrame();
    EXPECT_EQ(CountAllocations(), allocations);

    setting->TryActiveClip(placeholders[0]);
    EXPECT_EQ(Shown(0), "stand") << "until the clip is loaded";
    // Another user cancels its request for the same clip.
    AnimationClipPools::Instance().TryCancleLoadAsset("anims/wave", "wave");
    Frames(20);
    EXPECT_TRUE(IsReal(0));
    EXPECT_FALSE(IsReal(1));

    // The second figure still uses the setting, so the loaded clip must outlive the first one.
    DestroyNow(&one.owner);
    EXPECT_TRUE(IsReal(0));
    two.SetAnimatorIsCullComplete(true);
    Frames(1);
    EXPECT_EQ(two.animator->cullingMode, AnimatorCullingMode::StopWhenUnseen);
    WebGLMemory::memoryCapacity = MemoryCapacity::Low;
    two.owner.SetActive(false);
    EXPECT_EQ(two.animator->cullingMode, AnimatorCullingMode::Always) << "as it was";
    // The placeholder is called "wave" too, so this shows that "stand" is not used here, and the
    // length check below shows that the real clip is gone.
    EXPECT_EQ(Shown(0), "wave");
    EXPECT_FALSE(IsReal(0)) << "no figure of this kind is left";
    two.owner.SetActive(true);
    two.SetIsMainRole(true);
    // No frame passes between the request and the check, so the clip has to come from the pool at
    // once.
    setting->TryActiveClip(placeholders[0]);
    EXPECT_TRUE(IsReal(0)) << "it was still in the pool";
    two.owner.SetActive(false);
    EXPECT_TRUE(IsReal(0)) << "the player's own figure keeps them";
}

TEST_F(LateClipsTest, RequestedClipsCallBackOnce) {
    ActorAnimController& late = MakeAnimated();
    ActorRender& look = *late.owner.GetComponent<ActorRender>();
    Frames(20);
    late.PreActiveClip("wave", false, Note("a"));
    EXPECT_TRUE(IsShown(look));
    // With true the figure is hidden until its clips are there. An unknown name in the list must
    // not keep the callback from coming.
    late.PreActiveClip("wave,unknown", true, Note("b"));
    EXPECT_FALSE(IsShown(look));
    Frames(20);
    EXPECT_TRUE(IsShown(look));
    EXPECT_EQ(heard, "b") << "the second call took the place of the first";
    // The clip is loaded already, so the callback comes within the call, even when hiding is asked
    // for.
    late.PreActiveClip("wave", true, Note("c"));
    EXPECT_EQ(heard, "bc");
    look.PreActiveAnimationClip("bow", false, Note("d"));
    Frames(20);
    EXPECT_EQ(heard, "bcd");
    late.PreActiveClip("bow", false, Note("e"));
    EXPECT_EQ(heard, "bcde") << "nothing is left to load";
    late.PreActiveClip("bow", false, nullptr);
}

TEST_F(LateClipsTest, AFigureWithoutAnyClipIsHidden) {
    controller->layers[0].entry = "wave";
    // The controller has to take up the new entry state before figures are made from it. They now
    // begin in a state whose clip is not loaded.
    controller->OnLoaded();
    ActorAnimController &late = MakeAnimated(), &second = MakeAnimated();
    ActorRender& look = *late.owner.GetComponent<ActorRender>();
    // The figure must be hidden in each frame before the clip arrives; the limit of 100 keeps a
    // failed load from looping forever.
    for (int i = 0; i < 100 && !IsReal(0); ++i) {
        EXPECT_FALSE(IsShown(look));
        Frames(1);
    }
    Frames(2);
    EXPECT_TRUE(IsShown(look));
    DestroyNow(&second.owner);
    DestroyNow(&late.owner);
    // Both figures are gone, so these calls go beyond what the figures counted. Together they may
    // log the error just once.
    setting->DecRef();
    setting->DecRef();
    EXPECT_EQ(log.Count("BigBug!!!"), 1);
    setting->IncRef();
    setting->TryActiveClip(placeholders[0]);
    EXPECT_TRUE(IsReal(0)) << "wrong counts are ignored";
}

}    // namespace
}    // namespace client
