/*
 * Steers a figure over flat ground with keys, a joystick and taps, and checks the place where it
 * arrives. Each round sets some input and runs frames so that the driver can react; WalkOut then
 * lets go of the keys and gives the figure time to finish its way. Input and tap handlers are
 * static and outlive a test, so the destructor clears them for the next one.
 */
#include "profiling/tools/SceneDriver.h"

#include "actors/movement/MovementFixture.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Camera.h"
#include "engine/input/Input.h"

namespace client {
namespace {

/// A figure on a field of 40 metres, seen by a camera that looks along x.
class SceneDriverTest : public MovementFixture {
protected:
    SceneDriverTest() {
        AddBlock(GameLayers::Walkable, {0, 2, 0}, {40, 1, 40});
        SceneObject& eye = Add({0, 12, 0});
        eye.tag = "MainCamera";
        eye.AddComponent<Camera>();
        eye.GetTransform().SetEuler({60, 90, 0});
        // The members hero and driver are initialized before the body runs, so both exist here.
        driver.SetPlayer(&hero);
    }
    ~SceneDriverTest() override {
        Input::Reset();
        TouchGestures::RemoveAllHandlers();
    }
    /// Lets the figure arrive, and returns its position.
    Vector3 WalkOut() {
        Input::Reset();
        RunFrames(40);
        return hero.GetTransform().GetPosition();
    }

    SceneObject& hero = Add({3, 0, 3});
    SceneDriver& driver = *Add({1, 9, 1}).AddComponent<SceneDriver>();
};

TEST_F(SceneDriverTest, KeysWalkTheFigureAsTheCameraLooks) {
    EXPECT_AT(hero.GetTransform().GetPosition(), Vector3(1, 2.01f, 1));
    EXPECT_NEAR(driver.curFlyHeight, 2.01f, 1e-3f);
    Input::PressKey(KeyCode::W);
    RunFrames();
    EXPECT_AT(WalkOut(), Vector3(9, 2.01f, 1)) << "ahead is along x";

    // With x as ahead, D leads towards negative z: from 1 to -7, while x stays 9 although S is
    // held too.
    Input::PressKey(KeyCode::S);
    Input::PressKey(KeyCode::D);
    RunFrames();
    EXPECT_AT(WalkOut(), Vector3(9, 2.01f, -7)) << "the last key decides";

    driver.isFlyUp = true;
    Input::PressKey(KeyCode::W);
    RunFrames();
    EXPECT_AT(WalkOut(), Vector3(9, 2.01f, -7));
    driver.isFlyUp = false;
    driver.moveSpeed = 100;
    // The ground ends at x = 20. The figure gets from 9 to 17, and another 8 metres would end at
    // 25, in the void.
    for (int i = 0; i < 3; ++i) driver.OnJoystickUpdate(0, 1), RunFrames(10);
    EXPECT_AT(hero.GetTransform().GetPosition(), Vector3(17, 2.01f, -7)) << "there is no ground behind the edge";
}

TEST_F(SceneDriverTest, TapsMoveTheFigureUntilTheDriverIsDestroyed) {
    TouchGesture tap;
    tap.position = Vector2(Screen::GetWidth(), Screen::GetHeight()) * 0.5f;
    TouchGestures::on.simpleTap(tap);
    const Vector3 place = WalkOut();
    EXPECT_AT(place, Vector3(10 / std::sqrt(3.0f), 2.01f, 0)) << "60 degrees down from 10 metres above the ground";

    // So far above the screen the ray no longer meets the ground, and the figure must stay where
    // it is.
    tap.position = {Screen::GetWidth() * 0.5f, Screen::GetHeight() * 20.0f};
    TouchGestures::on.simpleTap(tap);
    EXPECT_AT(WalkOut(), place) << "the sky is no ground";

    // The driver outlives its figure here, and has to get through frames with a key held down.
    DestroyNow(&hero);
    Input::PressKey(KeyCode::W);
    RunFrames(2);
    DestroyNow(&driver.owner);
    EXPECT_EQ(TouchGestures::CountHandlers(), 0);
}

}    // namespace
}    // namespace client
