#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/BaseMeshEffect.h"

namespace client {

/// Mirrors a graphic in its rectangle.
class UIFlippable final : public BaseMeshEffect {
public:
    static void Describe();

    bool horizontal = false, veritical = false;

    void ModifyMesh(MeshBuilder& mesh) override;
};

}    // namespace client
