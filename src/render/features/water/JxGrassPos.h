#pragma once

#include <array>

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// Grass bends away from its object, as far as the shader of the grass reads "_ObstaclePositions".
class JxGrassPos final : public Component {
public:
    static void Describe();

    void OnFrame() override;
    void OnDisabled() override;

private:
    std::array<Vector4, 10> obstaclePositions{};    // of which the first one counts
};

}    // namespace client
