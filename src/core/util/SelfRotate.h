#pragma once

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Spins its object about its own axes.
class SelfRotate final : public Component {
public:
    static void Describe();

    float x = 0, y = 0, z = 0;    // degrees a second

    void OnFrame() override;
};

}    // namespace client
