#pragma once

#include <vector>

#include "actors/screen/ClickableObject.h"
#include "engine/physics/Collider.h"

namespace client {

/// Adds the colliders of its object to a `ClickableObject`. They must be on the layer "Clickable".
class Clickable final : public Component {
public:
    static void Describe();

    ClickableObject* GetOwner() const { return group.Get(); }
    void SetOwner(ClickableObject* value);
    void SetClickable(bool enabled);

    void OnCreated() override;
    void OnDestroyed() override { Leave(); }

private:
    void Join();
    void Leave();

    Ref<ClickableObject> group;
    std::vector<Ref<Collider>> colliders;
    ClickableObject::Clickables::iterator node;    // in the group's list
    bool isCreated = false, isListed = false;
};

}    // namespace client
