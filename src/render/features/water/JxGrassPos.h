#pragma once

#include <array>

#include "core/Client.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace client {

/// Bends grass away from its object, if the shader of the grass reads "_ObstaclePositions".
class JxGrassPos final : public Component {
public:
    static void Describe();

    void OnFrame() override;
    void OnDisabled() override;

private:
    std::array<Vector4, 10> obstaclePositions{};    // only the first one is used
};

}    // namespace client
