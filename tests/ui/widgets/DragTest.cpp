// Things that are dragged from one place to another.
#include "engine/ui/controls/Button.h"
#include "support/Evaluate.h"
#include "ui/TemplateFixture.h"
#include "ui/widgets/UIDrag.h"

namespace client {
namespace {

// Drags elements with simulated mouse input and checks who receives them, where they end up and
// what is left on them. AddDrag builds an element, HoldAt presses and moves over several frames
// and leaves the button down, and Release ends the gesture, so the two are called in pairs.
// Listeners write words into a string or change a counter, which reveals the order and number of
// the calls. The last test rebuilds the shared canvas after a cleared scene.
class DragTest : public TemplateFixture {
protected:
    // Both optional texts are pasted behind an existing JSON entry, so they must start with a
    // comma.
    UIDrag& AddDrag(const char* place, const char* others = "", const char* components = "") {
        return *Show(Format(R"({"rect": {0}, "components": [{"type": "Image"}, {"type": "UIDrag"{1}}{2}]})", place, others,
                            components))
                    .GetComponent<UIDrag>();
    }
    static Vector2 PlaceOf(const UIDrag& drag) { return Vector2(drag.GetTransform().GetPosition()); }
    // The way is split in half with a frame after each step, so the press, the first movement and
    // the arrival are separate events. From (50, 20) to (50, 80) the stop between is (50, 50).
    static void HoldAt(Vector2 from, Vector2 to) {
        Input::MoveMouse(from);
        Input::PressMouse(0);
        RunFrame();
        Input::MoveMouse((from + to) / 2.0f);
        RunFrame();
        Input::MoveMouse(to);
        RunFrame();
    }
    static void Release() {
        Input::ReleaseMouse(0);
        RunFrame();
        RunFrame();
    }
};

TEST_F(DragTest, AThingGoesToItsNewOwnerAndBackToItsPlace) {
    // The targets used below are the middles of three elements: (325, 225) accepts drops, (225,
    // 225) has a UIDrag without isCanDrop, and (125, 25) has no UIDrag.
    UIDrag& slot = AddDrag("[300, 200, 50, 50]", R"(, "isCanDrop": true)");
    UIDrag& closed = AddDrag("[200, 200, 50, 50]");
    UIDrag& icon = AddDrag("[0, 0, 50, 50]", R"(, "isCanDrag": true)");
    Show(R"({"rect": [100, 0, 50, 50], "components": [{"type": "Image"}]})");    // lies over the icon
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    icon.SetDragData(lua::Reference());
    std::string calls;
    icon.ListenBeginDragCallback([&] { calls += "begin "; });
    // The icon has a Canvas of its own while it is dragged. That one must be gone before this
    // callback runs, or the search would not find the screen's canvas.
    icon.ListenEndDragCallback([&] {
        calls += "end ";
        EXPECT_EQ(Canvas::Find(icon.owner), canvas) << "its screen draws it in this very frame";
    });
    const auto note = [&](const lua::Reference&, SceneObject* dragged) { calls += dragged == &icon.owner ? "drop " : "wrong "; };
    slot.ListenDropCallback(note);
    closed.ListenDropCallback(note);
    for (const Vector2& target : {Vector2(325, 225), Vector2(225, 225), Vector2(125, 25)}) {
        const Vector2 home = PlaceOf(icon);
        HoldAt({25, 25}, target);
        EXPECT_NEAR(glm::distance(PlaceOf(icon), target), 0, 0.01f);
        ASSERT_TRUE(icon.owner.GetComponent<Canvas>());
        EXPECT_EQ(icon.owner.GetComponent<Canvas>()->GetSortingOrder(), 999999) << "over everything";
        Release();
        // Only x = 325 lies beyond 300, so just the first target expects a drop, and it comes
        // before the end.
        EXPECT_EQ(std::exchange(calls, ""), target.x > 300 ? "begin drop end " : "begin end ");
        EXPECT_EQ(PlaceOf(icon), home);
        EXPECT_FALSE(icon.owner.GetComponent<Canvas>());
    }
    // Anchored to the centre of a 400 x 300 screen, the icon covers (200, 150) to (250, 200), so
    // the press hits its middle. The resize moves the centre to (150, 200): a remembered screen
    // position would be stale, while the anchored position stays zero.
    RectOf(icon.owner).SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    HoldAt({225, 175}, {50, 250});
    Screen::Resize(300, 400);
    RunFrame();
    Release();
    EXPECT_EQ(RectOf(icon.owner).GetAnchoredPosition(), Vector2(0, 0)) << "the phone was turned during the drag";

    const Vector2 home = PlaceOf(icon);
    // With the anchors now in the corner, restoring only the anchored position of zero would leave
    // the icon at (0, 0) instead of home.
    icon.ListenBeginDragCallback([&] { RectOf(icon.owner).SetAnchors({0, 0}, {0, 0}); });
    HoldAt(home + Vector2(25, 25), {50, 250});
    Release();
    EXPECT_EQ(PlaceOf(icon), home) << "a callback may change the anchors";
}

TEST_F(DragTest, AThingWithCanvasesOfItsOwnIsDroppedToo) {
    std::string calls;
    AddDrag("[300, 200, 50, 50]", R"(, "isCanDrop": true)").ListenDropCallback([&](const lua::Reference&, SceneObject*) {
        calls += "drop ";
    });
    // The icon's own raycaster travels with the pointer, and still the slot below it has to get
    // the drop.
    const SceneObject& icon = Show(R"({"rect": [0, 0, 50, 50],
        "components": [{"type": "Image"}, {"type": "Canvas"}, {"type": "GraphicRaycaster"}, {"type": "Button"},
                       {"type": "UIDrag", "isCanDrag": true}],
        "children": [{"rect": [0, 0, 50, 50], "components": [{"type": "Image"}, {"type": "UIOverrideOrder"}]}]})");
    icon.GetComponent<Button>()->onClick.AddListener([&] { calls += "click "; });
    HoldAt({25, 25}, {325, 225});
    Release();
    EXPECT_EQ(calls, "drop ");
    Click({25, 25});
    EXPECT_EQ(calls, "drop click ") << "it can be pressed again";
}

TEST_F(DragTest, AThingThatCanNotBeDraggedLetsItsListScroll) {
    // The slot fills the view, and the other half of the content hangs below it, so the list has
    // room to follow a finger that moves up.
    const auto showSlot = [&](const char* list, const char* others) -> SceneObject& {
        return Show(Format(R"({"rect": [0, 0, 100, 100], "components": [{0}], "children": [
            {"name": "content", "rect": [0, -100, 100, 200], "children": [
                {"name": "slot", "rect": [0, 100, 100, 100],
                 "components": [{"type": "Image"}, {"type": "Button"}, {"type": "UIDrag"}{1}]}]}]})",
                           list, others));
    };
    const char* const list = R"({"type": "ScrollView", "content": "content", "horizontal": false})";
    // The list is expected to follow by 30, the length of one step of HoldAt, although the finger
    // travels 60. A drag taken by the list costs the slot its click.
    struct Case {
        const char *list, *others;
        float way;
        int clicks;
    } const cases[] = {
        {list, "", 30, 0},
        {list, R"(, {"type": "EventTriggerListener"})", 0, 1},    // takes the drag itself
        {"", "", 0, 1},
    };
    for (const Case& each : cases) {
        SceneObject& shown = showSlot(each.list, each.others);
        const RectTransform& content = RectOf(*shown.Find("content"));
        const float home = content.GetAnchoredPosition().y;
        int clicks = 0;
        shown.Find("content/slot")->GetComponent<Button>()->onClick.AddListener([&] { ++clicks; });
        HoldAt({50, 20}, {50, 80});
        EXPECT_EQ(content.GetAnchoredPosition().y - home, each.way) << each.list << each.others;
        Release();
        EXPECT_EQ(clicks, each.clicks) << each.list << each.others;
        DestroyNow(&shown);
    }
}

TEST_F(DragTest, WhateverEndsADragNothingIsLeftOfIt) {
    const std::function<void(UIDrag&)> ends[] = {
        [](UIDrag& icon) { icon.SetIsCanDrag(false); },
        [](UIDrag& icon) { icon.owner.SetActive(false); },
        [](UIDrag& icon) { icon.Resume(); },
        [](UIDrag& icon) { DestroyNow(&icon.owner); },
        [](UIDrag&) { Scene::Clear(); },
    };
    for (const char* own : {"", R"(, {"type": "Canvas", "sortingOrder": 3}, {"type": "GraphicRaycaster"})"}) {
        for (const auto& end : ends) {
            // The last of the ends clears the whole scene, so the next round needs a new event
            // system and canvas.
            if (!canvas) {
                SceneObject::Create("Events").AddComponent<EventSystem>();
                canvas = &AddCanvas("Canvas", nullptr);
            }
            const Ref<UIDrag> icon = &AddDrag("[0, 0, 50, 50]", R"(, "isCanDrag": true)", own);
            // It returns to zero only if the end callback runs once for the begin, even for an
            // icon that is being destroyed.
            int begun = 0;
            icon->ListenBeginDragCallback([&] { ++begun; });
            icon->ListenEndDragCallback([&] { --begun; });
            const Vector2 home = PlaceOf(*icon);
            HoldAt({25, 25}, {200, 200});
            EXPECT_EQ(begun, 1);
            end(*icon);
            Release();
            EXPECT_EQ(begun, 0);
            if (!icon) continue;
            EXPECT_EQ(PlaceOf(*icon), home);
            const Canvas* left = icon->owner.GetComponent<Canvas>();
            // The first character of own is zero for the empty text. A canvas the icon brought
            // along must survive, and a temporary one must not.
            EXPECT_EQ(left != nullptr, *own != 0);
            EXPECT_FALSE(left && left->IsOverridingSorting());
            DestroyNow(&icon->owner);
        }
    }
}

}    // namespace
}    // namespace client
