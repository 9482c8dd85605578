#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/physics/Trigger2D.h"

namespace client {

/// Tells a script which objects enter the area on its own object.
class ListenTrigger final : public Trigger2D {
public:
    using TriggerEnterDelegate = Callback<void(SceneObject*), struct TriggerEnterTag>;
    static void Describe();

    TriggerEnterDelegate triggerenter;

private:
    void OnEntered(SceneObject& other) override { triggerenter(&other); }
};

}    // namespace client
