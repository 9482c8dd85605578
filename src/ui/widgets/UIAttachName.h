#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace client {

/// Keeps a name at a moving object, and hides it while that object is inactive.
class UIAttachName final : public Component {
public:
    static void Describe();

    Ref<Transform> target;
    Ref<Transform> parent;    // optional; the name takes its scale

    void OnEnabled() override { Follow(); }
    void OnLateFrame() override { Follow(); }

private:
    void Follow();
    Vector3 shownScale{0.0f};    // the scale before it was hidden, or 0
};

}    // namespace client
