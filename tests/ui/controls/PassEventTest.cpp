// Clicks that reach what lies below, and those that reach nothing.
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Image.h"
#include "ui/TemplateFixture.h"
#include "ui/controls/EventTriggerListener.h"
#include "ui/graphics/UIBlock.h"

namespace client {
namespace {

class PassEventTest : public TemplateFixture {
protected:
    std::string heard;
};

// The upper object covers the left half of the lower one, so a click at x = 25 hits both. The
// expected text fixes the order: down and up are passed on first, then the upper button acts, and
// at last the lower object gets a submit followed by a click.
TEST_F(PassEventTest, TheObjectBelowGetsTheEventToo) {
    SceneObject& below =
        Show(R"({"rect": [0, 0, 100, 100], "components": [{"type": "Image"}, {"type": "EventTriggerListener"}]})");
    auto& listener = *below.GetComponent<EventTriggerListener>();
    listener.PointerDownEvent.AddListener([&](PointerEventData*) { heard += "down "; });
    listener.PointerUpEvent.AddListener([&](PointerEventData*) { heard += "up "; });
    listener.PointerClickEvent.AddListener([&](PointerEventData*) { heard += "click "; });
    listener.On(EventTriggerType::Submit).AddListener([&](BaseEventData&) { heard += "submit "; });
    SceneObject& upper = Show(R"({"rect": [0, 0, 50, 100], "components": [
        {"type": "Image"}, {"type": "Button"}, {"type": "PassPointerClickEvent"}, {"type": "PassPointerDownEvent"}, {"type": "PassPointerUpEvent"}]})");
    upper.GetComponent<Button>()->onClick.AddListener([&] { heard += "upper "; });
    Click({25, 50});
    EXPECT_EQ(std::exchange(heard, ""), "down up upper submit click ");

    // If both pass the click on, the lower one finds only itself below the pointer's target.
    Show(R"({"rect": [0, 0, 50, 100], "components": [{"type": "Image"}, {"type": "PassPointerClickEvent"}]})");
    // The new top object passes on clicks but neither down nor up, so the listener at the bottom
    // hears nothing and the button in the middle acts once.
    Click({25, 50});
    EXPECT_EQ(heard, "upper ");

    DestroyNow(&below);
    DestroyNow(&upper);
    // The last object still passes its click on. With no receiver the call simply has to return.
    Click({25, 50});    // nothing is left below
}

// An object below is sent both a submit and a click, as the test above shows. A button that acted
// on both would count 2, and a toggle would be switched on and off again.
TEST_F(PassEventTest, ControlsBelowActOnceForEachClick) {
    SceneObject& button = Show(R"({"rect": [0, 0, 50, 50], "components": [{"type": "Image"}, {"type": "Button"}]})");
    SceneObject& toggle = Show(R"({"rect": [50, 0, 50, 50], "components": [{"type": "Image"}, {"type": "Toggle"}]})");
    SceneObject& field = Show(R"({"rect": [100, 0, 50, 50], "components": [{"type": "Image"}, {"type": "InputField"}]})");
    // The label takes the pointer, so the object below it is the one that passes the click on.
    SceneObject& upper = Show(
        R"({"rect": [0, 0, 200, 50], "components": [{"type": "Image"}, {"type": "Button"}, {"type": "PassPointerClickEvent"}],
        "children": [{"name": "label", "rect": [150, 0, 50, 50], "components": [{"type": "Image"}]}]})");
    int clicks = 0, upperClicks = 0;
    button.GetComponent<Button>()->onClick.AddListener([&] { ++clicks; });
    upper.GetComponent<Button>()->onClick.AddListener([&] { ++upperClicks; });
    // The clicks hit the button, the toggle, the label with nothing under it, and the field. The
    // field comes last because its focus is checked after the loop, and a click elsewhere could
    // end it.
    for (const int x : {25, 75, 175, 125}) Click({x, 25});
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(toggle.GetComponent<Toggle>()->IsOn());
    // The upper button acts on each of the four clicks, including the one that lands on its label.
    EXPECT_EQ(upperClicks, 4);
    EXPECT_TRUE(field.GetComponent<InputField>()->IsFocused());
}

TEST_F(PassEventTest, ABlockStopsPointersInItsShapeOnly) {
    SceneObject& button = Show(R"({"rect": [0, 0, 400, 300], "components": [{"type": "Image"}, {"type": "Button"}]})");
    int clicks = 0;
    button.GetComponent<Button>()->onClick.AddListener([&] { ++clicks; });
    SceneObject& block = Show(R"({"rect": [0, 0, 100, 100], "components": [{"type": "UIBlock"}]})");
    Click({50, 50});
    EXPECT_EQ(clicks, 0);
    // The one draw is the button's picture.
    EXPECT_EQ(CollectDraws().size(), 1u) << "it shows nothing";
    DestroyNow(&block);

    // An L: the upper right quarter is free.
    SceneObject& corner = Show(R"({"rect": [100, 100, 100, 100], "components": [
        {"type": "UIBlockPolygon"}, {"type": "Polygon2D", "points": [[0, 0], [100, 0], [100, 50], [50, 50], [50, 100], [0, 100]]}]})");
    // Takes places relative to the lower left corner of the shape, which lies at (100, 100) on the
    // screen.
    const auto isFree = [](Vector2 place) { return place.x > 50 && place.y > 50; };
    // The camera round comes second, because the canvas is not switched back. The last click of
    // the test also runs in camera mode.
    for (const bool isWithCamera : {false, true}) {
        if (isWithCamera) {
            Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
            canvas->SetMode(CanvasMode::Camera);
            canvas->SetWorldCamera(&camera);
            RunFrame();
        }
        // The samples are 7, 22, 37, 52, 67, 82 and 97 in both directions, so none falls on an
        // edge at 0, 50 or 100. Of the 49 places, the 16 with both values above 50 are free.
        for (int x = 7; x < 100; x += 15) {
            for (int y = 7; y < 100; y += 15) {
                clicks = 0;
                Click({100 + x, 100 + y});
                // A free place must give exactly one click and a blocked one none, as the bool
                // converts to 1 or 0.
                EXPECT_EQ(clicks, isFree({x, y})) << x << ' ' << y;
            }
        }
    }
    // Without points the shape encloses nothing, so (110, 110), which was blocked before, lets the
    // click through.
    corner.GetComponent<Polygon2D>()->points.clear();
    clicks = 0;
    Click({110, 110});
    EXPECT_EQ(clicks, 1);
}

}    // namespace
}    // namespace client
