#include "ui/controls/PassEvent.h"

#include "engine/object/Describe.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/events/EventSystem.h"

namespace client {

void UIPassEvent::Describe() { Description<UIPassEvent>("Zolten.PassEvent").Base<Component>(); }
void PassPointerClickEvent::Describe() { Description<PassPointerClickEvent>("Zolten.PassPointerClickEvent").Base<UIPassEvent>(); }
void PenetratEvent::Describe() { Description<PenetratEvent>("PenetratEvent").Base<UIPassEvent>(); }
void PassPointerDownEvent::Describe() { Description<PassPointerDownEvent>("Zolten.PassPointerDownEvent").Base<UIPassEvent>(); }
void PassPointerUpEvent::Describe() { Description<PassPointerUpEvent>("Zolten.PassPointerUpEvent").Base<UIPassEvent>(); }

Ref<SceneObject> UIPassEvent::FindBelow(PointerEventData& data) {
    EventSystem* system = EventSystem::Current();
    if (!system) return nullptr;
    auto results = ListPool<RaycastResult>::Get();
    system->RaycastAll(data, results);
    for (const RaycastResult& result : results)
        if (result.sceneObject != data.pointerCurrentRaycast.sceneObject) return result.sceneObject;
    return nullptr;
}

void UIPassEvent::PassClick(PointerEventData& data) {
    const Ref<SceneObject> below = FindBelow(data);
    if (!below || below == &owner) return;
    // Other controls treat a submit event like a click, so they would act twice. An input field needs it to get the focus.
    if (!below->GetComponent<Selectable>() || below->GetComponent<InputField>()) PassEventDown(data, &SubmitHandler::OnSubmit);
    PassEventDown(data, &PointerClickHandler::OnPointerClick);
}

}    // namespace client
