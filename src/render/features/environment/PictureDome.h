#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"
#include "render/features/ISkybox.h"

namespace client {

/// A sky that shows a picture on a mesh. The material's shader centres the mesh on the camera.
class PictureDome : public ISkybox {
public:
    /// Null removes the mesh.
    void ChangeMesh(const Ref<Mesh>& newMesh);
    bool IsReady() const override { return mesh && texture && material; }
    bool Draw(PipelineContext& pipelineContext) override;

protected:
    Ref<Material> material;
    Ref<Mesh> mesh;
    Ref<Texture> texture;
};

}    // namespace client
