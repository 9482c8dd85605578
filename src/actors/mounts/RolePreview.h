#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// The parts of a figure on display. Face, hair and body are destroyed with it; the weapons have other owners.
class RolePreview final : public Component {
public:
    static void Describe();

    Ref<SceneObject> face, hair, body, weapon1, weapon2;

    void OnDestroyed() override;
};

}    // namespace client
