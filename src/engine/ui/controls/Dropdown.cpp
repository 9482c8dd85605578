/*
 * Shows the chosen option and opens a list to pick another. `Show` puts a transparent blocker and
 * a copy of the template under the root canvas, lifts both over everything with a sorting order,
 * and adds a row for each option; a click on a row goes through `Choose`, which closes the list
 * before it sets the value. Callbacks can close the list or destroy the dropdown at several
 * points, so references are checked again after them and `Hide` may run at any time.
 */
#include "engine/ui/controls/Dropdown.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "engine/graphics/components/Renderer.h"
#include "engine/object/Describe.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/BaseRaycaster.h"

namespace engine {
namespace {

/// The component in `copy` that corresponds to `part` in `pattern`.
template <class T>
T* FindCounterpart(const Ref<T>& part, const SceneObject& pattern, SceneObject& copy) {
    // The way from `pattern` down to the part is written as a path of names, such as
    // "Content/Label", and followed again in `copy`. The name of `pattern` itself is not in it, so
    // the copy may be called something else. A part outside of `pattern` has no counterpart.
    if (!part || !part->owner.IsChildOf(pattern)) return nullptr;
    std::string path;
    for (const SceneObject* object = &part->owner; object != &pattern; object = object->GetParent())
        path = object->name + (path.empty() ? "" : "/") + path;
    const SceneObject* found = path.empty() ? &copy : copy.Find(path);
    return found ? found->GetComponent<T>() : nullptr;
}

void ShowOption(const Dropdown::Option* option, Text* text, Image* image) {
    if (text) text->SetText(option ? option->text : "");
    if (!image) return;
    image->SetSprite(option ? option->image : nullptr);
    image->SetEnabled(option && option->image);
}

/// Finds the highest sorting order in a part of a screen. Models, effects and some canvases have orders of their own.
void AddTopOrder(SceneObject& part, std::optional<int>& top) {
    // The first order counts as it is, so a single order of -5 gives -5 and not 0. `top` stays
    // empty if nothing is found.
    const auto add = [&](int order) { top = std::max(top.value_or(order), order); };
    for (const Canvas* canvas : part.GetComponentsInChildren<Canvas>())
        if (canvas->IsOverridingSorting()) add(canvas->GetSortingOrder());
    for (const Renderer* renderer : part.GetComponentsInChildren<Renderer>()) add(renderer->sortingOrder);
}

void Lift(SceneObject& object, int order, int layer) {
    object.SetLayer(layer);    // cameras select canvases by this layer
    auto* canvas = object.GetOrAddComponent<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(order);
    object.GetOrAddComponent<GraphicRaycaster>();
}

// Plain pointers: a dropdown is added by `Show` and must leave through `Hide` before it is
// destroyed, which `OnDisabled` sees to.
std::vector<Dropdown*> openDropdowns;

}    // namespace

void Dropdown::Describe() {
    Description<Option>("Dropdown.Option")
        .Constructor(
            [](std::string text, const Ref<Sprite>& image) {
                return Option{std::move(text), image};
            },
            Ref<Sprite>())
        .Field("text", &Option::text)
        .Field("image", &Option::image);
    Description<Dropdown>("Dropdown")
        .Base<Selectable>()
        .Field("template", &Dropdown::listTemplate)
        .Field("captionText", &Dropdown::captionText)
        .Field("captionImage", &Dropdown::captionImage)
        .Field("itemText", &Dropdown::itemText)
        .Field("itemImage", &Dropdown::itemImage)
        .Field("options", &Dropdown::options, &Dropdown::SetOptions)
        .Field("value", &Dropdown::value, &Dropdown::SetValue)
        .Part("onValueChanged", &Dropdown::onValueChanged)
        .Method("SetValueWithoutNotify", &Dropdown::SetValueWithoutNotify)
        .Method("AddOptions", &Dropdown::AddOptions)
        .Method("ClearOptions", [](Dropdown& self) { self.SetOptions({}); })
        .Method("Show", &Dropdown::Show)
        .Method("Hide", &Dropdown::Hide);
}

void Dropdown::SetValue(int index) {
    const int old = value;
    SetValueWithoutNotify(index);
    // Compared after clamping: with three options and the value 2, setting 7 gives 2 again and
    // notifies nobody.
    if (value != old) onValueChanged.Invoke(value);
}

void Dropdown::SetValueWithoutNotify(int index) {
    // With three options 7 becomes 2 and -1 becomes 0. Without options the value is 0, which
    // `ShowValue` then treats as no choice.
    value = std::clamp(index, 0, std::max(0, static_cast<int>(options.size()) - 1));
    ShowValue();
}

void Dropdown::SetOptions(const std::vector<Option>& newOptions) {
    options = newOptions;
    // Clamps the old value to the new options and refreshes the caption. Listeners are not told,
    // even if the value changes.
    SetValueWithoutNotify(value);
}

void Dropdown::AddOptions(const std::vector<std::string>& texts) {
    for (const std::string& text : texts) options.push_back({text, nullptr});
    ShowValue();
}

void Dropdown::ShowValue() {
    const bool hasValue = value >= 0 && value < static_cast<int>(options.size());
    ShowOption(hasValue ? &options[value] : nullptr, captionText.Get(), captionImage.Get());
}

void Dropdown::Show() {
    const Canvas* canvas = owner.GetComponentInParents<Canvas>();
    // `blocker` is checked as well as `list`, because it already exists while the list is still
    // being created. A nested call then does nothing.
    if (list || blocker || !listTemplate || !canvas || !IsActiveAndEnabled() || !IsInteractable()) return;
    SceneObject& screen = canvas->GetRootCanvas().owner;

    blocker = &SceneObject::Create("Blocker", &screen);
    auto& whole = *blocker->AddComponent<RectTransform>();
    // Anchors in opposite corners with offsets of zero stretch the blocker over the whole screen.
    whole.SetAnchors({0, 0}, {1, 1});
    whole.SetOffsets({0, 0}, {0, 0});
    blocker->AddComponent<Image>()->SetColor({0, 0, 0, 0});
    blocker->AddComponent<Button>()->onClick.AddListener([self = Ref<Dropdown>(this)] {
        if (self) self->Hide();
    });

    // A derived class may notify listeners here, and these may close the list again, or destroy everything.
    const Ref<Dropdown> self = this;
    const Ref<SceneObject> opened = CreateDropdownList(listTemplate->owner);
    // If the dropdown was destroyed meanwhile, no member may be touched any more.
    if (!self) return;
    list = opened;
    // If `Hide` ran during the creation, it removed the blocker but did not know the list yet.
    // Calling it again destroys the list, or the blocker if no list was created.
    if (!list || !blocker) return Hide();
    openDropdowns.push_back(this);
    list->SetParent(&screen);
    LiftList();
    list->SetActive(true);
    Toggle* pattern = list->GetComponentInChildren<Toggle>(true);
    if (!pattern) return;
    for (int i = 0; i < static_cast<int>(options.size()); ++i) AddRow(pattern->owner, i);
    // Only now, since the rows are cloned from the pattern and placed relative to it.
    pattern->owner.SetActive(false);
}

void Dropdown::LiftList() {
    SceneObject* screen = list && blocker ? blocker->GetParent() : nullptr;
    if (!screen) return;
    std::optional<int> top;
    // The list and the blocker are left out, or each call would count their own order and raise
    // them further.
    for (SceneObject* part : screen->GetChildren())
        if (part != list.Get() && part != blocker.Get()) AddTopOrder(*part, top);
    if (!top) return;
    // One above the highest order: 5 gives 6. The bound keeps the addition from overflowing at the
    // largest integer.
    for (SceneObject* lifted : {blocker.Get(), list.Get()})
        Lift(*lifted, std::min(*top, std::numeric_limits<int>::max() - 1) + 1, screen->GetLayer());
}

void Dropdown::LiftOpenLists() {
    // Works on a copy, so the loop stays valid if a list is closed meanwhile; the references show
    // which dropdowns still exist.
    for (const Ref<Dropdown>& dropdown : std::vector<Ref<Dropdown>>(openDropdowns.begin(), openDropdowns.end()))
        if (dropdown) dropdown->LiftList();
}

void Dropdown::AddRow(SceneObject& pattern, int index) {
    SceneObject& row = Clone(pattern, pattern.GetParent());
    row.SetActive(true);
    // `itemText` and `itemImage` point into the template and not into the opened list, so their
    // paths are measured from the toggle of the template.
    const Toggle* original = listTemplate->owner.GetComponentInChildren<Toggle>(true);
    ShowOption(&options[index], FindCounterpart(itemText, original->owner, row),
               FindCounterpart(itemImage, original->owner, row));
    auto* toggle = row.GetComponent<Toggle>();
    // Set before the listener is added and without notifying, or filling the list would already
    // choose a row.
    toggle->SetIsOnWithoutNotify(index == value);
    // The new state is ignored: a click on the row that is already on switches it off, and still
    // closes the list.
    toggle->onValueChanged.AddListener([self = Ref<Dropdown>(this), index](bool) {
        if (self) self->Choose(index);
    });
    // Rows go downwards from the pattern: with a height of 30, row 2 is 60 units below it.
    if (auto* place = row.GetComponent<RectTransform>())
        place->SetAnchoredPosition(place->GetAnchoredPosition() - Vector2(0, place->GetSize().y * static_cast<float>(index)));
}

void Dropdown::Choose(int index) {
    Hide();
    SetValue(index);
}

void Dropdown::Hide() {
    std::erase(openDropdowns, this);
    // The members are emptied before anything is destroyed, so a nested or repeated call finds
    // nothing left to do.
    if (const Ref<SceneObject> opened = std::exchange(list, nullptr)) DestroyDropdownList(*opened);
    Destroy(std::exchange(blocker, nullptr));
}

void Dropdown::OnPointerClick(PointerEventData& data) {
    if (data.button == InputButton::Left) Show();
}

void Dropdown::OnEnabled() {
    Selectable::OnEnabled();
    ShowValue();
}

void Dropdown::OnDisabled() {
    Selectable::OnDisabled();
    Hide();
}

}    // namespace engine
