/*
 * Plays one effect at a time where the pointer presses on the UI. `OnFrame` notices the press,
 * `ShowClickEffect` returns the previous effect and asks for the next, and `ShowAt` places it once
 * it is loaded. `effectId`, `effectObj` and `exit` describe that one effect and are cleared
 * together in `ReleaseEffect`, which runs on the next press, on the animator's event and when the
 * component is disabled.
 */
#include "ui/widgets/UIMouseClick.h"

#include "actors/animation/AnimatorEventDispatcher.h"
#include "assets/pools/SceneObjects.h"
#include "core/page/WebGLTouch.h"
#include "engine/content/TreeReader.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/events/EventSystem.h"

namespace client {
namespace {

constexpr const char* effectBundle = "misc/clickeffect";

/// The mouse while its button is pressed, otherwise the oldest finger on the screen.
std::optional<Touch> FindFirstTouch() {
    if (Input::IsMouseButtonPressed(0)) {
        Touch mouse;
        mouse.isMouse = true;
        mouse.position = Input::GetMousePosition();
        return mouse;
    }
    if (WebGLTouch::IsUseWebGLTouch()) {
        const EventSystem* system = EventSystem::Current();
        const InputModule* module = system ? system->GetInputModule() : nullptr;
        // Page touches are read from the source that replaces the module's input. Without such a
        // source there is no touch, and the device is not asked.
        const Ref<InputSource> page = module ? module->inputOverride : nullptr;
        return page && page->GetTouchCount() > 0 ? std::optional(page->GetTouch(0)) : std::nullopt;
    }
    const std::vector<Touch>& touches = Input::GetTouches();
    return touches.empty() ? std::nullopt : std::optional(touches.front());
}

}    // namespace

void UIMouseClick::Describe() {
    Description<UIMouseClick>("UIMouseClick")
        .Base<Component>()
        .Stored("effects", &UIMouseClick::effects)
        .Stored("normal_scale", &UIMouseClick::normal_scale)
        .Method("ShowClickEffect", &UIMouseClick::ShowClickEffect)
        .Method("IsTouchBegan", &UIMouseClick::IsTouchBegan)
        .Method("IsPointerOverSceneObject", &UIMouseClick::IsPointerOverSceneObject);
}

void UIMouseClick::OnCreated() { canvas = owner.GetComponent<Canvas>(); }

void UIMouseClick::OnStart() {
    for (const char* name : {"clickeffect1", "clickeffect2", "clickeffect3"})
        effectNames.push_back(name + std::string(templateSuffix));
}

void UIMouseClick::OnFrame() {
    if ((Input::IsMouseButtonPressed(0) || IsTouchBegan()) && IsPointerOverSceneObject()) ShowClickEffect();
}

bool UIMouseClick::IsTouchBegan() const {
    const std::optional<Touch> touch = FindFirstTouch();
    return touch && touch->phase == TouchPhase::Began;
}

bool UIMouseClick::IsPointerOverSceneObject() const {
    const EventSystem* system = EventSystem::Current();
    const std::optional<Touch> touch = FindFirstTouch();
    const bool isFinger = touch && !touch->isMouse;
    // Without a touch, the mouse is asked about.
    return system && system->IsPointerOverSceneObject(isFinger ? touch->fingerId : PointerEventData::mouseId);
}

void UIMouseClick::ShowClickEffect() {
    ReleaseEffect();
    if (effectNames.empty()) return;
    const std::string name = effectNames[index];
    // With three names the index runs 0, 1, 2 and then 0 again.
    index = (index + 1) % static_cast<int>(effectNames.size());
    // Read before loading: the finger may be gone when the effect is loaded.
    const std::optional<Touch> touch = FindFirstTouch();
    const Vector2 position = touch ? touch->position : Input::GetMousePosition();
    // May run after this component is gone or disabled, so it holds a `Ref` and checks it. An
    // instance that arrives too late goes straight back.
    const auto show = [self = Ref<UIMouseClick>(this), position](int id, SceneObject* effect) {
        if (!effect) return;
        if (!self || !self->IsActiveAndEnabled()) return SceneObjects::Release(id, nullptr, true);
        self->effectId = id;
        self->ShowAt(position, *effect);
    };
    const int id = SceneObjects::Create(effectBundle, name, true, show, LoadPriority::Normal, &GetTransform());
    // If the callback has already run inside `Create`, it has stored the id itself. Otherwise the
    // effect is still loading, and `ReleaseEffect` needs the id to give it up.
    if (!effectObj) effectId = id;
}

void UIMouseClick::ShowAt(Vector2 position, SceneObject& effect) {
    effectObj = &effect;
    Transform& transform = effect.GetTransform();
    transform.SetLocalScale(normal_scale);
    const auto* rect = canvas ? As<RectTransform>(&canvas->GetTransform()) : nullptr;
    Vector2 place;
    // If the point can't be converted, the effect keeps the position it came with.
    if (rect && ScreenPointToLocalPointInRectangle(*rect, position, canvas->GetEventCamera(), place))
        transform.SetLocalPosition({place, 0});
    auto* animator = effect.GetComponentInChildren<Animator>();
    // Without an animator there is no "exit" event, and the effect stays until the next press or
    // until the component is disabled.
    if (!animator) return;
    exit = AnimatorExtensions::ListenEvent(*animator, "exit",
                                           [self = Ref<UIMouseClick>(this)](const std::string&, const AnimatorStateInfo&) {
                                               if (self) self->ReleaseEffect();
                                           });
}

void UIMouseClick::ReleaseEffect() {
    // The instance may be reused, and its next "exit" must not end our next effect. The event may be running right now.
    std::exchange(exit, {}).Dispose();
    effectObj = nullptr;
    // 0 means that there is no effect. The id is cleared before the call, so releasing twice gives
    // the instance back once.
    if (const int id = std::exchange(effectId, 0)) SceneObjects::Release(id, nullptr, true);
}

void UIMouseClick::OnDisabled() { ReleaseEffect(); }

}    // namespace client
