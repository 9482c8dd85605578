// What small components do to buttons.
#include "engine/tween/TweenManager.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/TemplateFixture.h"
#include "ui/buttons/ShrinkButton.h"
#include "ui/controls/DropdownEx.h"
#include "ui/toggles/ToggleClickHandler.h"

namespace client {
namespace {

class ButtonsTest : public TemplateFixture {
protected:
    static void RunFrames(int count) {
        while (count-- > 0) {
            TweenManager::Update(0.02f, 0.02f);
            RunFrame();
        }
    }
    static void Press(Vector2 place) {
        Input::MoveMouse(place);
        Input::PressMouse(0);
        RunFrames(10);
    }
    static void Release() {
        Input::ReleaseMouse(0);
        RunFrames(10);
    }
    static float ScaleOf(const SceneObject& object) { return object.GetTransform().GetLocalScale().x; }
};

TEST_F(ButtonsTest, APressedButtonShrinks) {
    SceneObject& button = Show(
        R"({"rect": [0, 0, 100, 100], "components": [{"type": "Image", "raycastTarget": false}, {"type": "Button"}, {"type": "ButtonClickScale"}]})");
    Press({50, 50});
    EXPECT_FLOAT_EQ(ScaleOf(button), 0.9f);
    Release();
    EXPECT_FLOAT_EQ(ScaleOf(button), 1);
    button.GetComponent<Button>()->SetInteractable(false);
    Press({50, 50});
    EXPECT_FLOAT_EQ(ScaleOf(button), 1);
    button.GetTransform().SetLocalScale(Vector3(0.5f));
    Release();
    EXPECT_FLOAT_EQ(ScaleOf(button), 1);
    // The button is hidden while it is still shrinking.
    button.GetComponent<Button>()->SetInteractable(true);
    Input::PressMouse(0);
    RunFrame();
    RunFrames(1);
    button.SetActive(false);
    RunFrames(10);
    EXPECT_FLOAT_EQ(ScaleOf(button), 1);
    Release();
    // An object without an image receives presses, too.
    SceneObject& empty = Show(
        R"({"rect": [200, 0, 100, 100], "components": [{"type": "Button"}, {"type": "ButtonClickScale", "ClickDownScale": 0.5}]})");
    Press({250, 50});
    EXPECT_FLOAT_EQ(ScaleOf(empty), 0.5f);
    Release();
}

TEST_F(ButtonsTest, APressedItemLiesOverItsNeighbours) {
    SceneObject& row = Show(R"({"rect": [0, 0, 400, 100], "children": [
        {"name": "a", "rect": [0, 0, 100, 100], "components": [{"type": "Image"}, {"type": "PressActivator"}]},
        {"name": "b", "rect": [100, 0, 100, 100], "components": [{"type": "Image"}]},
        {"name": "c", "rect": [200, 0, 100, 100], "components": [{"type": "Image"}]}]})");
    SceneObject& item = *row.Find("a");
    RunFrame();
    const auto place = [&] { return item.GetSiblingIndex(); };
    Press({50, 50});
    EXPECT_EQ(place(), 2);
    Input::MoveMouse({350, 250});
    RunFrame();
    EXPECT_EQ(place(), 0);
    Input::MoveMouse({50, 50});
    RunFrame();
    EXPECT_EQ(place(), 2);
    Release();
    EXPECT_EQ(place(), 0);
    Press({50, 50});
    item.SetActive(false);
    EXPECT_EQ(place(), 0);
    Release();
}

TEST_F(ButtonsTest, AGroupFoldsTogetherAndShowsOneDot) {
    for (const int width : {201, 1, 0}) {
        SCOPED_TRACE(width);
        SceneObject& group = Show(Format(R"({"rect": [0, 0, 400, 100], "components": [
            {"type": "Toggle", "isOn": true},
            {"type": "ShrinkButton", "normalWidth": {0}, "spaceing": 10, "changeTime": 0.1, "redPoint": "dot",
             "transList": [{"gameObj": "item", "move": "item/move", "redPoint": "item/dot"}, {}]}], "children": [
            {"name": "dot", "active": false},
            {"name": "item", "rect": [0, 0, 50, 60], "components": [{"type": "CanvasGroup"}], "children": [
                {"name": "move", "active": false, "components": [{"type": "RectTransform"}]}, {"name": "dot"}]}]})",
                                         width));
        SceneObject &item = *group.Find("item"), &move = *group.Find("item/move");
        auto& toggle = *group.GetComponent<Toggle>();
        RunFrames(20);
        EXPECT_EQ(RectOf(item).GetSizeDelta(), Vector2(width, 60));
        EXPECT_EQ(RectOf(move).GetAnchoredPosition().x, -(width / 2));
        EXPECT_TRUE(move.IsActive());
        EXPECT_EQ(item.GetComponent<CanvasGroup>()->GetAlpha(), width > 100 ? 1 : 0);
        toggle.onValueChanged.RemoveAllListeners();    // as scripts do before they add their own
        toggle.SetIsOn(false);
        RunFrames(2);
        EXPECT_TRUE(move.IsActive());
        RunFrames(20);
        EXPECT_FALSE(move.IsActive());
        EXPECT_EQ(RectOf(item).GetSizeDelta(), Vector2(-10, 60));
        EXPECT_EQ(item.GetComponent<CanvasGroup>()->GetAlpha(), 0);
        toggle.SetIsOn(true);
        EXPECT_TRUE(group.Find("dot")->IsActive());
        // The row is folded and opened again before it was fully open. The earlier tweens stop where they are.
        toggle.SetIsOn(false);
        RunFrames(1);
        toggle.SetIsOn(true);
        RunFrames(20);
        EXPECT_TRUE(move.IsActive());
        item.Find("dot")->SetActive(false);
        group.GetComponent<ShrinkButton>()->CheckRedPoint();
        EXPECT_FALSE(group.Find("dot")->IsActive());
        toggle.SetIsOn(false);
        RunFrames(1);
        DestroyNow(&item);
        RunFrames(20);
        DestroyNow(&group);
    }
}

TEST_F(ButtonsTest, ADropdownTellsWhetherItsListIsOpen) {
    SceneObject& object = Show(R"({"rect": [0, 0, 100, 30], "components": [{"type": "Image"},
        {"type": "DropdownEx", "template": "list", "options": [{"text": "a"}, {"text": "b"}], "activeSceneObject": ["up"], "inactiveSceneObject": ["down"]}],
        "children": [{"name": "up", "active": false}, {"name": "down"}, {"name": "list", "active": false, "components": [{"type": "RectTransform"}],
            "children": [{"name": "row", "components": [{"type": "RectTransform"}, {"type": "Toggle"}]}]}]})");
    auto& dropdown = *object.GetComponent<DropdownEx>();
    std::string calls;
    dropdown.AddListChangeListener([&](bool isOpen) {
        calls += isOpen ? "open " : "closed ";
        dropdown.SetListShowStatus(isOpen);    // must not call the listener again
    });
    const auto isUp = [&] { return object.Find("up")->IsActiveSelf() && !object.Find("down")->IsActiveSelf(); };
    dropdown.Show();
    dropdown.Show();
    EXPECT_EQ(std::exchange(calls, ""), "open ");
    EXPECT_TRUE(isUp());
    dropdown.Hide();
    dropdown.Hide();
    EXPECT_EQ(std::exchange(calls, ""), "closed ");
    EXPECT_FALSE(isUp());
    dropdown.Show();
    object.SetActive(false);
    EXPECT_FALSE(isUp());
    object.SetActive(true);
    dropdown.AddListChangeListener([&](bool) { DestroyNow(&object); });
    dropdown.Show();
    RunFrame();
}

TEST_F(ButtonsTest, ClicksAreReportedAndTitlesShowTheirBackground) {
    SceneObject& object = Show(
        R"({"rect": [0, 0, 100, 100], "components": [{"type": "Image"}, {"type": "ToggleClickHandler"}, {"type": "DescribeTitle", "bg": "bg"}],
                                   "children": [{"name": "bg", "active": false}]})");
    int clicks = 0;
    object.GetComponent<ToggleClickHandler>()->AddClickListener([&](PointerEventData*) { ++clicks; });
    Click({50, 50});
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(object.Find("bg")->IsActiveSelf());
    object.SetActive(false);
    EXPECT_FALSE(object.Find("bg")->IsActiveSelf());
}

}    // namespace
}    // namespace client
