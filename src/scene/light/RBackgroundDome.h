#pragma once

#include "render/features/environment/PictureDome.h"
#include "scene/data/RSceneData.h"

namespace client {

/// The sky of a map: a picture on a mesh around the camera. It takes the place of the scene's own sky once it has both.
class RBackgroundDome final : public PictureDome {
public:
    void Initialize(const Ref<RSceneData>& sceneData);
    void Release();

    void ChangeMesh(const Ref<Mesh>& newMesh);
    void ChangeTexture(const Ref<Texture>& newTexture);
    void TrySetOverrideSkybox();

private:
    Ref<Material> baseMaterial;    // of all maps; `material` is this one's copy
};

}    // namespace client
