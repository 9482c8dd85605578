#pragma once

#include "render/features/environment/PictureDome.h"
#include "scene/data/RSceneData.h"

namespace client {

/// The sky of a map: a textured mesh around the camera. It replaces the scene's own sky once mesh and texture are loaded.
class RBackgroundDome final : public PictureDome {
public:
    void Initialize(const Ref<RSceneData>& sceneData);
    void Release();

    void ChangeMesh(const Ref<Mesh>& newMesh);
    void ChangeTexture(const Ref<Texture>& newTexture);
    void TrySetOverrideSkybox();

private:
    Ref<Material> baseMaterial;    // shared by all maps; `material` is a copy for this one
};

}    // namespace client
