#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// Default materials and names of the pipeline asset. The game may derive a class with its own.
class BasePipelineResources : public Object {
public:
    static void Describe();

    virtual Ref<Material> defaultMaterial() { return nullptr; }
    virtual Ref<Material> defaultParticleMaterial() { return nullptr; }
    virtual Ref<Material> defaultTerrainMaterial() { return nullptr; }
    virtual Ref<Material> defaultUIMaterial() { return nullptr; }
    virtual Ref<Shader> defaultShader() { return nullptr; }
    virtual Ref<Shader> terrainDetailGrassShader() { return nullptr; }
    virtual void GetRenderingLayerMaskNames(std::vector<std::string>& /*names*/) {}
};

/// The shaders and materials that the pipeline itself draws with. A step whose shader is missing is skipped.
class PipelineResources final : public BasePipelineResources {
public:
    static void Describe();

    struct DefaultMaterials {
        Ref<Material> pbrLit, phongLit, particle, terrainPbrLit, uiDefault;
    };
    struct FeatureMaterials {
        Ref<Material> blur, lensFlare, ssao;
    };
    struct PostShaders {
        Ref<Shader> bloom, depthOfField, colorLut, uber, ambientOcclusion;
    };
    struct BuiltinShaders {
        Ref<Shader> pbrLit, phongLit, blit, blendBlit, finalBlit, copyDepth, copyDepthCS;
    };
    struct TerrainShaders {
        Ref<Shader> grass;
    };

    DefaultMaterials defaultMaterials;
    FeatureMaterials featureMaterials;
    PostShaders postShaders;
    BuiltinShaders builtinShaders;
    TerrainShaders terrainShaders;
    std::vector<std::string> renderingLayerMaskNames;
};

}    // namespace client
