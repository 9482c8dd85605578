#include "engine/ui/controls/Selectable.h"
#include "support/CapturedLog.h"
#include "ui/TemplateFixture.h"
#include "ui/binding/UIEventBind.h"

namespace client {
namespace {

using testing::ElementsAre;

/// A screen with each kind of `UIEventBind`, in a row of controls 40 wide.
constexpr const char* screenText = R"({
    "name": "Screen", "rect": [0, 0, 400, 300],
    "components": [{"type": "UIEventTable", "events": [
        "click", "down", "up", "touch", "release", "fruit", "typed", "done", "tab", "volume", "sound", "click", "Click"]}],
    "children": [
        {"name": "Button", "rect": [0, 0, 40, 40], "components": [
            {"type": "Image"}, {"type": "Button"},
            {"type": "UIEventBindClick", "eventName": "click"},
            {"type": "UIEventBindPressDown", "eventName": "down"},
            {"type": "UIEventBindPressUp", "eventName": "up"},
            {"type": "UIEventBindTouch", "downEventName": "touch", "upEventName": "release"}]},
        {"name": "Dropdown", "rect": [50, 0, 40, 40],
         "components": [
            {"type": "Image"},
            {"type": "Dropdown", "template": "Dropdown/List", "options": [{"text": "plum"}, {"text": "pear"}, {"text": "fig"}]},
            {"type": "UIEventBindDropdown", "valueChangedEventName": "fruit"}],
         "children": [{"name": "List", "active": false, "rect": [0, 40, 40, 60], "children": [
            {"name": "Row", "rect": [0, 40, 40, 20], "components": [{"type": "Image"}, {"type": "Toggle"}]}]}]},
        {"name": "Field", "rect": [100, 0, 40, 40], "components": [
            {"type": "Image"}, {"type": "InputField"},
            {"type": "UIEventBindInputField", "valueChangedEventName": "typed", "endEditEventName": "done"},
            {"type": "UIEventBindInputFieldKey", "keyEvents": [{"eventName": "tab", "keyCode": "Tab"}, {"eventName": "none"}]}]},
        {"name": "Slider", "rect": [150, 0, 40, 40], "components": [
            {"type": "Image"}, {"type": "Slider"}, {"type": "UIEventBindSlider", "eventName": "volume"}]},
        {"name": "Toggle", "rect": [200, 0, 40, 40], "components": [
            {"type": "Image"}, {"type": "Toggle"}, {"type": "UIEventBindToggle", "eventName": "sound"}]}]})";

class EventTableTest : public TemplateFixture {
protected:
    EventTableTest() : screen(Show(screenText)), table(*screen.GetComponent<UIEventTable>()) {
        for (const char* name :
             {"click", "down", "up", "touch", "release", "fruit", "typed", "done", "tab", "volume", "sound", "Click"})
            table.ListenEvent(name, [this, name](const SignalArguments& arguments) {
                std::string line = name;
                for (const std::any& argument : arguments) line += " " + Words(argument);
                heard.push_back(line);
            });
    }
    static std::string Words(const std::any& argument) {
        if (const auto* number = std::any_cast<int>(&argument)) return Format("int {0}", *number);
        if (const auto* number = std::any_cast<float>(&argument)) return Format("float {0}", *number);
        if (const auto* isOn = std::any_cast<bool>(&argument)) return *isOn ? "true" : "false";
        return "\"" + std::any_cast<std::string>(argument) + "\"";
    }
    std::vector<std::string> TakeHeard() { return std::exchange(heard, {}); }
    static void TypeKey(KeyCode key) {
        Input::PressKey(key);
        RunFrame();
        Input::ReleaseKey(key);
        RunFrame();
    }

    std::vector<std::string> heard;
    CapturedLog log;
    SceneObject& screen;
    UIEventTable& table;
};

TEST_F(EventTableTest, TapsAndKeysRaiseTheEventsOfTheScreen) {
    EXPECT_EQ(log.Last(), "Can not find event: none");
    Click({20, 20});
    EXPECT_THAT(TakeHeard(), ElementsAre("down", "touch", "up", "release", "click"));

    Click({70, 20});
    EXPECT_THAT(TakeHeard(), ElementsAre());
    Click({70, 70});    // the second row, below the first
    EXPECT_THAT(TakeHeard(), ElementsAre("fruit int 1"));

    Click({120, 20});
    Input::TypeText("hi");
    RunFrame();
    TypeKey(KeyCode::Tab);
    EXPECT_THAT(TakeHeard(), ElementsAre("typed \"hi\"", "tab"));
    Drag({170, 20}, {180, 20});
    std::vector<std::string> volume = TakeHeard();
    EXPECT_EQ(volume.front(), "done \"hi\"") << "the field has lost the keys";
    EXPECT_EQ(volume.back(), "volume float 0.75");
    TypeKey(KeyCode::Tab);
    EXPECT_THAT(TakeHeard(), ElementsAre());

    Click({220, 20});
    Click({220, 20});
    EXPECT_THAT(TakeHeard(), ElementsAre("sound true", "sound false"));
}

TEST_F(EventTableTest, AControlThatIsOffRaisesNothingButTouches) {
    screen.Find("Button")->GetComponent<Selectable>()->SetInteractable(false);
    Click({20, 20});
    EXPECT_THAT(TakeHeard(), ElementsAre("touch", "release"));

    auto* relay = screen.Find("Toggle")->GetComponent<UIEventBind>();
    relay->SetEnabled(false);
    Click({220, 20});
    EXPECT_THAT(TakeHeard(), ElementsAre());
    relay->SetEnabled(true);
    Click({220, 20});
    EXPECT_THAT(TakeHeard(), ElementsAre("sound false"));
}

TEST_F(EventTableTest, AClearedEventReachesNewListeners) {
    Click({20, 20});
    TakeHeard();
    table.ClearEvent("click");
    table.ClearEvent("unknown");
    int clicks = 0;
    SignalHandle handle = table.ListenEvent("click", [&](const SignalArguments&) { ++clicks; });
    Click({20, 20});
    EXPECT_EQ(clicks, 1);
    EXPECT_THAT(TakeHeard(), ElementsAre("down", "touch", "up", "release"));
    handle.Dispose();
    table.ClearAllEvents();
    Click({20, 20});
    EXPECT_EQ(clicks, 1);
    EXPECT_THAT(heard, ElementsAre());

    EXPECT_EQ(table.GetEventSignal(""), nullptr);
    SignalHandle unknown = table.ListenEvent("unknown", [](const SignalArguments&) {});
    unknown.Dispose();

    // A copy of a screen in use has events of its own.
    SceneObject& copy = Clone(screen, &canvas->owner);
    copy.GetComponent<UIEventTable>()->ListenEvent("click", [&](const SignalArguments&) { clicks += 10; });
    Click({20, 20});
    EXPECT_EQ(clicks, 11);
}

TEST_F(EventTableTest, AnEventBindKeepsItsGivenTableAndIsSilentWithoutOne) {
    SceneObject& other = Show(R"({"name": "Outer", "rect": [0, 100, 100, 100],
        "components": [{"type": "UIEventTable", "events": ["open"]}],
        "children": [
            {"name": "Inner", "rect": [0, 0, 100, 100], "active": false,
             "components": [{"type": "UIEventTable", "events": ["open"]}],
             "children": [
                {"rect": [0, 0, 40, 40], "components": [{"type": "Image"}, {"type": "UIEventBindClick", "eventName": "open"}]},
                {"rect": [50, 0, 40, 40], "components": [
                    {"type": "Image"}, {"type": "UIEventBindClick", "eventName": "open", "eventTable": "."}]}]}]})");
    std::string opened;
    other.GetComponent<UIEventTable>()->ListenEvent("open", [&](const SignalArguments&) { opened += "outer "; });
    SceneObject& inner = *other.Find("Inner");
    inner.GetComponent<UIEventTable>()->ListenEvent("open", [&](const SignalArguments&) { opened += "inner "; });
    inner.SetActive(true);
    Click({20, 120});
    Click({70, 120});
    EXPECT_EQ(opened, "inner outer ");

    log.Clear();
    Show(R"({"rect": [300, 200, 40, 40], "components": [{"type": "Image"}, {"type": "UIEventBindClick", "eventName": "open"}]})");
    Click({320, 220});
    EXPECT_THAT(log.Lines(), ElementsAre());
}

}    // namespace
}    // namespace client
