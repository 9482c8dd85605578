#include <gtest/gtest.h>

#include <cmath>

#include "actors/camera/LookTarget.h"
#include "actors/world/CurveMove.h"
#include "actors/world/DelayAnimator.h"
#include "actors/world/Fazhen.h"
#include "actors/world/FollowTarget.h"
#include "actors/world/ListenTrigger.h"
#include "actors/world/RotateThis.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/base/Clock.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "script/DescribeAll.h"
#include "support/Frames.h"

namespace client {
namespace {

testing::AssertionResult IsNear(Vector3 found, Vector3 expected) {
    if (glm::distance(found, expected) < 1e-3f) return testing::AssertionSuccess();
    return testing::AssertionFailure() << found.x << ", " << found.y << ", " << found.z;
}

class SmallComponentsTest : public testing::Test {
protected:
    SmallComponentsTest() {
        DescribeAll();
        Clock::SetStep(0.25);
    }
    ~SmallComponentsTest() override {
        Scene::Clear();
        Clock::SetStep(0);
    }
    template <class T>
    static T& Make() {
        return *SceneObject::Create("Thing").AddComponent<T>();
    }
};

TEST_F(SmallComponentsTest, CurveMoveUsesACurveForEachAxis) {
    auto& move = Make<CurveMove>();
    Transform& transform = move.GetTransform();
    move.elasticY = Curve::Line(0, 0, 0.5f, 1);
    transform.SetLocalPosition({1, 5, 1});
    int ends = 0;
    move.MoveTo({3, 3, 1}, 0.5f, [&] {
        ++ends;
        if (ends == 1) move.Move({0, 0, 4}, 1, nullptr);
    });
    RunFrames();
    EXPECT_TRUE(IsNear(transform.GetLocalPosition(), {2, 7, 1})) << "up, though the position is below";
    EXPECT_TRUE(IsNear(transform.GetLocalScale(), Vector3(0.5f)));
    RunFrames();
    EXPECT_TRUE(IsNear(transform.GetLocalPosition(), {3, 7, 1}));
    EXPECT_TRUE(IsNear(transform.GetLocalScale(), Vector3(1)));
    EXPECT_EQ(ends, 1);
    RunFrames();
    EXPECT_TRUE(IsNear(transform.GetLocalPosition(), {3, 7, 2}));
    move.StopMove();
    RunFrames(5);
    EXPECT_TRUE(IsNear(transform.GetLocalPosition(), {3, 7, 2}));

    for (const float seconds : {0.0f, -1.0f, NAN}) {
        move.Move({1, 1, 1}, seconds, [] { ADD_FAILURE() << "there is nothing to end"; });
        EXPECT_FALSE(move.IsMoveing());
        RunFrames();
    }
    move.Move({1, 1, 1}, 0.1f, [&] { DestroyNow(&move.owner); });
    RunFrames();
}

TEST_F(SmallComponentsTest, FollowTargetRunsInJumpsAndStaysAtItsTarget) {
    auto& follower = Make<FollowTarget>();
    Transform& target = SceneObject::Create("Target").GetTransform();
    target.SetPosition({0, 0, 3});
    follower.jumpCurve = Curve::Line(0, 1, 1, 1);
    int arrivals = 0;
    follower.Follow(&target, [&] { ++arrivals; });
    RunFrames(3);
    EXPECT_TRUE(IsNear(follower.GetTransform().GetPosition(), {0, 1, 0})) << "without a curve it has no speed";
    follower.jumpCurve = {};
    follower.speedCurve = Curve::Line(0, 4, 1, 4);
    follower.Follow(&target, [&] { ++arrivals; });
    follower.GetTransform().SetPosition({0, 0, 0});
    follower.Follow(&target, [&] { ++arrivals; });
    RunFrames(2);
    EXPECT_TRUE(IsNear(follower.GetTransform().GetPosition(), {0, 0, 2}));
    EXPECT_EQ(arrivals, 0);
    RunFrames(3);
    EXPECT_TRUE(IsNear(follower.GetTransform().GetPosition(), {0, 0, 3}));
    EXPECT_EQ(arrivals, 3) << "in each frame";
    follower.owner.SetActive(false);
    follower.owner.SetActive(true);
    RunFrames();
    EXPECT_EQ(arrivals, 3);
    DestroyNow(&target.owner);
    RunFrames();
}

TEST_F(SmallComponentsTest, SpinningAndLookingContinueEveryFrame) {
    auto& wheel = Make<RotateThis>();
    RunFrames();
    wheel.rotationSpeedX = 0;
    RunFrames();
    EXPECT_TRUE(IsNear(wheel.GetTransform().GetEuler(), {45, 0, 0}));

    auto& look = Make<LookTarget>();
    look.owner.AddComponent<Camera>();
    RunFrames();
    EXPECT_TRUE(look.owner.GetComponent<Camera>()->wantsDepthTexture);
    look.target = &SceneObject::Create("Target").GetTransform();
    look.target->SetPosition({5, 0, 0});
    RunFrames();
    EXPECT_TRUE(IsNear(look.GetTransform().GetForward(), {1, 0, 0}));
    DestroyNow(&look.target->owner);
    RunFrames();
}

/// An animator that moves an object from 0 to 1 in a second.
class AnimatedComponentsTest : public SmallComponentsTest {
protected:
    AnimatedComponentsTest() {
        clip->name = "turn";
        clip->length = 1;
        clip->isLooping = true;
        clip->AddPositions("", std::array{0.0f, 1.0f}, std::array{Vector3(0, 0, 0), Vector3(1, 0, 0)});
        controller->layers = {{.states = {{.name = "turn", .clip = clip}}}};
        controller->OnLoaded();
    }
    Ref<AnimationClip> clip = MakeAsset<AnimationClip>();
    Ref<AnimatorController> controller = MakeAsset<AnimatorController>();
};

TEST_F(AnimatedComponentsTest, DelayAnimatorCountsFrames) {
    auto& delay = Make<DelayAnimator>();
    delay.delayTime = 0.05f;
    auto* animator = delay.owner.AddComponent<Animator>();
    animator->controller = controller;
    RunFrames(2);
    EXPECT_FALSE(animator->IsEnabled());
    RunFrames();
    EXPECT_TRUE(animator->IsEnabled());
    Make<DelayAnimator>();
    RunFrames();
}

TEST_F(AnimatedComponentsTest, AMagicCircleScalesToTheGivenSizeAndTime) {
    SceneObject& object = SceneObject::Create("Circle");
    object.SetActive(false);
    Animator& animator = *SceneObject::Create("Picture", &object).AddComponent<Animator>();
    animator.controller = controller;
    auto& circle = *object.AddComponent<Fazhen>();
    circle.animator = &animator;
    object.SetActive(true);

    circle.SetSize({4, 6});
    EXPECT_EQ(object.GetTransform().GetLocalScale(), Vector3(1, 1, 1)) << "its own size is unknown";
    circle.originalSize = {2, 2};
    circle.SetSize({4, 6});
    EXPECT_EQ(object.GetTransform().GetLocalScale(), Vector3(2, 3, 3));
    object.GetTransform().SetEuler({10, 20, 30});
    circle.SetRotateY(90);
    EXPECT_TRUE(IsNear(object.GetTransform().GetEuler(), {10, 90, 30}));

    circle.Play(0, 2);
    EXPECT_EQ(animator.speed, 0.5f);
    RunFrames();
    EXPECT_NEAR(animator.GetCurrentState(0).normalizedTime, 0.125f, 1e-4f);
    circle.Play(1, 2);
    RunFrames();
    EXPECT_NEAR(animator.GetCurrentState(0).normalizedTime, 0.625f, 1e-4f);
    for (const float seconds : {0.0f, -1.0f, NAN}) circle.Play(1, seconds);
    EXPECT_EQ(animator.speed, 0.5f);

    DestroyNow(&animator.owner);
    auto& player = *SceneObject::Create("Picture", &object).AddComponent<LegacyAnimation>();
    player.playsAutomatically = false;
    player.clip = clip;
    for (int i = 0; i < 2; ++i) {
        circle.Play(0, 4);
        EXPECT_EQ(player.GetDefaultState()->speed, 0.25f) << "relative to its initial speed";
        EXPECT_TRUE(player.IsPlaying());
    }
}

TEST_F(SmallComponentsTest, ListenTriggerReportsAreasThatEnter) {
    const auto makeArea = [](Vector3 position) -> SceneObject& {
        SceneObject& object = SceneObject::Create("Area");
        object.GetTransform().SetPosition(position);
        object.AddComponent<Polygon2D>()->points = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
        return object;
    };
    SceneObject &basket = makeArea({0, 0, 0}), &apple = makeArea({5, 0, 50}), &pear = makeArea({0.5f, 0, 0});
    auto& trigger = *basket.AddComponent<ListenTrigger>();
    RunFrames();    // the pear is already inside, but there is no listener yet
    std::vector<SceneObject*> heard;
    trigger.triggerenter = [&](SceneObject* other) { heard.push_back(other); };
    RunFrames();
    EXPECT_TRUE(heard.empty());
    for (const float x : {1.9f, 0.0f, 2.1f, 1.9f}) {
        apple.GetTransform().SetPosition({x, 0, 50});
        RunFrames();
    }
    EXPECT_EQ(heard, (std::vector<SceneObject*>{&apple, &apple})) << "each time it enters";
    basket.SetActive(false);
    basket.SetActive(true);
    trigger.triggerenter = [&](SceneObject* other) {
        heard = {other};
        DestroyNow(&pear);
        DestroyNow(&basket);
    };
    RunFrames();
    EXPECT_EQ(heard.size(), 1u);
    RunFrames();
}

}    // namespace
}    // namespace client
