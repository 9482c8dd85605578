/*
 * Checks a UI that keeps no elements between frames for its caller: labels and buttons are
 * requested again before each frame, and what is not requested disappears. A press is handled
 * while a frame runs, and the answer comes from a later call of Button, so the tests alternate
 * between showing the tool and running a frame. ImmediateUI counts y from the top of the 300 units
 * high screen, the mouse from the bottom.
 */
#include "engine/ui/ImmediateUI.h"

#include "engine/ui/UIFixture.h"
#include "engine/ui/controls/Button.h"

namespace engine {
namespace {

class ImmediateUITest : public UIFixture {
protected:
    /// Shows the same in each frame, as tools do.
    struct Tool final {
        int presses = 0;
        void Say() {
            ImmediateUI::Label({0, 0, 100, 30}, "Lua: 12 MB");
            if (ImmediateUI::Button({100, 0, 100, 30}, "Collect")) ++presses;
        }
    };
    // Turns {150, 15} into the mouse position {150, 285}. The three frames leave time for the
    // answer and would also reveal a press that is answered twice.
    void Click(Vector2 fromTopLeft) {
        Input::MoveMouse({fromTopLeft.x, 300 - fromTopLeft.y});
        Input::PressMouse(0);
        Input::ReleaseMouse(0);
        for (int i = 0; i < 3; ++i) {
            tool.Say();
            RunFrame();
        }
    }
    Tool tool;
};

TEST_F(ImmediateUITest, AButtonAnswersEachPressOnceAndKeepsItFromWhatLiesBelow) {
    SceneObject& below = Add("Below", {0, 0, 400, 300});
    AddImage(below);
    int pressesBelow = 0;
    below.AddComponent<Button>()->onClick.AddListener([&] { ++pressesBelow; });
    // The button has to be on the screen before a click can meet it.
    tool.Say();
    RunFrame();
    Click({150, 15});
    EXPECT_EQ(tool.presses, 1);
    EXPECT_EQ(pressesBelow, 0);
    // 45 lies under the button, which ends at 30, so this click goes through to the control below.
    Click({150, 45});
    EXPECT_EQ(tool.presses, 1);
    EXPECT_EQ(pressesBelow, 1);
}

TEST_F(ImmediateUITest, AnElementThatIsNotDrawnAgainDisappears) {
    const std::size_t roots = Scene::Roots().size(), draws = CollectDraws().size();
    tool.Say();
    RunFrame();
    EXPECT_GT(CollectDraws().size(), draws);
    RunFrame();
    // The tool was not shown before the second frame, so its objects must not pile up among the
    // roots.
    EXPECT_EQ(Scene::Roots().size(), roots);
    // Takes away the objects behind the UI, which must be built anew on the next use.
    Scene::Clear();
    tool.Say();
    RunFrame();
    EXPECT_TRUE(Scene::Find("ImmediateUI/Collect"));
}

TEST_F(ImmediateUITest, APressOnAButtonThatIsNoLongerShownIsForgotten) {
    ImmediateUI::Label({0, 100, 100, 30}, "something that stays");
    tool.Say();
    RunFrame();
    Input::MoveMouse({150, 285});
    Input::PressMouse(0);
    Input::ReleaseMouse(0);
    tool.Say();
    RunFrame();
    for (int i = 0; i < 2; ++i) {    // the button is released when the tool is no longer shown
        ImmediateUI::Label({0, 100, 100, 30}, "something that stays");
        RunFrame();
    }
    ImmediateUI::Label({0, 100, 100, 30}, "something that stays");
    tool.Say();
    EXPECT_EQ(tool.presses, 0);
}

TEST_F(ImmediateUITest, RowsOfAnAreaLieOneBelowTheOther) {
    ImmediateUI::Area area({300, 200, 100, 100});
    area.Label("first");
    area.Button("second");
    RunFrame();
    // Fits rows 25 high: the middle of the second is 200 + 1.5 * 25 = 237.5 from the top.
    EXPECT_EQ(EventSystem::FindPlaceToTap("ImmediateUI/second"), Vector2(350, 300 - 237.5f));
}

TEST_F(ImmediateUITest, EachReleasedKeyRaisesAnEventWithItsCode) {
    std::vector<KeyCode> keys;
    // Kept in a variable because RemoveListener needs the same listener. It holds the local
    // `keys`, so it must be removed before the test ends.
    const Event<>::Listener listener = [&] { keys.push_back(ImmediateUI::GetKey()); };
    ImmediateUI::KeyReleased().AddListener(listener);
    for (const KeyCode key : {KeyCode::UpArrow, KeyCode::Return}) {
        Input::PressKey(key);
        Input::ReleaseKey(key);
    }
    RunFrame();
    // A second frame shows that a release is not told again.
    RunFrame();
    ImmediateUI::KeyReleased().RemoveListener(listener);
    // The events do not follow the order of the releases.
    EXPECT_THAT(keys, testing::ElementsAre(KeyCode::Return, KeyCode::UpArrow));
    EXPECT_EQ(ImmediateUI::GetKey(), KeyCode::None);
}

}    // namespace
}    // namespace engine
