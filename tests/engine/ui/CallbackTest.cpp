// Event handlers may change the screen at once, as scripts do.
#include <random>

#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/ToggleGroup.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/ContentSizeFitter.h"
#include "engine/ui/layout/HorizontalOrVerticalLayoutGroup.h"

namespace engine {
namespace {

// Builds a random tree of controls whose handlers all lead to React, which destroys, moves or
// switches parts while the engine is still in the midst of an event. The test passes if the engine
// survives that.
class CallbackTest : public UIFixture {
protected:
    // Gives 0 to sides - 1. `sides` must not be 0, as the remainder would be undefined.
    int Roll(std::size_t sides) { return static_cast<int>(dice() % sides); }

    SceneObject& AddPart(const std::string& name) {
        // One part in three hangs on the canvas, the others on an earlier entry, which gives
        // nested trees. The entries must be alive here, which holds because React does nothing
        // during Build.
        SceneObject& parent = Roll(3) == 0 ? canvas->owner : *objects[Roll(objects.size())];
        SceneObject& object = Add(name, parent, {Roll(100) * 1.0f, Roll(100) * 1.0f, 50.0f + Roll(150), 50.0f + Roll(150)});
        objects.emplace_back(&object);
        Image& image = AddImage(object);
        // Brings reactions from culling as well, not just from input.
        image.onCullStateChanged.AddListener([this](bool) { React(); });
        if (Roll(3) == 0) {
            auto& trigger = *object.AddComponent<EventTrigger>();
            for (int type = 0; type <= static_cast<int>(EventTriggerType::Cancel); ++type)
                trigger.On(static_cast<EventTriggerType>(type)).AddListener([this](BaseEventData&) { React(); });
        }
        return object;
    }
    template <class T>
    T& AddControl() {
        return *AddPart(TypeOf<T>().name).template AddComponent<T>();
    }

    // Needs a canvas, a current event system and `left` at 0, so that no handler destroys a part
    // that is still being set up.
    void Build() {
        // Starts a new list, so entries of the last round are dropped. The canvas and the event
        // system are in it too, so a reaction can destroy even these.
        objects = {&canvas->owner, &EventSystem::Current()->owner};
        for (int i = 0; i < 4; ++i) {
            AddControl<Button>().onClick.AddListener([this] { React(); });
            auto& slider = AddControl<Slider>();
            slider.onValueChanged.AddListener([this](float) { React(); });
            // The handle is a part like the others, so it may lie anywhere in the tree and vanish
            // before its slider.
            slider.SetHandleRect(&RectOf(AddPart("handle")));
            auto& toggle = AddControl<Toggle>();
            toggle.SetGroup(AddPart("group").AddComponent<ToggleGroup>());
            toggle.onValueChanged.AddListener([this](bool) { React(); });
            auto& field = AddControl<InputField>();
            field.textComponent = Add("text", field.owner, {0, 0, 50, 20}).AddComponent<Text>();
            field.onValueChanged.AddListener([this](const std::string&) { React(); });
            field.onEndEdit.AddListener([this](const std::string&) { React(); });
            // Reacts in the middle of typing, when the field itself may be destroyed before the
            // typed text is returned to it.
            field.onValidateInput = [this](const std::string&, int, const std::string& typed) {
                React();
                return typed;
            };
            auto& view = AddControl<ScrollView>();
            view.content = &RectOf(Add("content", view.owner, {0, 0, 300, 300}));
            // Add does not record the object as AddPart does, so the content is entered by hand to
            // become a target.
            objects.emplace_back(&view.content->owner);
            view.owner.AddComponent<RectMask2D>();
            view.onValueChanged.AddListener([this](const Vector2&) { React(); });
            AddPart("mask").AddComponent<Mask>();
            AddPart("row").AddComponent<HorizontalLayoutGroup>();
            AddPart("fitter").AddComponent<ContentSizeFitter>();
            AddPart("view").AddComponent<Canvas>()->owner.AddComponent<GraphicRaycaster>();
            AddPart("faded").AddComponent<CanvasGroup>();
        }
    }

    /// Changes some part of the screen, or the event system.
    void React() {
        // Two calls in three do nothing, which spreads the changes over the frames of a round.
        if (left == 0 || Roll(3) > 0) return;
        // Counted before the change, because a change can raise events that come back here. The
        // budget therefore also ends such a chain.
        --left;
        ++reactions;
        // Refs and not pointers, since entries may have been destroyed by earlier reactions and
        // then test as empty.
        const Ref<SceneObject> object = objects[Roll(objects.size())], other = objects[Roll(objects.size())];
        if (!object) return;
        const int kind = Roll(9);
        if (kind == 0) DestroyNow(object);
        if (kind == 1) Destroy(object);
        if (kind == 2 || kind == 3) object->SetActive(!object->IsActiveSelf());
        // An object must not be hung below its own descendant, as that would close a circle.
        if (kind == 4 && other && !other->IsChildOf(*object)) object->SetParent(other.Get(), Roll(2) == 0);
        if (kind == 5) object->SetSiblingIndex(Roll(4));
        if (auto* rect = As<RectTransform>(&object->GetTransform()); rect && kind == 6)
            rect->SetSizeDelta({Roll(200), Roll(200)});
        if (kind == 7 || kind == 8) {
            const std::vector<Component*>& components = object->GetComponents();
            // Roll cannot take 0, so an empty list is caught first.
            Component* component = components.empty() ? nullptr : components[Roll(components.size())];
            if (component && !As<Transform>(component))
                kind == 7 ? component->SetEnabled(!component->IsEnabled()) : DestroyNow(component);
        }
    }

    // A plain run repeats the same changes with the seed 1. Under shuffle the seed is that of
    // GoogleTest, so a failing run can be repeated with --gtest_random_seed.
    std::mt19937 dice{GTEST_FLAG_GET(shuffle) ? static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()) : 1};
    std::vector<Ref<SceneObject>> objects;
    int left = 0;    // reactions until the end of the round
    int reactions = 0;
};

/// "--gtest_repeat=N --gtest_shuffle" tries other changes each time.
TEST_F(CallbackTest, EventHandlersMayChangeTheScreen) {
    for (int round = 0; round < 100; ++round) {
        // The reactions of the last round may have destroyed the canvas, and the cleanup below
        // does it otherwise.
        if (!canvas) canvas = &AddCanvas("Canvas", nullptr);
        while (EventSystem* system = EventSystem::Current()) DestroyNow(&system->owner);
        SceneObject::Create("Events").AddComponent<EventSystem>();
        left = 0;
        Build();
        // The first frame runs without reactions, so that the changes meet a screen that has been
        // through a frame.
        RunFrame();
        left = 40;
        for (int frame = 0; frame < 20; ++frame) {
            Input::MoveMouse({Roll(300), Roll(300)});
            // Press and release are rolled apart, so the button may go down and up within a frame
            // or stay down over several, as in a drag.
            if (Roll(2)) Input::PressMouse(0);
            if (Roll(2)) Input::ReleaseMouse(0);
            if (Roll(4) == 0) Input::TypeText("ab");
            for (const KeyCode key : {KeyCode::Return, KeyCode::LeftArrow}) Input::ReleaseKey(key);
            if (Roll(4) == 0) Input::PressKey(Roll(2) ? KeyCode::Return : KeyCode::LeftArrow);
            if (Roll(6) == 0) Input::Scroll({0, 1});
            RunFrame();
        }
        // Destroying parts can raise events too, and these must not change the tree during the
        // cleanup.
        left = 0;
        if (canvas) DestroyNow(&canvas->owner);
        FinishDestroys();
        // Parts may have been moved out of the canvas or hang on the event system, so they are
        // removed one by one.
        for (const Ref<SceneObject>& object : objects)
            if (object) DestroyNow(object);
        FinishDestroys();
    }
    // Guards against a test that passes because its handlers are no longer reached. The budget
    // allows 100 * 40 = 4000.
    EXPECT_GT(reactions, 500);
}

}    // namespace
}    // namespace engine
