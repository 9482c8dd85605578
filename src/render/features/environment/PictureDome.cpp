/*
 * Draws the mesh with its material as the sky, untransformed, once mesh, texture and material are
 * all present.
 */
#include "render/features/environment/PictureDome.h"

#include "render/pipeline/PipelineContext.h"

namespace client {

void PictureDome::ChangeMesh(const Ref<Mesh>& newMesh) {
    mesh = newMesh;
    // Written into the mesh itself, so its other users see these bounds too.
    if (mesh) mesh->bounds = {{}, Vector3(1e9f)};    // never culled
}

bool PictureDome::Draw(PipelineContext& pipelineContext) {
    if (!IsReady()) return false;
    const auto cmd = CommandBuffer::Take("DrawSkybox");
    cmd->DrawMesh(mesh, Matrix4(1.0f), material);
    pipelineContext.context->Execute(*cmd);
    return true;
}

}    // namespace client
