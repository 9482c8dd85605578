// Screens that are built and destroyed while they are shown.
#include <random>

#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/Text.h"

namespace engine {
namespace {

class ChangeTest : public UIFixture {};

TEST_F(ChangeTest, AViewReopenedAtScaleZeroShowsNothingOld) {
    Canvas& view = AddCanvas("View", &canvas->owner);
    AddImage(Add("Picture", view.owner, {0, 0, 10, 10}));
    RunFrame();
    view.owner.SetActive(false);
    // The frame while it is closed lets the canvas process the closing before the view comes back.
    RunFrame();
    view.GetTransform().SetLocalScale(Vector3(0.0f));
    view.owner.SetActive(true);
    RunFrame();
    EXPECT_EQ(CollectDraws().size(), 0u);
    // Nothing but the scale changes here, and that alone has to bring the picture back.
    view.GetTransform().SetLocalScale(Vector3(1.0f));
    RunFrame();
    EXPECT_EQ(CollectDraws().size(), 1u);
}

TEST_F(ChangeTest, GraphicsOfTwoCanvasesMayBeDestroyedInOneFrame) {
    SceneObject& outer = AddImage(Add("Outer", {0, 0, 10, 10})).owner;
    Canvas& view = AddCanvas("View", &canvas->owner);
    SceneObject& inner = AddImage(Add("Inner", view.owner, {0, 0, 10, 10})).owner;
    Image& last = AddImage(Add("Last", {0, 0, 10, 10}));
    RunFrame();
    // Depth counts through nested canvases: Outer is 0, Inner 1 and Last 2.
    EXPECT_EQ(last.GetDepth(), 2);
    DestroyNow(&outer);
    DestroyNow(&inner);
    FinishDestroys();
    // No frame has run since the destroys, so the depth must be right as soon as it is read.
    EXPECT_EQ(last.GetDepth(), 0);
}

TEST_F(ChangeTest, AGraphicMayBeTakenFromAViewThatIsBeingDestroyed) {
    SceneObject& view = Add("View", {0, 0, 10, 10});
    SceneObject& picture = AddImage(Add("Picture", view, {0, 0, 10, 10})).owner;
    Canvas& other = AddCanvas("Other", nullptr);
    RunFrame();
    Destroy(&view);
    // Destroy is deferred, so the view and its picture still exist and can take a new child.
    SceneObject& late = AddImage(Add("Late", picture, {0, 0, 10, 10})).owner;
    // Without this the last check would prove nothing, as it also holds for a graphic that was
    // never listed.
    ASSERT_THAT(canvas->GetGraphics(), testing::Contains(late.GetComponent<Graphic>()));
    late.SetParent(&other.owner);
    // No frame runs after the move, so SetParent itself has to take the graphic out of the old
    // canvas's list.
    EXPECT_THAT(canvas->GetGraphics(), testing::Not(testing::Contains(late.GetComponent<Graphic>())));
}

TEST_F(ChangeTest, AViewMayLeaveAGroupWithoutARectangle) {
    // "Group" comes straight from SceneObject::Create and has no RectTransform, so the nested
    // canvas has a parent that is no UI element.
    Canvas& leaving = AddCanvas("Leaving", &SceneObject::Create("Group", &canvas->owner));
    Canvas& staying = AddCanvas("Staying", &canvas->owner);
    RunFrame();
    leaving.owner.SetParent(nullptr);
    DestroyNow(&leaving.owner);
    FinishDestroys();
    // Added after the other view has gone, so the outer canvas has to update once more without it.
    // This picture is the one draw expected.
    AddImage(Add("Picture", staying.owner, {0, 0, 10, 10}));
    RunFrame();
    EXPECT_EQ(CollectDraws().size(), 1u);
}

TEST_F(ChangeTest, WhatMovesToAGroupWithoutARectangleIsDrawnThere) {
    SceneObject &back = SceneObject::Create("Back", &canvas->owner), &front = SceneObject::Create("Front", &canvas->owner);
    Image& first = AddImage(Add("First", front, {0, 0, 10, 10}));
    Image& second = AddImage(Add("Second", front, {0, 0, 10, 10}));
    EXPECT_LT(first.GetDepth(), second.GetDepth());
    // "Back" comes before "Front" in the hierarchy, so the second picture now precedes the first,
    // again without a frame in between.
    second.owner.SetParent(&back);
    EXPECT_GT(first.GetDepth(), second.GetDepth());
}

TEST_F(ChangeTest, AScreenComesToTheFrontWhereverItStands) {
    SceneObject& layer = SceneObject::Create("Layer");
    Canvas &first = AddCanvas("First", &layer), &second = AddCanvas("Second", &layer);
    // The list is in drawing order, so its last canvas is the one in front.
    EXPECT_EQ(Canvas::All().back(), &second);
    first.owner.SetSiblingIndex(1);
    EXPECT_EQ(Canvas::All().back(), &first);
    // An index beyond the last sibling means the last place.
    canvas->owner.SetSiblingIndex(100);
    EXPECT_EQ(Canvas::All().back(), canvas.Get()) << "at the root, too";
}

/// "--gtest_repeat=N --gtest_shuffle" tries other changes each time.
TEST_F(ChangeTest, AfterAnyChangesItLooksAsIfItWereNew) {
    // Replaces the fixture's screen of 400 x 300 with one of 64 x 64. The places, sizes and mouse
    // positions rolled below are chosen for this size.
    ASSERT_TRUE(Graphics::Initialize({.width = 64, .height = 64, .isHeadless = true, .cache = Path(BUILD_DIR) / "shaders"}));
    SceneObject::Create("Camera").AddComponent<Camera>();    // clears the screen
    // Without shuffling the seed is fixed, so each run makes the same changes. With it the seed is
    // that of gtest, and "--gtest_random_seed" repeats a failed run.
    std::mt19937 dice(GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 14);
    // Gives 0 to sides - 1. `sides` must not be 0, which is why `change` asks for an empty list
    // before it rolls for an object.
    const auto roll = [&](std::size_t sides) { return static_cast<int>(dice() % sides); };
    const auto place = [&](int most) { return Vector2{roll(most), roll(most)}; };
    const auto color = [&] { return Color{roll(5) / 4.0f, roll(5) / 4.0f, roll(5) / 4.0f, 1}; };
    // T is deduced from the pointer even when that is null. The first call adds the component,
    // later ones switch it off and on.
    const auto toggle = [&]<class T>(SceneObject& object, T* known) {
        if (!known) return void(object.AddComponent<T>());
        known->SetEnabled(!known->IsEnabled());
    };
    const auto picture = [] {
        RunFrame();
        Graphics::Render();
        return Screen::ReadPixels();
    };

    std::vector<Ref<SceneObject>> objects;
    const auto change = [&] {
        // Destroying an object takes its children along, so several references may have become
        // empty since the last change.
        std::erase_if(objects, [](const Ref<SceneObject>& each) { return !each; });
        SceneObject& other = objects.empty() || roll(3) == 0 ? canvas->owner : *objects[roll(objects.size())];
        // Below 25 objects each call adds one, so the scene fills up first and is refilled after
        // each destroy.
        if (objects.size() < 25) {
            const Vector2 corner = place(16), size = place(32) + 8.0f;
            SceneObject& made = Add("Element", other, {corner.x, corner.y, size.x, size.y});
            // Each element gets a Text or an Image, so the changes of kind 6 and 7 can count on
            // finding a Graphic.
            if (roll(4) == 0)
                made.AddComponent<Text>()->SetText("岛上");
            else
                AddImage(made, color());
            return void(objects.emplace_back(&made));
        }
        SceneObject& object = *objects[roll(objects.size())];
        const int kind = roll(14);
        if (kind == 0) return DestroyNow(&object);
        if (kind == 1) object.SetActive(roll(4) > 0);
        // Moving an object below its own descendant would close a loop, so that roll does nothing.
        if (kind == 2 && !other.IsChildOf(object)) object.SetParent(&other, false);
        if (kind == 3) object.SetSiblingIndex(roll(3));
        if (kind == 4) RectOf(object).SetAnchoredPosition(place(40));
        // The scale is 0 in one case of five and 1 otherwise.
        if (kind == 5) object.GetTransform().SetLocalScale(Vector3(roll(5) > 0));
        if (kind == 6) object.GetComponent<Graphic>()->SetColor(color());
        if (kind == 7) object.GetComponent<Graphic>()->SetEnabled(roll(4) > 0);
        if (kind == 8) toggle(object, object.GetComponent<Canvas>());
        if (kind == 9) toggle(object, object.GetComponent<Mask>());
        if (kind == 10) toggle(object, object.GetComponent<RectMask2D>());
        if (kind == 11) object.GetOrAddComponent<CanvasGroup>()->SetAlpha(roll(3) / 2.0f);
        if (kind == 12) Input::MoveMouse(place(64));
        // This works only on objects that a change of kind 8 has given a canvas. For the others
        // the roll has no effect.
        if (Canvas* inner = object.GetComponent<Canvas>(); inner && kind == 13) {
            inner->SetOverrideSorting(!inner->IsOverridingSorting());
            inner->SetSortingOrder(roll(3));
        }
    };
    for (int round = 0; round < 40; ++round) {
        for (int frame = 0; frame < 5; ++frame) {
            // Zero to five changes fall into one frame, so they also meet each other before the UI
            // is updated.
            for (int i = roll(6); i > 0; --i) change();
            RunFrame();
        }
        const std::vector<Color32> changed = picture();
        // Switching the root canvas off and on makes it build everything anew from the same
        // objects. That picture is the standard: a difference means that an earlier update has
        // left something stale.
        canvas->owner.SetActive(false);
        canvas->owner.SetActive(true);
        ASSERT_TRUE(picture() == changed) << "round " << round;
    }
}

}    // namespace
}    // namespace engine
