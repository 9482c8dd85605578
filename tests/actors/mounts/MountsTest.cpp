#include "actors/cutscene/AttachTransform.h"
#include "actors/mounts/ActorAttachment.h"
#include "actors/mounts/AttachObject.h"
#include "actors/mounts/RolePreview.h"
#include "actors/mounts/TrailRendererController.h"
#include "actors/movement/MoveableObject.h"
#include "actors/movement/MovementFixture.h"
#include "actors/world/FollowTarget.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "engine/particles/TrailRenderer.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

/// A rider with a seat half a metre above its feet, and a mount with a saddle.
class MountsTest : public MovementFixture {
protected:
    static Animator& AddAnimator(SceneObject& object) {
        const auto controller = MakeAsset<AnimatorController>();
        ReadFields(controller.Get(), TypeOf<AnimatorController>(), Json::parse(R"({
            "parameters": [{"name": "status", "type": "Int"}, {"name": "speed", "type": "Float"}, {"name": "mount", "type": "Bool"},
                           {"name": "MountDown", "type": "Trigger"}],
            "layers": [{"states": [{"name": "a"}]}, {"states": [{"name": "a"}]}, {"states": [{"name": "a"}]}]})"),
                   NoReferences());
        controller->OnLoaded();
        Animator& animator = *object.AddComponent<Animator>();
        animator.controller = controller;
        return animator;
    }
    SceneObject& AddRider(int points, SceneObject* parent = nullptr) {
        SceneObject& figure = Add({}, parent);
        AddAnimator(figure);
        auto& attachment = *figure.AddComponent<ActorAttachment>();
        for (int i = 0; i < points; ++i) {
            SceneObject& point = SceneObject::Create("point", &figure);
            point.GetTransform().SetLocalPosition({0, i == 8 ? 0.5f : 0.1f * static_cast<float>(i), 0});
            attachment.attachPoints.push_back(&point.GetTransform());
        }
        return figure;
    }
    SceneObject& AddMount(SceneObject* parent = nullptr, const char* saddle = "mount_point") {
        SceneObject& mount = Add({}, parent);
        AddAnimator(mount);
        SceneObject::Create(saddle, &SceneObject::Create("back", &mount)).GetTransform().SetLocalPosition({0, 1, 0.2f});
        return mount;
    }
    static Vector3 PlaceOf(const SceneObject& object) { return object.GetTransform().GetPosition(); }
};

TEST_F(MountsTest, TheRiderSitsOnTheSaddleAndTheMountGetsHisAnimationParameters) {
    SceneObject &rider = AddRider(9), &mount = AddMount();
    auto& seat = *rider.GetComponent<ActorAttachment>();
    auto &self = *rider.GetComponent<Animator>(), &gait = *mount.GetComponent<Animator>();
    seat.RemoveMount();
    EXPECT_FALSE(self.GetBool("MountDown")) << "he was not riding";

    seat.AddMount(&mount);
    EXPECT_TRUE(self.GetBool("mount"));
    self.SetInteger("status", 2);
    self.SetFloat("speed", 1.5f);
    self.SetLayerWeight(2, 1);
    mount.GetTransform().SetPosition({5, 0, 5});
    mount.GetTransform().SetEuler({0, 90, 0});
    RunFrames();
    EXPECT_AT(PlaceOf(rider), Vector3(5.2f, 0.5f, 5));
    EXPECT_EQ(gait.GetInteger("status"), 2);
    EXPECT_EQ(gait.GetFloat("speed"), 1.5f);

    seat.AddFightMountByName(&mount, "back");
    self.SetInteger("status", 3);
    RunFrames();
    EXPECT_AT(PlaceOf(rider), Vector3(5, 0, 5)) << "he stands on it";
    EXPECT_EQ(gait.GetInteger("status"), 2);

    const auto dance = MakeAsset<AnimatorController>();
    dance->layers = {{.states = {{.name = "a"}}}};
    dance->OnLoaded();
    for (const bool isSitting : {true, false}) {
        self.SetBool("mount", isSitting);
        RunFrames();
        self.Rebind();    // forgets all parameters
        RunFrames();
        EXPECT_EQ(self.GetBool("mount"), isSitting) << "he may stand up while he rides";
        const Ref<AnimatorController> controller = std::exchange(self.controller, nullptr);
        RunFrames(2);
        self.controller = controller;
        RunFrames();
        EXPECT_EQ(self.GetBool("mount"), isSitting) << "the controller may come late";
        self.controller = dance;
        RunFrames(2);
        self.controller = controller;
        RunFrames();
        EXPECT_EQ(self.GetBool("mount"), isSitting) << "another controller may lack the parameter";
    }

    self.SetLayerWeight(2, 1);
    seat.RemoveMount();
    EXPECT_FALSE(seat.HasMount());
    EXPECT_AT(PlaceOf(rider), Vector3());
    EXPECT_TRUE(self.GetBool("MountDown"));
    EXPECT_FALSE(self.GetBool("mount"));
    EXPECT_EQ(self.GetLayerWeight(2), 0);
}

TEST_F(MountsTest, MissingAttachmentPointsAreReplacedByTheObjectItself) {
    SceneObject &rider = AddRider(8), &mount = AddMount(nullptr, "elsewhere");
    rider.GetComponent<Animator>()->controller->layers.resize(1);    // a simple figure sits and stands, too
    auto& seat = *rider.GetComponent<ActorAttachment>();
    for (const int index : {-1, 8, 99}) EXPECT_EQ(seat.GetAttachPoint(index), &rider.GetTransform());
    EXPECT_EQ(seat.GetAttachPoint(5), seat.attachPoints[5].Get());

    mount.GetTransform().SetPosition({3, 1, 0});
    seat.AddFightMount(&mount);
    seat.AddMount(&mount);
    RunFrames();
    EXPECT_AT(PlaceOf(rider), Vector3(3, 1, 0));

    seat.AddMount(&rider);
    RunFrames(3);
    EXPECT_AT(PlaceOf(rider), Vector3()) << "a figure can't ride itself";

    seat.AddMount(&mount);
    RunFrames();
    Destroy(&mount);
    RunFrames();
    EXPECT_FALSE(seat.HasMount());
    EXPECT_TRUE(rider.GetComponent<Animator>()->GetBool("mount"));
    seat.RemoveMount();
    EXPECT_AT(PlaceOf(rider), Vector3()) << "he dismounts though the mount is gone";
    EXPECT_FALSE(rider.GetComponent<Animator>()->GetBool("mount"));
    EXPECT_FALSE(rider.GetComponent<Animator>()->GetBool("MountDown"));
}

TEST_F(MountsTest, ARiderSitsAgainOneFrameAfterAJump) {
    SceneObject &rider = AddRider(9), &mount = AddMount();
    auto& seat = *rider.GetComponent<ActorAttachment>();
    RunFrames();
    seat.AddMount(&mount);
    const Vector3 saddle(0, 0.5f, 0.2f);
    const Vector3 places[] = {{3, 0, 0.2f}, saddle, saddle};    // for the states 1, 2 and 3
    for (int state = 1; state <= 3; ++state) {
        rider.GetTransform().SetLocalPosition(saddle + Vector3(4, 0, 0));
        seat.JumpUp(state);
        RunFrames();
        EXPECT_AT(PlaceOf(rider), places[state - 1]) << " in state " << state;
        rider.GetTransform().SetLocalPosition({4, 0, 0});
        RunFrames();
        EXPECT_AT(PlaceOf(rider), saddle) << ": he sits again";
    }
    seat.RemoveMount();
    rider.GetTransform().SetLocalPosition({4, 0, 0});
    seat.JumpUp(0);
    EXPECT_AT(PlaceOf(rider), Vector3());
}

TEST_F(MountsTest, FollowersNeverLagBehindInAnyOrderOfCreation) {
    // Each object follows the next one, which is created later.
    SceneObject &spark = Add({0, 0, 1}), &sword = Add({0, 1, 0}), &child = AddRider(9), &rider = AddRider(9);
    SceneObject &driver = AddRider(9), &cart = AddMount(), &dog = Add();
    SceneObject &walker = Add(), &mount = AddMount(&walker);
    auto &sparkPlace = *spark.AddComponent<AttachObject>(), &swordPlace = *sword.AddComponent<AttachObject>();
    sparkPlace.SetAttached(&sword.GetTransform());
    swordPlace.SetAttached(child.GetComponent<ActorAttachment>()->GetAttachPoint(3));
    child.GetComponent<ActorAttachment>()->AddMountByName(&rider, "none");
    rider.GetComponent<ActorAttachment>()->AddMount(&mount);
    auto& legs = *walker.AddComponent<MoveableObject>();
    legs.MoveTo({0, 0, 100}, 1);
    legs.RotateTo({0, 0, 100}, 0.1f);
    AddBlock(GameLayers::Walkable, {0, 0.5f, 0});
    driver.GetComponent<ActorAttachment>()->AddMount(&cart);
    cart.AddComponent<ActorAttachment>();    // has no mount
    auto& rope = *cart.AddComponent<AttachTransform>();
    rope.target = &walker.GetTransform();
    rope.offset = {0, 0, -3};
    auto& paws = *dog.AddComponent<FollowTarget>();
    paws.speedCurve = Curve::Line(0, 100, 1, 100);
    paws.Follow(&walker.GetTransform(), {});
    for (int i = 0; i < 4; ++i) {
        RunFrames();
        const Vector3 place = PlaceOf(walker);
        EXPECT_AT(PlaceOf(rider), place + Vector3(0, 0.5f, 0.2f));
        EXPECT_AT(PlaceOf(child), place + Vector3(0, 0, 0.2f));
        EXPECT_AT(PlaceOf(sword), place + Vector3(0, 1.3f, 0.2f));
        EXPECT_AT(PlaceOf(spark), place + Vector3(0, 1.3f, 1.2f));
        EXPECT_AT(PlaceOf(driver), place + Vector3(0, 0.5f, -2.8f));
        EXPECT_AT(PlaceOf(dog), place);
    }
    const int before = CountAllocations();
    RunFrames(5);
    EXPECT_EQ(CountAllocations(), before);

    // A mount that follows another object, as in a cutscene.
    SceneObject& boat = AddMount();
    boat.AddComponent<AttachTransform>()->target = &walker.GetTransform();
    rider.GetComponent<ActorAttachment>()->AddMount(&boat);
    auto& trail = *spark.AddComponent<TrailRenderer>();
    trail.startWidth = trail.endWidth = 0;
    for (int i = 0; i < 2; ++i) {
        RunFrames();
        EXPECT_AT(PlaceOf(rider), PlaceOf(walker) + Vector3(0, 0.5f, 0.2f));
        EXPECT_AT(PlaceOf(spark), PlaceOf(walker) + Vector3(0, 1.3f, 1.2f));
    }
    const Bounds way = trail.GetBounds();
    EXPECT_AT(way.center + way.extents, PlaceOf(spark)) << ": its trail ends there";
}

TEST_F(MountsTest, AHeldThingKeepsItsPlaceBesideTheHand) {
    SceneObject &hand = Add({1, 2, 3}), &sword = Add({0, 1, 0});
    Add({}, &sword).AddComponent<TrailRenderer>();
    auto& place = *sword.AddComponent<AttachObject>();
    EXPECT_TRUE(sword.GetComponent<TrailRendererController>());
    place.physiqueConfig = {{.Prof = 1, .Position = {0, 0, 2}, .Rotation = {0, 90, 0}, .Scale = {3, 3, 3}}};
    hand.GetTransform().SetLocalScale({1, 2, 1});
    hand.GetTransform().SetEuler({0, 0, 90});
    place.SetAttached(&hand.GetTransform());
    RunFrames();
    EXPECT_AT(PlaceOf(sword), Vector3(-1, 2, 3));
    place.SetTransform(7);
    RunFrames();
    EXPECT_AT(PlaceOf(sword), Vector3(-1, 2, 3));
    place.SetTransform(1);
    RunFrames();
    EXPECT_AT(PlaceOf(sword), Vector3(1, 2, 5));
    EXPECT_AT(sword.GetTransform().GetLocalScale(), Vector3(3, 3, 3));
    EXPECT_LT(Angle(sword.GetTransform().GetRotation(), hand.GetTransform().GetRotation() * AngleAxis(90, up)), 0.1f);
    Destroy(&hand);
    RunFrames();
    EXPECT_AT(PlaceOf(sword), Vector3(1, 2, 5));
}

TEST_F(MountsTest, APreviewDestroysItsPartsButNotItsWeapons) {
    SceneObject& shown = Add();
    auto& preview = *shown.AddComponent<RolePreview>();
    const Ref<SceneObject> hair = &Add(), sword = &Add();
    preview.hair = hair;
    preview.weapon1 = sword;
    preview.body = &shown;
    DestroyNow(&shown);
    EXPECT_FALSE(hair);
    EXPECT_TRUE(sword);
}

}    // namespace
}    // namespace client
