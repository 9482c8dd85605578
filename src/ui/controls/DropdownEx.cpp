#include "ui/controls/DropdownEx.h"

#include "engine/object/Describe.h"

namespace client {

void DropdownEx::Describe() {
    Description<DropdownEx>("DropdownEx")
        .Base<Dropdown>()
        .Field("activeSceneObject", &DropdownEx::activeSceneObject)
        .Field("inactiveSceneObject", &DropdownEx::inactiveSceneObject)
        .Property("ListShowStatus", &DropdownEx::GetListShowStatus, &DropdownEx::SetListShowStatus)
        .Method("AddListChangeListener", &DropdownEx::AddListChangeListener)
        .Method("RemoveListChangeListener", &DropdownEx::RemoveListChangeListener);
}

void DropdownEx::SetListShowStatus(bool value) {
    if (listShowStatus == value || isChanging) return;
    const Ref<DropdownEx> self = this;
    isChanging = true;    // ignores a listener that sets it again
    Guarded("Dropdown", [&] { OnShowStatusChange(value); });
    for (std::size_t i = 0; self && i < activeSceneObject.size(); ++i)
        if (activeSceneObject[i]) activeSceneObject[i]->SetActive(value);
    for (std::size_t i = 0; self && i < inactiveSceneObject.size(); ++i)
        if (inactiveSceneObject[i]) inactiveSceneObject[i]->SetActive(!value);
    if (!self) return;
    isChanging = false;
    listShowStatus = value;
}

Ref<SceneObject> DropdownEx::CreateDropdownList(SceneObject& pattern) {
    const Ref<SceneObject> list = Dropdown::CreateDropdownList(pattern);
    SetListShowStatus(true);
    return list;
}

void DropdownEx::DestroyDropdownList(SceneObject& opened) {
    const Ref<SceneObject> list = &opened;
    SetListShowStatus(false);
    Destroy(list.Get());
}

}    // namespace client
