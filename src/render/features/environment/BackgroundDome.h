#pragma once

#include <optional>

#include "engine/object/SceneObject.h"
#include "render/features/environment/PictureDome.h"

namespace client {

/// Shows a picture on a mesh around the camera in place of the scene's sky while it is enabled. The latest one counts.
class BackgroundDome final : public Component, public PictureDome {
public:
    static void Describe();

    Ref<SceneObject> SkyDome;    // has the mesh, unless `ChangeMesh` gives one
    Ref<engine::Shader> shader;
    Vector4 MainTexST{1, 1, 0, 0};    // scale and offset of the picture
    int DrawLayer = 0;                // for editors
    using PictureDome::texture;
    Ref<Texture> preTexture;    // for another atmosphere

    void TryInitMesh();
    void TryInitMaterial();
    /// False as long as there is none.
    bool UpdateMaterial();
    void ChangeTexture(const Ref<Texture>& newTexture);
    const Ref<Material>& GetMaterial();

    /// Gives the scene another fog, and with `isChangeSky` the dome its other picture, until it is recovered.
    void ChangeSceneAtmosphere(const Color& fogColor, float fogStatDis, float fogEndDis, bool isChangeSky);
    void RecoverSceneAtmosphere();

    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Fog {
        Color color;
        float start, end;
    };
    std::optional<Fog> usualFog;    // while there is another one
    bool showsPreTexture = false;
};

}    // namespace client
