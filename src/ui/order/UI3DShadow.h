#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// Lights the shadow of a figure in a screen: the `ShadowProjector` on the same object follows the first light below it.
class UI3DShadow final : public Component {
public:
    static void Describe();

    void SetTarget(const Ref<Transform>& target);

    void OnCreated() override;
};

}    // namespace client
