/*
 * Replaces the scene's sky as soon as both a mesh and a texture are there, in whichever order they
 * arrive: each setter stores its part and then tries to register the dome. Release unregisters the
 * dome before it drops the material, mesh and texture.
 */
#include "scene/light/RBackgroundDome.h"

#include "assets/pools/AssetLoadPools.h"
#include "render/features/Features.h"

namespace client {

void RBackgroundDome::Initialize(const Ref<RSceneData>& sceneData) {
    if (!baseMaterial)
        baseMaterial = As<Material>(AssetLoadPools::TryGetAsset("misc/material", "skybox.mat", TypeOf<Material>()).Get());
    if (!baseMaterial) return;
    // A copy, because the scale and offset below differ by map and must not end up in the shared
    // base.
    material = baseMaterial->Copy();
    material->properties.SetVector("_MainTex_ST", sceneData->GetScaleOffset(sceneData->skyboxMainTextureSTId));
}

void RBackgroundDome::Release() {
    Features::Instance().RemoveOverrideSkybox(*this);
    DestroyNow(material);
    material = nullptr;
    mesh = nullptr;
    texture = nullptr;
}

void RBackgroundDome::ChangeMesh(const Ref<Mesh>& newMesh) {
    PictureDome::ChangeMesh(newMesh);
    TrySetOverrideSkybox();
}

void RBackgroundDome::ChangeTexture(const Ref<Texture>& newTexture) {
    texture = newTexture;
    TrySetOverrideSkybox();
    if (material) material->properties.SetTexture("_MainTex", texture);
}

void RBackgroundDome::TrySetOverrideSkybox() {
    if (mesh && texture) Features::Instance().AddOverrideSkybox(*this);
}

}    // namespace client
