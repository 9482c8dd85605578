#pragma once

#include <array>

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// Tells shaders the place of its object, as "_ObstaclePositions". Grass bends away from it, and houses open in front of it.
class JxGrassPos final : public Component {
public:
    static void Describe();

    void OnFrame() override;
    void OnDisabled() override;

private:
    std::array<Vector4, 10> obstaclePositions{};    // only the first one is used
};

}    // namespace client
