#pragma once

#include "engine/graphics/components/Renderer.h"

namespace engine {

/// Holds the mesh that a `MeshRenderer` on the same object draws.
class MeshFilter final : public Component {
public:
    static void Describe();
    Ref<Mesh> mesh;
};

class MeshRenderer final : public Renderer {
public:
    static void Describe();

protected:
    Mesh* GetDrawnMesh() override;

private:
    Ref<MeshFilter> filter;
};

}    // namespace engine
