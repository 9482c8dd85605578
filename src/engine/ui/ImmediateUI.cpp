/*
 * Shows labels, boxes and buttons that last only as long as they are called for in every frame,
 * using ordinary scene objects. Each call goes through `Show`, which takes the next entry of
 * `elements`, so calls and objects are matched by order alone. A click puts the object into
 * `pressed`, where the next `Button` call for it picks it up. `FinishFrame` has to follow the
 * calls of each frame, because it hides unused entries and starts the count again.
 */
#include "engine/ui/ImmediateUI.h"

#include <algorithm>
#include <limits>

#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Text.h"

namespace engine {
namespace {

const Color buttonColor(0.2f, 0.26f, 0.34f, 0.95f), backColor(0, 0, 0, 0.5f);    // white letters are readable on both
constexpr int smallestFont = 8, largestFont = 18;                                // on a screen of 768 pixels

/// An element on the screen. The next frame reuses it for the call at the same position in the order of calls.
struct Element {
    Ref<SceneObject> object;
    Ref<Image> back;
    Ref<Text> text;
    Ref<engine::Button> button;
    Rectangle place;
};

Ref<SceneObject> root;
std::vector<Element> elements;
std::size_t usedCount = 0;
// Holds one press at most; another click before it is picked up replaces it.
Ref<SceneObject> pressed;
KeyCode currentKey = KeyCode::None;

void MakeRoot() {
    elements.clear();    // a scene load has destroyed them
    usedCount = 0;
    root = &SceneObject::Create("ImmediateUI");
    Canvas& canvas = *root->AddComponent<Canvas>();
    canvas.SetSortingOrder(std::numeric_limits<std::int16_t>::max());
    root->AddComponent<GraphicRaycaster>();
}

Element MakeElement() {
    SceneObject& object = SceneObject::Create("Element", root.Get());
    object.AddComponent<RectTransform>();
    SceneObject& label = SceneObject::Create("Text", &object);
    auto& rect = *label.AddComponent<RectTransform>();
    // The label stretches with its element and leaves 2 units free on the left and right.
    rect.SetAnchors({0, 0}, {1, 1});
    rect.SetOffsets({2, 0}, {-2, 0});
    Element element{&object, object.AddComponent<Image>(), label.AddComponent<Text>(), object.AddComponent<engine::Button>(), {}};
    // Keeps the label, which covers the image, from catching presses itself.
    element.text->isRaycastTarget = false;
    element.text->SetRichText(false);
    element.text->SetBestFit(true);
    element.text->SetBestFitMinSize(smallestFont);
    // Captures a reference to the object, not the address of `element`, which is moved into the
    // list and moves again when the list grows.
    element.button->onClick.AddListener([id = Ref<SceneObject>(&object)] { pressed = id; });
    return element;
}

Element& Show(const Rectangle& place, const std::string& text, const Color& color, TextAnchor anchor) {
    if (!root || root->IsDestroying()) MakeRoot();
    if (usedCount == elements.size()) elements.push_back(MakeElement());
    Element& element = elements[usedCount++];
    if (!element.object) element = MakeElement();    // scripts can destroy it
    // A new call shifts the later ones to other entries: when A, B becomes A, X, B, the second
    // entry changes from B to X, and a press on B must not trigger X.
    if (element.place != place || element.text->GetText() != text) {
        if (pressed == element.object) pressed = nullptr;    // the press was for another button
        element.place = place;
        element.object->name = text.empty() ? "Element" : text;    // so that input files find it
        static_cast<RectTransform&>(element.object->GetTransform()).SetPlace({place.x, place.y}, {place.width, place.height});
        element.text->SetText(text);
    }
    // Every element has a button component, so an entry can serve as a label in one frame and as a
    // button in the next. The color tells which it is.
    const bool isButton = color == buttonColor;
    // Multiplies first, because 18 / 768 would be 0 in integers. A height of 1536 gives 36; a
    // height of 300 gives 7, which is raised to 8.
    element.text->SetBestFitMaxSize(std::max(Screen::GetHeight() * largestFont / 768, smallestFont));
    element.text->SetAlignment(anchor);
    element.back->SetColor(color);
    element.button->SetEnabled(isButton);
    element.object->SetActive(true);
    return element;
}

}    // namespace

void ImmediateUI::Label(const Rectangle& place, const std::string& text) { Show(place, text, backColor, TextAnchor::MiddleLeft); }

bool ImmediateUI::Button(const Rectangle& place, const std::string& text) {
    const Element& element = Show(place, text, buttonColor, TextAnchor::MiddleCenter);
    if (pressed != element.object) return false;
    pressed = nullptr;
    return true;
}

void ImmediateUI::Box(const Rectangle& place, const std::string& text) { Show(place, text, backColor, TextAnchor::UpperCenter); }

Rectangle ImmediateUI::Area::TakeRow() {
    const Rectangle row = next;
    next.y += next.height;
    return row;
}

Event<>& ImmediateUI::KeyReleased() {
    static Event<> event;
    return event;
}

KeyCode ImmediateUI::GetKey() { return currentKey; }

void ImmediateUI::FinishFrame() {
    // Iterates over a copy, so listeners can't disturb the loop if the set of released keys
    // changes.
    for (const KeyCode key : std::set<KeyCode>(Input::GetReleasedKeys())) {
        currentKey = key;
        KeyReleased().Invoke();
        currentKey = KeyCode::None;
    }
    if (!root) return;
    // After a frame without calls the whole canvas goes away; the next call to `Show` builds it
    // again.
    if (usedCount == 0) {
        Destroy(root.Get());
        root = nullptr;
        elements.clear();
    }
    for (std::size_t i = usedCount; i < elements.size(); ++i)
        if (elements[i].object) elements[i].object->SetActive(false);
    if (pressed && !pressed->IsActiveSelf()) pressed = nullptr;    // no call for this button in the last frame
    usedCount = 0;
}

}    // namespace engine
