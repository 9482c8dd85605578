// Elements that shrink with the distance of their target.
#include <random>

#include "support/AllocationCounter.h"
#include "ui/TemplateFixture.h"
#include "ui/widgets/UIFollowDistance.h"
#include "ui/widgets/UIFollowTarget.h"

namespace client {
namespace {

// Moves a target in front of a camera at the origin and checks the scale, order and position of
// elements tied to it. AddTag builds an element, SetTargetTransform connects it and measures at
// once, and later changes are picked up by running frames. Camera and target are shared by the
// elements of a test, so one movement affects all of them. Elements that already have a target may
// need several frames to react, because they take turns and fade.
class FollowDistanceTest : public TemplateFixture {
protected:
    // The member initializers below have run by now, so the camera exists. It gets its tag before
    // the first frame runs.
    FollowDistanceTest() {
        camera->owner.tag = "MainCamera";
        RunFrame();
    }
    // The fields follow a comma in the JSON and must not be empty, while the components have to
    // bring their own leading comma.
    UIFollowDistance& AddTag(const char* fields = R"("minDistance": 10, "maxDistance": 30)", const char* components = "") {
        return *Show(Format(R"({"rect": [0, 0, 50, 20], "components": [{"type": "UIFollowDistance", {0}}{1}]})", fields,
                            components))
                    .GetComponent<UIFollowDistance>();
    }
    static float ScaleOf(const UIFollowDistance& tag) { return tag.GetTransform().GetLocalScale().x; }

    Ref<Camera> camera = SceneObject::Create("Eye").AddComponent<Camera>();
    Ref<Transform> target = &SceneObject::Create("Head").GetTransform();
};

TEST_F(FollowDistanceTest, TheDistanceToTheTargetDecidesTheScale) {
    // Between 10 and 30 the scale falls along a smooth curve, 1 - (3t² - 2t³). For z = 15, t is 5
    // / 20 = 0.25, which gives 1 - (0.1875 - 0.03125) = 0.84375. Negative z lies behind the camera
    // and gives zero, even at -5, where the distance alone would mean full size.
    for (const auto& [z, scale] :
         {std::pair(5.0f, 1.0f), {40.0f, 0.0f}, {20.0f, 0.5f}, {15.0f, 0.84375f}, {-5.0f, 0.0f}, {-20.0f, 0.0f}}) {
        UIFollowDistance& tag = AddTag();
        target->SetPosition({0, 0, z});
        tag.SetTargetTransform(target.Get());
        // No frame has run since the target was set, so the first measurement has to be applied
        // directly and without a fade.
        EXPECT_FLOAT_EQ(ScaleOf(tag), scale) << z;
        DestroyNow(&tag.owner);
    }
}

TEST_F(FollowDistanceTest, AChangeOfScaleIsSmoothWhileTheTargetIsInSight) {
    for (const bool fades : {true, false}) {
        UIFollowDistance& tag =
            AddTag(fades ? R"("minDistance": 10, "maxDistance": 30)" : R"("minDistance": 10, "maxDistance": 30, "fadeTime": 0)");
        target->SetPosition({0, 0, 20});
        tag.SetTargetTransform(target.Get());
        RunFrames(2);
        target->SetPosition({0, 0, 15});
        RunFrame();
        // The scale is on its way from 0.5 to 0.84375. An element without a fade is already at the
        // end, above the bound of 0.8, so the condition must be false for it.
        EXPECT_EQ(ScaleOf(tag) > 0.5f && ScaleOf(tag) < 0.8f, fades);
        RunFrames(6);
        EXPECT_FLOAT_EQ(ScaleOf(tag), 0.84375f);
        // Just beyond the maximum of 30, where even the element that fades must vanish within one
        // frame.
        target->SetPosition({0, 0, 31});
        RunFrame();
        EXPECT_EQ(ScaleOf(tag), 0) << "far away it is gone at once";
        DestroyNow(&tag.owner);
    }
}

TEST_F(FollowDistanceTest, ElementsTakeTurnsToMeasure) {
    std::vector<UIFollowDistance*> tags;
    // Without a fade, a scale of zero shows exactly which elements have measured since the target
    // moved.
    for (int i = 0; i < 3; ++i) tags.push_back(&AddTag(R"("minDistance": 10, "maxDistance": 30, "fadeTime": 0)"));
    target->SetPosition({0, 0, 5});
    for (UIFollowDistance* tag : tags) tag->SetTargetTransform(target.Get());
    RunFrames(3);
    target->SetPosition({0, 0, 40});
    // One more element notices the movement in each frame, so three of them need three frames.
    for (int changed = 1; changed <= 3; ++changed) {
        RunFrame();
        EXPECT_EQ(std::count_if(tags.begin(), tags.end(), [](const auto* tag) { return ScaleOf(*tag) == 0; }), changed);
    }
}

TEST_F(FollowDistanceTest, NearElementsCoverFarOnes) {
    const char* const own = R"(, {"type": "Canvas"})";
    // The screen's canvas is put below -1000, the order expected for the nearest element.
    canvas->SetSortingOrder(-2000);
    int nearest = 0;
    for (const float distance : {28.0f, 20.0f, 12.0f, 5.0f}) {
        UIFollowDistance& tag = AddTag(R"("minDistance": 10, "maxDistance": 30)", own);
        target->SetPosition({0, 0, distance});
        tag.SetTargetTransform(target.Get());
        const int order = tag.owner.GetComponent<Canvas>()->GetSortingOrder();
        // The targets come closer from step to step, so the order has to rise strictly. Zero only
        // marks the first step, since the orders expected here are negative.
        EXPECT_TRUE(nearest == 0 || order > nearest) << distance;
        nearest = order;
    }
    EXPECT_EQ(nearest, -1000);
}

TEST_F(FollowDistanceTest, AfterAnyWalkATagIsAsLargeAsANewOne) {
    std::vector<UIFollowDistance*> tags;
    for (int i = 0; i < 4; ++i) tags.push_back(&AddTag());
    for (UIFollowDistance* tag : tags) tag->SetTargetTransform(target.Get());
    // The fixed seed repeats the same walks on each run, so a failure can be reproduced from the
    // walk number in the message.
    std::mt19937 random(3);
    std::uniform_real_distribution<float> part;
    for (int walk = 0; walk < 60; ++walk) {
        for (int step = 0; step < 10; ++step) {
            UIFollowDistance& tag = *tags[random() % tags.size()];
            // The ranges keep the minimum (below 15) under the maximum (20 or more). The target
            // moves in two of six cases and may end up behind the camera or out of range.
            switch (random() % 6) {
                case 0:
                    camera->GetTransform().SetPosition({0, 0, part(random) * 10});
                    break;
                case 1:
                    tag.SetMaxDistance(20 + part(random) * 30);
                    break;
                case 2:
                    tag.SetMinDistance(part(random) * 15);
                    break;
                case 3:
                    tag.owner.SetActive(part(random) > 0.4f);
                    break;
                default:
                    target->SetPosition({0, 0, part(random) * 50 - 5});
            }
            RunFrame();
        }
        for (UIFollowDistance* tag : tags) tag->owner.SetActive(true);
        // After a walk the elements may be in the middle of a fade or still waiting for their
        // turn. Sixteen frames are four rounds for four elements.
        RunFrames(16);
        for (const UIFollowDistance* tag : tags) {
            UIFollowDistance& fresh = AddTag();
            // The limits are set before the target, because setting the target measures at once.
            // The new element thus shows the final scale without any history.
            fresh.SetMinDistance(tag->GetMinDistance());
            fresh.SetMaxDistance(tag->GetMaxDistance());
            fresh.SetTargetTransform(target.Get());
            ASSERT_FLOAT_EQ(ScaleOf(*tag), ScaleOf(fresh)) << "after walk " << walk;
            DestroyNow(&fresh.owner);
        }
    }
}

TEST_F(FollowDistanceTest, MovingTagsAllocateNothing) {
    for (int i = 0; i < 5; ++i) {
        UIFollowDistance& tag = AddTag(R"("minDistance": 10, "maxDistance": 30)",
                                       R"(, {"type": "Canvas"}, {"type": "UIFollowTarget"}, {"type": "Text", "text": "Miller"})");
        auto& follow = *tag.owner.GetComponent<UIFollowTarget>();
        follow.target = target;
        follow.canvas = canvas;
        tag.SetTargetTransform(target.Get());
    }
    int before = 0;
    for (int frame = 0; frame < 80; ++frame) {
        if (frame == 40) before = CountAllocations();
        // The path repeats after 40 frames, so the counted half visits the very places of the
        // first half. Buffers that grow on the way have done so before counting starts.
        target->SetPosition({frame % 20 * 0.1f, 0, 12 + frame % 40 * 0.3f});
        RunFrame();
    }
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(FollowDistanceTest, ANameIsInPlaceInTheFirstVisibleFrame) {
    SceneObject& name = Show(R"({"rect": [0, 0, 50, 20], "components": [
        {"type": "UIFollowTarget"}, {"type": "UIFollowDistance", "minDistance": 10, "maxDistance": 30}]})");
    auto& tag = *name.GetComponent<UIFollowDistance>();
    auto& follow = *name.GetComponent<UIFollowTarget>();
    follow.target = target;
    follow.canvas = canvas;
    target->SetPosition({2, 1, 40});
    tag.SetTargetTransform(target.Get());
    RunFrames(2);
    ASSERT_EQ(ScaleOf(tag), 0);
    // The element was hidden up to now. It may not appear at an old place first, so scale and
    // position must both be right after this single frame.
    target->SetPosition({2, 1, 12});
    RunFrame();
    ASSERT_GT(ScaleOf(tag), 0);
    const Vector2 head(camera->WorldToScreen(target->GetPosition()));
    EXPECT_LT(glm::distance(Vector2(tag.GetTransform().GetPosition()), head), 0.01f);

    // While its target rests, an element is not moved, unless other code has moved it.
    RunFrame();
    const unsigned version = tag.GetTransform().GetVersion();
    RunFrames(10);
    EXPECT_EQ(tag.GetTransform().GetVersion(), version);
    // The target still rests, so comparing only the target's position with the last one would miss
    // this change.
    tag.GetTransform().SetPosition({1, 1, 0});
    RunFrame();
    EXPECT_LT(glm::distance(Vector2(tag.GetTransform().GetPosition()), head), 0.01f);
}

TEST_F(FollowDistanceTest, ACameraThatOnlyTurnsHidesElements) {
    UIFollowDistance& tag = AddTag();
    target->SetPosition({0, 0, 20});
    tag.SetTargetTransform(target.Get());
    RunFrames(2);
    // The distance stays 20 and only the direction changes, so a check for movement must include
    // the camera's rotation.
    camera->GetTransform().SetEuler({0, 180, 0});
    RunFrame();
    EXPECT_EQ(ScaleOf(tag), 0);
    camera->GetTransform().SetEuler({0, 0, 0});
    RunFrame();
    // Coming back into sight takes one frame and no fade, unlike a change of scale in sight.
    EXPECT_FLOAT_EQ(ScaleOf(tag), 0.5f);
}

TEST_F(FollowDistanceTest, InvalidNumbersAndMissingObjectsLeaveAValidScale) {
    UIFollowDistance& tag = AddTag();
    target->SetPosition({0, 0, 20});
    tag.SetTargetTransform(target.Get());
    for (const Vector3& wild : {Vector3(NAN), Vector3(INFINITY, 0, 0), Vector3(0.0f)}) {
        target->SetPosition(wild);
        RunFrame();
        // Comparisons with NaN are false, so this also fails for a scale that is not a number.
        EXPECT_TRUE(ScaleOf(tag) >= 0 && ScaleOf(tag) <= 1);
    }
    // Equal limits leave a range of zero width, which must not lead to a division by zero in the
    // result.
    for (const float distance : {0.0f, -5.0f, NAN}) {
        tag.SetMinDistance(distance);
        tag.SetMaxDistance(distance);
        RunFrames(8);
        EXPECT_TRUE(ScaleOf(tag) >= 0 && ScaleOf(tag) <= 1) << distance;
    }
    DestroyNow(&target->owner);
    RunFrame();
    EXPECT_EQ(ScaleOf(tag), 1);
    DestroyNow(&camera->owner);
    // With target and camera both gone, even a forced update has to leave the full scale alone.
    tag.UpdateScale(true);
    RunFrame();
    EXPECT_EQ(ScaleOf(tag), 1);
}

}    // namespace
}    // namespace client
