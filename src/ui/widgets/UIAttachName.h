#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace client {

/// Keeps a name on something that moves, and hides it while that is switched off.
class UIAttachName final : public Component {
public:
    static void Describe();

    Ref<Transform> target;
    Ref<Transform> parent;    // whose scale it takes, if there is one

    void OnEnabled() override { Follow(); }
    void OnLateFrame() override { Follow(); }

private:
    void Follow();
    Vector3 shownScale{0.0f};    // while it is hidden: that of before
};

}    // namespace client
