/*
 * Records what an event listener hears while a test plays pointer and key input into a small
 * scene. The fixture's constructor shows one listener over the area from 0 to 100 and adds
 * handlers that push a name into one shared list. A test then simulates input, takes the list,
 * which also empties it, and compares the names in order. The selected-object update has a counter
 * instead, because its number depends on the frames run.
 */
#include "ui/controls/EventTriggerListener.h"

#include "ui/TemplateFixture.h"

namespace client {
namespace {

using testing::ElementsAre;

class EventTriggerListenerTest : public TemplateFixture {
protected:
    EventTriggerListenerTest()
        : listener(*Show(R"({"rect": [0, 0, 100, 100], "components": [{"type": "Image"}, {"type": "EventTriggerListener"}]})")
                        .GetComponent<EventTriggerListener>()) {
        // A handler called without event data leaves "?" in place of its name, so the name
        // comparisons also prove that data was passed.
        const auto hear = [this](const char* name) {
            return [this, name](BaseEventData* data) { heard.push_back(data ? name : "?"); };
        };
        listener.BeginDragEvent.AddListener(hear("begin drag"));
        listener.CancelEvent.AddListener(hear("cancel"));
        listener.DragEvent.AddListener(hear("drag"));
        listener.DropEvent.AddListener(hear("drop"));
        listener.EndDragEvent.AddListener(hear("end drag"));
        listener.PointerClickEvent.AddListener(hear("click"));
        listener.PointerDownEvent.AddListener(hear("down"));
        listener.PointerEnterEvent.AddListener(hear("enter"));
        listener.PointerExitEvent.AddListener(hear("exit"));
        listener.PointerUpEvent.AddListener(hear("up"));
        listener.SelectEvent.AddListener(hear("select"));
        listener.DeselectEvent.AddListener(hear("deselect"));
        listener.MoveEvent.AddListener(hear("move"));
        // Raised in every frame.
        listener.UpdateSelectedEvent.AddListener([this](BaseEventData*) { ++updates; });
    }
    std::vector<std::string> TakeHeard() { return std::exchange(heard, {}); }

    EventTriggerListener& listener;
    std::vector<std::string> heard;
    int updates = 0;
};

TEST_F(EventTriggerListenerTest, PointersAndKeysRaiseAllFourteenEvents) {
    Click({50, 50});
    EXPECT_THAT(TakeHeard(), ElementsAre("enter", "down", "up", "click"));

    // Press and release hit the same object, so a click follows the drag, and it comes before the
    // end of the drag.
    Drag({50, 50}, {90, 50});
    EXPECT_THAT(TakeHeard(), ElementsAre("down", "begin drag", "drag", "drag", "drag", "drag", "up", "click", "end drag"));
    // Another object is dropped here.
    Show(R"({"rect": [200, 0, 100, 100], "components": [{"type": "Image"}, {"type": "EventTriggerListener"}]})");
    // The press lands on the other object, so no "down" or "up" is heard here. The pointer was
    // left at 90, so going to 250 raises "exit" and coming back raises "enter" ahead of "drop".
    Drag({250, 50}, {50, 50});
    EXPECT_THAT(TakeHeard(), ElementsAre("exit", "enter", "drop"));

    EventSystem::Current()->SetSelectedObject(&listener.owner);
    Input::PressKey(KeyCode::RightArrow);
    RunFrame();
    Input::PressKey(KeyCode::Escape);
    RunFrame();
    EventSystem::Current()->SetSelectedObject(nullptr);
    EXPECT_THAT(TakeHeard(), ElementsAre("select", "move", "cancel", "deselect"));
    // Two frames ran between selecting and deselecting the object.
    EXPECT_EQ(updates, 2);
}

TEST_F(EventTriggerListenerTest, EntriesOfTheBaseClassOnlyRunForTheOtherEvents) {
    // The handler copies the type, as the loop variable is gone by the time the event runs.
    for (const EventTriggerType type : {EventTriggerType::PointerClick, EventTriggerType::Scroll, EventTriggerType::Submit})
        listener.On(type).AddListener(
            [&, type](BaseEventData&) { heard.push_back(Format("entry {0}", static_cast<int>(type))); });
    Click({50, 50});
    // Empties the list, so the expected names begin with the scroll.
    TakeHeard();
    Input::Scroll({0, 1});
    RunFrame();
    EventSystem::Current()->SetSelectedObject(&listener.owner);
    Input::PressKey(KeyCode::Return);
    RunFrame();
    EXPECT_THAT(TakeHeard(), ElementsAre("entry 7", "select", "entry 15"));
}

}    // namespace
}    // namespace client
