#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// A camera that always looks at an object.
class LookTarget final : public Component {
public:
    static void Describe();

    Ref<Transform> target;

    void OnStart() override;
    void OnLateFrame() override;
};

}    // namespace client
