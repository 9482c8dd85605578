#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"
#include "render/features/ISkybox.h"

namespace client {

/// A sky that is a picture on a mesh. The mesh stands around the camera, which is the work of the material's shader.
class PictureDome : public ISkybox {
public:
    /// None: there is none any more.
    void ChangeMesh(const Ref<Mesh>& newMesh);
    bool Draw(PipelineContext& pipelineContext) override;

protected:
    Ref<Material> material;
    Ref<Mesh> mesh;
    Ref<Texture> texture;
};

}    // namespace client
