#include <gmock/gmock.h>

#include "AnimationFixture.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Json.h"
#include "support/AllocationCounter.h"
#include "support/CapturedLog.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// Records its calls, and runs an action that the test sets.
class Witness final : public StateBehaviour {
public:
    static void Describe() { Description<Witness>("Witness").Stored("name", &Witness::name); }
    const TypeInfo& GetRecordType() const override { return TypeOf<Witness>(); }

    void OnEnter(Animator& animator, const AnimatorStateInfo&, int) override { Hear("+", animator); }
    void OnUpdate(Animator& animator, const AnimatorStateInfo&, int) override { Hear(".", animator); }
    void OnExit(Animator& animator, const AnimatorStateInfo&, int) override { Hear("-", animator); }

    std::string name;
    static inline std::string heard;
    static inline std::function<void(Animator&, const std::string& call)> action;

private:
    void Hear(const char* call, Animator& animator) {
        heard += name + call;
        if (action) action(animator, name + call);
    }
};

class AnimatorTest : public AnimationFixture {
protected:
    AnimatorTest() { Witness::Describe(); }
    ~AnimatorTest() override {
        Witness::heard.clear();
        Witness::action = nullptr;
    }

    static Controller::State MakeState(const char* name, const Ref<AnimationClip>& clip) {
        Controller::State state{name, clip};
        auto witness = std::make_shared<Witness>();
        witness->name = name[0];
        state.behaviours = {witness};
        return state;
    }

    /// Stays at x 0, and walks at x 10 while "speed" is above 0. "hit" leads from any state to x 20, and ends by itself.
    static Ref<Controller> MakeController() {
        Ref<Controller> controller = MakeAsset<Controller>();
        controller->parameters = {{"speed"}, {"hit", AnimatorParameterType::Trigger}};
        Controller::Layer& base = controller->layers.emplace_back();
        base.states = {MakeState("stand", MakeClip("hips", 0, 0)), MakeState("walk", MakeClip("hips", 10, 10)),
                       MakeState("hit", MakeClip("hips", 20, 20, false))};
        base.states[0].transitions = {{"walk", 1, -1, {{"speed", AnimatorCompare::Greater}}}};
        base.states[1].transitions = {{"stand", 0, -1, {{"speed", AnimatorCompare::IsNotSet}}}};
        base.states[2].transitions = {{"stand", 0, 1}};
        base.fromAnyState = {{"hit", 0, -1, {{"hit"}}}};
        return controller;
    }
};

TEST_F(AnimatorTest, AStateFadesIntoTheNextAsItsParametersSay) {
    Animator& animator = Play(MakeController());
    RunFrames(1);
    EXPECT_EQ(XOf("hips"), 0);
    animator.SetFloat("speed", 2);
    RunFrames(1);
    EXPECT_TRUE(animator.IsInTransition(0));
    EXPECT_EQ(animator.GetNextState(0).nameHash, HashOf("walk"));
    RunFrames(2);
    EXPECT_FLOAT_EQ(XOf("hips"), 5);
    RunFrames(2);
    EXPECT_FALSE(animator.IsInTransition(0));
    EXPECT_EQ(animator.GetCurrentState(0).nameHash, HashOf("walk"));
    EXPECT_FLOAT_EQ(animator.GetCurrentState(0).normalizedTime, 1);
    EXPECT_FLOAT_EQ(XOf("hips"), 10);
    animator.SetTrigger("hit");
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips"), 20);
    EXPECT_FALSE(animator.GetBool("hit")) << "used up";
    animator.SetFloat("speed", 0);
    RunFrames(5);
    EXPECT_FLOAT_EQ(XOf("hips"), 0);
}

TEST_F(AnimatorTest, AFadeThatInterruptsAnotherStartsFromTheCurrentPose) {
    Animator& animator = Play(MakeController());
    animator.SetFloat("speed", 1);
    RunFrames(3);
    ASSERT_FLOAT_EQ(XOf("hips"), 5);
    animator.CrossFade("hit", 1);
    animator.Update(0);
    EXPECT_FLOAT_EQ(XOf("hips"), 5);
    RunFrames(2);
    EXPECT_FLOAT_EQ(XOf("hips"), 12.5f);
    EXPECT_EQ(Witness::heard, "s+w+s.w.s.w.s.w.s-h+w.h.w.h.w.h.");
}

TEST_F(AnimatorTest, AHigherLayerMovesWhatItsMaskAndItsWeightAllow) {
    Ref<Controller> controller = MakeController();
    controller->layers[0].states[0].clip->AddPositions("hips/chest/arm", std::array{0.0f}, std::array{Vector3(1, 0, 0)});
    const Ref<AnimationClip> wave = MakeClip("hips/chest/arm", 5, 5);
    wave->AddPositions("hips", std::array{0.0f}, std::array{Vector3(100, 0, 0)});
    controller->layers.push_back({"Upper", 0.5f, {"hips/chest"}, "", {{"rest"}, {"wave", wave}}});
    Animator& animator = Play(controller);
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips/chest/arm"), 1) << "the upper layer rests";
    animator.CrossFade("wave", 0.5f);
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips/chest/arm"), 2) << "half of the way, by half the weight";
    animator.SetLayerWeight(1, 1);
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips/chest/arm"), 5);
    EXPECT_FLOAT_EQ(XOf("hips"), 0) << "not below the mask";
    animator.SetLayerWeight(1, 0);
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips/chest/arm"), 1);

    const Ref<Avatar> other = MakeAsset<Avatar>();    // the same number of bones, each in another place
    ReadFields(other.Get(), TypeOf<Avatar>(), ParseJson(R"({"bones": [{"name": "tail"}, {"name": "hips"},
        {"name": "chest", "parent": 1}], "rest": [{}, {}, {}]})"),
               NoReferences());
    other->OnLoaded();
    animator.avatar = other;
    animator.SetEnabled(false);
    animator.SetEnabled(true);
    animator.Play("wave");
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips"), 0) << "the mask belongs to the new skeleton";
}

TEST_F(AnimatorTest, ABoneThatNoClipMovesReturnsToItsRestPose) {
    arm.GetTransform().SetLocalPosition({3, 0, 0});
    Ref<Controller> controller = MakeController();
    controller->layers[0].states[1].clip->AddPositions("hips/chest/arm", std::array{0.0f}, std::array{Vector3(7, 0, 0)});
    Animator& animator = Play(controller);
    animator.SetFloat("speed", 1);
    animator.Play("walk");
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips/chest/arm"), 7);
    animator.SetFloat("speed", 0);
    chest.GetTransform().SetLocalPosition({4, 0, 0});
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips/chest/arm"), 3);
    EXPECT_FLOAT_EQ(XOf("hips/chest"), 4) << "no clip of the controller moves it";

    animator.SetFloat("speed", 1);
    RunFrames(2);
    animator.Rebind();
    EXPECT_FLOAT_EQ(XOf("hips"), 0);
    EXPECT_EQ(animator.GetFloat("speed"), 0);
    EXPECT_EQ(animator.GetCurrentState(0).nameHash, HashOf("stand"));
}

TEST_F(AnimatorTest, BehavioursHearOfTheirStateAndBelongToOneAnimator) {
    const Ref<Controller> controller = MakeController();
    Animator& animator = Play(controller);
    RunFrames(1);
    animator.SetTrigger("hit");
    RunFrames(1);
    EXPECT_EQ(Witness::heard, "s+s.h+s-h.");
    animator.GetBehaviours<Witness>()[0]->name = "x";
    EXPECT_EQ(static_cast<Witness&>(*controller->layers[0].states[0].behaviours[0]).name, "s");
}

TEST_F(AnimatorTest, BehavioursHearWhenTheirStateRestarts) {
    Animator& animator = Play(MakeController());
    RunFrames(1);
    Witness::heard.clear();
    animator.Play("stand", 0, 0);
    RunFrames(1);
    EXPECT_EQ(Witness::heard, "s-s+s.");
    Witness::heard.clear();
    animator.CrossFade("stand", 0.5f, 0, 0);
    RunFrames(2);
    EXPECT_EQ(Witness::heard, "s+s.s-s.") << "its behaviours follow the new run alone";
    for (const int times : {1, 2, 3}) {
        Witness::heard.clear();
        for (int i = 0; i < times; ++i) animator.CrossFade("stand", 0.1f, 0, 0);
        RunFrames(1);
        EXPECT_EQ(Witness::heard, "s+s-s.") << "a fade within a frame, started " << times << " times";
    }
    Witness::heard.clear();
    for (int i = 0; i < 2; ++i) animator.CrossFade("hit", 0.1f, 0, 0);
    RunFrames(1);
    EXPECT_EQ(Witness::heard, "s-h+h.") << "the first run was never seen";
}

TEST_F(AnimatorTest, ABehaviourMayDoAnythingToItsAnimator) {
    const std::pair<const char*, std::function<void(Animator&)>> deeds[] = {
        {"destroys the figure", [](Animator& animator) { DestroyNow(&animator.owner); }},
        {"destroys it later", [](Animator& animator) { Destroy(&animator.owner); }},
        {"destroys the animator", [](Animator& animator) { DestroyNow(&animator); }},
        {"destroys the controller", [](Animator& animator) { DestroyNow(animator.controller); }},
        {"takes the controller", [](Animator& animator) { animator.controller = nullptr; }},
        {"gives it another one",
         [](Animator& animator) {
             animator.controller = MakeController();
             animator.controller->OnLoaded();
             animator.GetLayerCount();    // this call already uses the new controller
         }},
        {"starts anew", [](Animator& animator) { animator.Rebind(); }},
        {"switches it", [](Animator& animator) { animator.owner.SetActive(false), animator.owner.SetActive(true); }},
        {"plays", [](Animator& animator) { animator.Play("stand", 0, 0), animator.Play("hit", 0, 0); }},
        {"updates", [](Animator& animator) { animator.Update(1); }},
        {"throws", [](Animator&) { throw std::runtime_error("No"); }},
    };
    CapturedLog log;
    for (const auto& [name, deed] : deeds) {
        SCOPED_TRACE(name);
        const Ref<SceneObject> copy = &Clone(figure);
        Animator* animator = copy->AddComponent<Animator>();
        animator->controller = MakeController();
        animator->controller->OnLoaded();
        int calls = 0;
        Witness::action = [&](Animator& called, const std::string&) {
            if (++calls < 100) deed(called);
        };
        RunFrames(4);
        EXPECT_GT(calls, 0);
        EXPECT_LT(calls, 100) << "endless recursion";
        Witness::action = nullptr;
        Destroy(copy);
        RunFrames(1);
    }
    EXPECT_THAT(log.Lines(), testing::Contains(HasSubstr("Witness")));
}

TEST_F(AnimatorTest, TransitionsInACircleTakeOneStepAFrame) {
    Ref<Controller> controller = MakeController();
    controller->layers[0].states[0].transitions = {{"walk"}};
    controller->layers[0].states[1].transitions = {{"stand"}};
    controller->layers[0].fromAnyState = {{"stand", 0, -1, {{"speed", AnimatorCompare::Greater}}}};
    Animator& animator = Play(controller);
    RunFrames(3);
    EXPECT_EQ(animator.GetCurrentState(0).nameHash, HashOf("walk"));
    animator.SetFloat("speed", 1);
    RunFrames(2);
    EXPECT_LE(Witness::heard.size(), 40u);
}

/// Saves the animator's state when it is disabled and restores it later, whether it comes before or after the animator.
class Keeper final : public Component {
public:
    static void Describe() { Description<Keeper>("Keeper").Base<Component>(); }
    void OnEnabled() override {
        Animator& animator = *owner.GetComponent<Animator>();
        if (state == 0) return;
        animator.SetFloat("speed", speed);
        animator.Play(state, 0, 0);
    }
    void OnDisabled() override {
        const Animator& animator = *owner.GetComponent<Animator>();
        speed = animator.GetFloat("speed");
        state = animator.GetCurrentState(0).nameHash;
    }
    float speed = 0;
    int state = 0;
};

TEST_F(AnimatorTest, DisablingItResetsItUnlessItsStateIsRestored) {
    Keeper::Describe();
    for (const bool isKeeperFirst : {true, false}) {
        SceneObject& copy = Clone(figure);
        if (isKeeperFirst) copy.AddComponent<Keeper>();
        Animator* animator = copy.AddComponent<Animator>();
        animator->controller = MakeController();
        animator->controller->OnLoaded();
        if (!isKeeperFirst) copy.AddComponent<Keeper>();
        RunFrames(1);
        animator->SetFloat("speed", 3);
        RunFrames(5);
        copy.SetActive(false);
        EXPECT_FALSE(animator->IsInitialized());
        copy.SetActive(true);
        RunFrames(1);
        EXPECT_EQ(animator->GetFloat("speed"), 3);
        EXPECT_EQ(animator->GetCurrentState(0).nameHash, HashOf("walk"));
        DestroyNow(copy.GetComponent<Keeper>());
        animator->SetEnabled(false);
        animator->SetEnabled(true);
        EXPECT_EQ(animator->GetFloat("speed"), 0);
        EXPECT_EQ(animator->GetCurrentState(0).nameHash, HashOf("stand"));
        Destroy(&copy);
    }
}

TEST_F(AnimatorTest, AnOverridingClipContinuesAtTheTimeOfItsState) {
    const Ref<Controller> controller = MakeController();
    const Ref<AnimatorOverrides> overrides = MakeAsset<AnimatorOverrides>();
    const Ref<AnimationClip> stand = controller->layers[0].states[0].clip;
    Animator& animator = Play(controller);
    animator.overrides = overrides;
    RunFrames(1);
    Ref<AnimationClip> other = MakeClip("hips", 0, 40);
    other->length = 2;
    overrides->Set(stand, other);
    EXPECT_EQ(animator.GetCurrentState(0).length, 2) << "at once, as it may be drawn before it moves on";
    RunFrames(1);
    EXPECT_FLOAT_EQ(animator.GetCurrentState(0).normalizedTime, 0.25f + 0.125f);
    EXPECT_FLOAT_EQ(XOf("hips"), 30);
    EXPECT_EQ(animator.GetCurrentClip(0), stand.Get());
    overrides->Set(stand, nullptr);
    RunFrames(1);
    EXPECT_FLOAT_EQ(XOf("hips"), 0);

    overrides->Set(stand, other);
    RunFrames(1);
    const float place = XOf("hips");
    figure.SetActive(false);
    overrides->Set(stand, nullptr);
    const int clips = Object::CountByType()["AnimationClip"];
    other = nullptr;
    RunFrames(1);
    EXPECT_EQ(Object::CountByType()["AnimationClip"], clips - 1) << "figures in a pool keep no clips alive";
    animator.OnSeen();
    EXPECT_EQ(XOf("hips"), place);
}

TEST_F(AnimatorTest, OutOfViewItRestsAndIsPosedBeforeItIsDrawn) {
    GraphicsSettings settings;
    settings.isHeadless = settings.isSilent = true;
    ASSERT_TRUE(Graphics::Initialize(settings));
    auto* renderer = arm.AddComponent<MeshRenderer>();
    arm.AddComponent<MeshFilter>()->mesh = MakeAsset<Mesh>();
    renderer->materials = {MakeAsset<Material>()};
    SceneObject& eye = SceneObject::Create("eye");
    Camera* camera = eye.AddComponent<Camera>();
    const auto look = [&](bool isAtFigure) {
        eye.GetTransform().SetPosition({0, 0, isAtFigure ? -20.0f : 20.0f});
        DrawList list;
        list.camera = camera;
        list.planes = PlanesOf(Perspective(60, 1, 0.1f, 100) * ViewMatrix(eye.GetTransform().GetPosition(), noRotation));
        DrawSource::CollectAll(list);
    };
    Ref<Controller> controller = MakeController();
    controller->layers[0].states[0].clip = MakeClip("hips", 0, 4);
    Animator& animator = Play(controller);
    animator.cullingMode = AnimatorCullingMode::PoseWhenSeen;
    RunFrames(2);
    look(false);
    EXPECT_EQ(XOf("hips"), 0);
    EXPECT_EQ(animator.GetCurrentState(0).normalizedTime, 0.5f);
    look(true);
    EXPECT_EQ(XOf("hips"), 2) << "in the very call that draws it";
    RunFrames(1);
    EXPECT_EQ(XOf("hips"), 3);

    animator.cullingMode = AnimatorCullingMode::StopWhenUnseen;
    RunFrames(5);
    EXPECT_EQ(animator.GetCurrentState(0).normalizedTime, 0.75f);
    Witness::heard.clear();
    animator.Rebind();
    RunFrames(1);
    EXPECT_EQ(Witness::heard, "s+") << "other code may wait for the state to begin";
    DestroyNow(&eye);
    DestroyNow(&arm);
    FinishDestroys();
    Graphics::ShutDown();
}

TEST_F(AnimatorTest, WildValuesCostALineInTheLogAtMost) {
    CapturedLog log;
    Animator& animator = Play(MakeController());
    const float wild[] = {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), -1e38f, 1e38f, 0, -1};
    for (const float value : wild) {
        for (const int layer : {-2, 0, 1, std::numeric_limits<int>::max()}) {
            animator.Play("walk", layer, value);
            animator.CrossFade("stand", value, layer, value);
            animator.SetLayerWeight(layer, value);
            animator.GetCurrentState(layer);
            animator.GetNextClip(layer);
        }
        animator.speed = value;
        animator.SetFloat("speed", value);
        animator.GetInteger("speed");
        RunFrames(3);
        animator.Update(value);
        EXPECT_TRUE(std::isfinite(XOf("hips"))) << value;
    }
    log.Clear();
    animator.Play("dance");
    animator.Play("dance");
    animator.SetBool("glad", true);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("no state \"dance\""), HasSubstr("no parameter \"glad\"")));
    animator.speed = 1;
    DestroyNow(&hips);
    RunFrames(3);
    EXPECT_THAT(log.Take(), ElementsAre());
}

TEST_F(AnimatorTest, ASteadyFrameAllocatesNothing) {
    Ref<Controller> controller = MakeController();
    controller->layers[0].states[0].transitions[0].seconds = 1000;
    controller->layers.push_back({"Upper", 0.5f, {"hips/chest"}, "", {{"wave", MakeClip("hips/chest/arm", 1, 5)}}});
    Animator& animator = Play(controller);
    animator.SetFloat("speed", 1);
    RunFrames(5);
    Witness::heard.reserve(1000);
    const int before = CountAllocations();
    RunFrames(20);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(AnimatorTest, AnAnimatorMovesNothingWhileOtherCodePosesItsFigure) {
    Animator& animator = Play(MakeController());
    for (int frame = 0; frame < 3; ++frame) {
        Clock::BeginFrame();
        animator.BeginExternalPose();
        hips.GetTransform().SetLocalPosition({7, 0, 0});
        animator.SetFloat("speed", 1);
        FrameCalls::RunAnimation();
        animator.OnSeen();
        EXPECT_EQ(XOf("hips"), 7);
    }
    EXPECT_EQ(Witness::heard, "s+") << "behaviours must still be told of the first state";
    RunFrames(6);
    EXPECT_EQ(XOf("hips"), 10);
}

}    // namespace
}    // namespace engine
