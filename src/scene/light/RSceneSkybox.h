/*
 * Connects the two-pass loading of a sky to the dome that shows it, by forwarding each loaded mesh
 * and texture.
 */
#pragma once

#include "scene/light/RBackgroundDome.h"
#include "scene/light/SkyboxAssets.h"

namespace client {

/// Loads the sky of a map.
class RSceneSkybox final : public SkyboxAssets {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    // Hides the base class's version and is not virtual, so it must be called on this type to
    // release the dome too.
    void Release();

private:
    void ChangeMesh(const Ref<Mesh>& mesh) override { backgroundDome.ChangeMesh(mesh); }
    void ChangeTexture(const Ref<Texture>& texture) override { backgroundDome.ChangeTexture(texture); }
    void OnFail(const Asset& asset) override;

    RBackgroundDome backgroundDome;
};

}    // namespace client
