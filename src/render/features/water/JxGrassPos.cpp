#include "render/features/water/JxGrassPos.h"

#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {
namespace {

const PropertyId countId = "_PositionArray", positionsId = "_ObstaclePositions";

}    // namespace

void JxGrassPos::Describe() { Description<JxGrassPos>("JxGrassPos").Base<Component>(); }

void JxGrassPos::OnFrame() {
    obstaclePositions[0] = Vector4(GetTransform().GetPosition(), 0);
    ShaderGlobals::Properties().SetFloat(countId, 1);
    ShaderGlobals::Properties().SetVectors(positionsId, obstaclePositions);
}

/// Lets the grass stand up again.
void JxGrassPos::OnDisabled() { ShaderGlobals::Properties().SetFloat(countId, 0); }

}    // namespace client
