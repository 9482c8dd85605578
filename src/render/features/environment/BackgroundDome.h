#pragma once

#include "engine/object/SceneObject.h"
#include "render/features/environment/FogChange.h"
#include "render/features/environment/PictureDome.h"

namespace client {

/// While enabled, shows a picture on a mesh around the camera instead of the scene's sky. The dome that was enabled last is
/// shown. When it is disabled, the sky from before returns.
class BackgroundDome final : public Component, public PictureDome {
public:
    static void Describe();

    Ref<SceneObject> SkyDome;    // provides the mesh, unless `ChangeMesh` sets one
    Ref<engine::Shader> shader;
    Vector4 MainTexST{1, 1, 0, 0};    // scale and offset of the picture
    int DrawLayer = 0;                // used only by editors
    using PictureDome::texture;
    Ref<Texture> preTexture;    // shown instead of `texture` by `ChangeSceneAtmosphere`

    void TryInitMesh();
    void TryInitMaterial();
    /// Returns false while there is no material.
    bool UpdateMaterial();
    void ChangeTexture(const Ref<Texture>& newTexture);
    const Ref<Material>& GetMaterial();

    /// Changes the scene's fog until `RecoverSceneAtmosphere` is called or the dome is disabled. With `isChangeSky`, the dome also
    /// shows `preTexture`.
    void ChangeSceneAtmosphere(const Color& fogColor, float fogStatDis, float fogEndDis, bool isChangeSky);
    void RecoverSceneAtmosphere();

    void OnEnabled() override;
    void OnDisabled() override;

private:
    FogChange fogChange;
    bool showsPreTexture = false;
};

}    // namespace client
