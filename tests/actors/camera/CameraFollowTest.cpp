/*
 * Checks a camera rig that follows a target, turning and zooming on request. The fixture sets up a
 * hero, a rig with a camera below it and the component under test, and fixes the clock's step so
 * that movement per frame can be calculated. Tests change the wanted angle or distance, run
 * frames, and measure the result from the two positions with Look; ExpectWanted skips the smooth
 * movement instead. Later tests add obstacles, scene changes, other followers, cutscenes and
 * unusable numbers. The clock, the tweens and the scene are shared by the whole program, so the
 * destructor resets them.
 */
#include "actors/camera/CameraFollow.h"

#include <gtest/gtest.h>

#include "actors/animation/Constraints.h"
#include "actors/cutscene/AttachTransform.h"
#include "actors/shadows/ShadowProjector.h"
#include "core/util/GameLayers.h"
#include "engine/base/Clock.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/tween/TweenManager.h"
#include "script/DescribeAll.h"
#include "support/AllocationCounter.h"
#include "support/Frames.h"

namespace client {
namespace {

constexpr float infinite = std::numeric_limits<float>::infinity(), notANumber = std::numeric_limits<float>::quiet_NaN();

/// A hero, and a camera 10 m south of him at the same height. A frame takes a tenth of a second.
class CameraFollowTest : public testing::Test {
protected:
    static void SetUpTestSuite() { DescribeAll(); }
    CameraFollowTest() {
        Clock::SetStep(0.1);
        Clock::BeginFrame();
        // The hero stands high up, so that the tests can put boxes below, beside and behind him.
        hero.SetPosition({3, 100, 4});
        follow.OriginAngle = {0, 0};
        follow.MinPitchAngle = -30;
        follow.SetTarget(&hero);
        follow.SetDistance(10);
        follow.AllowRotation = follow.AllowXRotation = follow.AllowYRotation = true;
    }
    ~CameraFollowTest() override {
        // Tweens go first, so that none is left to act on objects that the next lines destroy.
        TweenManager::KillAll();
        Scene::Clear();
        FinishDestroys();
        Clock::SetStep(0);
    }

    /// The camera's direction and distance to the hero: pitch and yaw in degrees, and metres.
    Vector3 Look() const {
        const Vector3 way = hero.GetPosition() - rig.GetPosition();
        const Vector3 turn = ToEuler(LookRotation(way));
        // The remainder brings angles into the range from -180 to 180, so 270 is reported as -90.
        return {std::remainder(turn.x, 360.0f), std::remainder(turn.y, 360.0f), glm::length(way)};
    }
    void ExpectLook(Vector3 expected, const char* when = "") const {
        // Degrees and metres are compared as one vector, so the tolerance covers the three
        // deviations together.
        EXPECT_LT(glm::distance(Look(), expected), 0.02f)
            << when << ": " << Look().x << " " << Look().y << " " << Look().z << " instead of " << expected.x << " " << expected.y
            << " " << expected.z;
        // The position alone does not show where the rig is facing, so its forward direction is
        // checked against the way to the hero as well.
        EXPECT_GT(glm::dot(rig.GetForward(), Normalized(hero.GetPosition() - rig.GetPosition())), 0.9999f) << when;
    }
    /// Checks the final direction and distance, without waiting for the smooth movement.
    void ExpectWanted(Vector3 expected, const char* when = "") {
        follow.SyncImmediateTransform();
        ExpectLook(expected, when);
    }
    static BoxCollider& AddBox(int layer, Vector3 place, Vector3 size) {
        SceneObject& object = SceneObject::Create("Box");
        object.SetLayer(layer);
        object.GetTransform().SetPosition(place);
        object.GetTransform().SetLocalScale(size);
        return *object.AddComponent<BoxCollider>();
    }

    // Members are initialized in this order, and the camera and the follower need the rig, so it
    // must stay before them.
    Transform& hero = SceneObject::Create("Hero").GetTransform();
    Transform& rig = SceneObject::Create("Rig").GetTransform();
    Camera& camera = *SceneObject::Create("Camera", &rig.owner).AddComponent<Camera>();
    CameraFollow& follow = *CameraFollow::Bind(rig.owner);
};

TEST_F(CameraFollowTest, ItTurnsTheShortWayAtItsSpeedAndSlowsDownBeforeTheEnd) {
    RunFrames();
    ExpectLook({0, 0, 10}, "at the start");
    // A yaw of 270 is the same as -90, so the short way leads through negative angles.
    follow.ChangeAngle({0, 270});
    // At 0.1 seconds a frame, 90 degrees a second makes steps of 9.
    for (const float yaw : {-9, -18, -27, -36, -45, -54})    // 90 degrees a second
        RunFrames(), ExpectLook({0, yaw, 10}, "far away");
    // From -54 there are 36 degrees left, and a fifth of that is 7.2, giving -61.2. The next steps
    // are 5.76 and 4.608. This slower rule takes over once a fifth is less than 9.
    for (const float yaw : {-61.2f, -66.96f, -71.568f})    // a fifth of the way in each frame
        RunFrames(), ExpectLook({0, yaw, 10}, "near");
    RunFrames(60);
    ExpectLook({0, -90, 10}, "at the end");

    // 280 is -80, so 20 degrees of pitch and 10 of yaw remain, and a fifth of each gives (4, -88).
    follow.ChangeAngle({20, 280});
    RunFrames();
    ExpectLook({4, -88, 10}, "both at once");
    // Even a swipe of no length ends the gradual turn: the remaining 16 degrees of pitch are
    // covered in one frame.
    follow.SwipeManual(0, 0);
    RunFrames();
    ExpectLook({20, -80, 10}, "after a finger");
}

TEST_F(CameraFollowTest, ItMovesSmoothlyToItsDistance) {
    RunFrames();
    follow.SetDistance(26);
    // Each frame covers half of what remains: 16 becomes 8, then 4, 2 and 1. SetDistance accepts
    // 26, although pinches stop at 16.
    for (const float distance : {18, 22, 24, 25}) RunFrames(), ExpectLook({0, 0, distance});
    follow.SetDistance(5);
    // A step proportional to this time would shoot past the goal, so the movement has to stop at
    // 5.
    Clock::SetStep(1.5);    // one very long frame
    RunFrames();
    ExpectLook({0, 0, 5}, "no farther than wanted in a long frame");
}

TEST_F(CameraFollowTest, FingersTurnAndZoomWithinItsLimits) {
    RunFrames();
    struct Case {
        const char* name;
        std::function<void(CameraFollow&)> act;
        Vector3 expected;
    };
    // The cases build on one another, so their order matters, and settings such as AllowZoom =
    // false stay in force for those that follow. A swipe turns by half a degree per unit: 30 gives
    // 15. At the lowest pitch it zooms by 0.06 metres per unit, so 50 leads from 10 to 7. A pinch
    // zooms by 0.03 per unit: 200 leads from 16 to 10. A yawAngleMax of 90 means 45 to either
    // side.
    const Case cases[] = {
        {"a swipe to the side", [](CameraFollow& f) { f.Swipe(30, 0); }, {0, 15, 10}},
        {"a swipe down", [](CameraFollow& f) { f.Swipe(0, -40); }, {20, 15, 10}},
        {"as far down as it goes", [](CameraFollow& f) { f.Swipe(0, -400); }, {55, 15, 10}},
        {"up to its lowest place", [](CameraFollow& f) { f.Swipe(0, 4000); }, {-30, 15, 10}},
        {"there a swipe zooms", [](CameraFollow& f) { f.Swipe(0, 50); }, {-30, 15, 7}},
        {"and back", [](CameraFollow& f) { f.Swipe(0, -200); }, {-30, 15, 16}},
        {"until that ends", [](CameraFollow& f) { f.Swipe(0, -60); }, {0, 15, 16}},
        {"fingers apart", [](CameraFollow& f) { f.Pinch(200); }, {0, 15, 10}},
        {"as near as it goes", [](CameraFollow& f) { f.Pinch(2000); }, {0, 15, 1}},
        {"fingers together", [](CameraFollow& f) { f.Pinch(-2000); }, {0, 15, 16}},
        {"no zoom", [](CameraFollow& f) { f.AllowZoom = false, f.Pinch(200); }, {0, 15, 16}},
        {"down and up again without it",
         [](CameraFollow& f) { f.SetDistance(10), f.Swipe(0, 4000), f.Swipe(0, -40), f.SetDistance(16); },
         {-10, 15, 16}},
        {"back to level", [](CameraFollow& f) { f.Swipe(0, -20); }, {0, 15, 16}},
        {"all around", [](CameraFollow& f) { f.Swipe(360, 0); }, {0, -165, 16}},
        {"within a sector", [](CameraFollow& f) { f.yawAngleMax = 90, f.Swipe(360, 0); }, {0, 45, 16}},
        {"frozen sideways", [](CameraFollow& f) { f.yawAngleMax = 0, f.Swipe(-360, 0); }, {0, 45, 16}},
        {"narrower limits",
         [](CameraFollow& f) { f.MaxDistance = 12, f.MinPitchAngle = 5, f.ClampRotationAndDistance(); },
         {5, 45, 12}},
        {"frozen at all", [](CameraFollow& f) { f.AllowRotation = false, f.Swipe(0, -40); }, {5, 45, 12}},
    };
    for (const Case& one : cases) {
        one.act(follow);
        ExpectWanted(one.expected, one.name);
    }
}

TEST_F(CameraFollowTest, ItsListenerIsCalledTwiceForEachPinchAndMaySetTheDistance) {
    std::vector<float> heard;
    follow.SetDistanceChangeCallback([&] { heard.push_back(follow.GetDistance()); });
    follow.Pinch(-1000);
    // The pinch of -1000 adds 30 to the distance of 10. The listener hears 40 first, then 16,
    // after the limit has been applied.
    EXPECT_EQ(heard, (std::vector<float>{40, 16}));
    // The listener sets the distance from within the call that reports it. This must not recurse
    // endlessly, and the listener's value must win over 30.
    follow.SetDistanceChangeCallback([&] { follow.SetDistance(8); });
    follow.SetDistance(30);
    EXPECT_EQ(follow.GetDistance(), 8);
    // The rig vanishes in the middle of a pinch, and its helper object "CamerafocalPoint" has to
    // go with it.
    follow.SetDistanceChangeCallback([&] { DestroyNow(&rig.owner); });
    follow.Pinch(10);
    RunFrames();
    EXPECT_FALSE(Scene::Find("CamerafocalPoint"));
}

TEST_F(CameraFollowTest, ACameraKeptAcrossScenesFollowsInTheNextOneToo) {
    RunFrames();
    // Hero and rig outlive the load. Whatever else following depends on has to survive as well or
    // be made again.
    rig.owner.isKeptAcrossScenes = hero.owner.isKeptAcrossScenes = true;
    const auto load = [] {
        Scene::LoadAfterFrame("next", [] {});
        Scene::FinishLoad();
    };
    load();
    hero.SetPosition({50, 100, 4});
    RunFrames();
    ExpectLook({0, 0, 10});
    // The hero is still kept, but the rig now goes with its scene, and no focal point may be left
    // over.
    rig.owner.isKeptAcrossScenes = false;
    load();
    RunFrames();
    EXPECT_FALSE(Scene::Find("CamerafocalPoint"));
}

TEST_F(CameraFollowTest, ItTurnsBehindATargetThatWalksToTheSideWithoutSwaying) {
    Clock::SetStep(0.25);
    follow.RotationSpeed = 1e6f;    // fast enough to reach the wanted direction in one frame
    RunFrames();
    follow.autoRotation = true;
    RunFrames();
    ExpectLook({0, 0, 10}, "he walks ahead");
    hero.SetForward(right);
    // 25 degrees a second make 6.25 in a frame of 0.25 seconds.
    for (const float yaw : {6.25f, 12.5f}) RunFrames(), ExpectLook({0, yaw, 10}, "25 degrees a second");
    hero.SetForward(-right);
    // Five frames are 1.25 seconds. A turn to the other side waits for 1.5, so the direction
    // holds.
    RunFrames(5);
    ExpectLook({0, 12.5f, 10}, "he may turn back");
    hero.SetForward(right);
    RunFrames();
    ExpectLook({0, 18.75f, 10}, "he has");
    hero.SetForward(-right);
    RunFrames(5);
    ExpectLook({0, 18.75f, 10}, "the waiting begins anew");
    // The sixth frame completes the 1.5 seconds, and the yaw goes back by 6.25.
    RunFrames();
    ExpectLook({0, 12.5f, 10}, "after a second and a half");
    hero.SetForward(right);
    RunFrames(5);
    // Five frames of waiting have passed by now. Switching off for one frame discards that state,
    // so the next turn starts at once.
    follow.autoRotation = false;
    RunFrames();
    follow.autoRotation = true;
    RunFrames();
    ExpectLook({0, 18.75f, 10}, "there is no delay after a pause");
}

TEST_F(CameraFollowTest, ItComesCloserWhileABigBuildingHidesItsTarget) {
    // The hero is at z = 4 and the near side of the house at z = -0.5, a gap of 4.5 metres.
    // Keeping two metres before the wall leaves a distance of 2.5.
    BoxCollider& house = AddBox(GameLayers::BigBuilding, {3, 100, -1}, {4, 4, 1});
    AddBox(GameLayers::Default, {3, 100, 1}, {4, 4, 1});    // not a building
    RunFrames(40);
    const int allocations = CountAllocations();
    RunFrames();
    EXPECT_EQ(CountAllocations(), allocations);
    ExpectLook({0, 0, 2.5f}, "two metres before the wall");
    // A pinch made while the view is blocked has no lasting effect: the camera returns to 10
    // later, not to 7.
    follow.Pinch(100);
    RunFrames(40);
    ExpectLook({0, 0, 2.5f}, "whatever the player wants");
    Destroy(&house.owner);
    RunFrames(3);
    // Three frames after the house is gone the camera must be on its way back already.
    EXPECT_GT(Look().z, 2.6f);
    RunFrames(20);
    ExpectLook({0, 0, 10}, "back again");
    EXPECT_EQ(follow.ZoomSmoothing, 20);
    follow.Pinch(100);
    RunFrames(20);
    ExpectLook({0, 0, 7}, "and free");

    // The near side of this wall is 1.5 metres behind the hero, too close for two metres before
    // it, so the camera stops halfway, at 0.75.
    BoxCollider& wall = AddBox(GameLayers::BigBuilding, {3, 100, 2}, {4, 4, 1});
    RunFrames(40);
    ExpectLook({0, 0, 0.75f}, "before a wall right behind the hero");
    // Unlike a pinch, a distance set by a script is remembered while the view is blocked and
    // applies once the wall is gone.
    follow.SetDistance(12);
    RunFrames(40);
    ExpectLook({0, 0, 0.75f}, "a script wants another distance");
    Destroy(&wall.owner);
    RunFrames(40);
    ExpectLook({0, 0, 12}, "that one holds afterwards");
}

TEST_F(CameraFollowTest, ItStaysAboveGroundAndWater) {
    for (const int layer : {int(GameLayers::Walkable), int(GameLayers::Water)}) {
        // The box lies right below the camera and its top is at 99.5, so a camera at 100 has to
        // rise to 101, 1.5 metres above it.
        BoxCollider& hill = AddBox(layer, {3, 99, -6}, {4, 1, 4});
        RunFrames();
        EXPECT_NEAR(rig.GetPosition().y, 101, 1e-3f) << layer;
        // The box has to be gone before the next layer is tried, or it would hold the camera up in
        // its place.
        DestroyNow(&hill.owner);
    }
    AddBox(GameLayers::Default, {3, 99, -6}, {4, 1, 4});
    RunFrames();
    EXPECT_NEAR(rig.GetPosition().y, 100, 1e-3f);
}

TEST_F(CameraFollowTest, CamerasAndFollowersNeverLagBehindInAnyOrderOfCreation) {
    Transform& shadow = SceneObject::Create("Shadow").GetTransform();
    Transform& sign = SceneObject::Create("Sign").GetTransform();
    Transform& eye = SceneObject::Create("Eye").GetTransform();
    Transform& hat = SceneObject::Create("Hat").GetTransform();
    // The components are added against the order in which they depend on one another. The hat
    // follows the hero, the shadow and the second camera follow the hat, and the sign looks at
    // that camera. Each needs the place that the one before it takes in the same frame.
    ShadowProjector& projector = *shadow.owner.AddComponent<ShadowProjector>();
    projector.SetTarget(&hat);
    projector.SetLightForward(-up);
    projector.offset = -5;
    sign.owner.AddComponent<LookAtConstraint>()->target = &eye;
    CameraFollow& second = *CameraFollow::Bind(eye.owner);
    second.SetTarget(&hat);
    second.OriginAngle = {};
    auto& held = *hat.owner.AddComponent<AttachTransform>();
    held.target = &hero;
    held.offset = {0, 2, 0};
    for (int frame = 0; frame < 3; ++frame) {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        // The hero moves between the normal and the late part of the frame, so followers that read
        // his place too early would be a step behind.
        hero.Translate({5, 1, 0}, true);    // as an animation would
        FrameCalls::RunLateFrame();
        const Vector3 place = hero.GetPosition() + Vector3(0, 2, 0);
        EXPECT_LT(glm::distance(hat.GetPosition(), place), 1e-3f);
        // No distance was set for the second camera, so it stays at its initial 16 metres.
        EXPECT_LT(glm::distance(eye.GetPosition(), place - Vector3(0, 0, 16)), 1e-3f);
        // The light shines downwards, so an offset of -5 along it puts the shadow 5 above the hat.
        EXPECT_LT(glm::distance(shadow.GetPosition(), place + Vector3(0, 5, 0)), 1e-3f);
        EXPECT_GT(glm::dot(sign.GetForward(), Normalized(eye.GetPosition() - sign.GetPosition())), 0.9999f);
    }
}

TEST_F(CameraFollowTest, ACutsceneFreezesItAndReleasesIt) {
    auto& attach = *rig.owner.AddComponent<AttachTransform>();
    attach.SetEnabled(false);
    RunFrames();
    // The same signal is sent twice: the first attaches the rig to the camera's transform and
    // stops the following, the second ends that.
    follow.OnAttachCameraSignal();
    EXPECT_TRUE(attach.IsEnabled());
    EXPECT_EQ(attach.target, &camera.GetTransform());
    const Vector3 place = rig.GetPosition();
    hero.Translate({5, 0, 0}, true);
    RunFrames();
    EXPECT_EQ(rig.GetPosition(), place);
    follow.OnAttachCameraSignal();
    // One frame has to be enough to catch up with the hero, who moved 5 metres meanwhile.
    RunFrames();
    ExpectLook({0, 0, 10});
}

TEST_F(CameraFollowTest, ItsCameraStepsBackWhileItIsDisabled) {
    Transform& eye = camera.GetTransform();
    eye.SetLocalPosition({0, 1, 0});
    follow.SetEnabled(false);
    EXPECT_EQ(eye.GetLocalPosition(), Vector3(0, 0, -3));
    // The place differs by a thousandth from where disabling put the camera, which must still
    // count as unmoved, so its earlier place comes back.
    eye.SetLocalPosition({0, 0, -3.001f});    // a cutscene has taken it along and put it back
    follow.SetEnabled(true);
    EXPECT_EQ(eye.GetLocalPosition(), Vector3(0, 1, 0));
    follow.SetEnabled(false);
    // This is clearly somewhere else, so enabling must leave the camera there instead of restoring
    // the old place.
    eye.SetLocalPosition({5, 0, 0});
    follow.SetEnabled(true);
    EXPECT_EQ(eye.GetLocalPosition(), Vector3(5, 0, 0)) << "a script has moved it";
}

TEST_F(CameraFollowTest, TheFieldOfViewChangesSmoothlyEvenWithoutACamera) {
    follow.SetFieldOfView(30);
    EXPECT_EQ(camera.fieldOfView, 30);
    follow.TweenFieldOfView(50, 1).SetEase(Ease::Linear);
    TweenManager::Update(0.5f, 0.5f);
    EXPECT_FLOAT_EQ(camera.fieldOfView, 40);
    // The tween goes on without its camera: after 0.75 of the second the value is 45, which the
    // follower keeps itself.
    DestroyNow(&camera.owner);
    TweenManager::Update(0.25f, 0.25f);
    EXPECT_FLOAT_EQ(follow.GetFieldOfView(), 45);
    DestroyNow(&follow);
    // The follower is destroyed before its tween has ended, and the last step must cope with that.
    TweenManager::Update(0.5f, 0.5f);
}

TEST_F(CameraFollowTest, ItRecoversFromNumbersThatAreNotFinite) {
    RunFrames();
    struct Case {
        const char* name;
        std::function<void(CameraFollow&, float)> act;
    };
    const Case cases[] = {
        {"distance", [](CameraFollow& f, float wrong) { f.SetDistance(wrong); }},
        {"angle",
         [](CameraFollow& f, float wrong) {
             f.ChangeAngle({wrong, wrong});
         }},
        {"swipe", [](CameraFollow& f, float wrong) { f.Swipe(wrong, wrong); }},
        {"pinch", [](CameraFollow& f, float wrong) { f.Pinch(wrong); }},
        {"offset", [](CameraFollow& f, float wrong) { f.TargetOffset = Vector3(wrong); }},
        {"speed",
         [](CameraFollow& f, float wrong) {
             f.RotationSpeed = wrong, f.ChangeAngle({0, 90});
         }},
        {"smoothing", [](CameraFollow& f, float wrong) { f.ZoomSmoothing = wrong, f.SetDistance(5); }},
        {"limits", [](CameraFollow& f, float wrong) { f.MaxDistance = wrong, f.Pinch(5); }},
    };
    for (const Case& one : cases) {
        // Negative and zero values are finite, but they can still lead to a division by zero or a
        // movement away from the goal.
        for (const float wrong : {notANumber, infinite, -infinite, -1.0f, 0.0f}) {
            one.act(follow, wrong);
            RunFrames(2);
            const Vector3 place = rig.GetPosition();
            // One component that is infinite or not a number makes the sum so too, so a single
            // check covers the three.
            EXPECT_TRUE(std::isfinite(place.x + place.y + place.z)) << one.name << " " << wrong;
            // The public settings are put back, so a wrong look after the 100 frames would mean
            // that a bad number is still held inside the follower.
            follow.TargetOffset = {};
            follow.RotationSpeed = 90;
            follow.ZoomSmoothing = 10;
            follow.MaxDistance = 16;
            follow.SetDistance(10);
            follow.ChangeAngle({0, 0});
            RunFrames(100);
            ExpectLook({0, 0, 10}, one.name);
        }
    }
    // Without a target, a frame, a new focal point and an immediate jump must do no harm.
    DestroyNow(&hero.owner);
    RunFrames();
    follow.CreateFocalPoint(nullptr);
    follow.SyncImmediateTransform();
}

}    // namespace
}    // namespace client
