#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "scene/light/LowFirstAssets.h"

namespace client {

/// Loads a sky that is a textured mesh: first the mesh with a small texture, then the full texture. Derived classes apply both.
class SkyboxAssets : public LowFirstAssets {
public:
    void LoadSkyboxAsset(bool isUseLodPass, const CompleteCallback& complete);

protected:
    virtual void ChangeMesh(const Ref<Mesh>& mesh) = 0;
    virtual void ChangeTexture(const Ref<Texture>& texture) = 0;

    std::string sceneName;

private:
    void Apply(const Assets& assets) override { ApplySkyboxAssets(assets); }
    void ApplySkyboxAssets(const Assets& assets);
};

}    // namespace client
