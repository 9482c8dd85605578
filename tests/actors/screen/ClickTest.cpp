/*
 * Checks what a tap on the screen reaches, how backdrops are scaled to the screen, and how a
 * camera turns to its focus. A tap is raised as a gesture event; the click manager on the camera
 * looks for a clickable object first and for walkable ground otherwise. Listeners write what they
 * hear into one list, which the tests take and empty after each step. Time advances by 0.5 s a
 * frame, which the expected angles of the turning camera depend on.
 */
#include "actors/camera/CameraForward.h"
#include "actors/screen/ClickManager.h"
#include "actors/screen/Clickable.h"
#include "actors/screen/ScreenAdaptive.h"
#include "actors/screen/XuanJueBgAdaptive.h"

#include "actors/DescribeActors.h"
#include "core/util/GameLayers.h"
#include "engine/graphics/GraphicsFixture.h"
#include "engine/input/Input.h"
#include "engine/object/Json.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/UI.h"
#include "support/Frames.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A camera at the origin that looks along z, over a screen of 32 x 32 pixels.
class ClickTest : public GraphicsFixture {
protected:
    // The types are described before components of them are added or filled from JSON.
    ClickTest() : GraphicsFixture(true) {
        DescribeInput();
        DescribeUI();
        DescribePhysics();
        GameLayers::Describe();
        DescribeActors();
        camera = &AddCamera();
        Clock::SetStep(0.5);
        RunFrames();
    }
    // The scene is cleared first, because components give up their gesture handlers when they are
    // destroyed. The count then shows whether one was left behind. The clock is static and has to
    // be reset for other tests.
    ~ClickTest() override {
        Scene::Clear();
        EXPECT_EQ(TouchGestures::CountHandlers(), 0);
        Clock::SetStep(0);
    }

    // The default place is the middle of the screen, so the ray runs along z through the boxes of
    // AddBox.
    static void Tap(Vector2 place = {16, 16}) {
        TouchGesture gesture;
        gesture.position = place;
        TouchGestures::on.simpleTap(gesture);
    }
    static SceneObject& AddBox(const std::string& name, int layer, float distance) {
        SceneObject& box = SceneObject::Create(name);
        box.SetLayer(layer);
        box.GetTransform().SetPosition({0, 0, distance});
        box.AddComponent<BoxCollider>();
        return box;
    }
    // The part is what the ray finds, and the group that owns it holds the listener and can be
    // switched off. Both sit on the same box here.
    Clickable& AddClickable(const std::string& name, float distance) {
        SceneObject& box = AddBox(name, GameLayers::Clickable, distance);
        ClickableObject* group = box.AddComponent<ClickableObject>();
        group->SetClickListener([this, name] { calls.push_back(name); });
        Clickable& part = *box.AddComponent<Clickable>();
        part.SetOwner(group);
        return part;
    }
    ClickManager& Listen(ClickManager& manager, const std::string& name) {
        manager.ListenClickGround([this, name](const RayHit& hit) {
            // The distance is written in rounded tenths, so 92 means 9.2.
            calls.push_back(name + " " + hit.collider->owner.name + " " + std::to_string(RoundToInt(hit.distance * 10)));
        });
        return manager;
    }
    template <class T>
    static void Fill(T& component, const std::string& fields) {
        // Sets the fields by their described names, as loaded data would. The JSON may not refer
        // to other objects, since no references are supplied.
        ReadFields(&component, TypeOf<T>(), ParseJson(fields), NoReferences());
    }
    // Emptying the list makes each expectation cover only the taps since the last one.
    std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }

    Ref<Camera> camera;
    std::vector<std::string> calls;
};

TEST_F(ClickTest, ATapReachesTheNearestClickableObjectOrOtherwiseTheGround) {
    ClickManager& manager = Listen(*camera->owner.AddComponent<ClickManager>(), "ground");
    Tap();
    EXPECT_THAT(TakeCalls(), IsEmpty());
    AddBox("far", GameLayers::Walkable, 30);
    AddBox("floor", GameLayers::Walkable, 10);
    // The wall is nearer than the floor, but its layer is neither clickable nor walkable, so it
    // does not stop the tap.
    AddBox("wall", GameLayers::Default, 5);
    Tap();
    EXPECT_THAT(TakeCalls(), ElementsAre("ground floor 92"));

    // Taps reach clickable objects through the ground. A `Clickable` without an owner is ignored.
    AddClickable("well", 40);
    Clickable& miller = AddClickable("miller", 20);
    AddBox("ghost", GameLayers::Clickable, 2).AddComponent<Clickable>();
    Tap();
    EXPECT_THAT(TakeCalls(), ElementsAre("miller"));
    // A group that is switched off does not block either: the tap goes on to the well behind it.
    miller.GetOwner()->SetClickable(false);
    Tap();
    EXPECT_THAT(TakeCalls(), ElementsAre("well"));
    miller.GetOwner()->SetClickable(true);
    // Destroys only the group. The box and its part remain, and must then count as a part without
    // an owner.
    Destroy(miller.GetOwner());
    RunFrames();
    Tap();
    EXPECT_THAT(TakeCalls(), ElementsAre("well"));

    auto& area = *SceneObject::Create("Menu").AddComponent<RectTransform>();
    area.SetAnchors({0, 0}, {0, 0});
    // The reserved area swallows taps. It spans x from 0 to 17 and so contains the tap at 16; with
    // a width of 16 the tap lies on the edge, which is already outside.
    area.SetOffsets({0, 0}, {17, 20});
    manager.SetResearveArea(area);
    Tap();
    EXPECT_THAT(TakeCalls(), IsEmpty());
    area.SetOffsets({0, 0}, {16, 20});
    manager.SetResearveArea(area);
    Tap();
    EXPECT_THAT(TakeCalls(), ElementsAre("well"));
}

TEST_F(ClickTest, ANewCameraGetsTheTapsThoughTheOldOneIsDestroyedLater) {
    AddBox("floor", GameLayers::Walkable, 10);
    Listen(*camera->owner.AddComponent<ClickManager>(), "old");
    Listen(*AddCamera().owner.AddComponent<ClickManager>(), "new");
    // The new manager is registered before the old one is destroyed at the end of the frame. The
    // old one must not remove its successor when it goes.
    Destroy(&camera->owner);
    RunFrames();
    Tap();
    EXPECT_THAT(TakeCalls(), ElementsAre("new floor 92"));
    ASSERT_TRUE(ClickManager::Instance());
    Destroy(&ClickManager::Instance()->owner);
    RunFrames();
    Tap();
    EXPECT_THAT(TakeCalls(), IsEmpty());
    EXPECT_FALSE(ClickManager::Instance());
}

TEST_F(ClickTest, ListenersMayDestroyWhatCallsThem) {
    AddBox("floor", GameLayers::Walkable, 10);
    Clickable& well = AddClickable("well", 5);
    // The listener replaces itself and then still reads its captures, so the caller has to keep
    // the callable alive until it returns.
    well.GetOwner()->SetClickListener([&] {
        well.GetOwner()->SetClickListener({});
        DestroyNow(&well.owner);
    });
    ClickManager& manager = *camera->owner.AddComponent<ClickManager>();
    // The second tap finds no well any more and comes here, where both the object that was hit and
    // the manager disappear during the call. The third tap has no receiver.
    manager.ListenClickGround([&](const RayHit& hit) {
        DestroyNow(&hit.collider->owner);
        DestroyNow(&manager.owner);
    });
    Listen(manager, "second");
    Tap();
    Tap();
    Tap();
    // Either result is accepted for the second listener, called once or not at all.
    EXPECT_THAT(TakeCalls(), testing::SizeIs(testing::Le(1)));
}

TEST_F(ClickTest, BackdropsFitScreenAndCamera) {
    Screen::Resize(64, 32);
    const auto scaleOf = [](SceneObject& object) { return object.GetTransform().GetLocalScale(); };
    camera->fieldOfView = 90;
    SceneObject& backdrop = SceneObject::Create("Backdrop", &camera->owner);
    backdrop.GetTransform().SetLocalScale({2, 3, 4});
    auto& adaptive = *backdrop.AddComponent<ScreenAdaptive>();
    // The view is twice as high as the raw one, and the screen is 2:1 where the raw size is 1:1.
    // So x becomes 2 * 2 * 2 = 8 and y becomes 3 * 2 = 6, while z is set to 1.
    Fill(adaptive, R"({"RawSize": [1000, 1000], "RawFieldOfView": 53.130102})");    // half the current height
    RunFrames();
    EXPECT_LT(glm::distance(scaleOf(backdrop), Vector3(8, 6, 1)), 1e-4f);
    camera->fieldOfView = 53.130102f;
    RunFrames();
    EXPECT_LT(glm::distance(scaleOf(backdrop), Vector3(8, 6, 1)), 1e-4f);
    // Only now does the narrower view count. The scale is calculated from the original (2, 3), not
    // from the current one, which gives (4, 3).
    adaptive.AutoUpdate = true;
    RunFrames();
    EXPECT_LT(glm::distance(scaleOf(backdrop), Vector3(4, 3, 1)), 1e-4f);
    // An invalid angle leaves the last scale in place.
    camera->fieldOfView = NAN;
    RunFrames();
    EXPECT_LT(glm::distance(scaleOf(backdrop), Vector3(4, 3, 1)), 1e-4f);

    // At the raw height of 1000 the screen needs a width of 2000. An image of 1000 is therefore
    // scaled by 2 in x and z, and one of 3000 is wide enough already.
    for (const auto& [imageWidth, expected] : {std::pair(1000, Vector3(2, 1, 2)), std::pair(3000, Vector3(1))}) {
        SceneObject& picture = SceneObject::Create("Picture");
        Fill(*picture.AddComponent<XuanJueBgAdaptive>(),
             Format(R"({"RawImageSize": [{0}, 1000], "RawScreenSize": [1000, 1000]})", imageWidth));
        RunFrames();
        EXPECT_EQ(scaleOf(picture), expected) << imageWidth;
    }
}

TEST_F(ClickTest, ACameraTurnsSmoothlyToItsFocus) {
    auto& turning = *camera->owner.AddComponent<CameraForward>();
    SceneObject& focus = SceneObject::Create("Focus");
    focus.GetTransform().SetPosition({0, 0, -10});    // straight behind it
    turning.focus = &focus.GetTransform();
    // With steps of 0.5 s each frame covers half of the remaining angle: from 0 towards 180 that
    // is 90, then 135.
    turning.SlerpSpeed = 1;
    const auto yaw = [&] { return ToEuler(camera->GetTransform().GetRotation()).y; };
    RunFrames();
    EXPECT_NEAR(yaw(), 90, 1e-3f);
    RunFrames();
    EXPECT_NEAR(yaw(), 135, 1e-3f);
    // The focus is at the camera's own place, at an invalid one, and then destroyed.
    turning.offset = {0, 0, 10};
    // The offset cancels the position of the focus, which leaves no direction to turn to, so the
    // rotation has to stay.
    RunFrames();
    turning.offset = {NAN, 0, INFINITY};
    RunFrames();
    Destroy(&focus);
    RunFrames();
    RunFrames();
    EXPECT_NEAR(yaw(), 135, 1e-3f);
}

}    // namespace
}    // namespace client
