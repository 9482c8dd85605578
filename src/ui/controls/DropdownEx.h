#pragma once

#include "core/Client.h"
#include "engine/ui/controls/Dropdown.h"

namespace client {

/// A dropdown that reports whether its list is open, and shows other objects while it is.
class DropdownEx final : public Dropdown {
public:
    using StatusCallback = Callback<void(bool isOpen)>;

    static void Describe();

    bool GetListShowStatus() const { return listShowStatus; }
    /// While listeners run, `GetListShowStatus` still returns the old status.
    void SetListShowStatus(bool value);
    void AddListChangeListener(const StatusCallback& func) { OnShowStatusChange += func; }
    void RemoveListChangeListener(const StatusCallback& func) { OnShowStatusChange -= func; }

protected:
    Ref<SceneObject> CreateDropdownList(SceneObject& pattern) override;
    void DestroyDropdownList(SceneObject& opened) override;

private:
    std::vector<Ref<SceneObject>> activeSceneObject, inactiveSceneObject;    // shown while it is open, and while it is closed
    StatusCallback OnShowStatusChange;
    bool listShowStatus = false;
    bool isChanging = false;
};

}    // namespace client
