#include "scene/parts/RBackgroundDome.h"

#include "assets/pools/AssetLoadPools.h"
#include "render/features/Features.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

void RBackgroundDome::Initialize(const Ref<RSceneData>& sceneData) {
    if (!baseMaterial)
        baseMaterial = As<Material>(AssetLoadPools::TryGetAsset("misc/material", "skybox.mat", TypeOf<Material>()).Get());
    if (!baseMaterial) return;
    material = baseMaterial->Copy();
    material->properties.SetVector("_MainTex_ST", sceneData->GetScaleOffset(sceneData->skyboxMainTextureSTId));
}

void RBackgroundDome::Release() {
    DestroyNow(material);
    material = nullptr;
    mesh = nullptr;
    texture = nullptr;
}

void RBackgroundDome::ChangeMesh(const Ref<Mesh>& newMesh) {
    mesh = newMesh;
    TrySetOverrideSkybox();
    if (mesh) mesh->bounds = {{}, Vector3(1e9f)};    // always in sight
}

void RBackgroundDome::ChangeTexture(const Ref<Texture>& newTexture) {
    texture = newTexture;
    TrySetOverrideSkybox();
    if (material) material->properties.SetTexture("_MainTex", texture);
}

void RBackgroundDome::TrySetOverrideSkybox() {
    if (mesh && texture) Features::Instance().SetOverrideSkybox(this);
}

bool RBackgroundDome::Draw(PipelineContext& pipelineContext) {
    if (!mesh || !texture || !material) return false;
    const auto cmd = CommandBuffer::Take("DrawSkybox");
    cmd->DrawMesh(mesh, Matrix4(1.0f), material);
    pipelineContext.context->Execute(*cmd);
    return true;
}

}    // namespace client
