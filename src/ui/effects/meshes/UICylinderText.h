#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/BaseMeshEffect.h"

namespace client {

/// Bends a text around an upright cylinder. Its middle comes nearest to the viewer.
class UICylinderText final : public BaseMeshEffect {
public:
    static void Describe();

    float radius = 220;

    void ModifyMesh(MeshBuilder& mesh) override;
};

}    // namespace client
