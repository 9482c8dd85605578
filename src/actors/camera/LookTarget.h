#pragma once

#include "core/Client.h"
#include "engine/object/Transform.h"

namespace client {

/// Keeps its object, usually a camera, turned to another one.
class LookTarget final : public Component {
public:
    static void Describe();

    Ref<Transform> target;

    void OnStart() override;
    void OnLateFrame() override;
};

}    // namespace client
