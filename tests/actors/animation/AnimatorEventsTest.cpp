/*
 * Checks which events an animator sends and when, and how the helpers beside it treat poses,
 * constraints, parameters and event times. The fixtures build their figures and controllers in
 * code, and one extends the other with a shared controller. Nothing moves by itself: the tests
 * advance states, frames or the clock by hand. Listeners made by `Note` write into `heard`, so a
 * single string shows what was sent, to whom and in which order.
 */
#include <gmock/gmock.h>

#include "actors/animation/ActorTimelineEvent.h"
#include "actors/animation/AnimatorBehaviours.h"
#include "actors/animation/AnimatorEventDispatcher.h"
#include "actors/animation/AnimatorPresets.h"
#include "actors/animation/Constraints.h"
#include "actors/animation/FigureAids.h"
#include "engine/base/Clock.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

class AnimatorEventsTest : public testing::Test {
protected:
    AnimatorEventsTest() : animator(MakeAnimator()) {}
    ~AnimatorEventsTest() override { Scene::Clear(); }

    // `Note("a")` adds "a! " for the parameter "!". The listener refers to the fixture, so it must
    // not be called after the test.
    AnimatorEventDispatcher::EventDelegate Note(const std::string& who) {
        return [this, who](const std::string& param, const AnimatorStateInfo&) { heard += who + param + " "; };
    }
    /// Returns the events sent while the state passes these times.
    std::string Hear(AnimatorTimelineBehaviour& behaviour, bool isLooping, std::initializer_list<float> times) {
        behaviour.OnEnter(animator, {}, 0);
        // Only events of the updates count, not those of entering. The bar before each update
        // shows which one sent an event.
        heard.clear();
        for (const float time : times) {
            heard += "|";
            behaviour.OnUpdate(animator, {.normalizedTime = time, .isLooping = isLooping}, 0);
        }
        return heard;
    }

    Animator& animator;
    std::string heard;

private:
    static Animator& MakeAnimator() {
        // The types are described before the first object is made. The function is static, as it
        // runs while the fixture is still being constructed.
        DescribeAll();
        return *SceneObject::Create("Figure").AddComponent<Animator>();
    }
};

TEST_F(AnimatorEventsTest, ListenersAreCalledInOrderUntilTheyAreRemoved) {
    const AnimatorAction exit{"exit", "!"};
    exit.TriggerAction(animator, {});
    EXPECT_FALSE(animator.owner.GetComponent<AnimatorEventDispatcher>()) << "there is no listener";
    SignalHandle first = AnimatorExtensions::ListenEvent(animator, "exit", Note("a"));
    AnimatorExtensions::WaitEvent(animator, "exit", Note("once"));
    AnimatorExtensions::ListenEvent(animator, "exit", Note("b"));
    exit.TriggerAction(animator, {});
    first.Dispose();
    exit.TriggerAction(animator, {});
    AnimatorAction{"enter", ""}.TriggerAction(animator, {});
    // The first event reaches all three; then `a` is removed and `once` has had its one call,
    // which leaves `b`. Nobody listens to "enter".
    EXPECT_EQ(heard, "a! once! b! b! ");
}

TEST_F(AnimatorEventsTest, TimedEventsAreSentOnceInEachLoop) {
    AnimatorExtensions::ListenEvent(animator, "step", Note(""));
    AnimatorTimelineBehaviour behaviour;
    const auto at = [&](float time, bool isLooping = true) {
        behaviour.timelineEvents = {{.normalizedTime = time, .action = {"step", "x"}}};
        return Hear(behaviour, isLooping, {0.1f, 0.85f, 1.05f, 1.5f, 1.9f, 2.95f, 5.2f});
    };
    // 0.9 is passed on the way to 1.05, 1.9 is met exactly, and 2.9 is passed before 2.95. The
    // jump to 5.2 skips 3.9 and 4.9, and neither is sent later.
    EXPECT_EQ(at(0.9f), "|||x ||x |x |");
    EXPECT_EQ(at(0.5f), "||x ||x ||x |");
    EXPECT_EQ(at(0), "|x ||x |||x |x ");
    // A time after the end of the loop is never reached; one before its start acts like 0.
    EXPECT_EQ(at(1.5f), "|||||||");
    EXPECT_EQ(at(-1), "|x ||x |||x |x ");

    // Without a loop, the state rests at its end while its time goes on.
    EXPECT_EQ(at(0.9f, false), "|||x ||||");
    EXPECT_EQ(at(0.5f, false), "||x |||||");
    EXPECT_EQ(at(0, false), "|x ||||||");
}

TEST_F(AnimatorEventsTest, AFigureCanBeFrozenInAPoseToPlaceEffects) {
    auto& aid = *animator.owner.AddComponent<AnimEffectDebuger>();
    aid.ShowPose();    // does nothing yet, as there is no controller
    animator.controller = MakeAsset<AnimatorController>();
    animator.controller->layers = {{.states = {{.name = "stand"}, {.name = "wave"}}}};
    animator.controller->OnLoaded();
    aid.AnimName = "wave";
    aid.AnimTime = 0.5f;
    // The second round shows the pose again after a frame has run, and must give the same state
    // and time.
    for (int i = 0; i < 2; ++i) {
        aid.ShowPose();
        EXPECT_EQ(animator.GetCurrentState(0).nameHash, HashOf("wave"));
        EXPECT_EQ(animator.GetCurrentState(0).normalizedTime, 0.5f);
        FrameCalls::RunFrame();
    }
}

TEST_F(AnimatorEventsTest, ConstraintsFollowOrFaceTheirTarget) {
    SceneObject &target = SceneObject::Create("Target"), &lamp = SceneObject::Create("Lamp"), &eye = SceneObject::Create("Eye");
    auto& follow = *lamp.AddComponent<FollowConstraint>();
    auto& look = *eye.AddComponent<LookAtConstraint>();
    FrameCalls::RunLateFrame();    // nothing happens without targets
    follow.target = look.target = &target.GetTransform();
    follow.offset = {0, 0, 2};
    follow.rotation = {0, 90, 0};
    target.GetTransform().SetPosition({5, 0, 0});
    target.GetTransform().SetEuler({0, 90, 0});
    target.GetTransform().SetLocalScale({9, 9, 9});
    FrameCalls::RunLateFrame();
    // The target's turn of 90 degrees makes (0, 0, 2) into (2, 0, 0), and 5 + 2 = 7. The scale of
    // 9 must not count; it would give 5 + 18 = 23.
    EXPECT_LT(glm::distance(lamp.GetTransform().GetPosition(), Vector3(7, 0, 0)), 1e-4f);
    // Both turns add up to 180 degrees, so forward points backwards.
    EXPECT_LT(glm::distance(lamp.GetTransform().GetForward(), Vector3(0, 0, -1)), 1e-4f);
    EXPECT_LT(glm::distance(eye.GetTransform().GetForward(), Vector3(1, 0, 0)), 1e-4f);
}

/// A controller with two states and a parameter of each type.
class AnimatorPresetsTest : public AnimatorEventsTest {
protected:
    AnimatorPresetsTest() {
        using Type = AnimatorParameterType;
        controller->parameters = {{"size", Type::Float}, {"status", Type::Int}, {"runs", Type::Bool}, {"jump", Type::Trigger}};
        auto steps = std::make_shared<AnimatorTimelineBehaviour>();
        steps->timelineEvents = {{.normalizedTime = 0.5f, .action = {"step", ""}}};
        controller->layers = {{.states = {{.name = "stand", .behaviours = {steps}}, {.name = "walk"}}}};
        controller->OnLoaded();
    }
    /// Creates an inactive figure with these components, in this order.
    template <class... Components>
    SceneObject& Make() {
        SceneObject& figure = SceneObject::Create("Figure");
        // Inactive, so that the controller and the test's own data are set before the components
        // wake.
        figure.SetActive(false);
        (figure.AddComponent<Components>(), ...);
        figure.GetComponent<Animator>()->controller = controller;
        return figure;
    }
    Ref<AnimatorController> controller = MakeAsset<AnimatorController>();
};

TEST_F(AnimatorPresetsTest, ParametersAndStatesAreKeptWhileTheObjectIsDisabled) {
    // Both orders are tried, as the result must not depend on which component was added first.
    for (SceneObject* figure : {&Make<Animator, PreserveAnimatorOnDisable>(), &Make<PreserveAnimatorOnDisable, Animator>()}) {
        figure->SetActive(true);
        FrameCalls::RunFrame();
        Animator& kept = *figure->GetComponent<Animator>();
        kept.SetFloat("size", 2.5f);
        kept.SetInteger("status", 7);
        kept.SetBool("runs", true);
        kept.SetTrigger("jump");
        kept.Play("walk");
        // The second round checks that restored values are kept again, not just the original ones.
        for (int i = 0; i < 2; ++i) {
            figure->SetActive(false);
            figure->SetActive(true);
            EXPECT_EQ(kept.GetFloat("size"), 2.5f);
            EXPECT_EQ(kept.GetInteger("status"), 7);
            EXPECT_TRUE(kept.GetBool("runs"));
            // A raised trigger is the exception: it is not carried over.
            EXPECT_FALSE(kept.GetBool("jump"));
            EXPECT_EQ(kept.GetCurrentState(0).nameHash, HashOf("walk"));
        }
    }
}

TEST_F(AnimatorPresetsTest, PresetsWaitForTheAnimator) {
    SceneObject& figure = Make<Animator>();
    Animator& late = *figure.GetComponent<Animator>();
    auto& group = *SceneObject::Create("Preset").AddComponent<AnimatorParameterGroup>();
    group.animator = &late;
    // The second entry has only the hash of its name and no type, and must still be applied as a
    // float.
    group.parameters = {{.Name = "status", .ParameterType = AnimatorParameterType::Int, .IntegerValue = 3},
                        {.ID = HashOf("size"), .FloatValue = 2}};
    const auto frame = [] {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunRoutines();
    };
    // The figure is inactive, so these frames must pass without using up the preset.
    frame();
    frame();
    figure.SetActive(true);
    // Activation alone applies nothing; the values come with the next frame.
    EXPECT_EQ(late.GetInteger("status"), 0);
    frame();
    EXPECT_EQ(late.GetInteger("status"), 3);
    EXPECT_EQ(late.GetFloat("size"), 2);
    late.SetInteger("status", 4);
    frame();
    EXPECT_EQ(late.GetInteger("status"), 4) << "only once";
}

TEST_F(AnimatorPresetsTest, AFigureMayHaveItsOwnEventTimes) {
    SceneObject &slow = Make<ActorTimelineEvent, Animator>(), &other = Make<Animator>();
    slow.GetComponent<ActorTimelineEvent>()->eventTimes = {{"step", 0.8f}, {"unknown", 0.1f}};
    for (SceneObject* figure : {&slow, &other}) figure->SetActive(true);
    const auto timeOf = [](SceneObject& figure) {
        return figure.GetComponent<Animator>()
            ->GetBehaviours<AnimatorTimelineBehaviour>()
            .at(0)
            ->timelineEvents[0]
            .normalizedTime;
    };
    EXPECT_EQ(timeOf(slow), 0.8f);
    // Both figures use the same controller, so this shows that `slow` did not change the shared
    // time.
    EXPECT_EQ(timeOf(other), 0.5f);
}

TEST_F(AnimatorEventsTest, AStateSendsItsEventsAgainWhenItIsReplayed) {
    const auto clip = MakeAsset<AnimationClip>();
    clip->length = 1;
    const auto controller = MakeAsset<AnimatorController>();
    auto timeline = std::make_shared<AnimatorTimelineBehaviour>();
    timeline->timelineEvents = {{.normalizedTime = 0.5f, .action = {"step", "x"}}};
    controller->layers.emplace_back().states = {{"hit", clip}};
    controller->layers[0].states[0].behaviours = {timeline};
    controller->OnLoaded();
    animator.controller = controller;
    AnimatorExtensions::ListenEvent(animator, "step", Note(""));
    for (const float fade : {0.0f, 0.02f, 0.1f})    // a frame takes 0.05 seconds
        for (const int frames : {25, 15, 15}) {     // until it rests at its end, or only beyond the event
            // The clip lasts 1 second, so 25 frames of 0.05 reach 1.25, past the end, and 15 reach
            // 0.75, past the event at 0.5 only. The fades take no time, less than a frame, and two
            // frames.
            animator.CrossFade("hit", fade, 0, 0);
            for (int i = 0; i < frames; ++i) animator.Update(0.05f);
            EXPECT_EQ(std::exchange(heard, ""), "x ") << fade;
        }
}

}    // namespace
}    // namespace client
