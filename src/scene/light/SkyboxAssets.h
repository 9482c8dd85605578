#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "scene/light/LowFirstAssets.h"

namespace client {

/// A sky that is a picture on a mesh: first the mesh with a small picture, then the full one. Heirs put both where they belong.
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
