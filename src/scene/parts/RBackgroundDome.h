#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/graphics/shading/Material.h"
#include "render/features/ISkybox.h"
#include "scene/data/RSceneData.h"

namespace client {

/// The sky of a map: a picture on a mesh around the camera. It takes the place of the scene's own sky once it has both.
class RBackgroundDome final : public ISkybox {
public:
    void Initialize(const Ref<RSceneData>& sceneData);
    void Release();

    void ChangeMesh(const Ref<Mesh>& newMesh);
    void ChangeTexture(const Ref<Texture>& newTexture);
    void TrySetOverrideSkybox();

    bool Draw(PipelineContext& pipelineContext) override;

private:
    Ref<Material> baseMaterial;    // of all maps
    Ref<Material> material;        // of this one
    Ref<Mesh> mesh;
    Ref<Texture> texture;
};

}    // namespace client
