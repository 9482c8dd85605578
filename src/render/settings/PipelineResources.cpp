/*
 * Registers the resource classes and their nested structs with the object system by tying a name
 * to each stored member. `PipelineResources` is described as derived from `BasePipelineResources`,
 * which in turn is described as derived from `Object`. The functions keep no state of their own.
 */
#include "render/settings/PipelineResources.h"

#include "engine/object/Describe.h"

namespace client {

void BasePipelineResources::Describe() { Description<BasePipelineResources>("BasePipelineResources").Base<Object>(); }

void PipelineResources::Describe() {
    // The nested structs come before the class that has them as members. Their names carry the
    // prefix `PipelineResources.`, and the struct is part of each member pointer, so `pbrLit` the
    // material and `pbrLit` the shader stay apart.
    Description<DefaultMaterials>("PipelineResources.DefaultMaterials")
        .Stored("pbrLit", &DefaultMaterials::pbrLit)
        .Stored("phongLit", &DefaultMaterials::phongLit)
        .Stored("particle", &DefaultMaterials::particle)
        .Stored("terrainPbrLit", &DefaultMaterials::terrainPbrLit)
        .Stored("uiDefault", &DefaultMaterials::uiDefault);
    Description<FeatureMaterials>("PipelineResources.FeatureMaterials")
        .Stored("blur", &FeatureMaterials::blur)
        .Stored("lensFlare", &FeatureMaterials::lensFlare)
        .Stored("ssao", &FeatureMaterials::ssao);
    Description<PostShaders>("PipelineResources.PostShaders")
        .Stored("bloom", &PostShaders::bloom)
        .Stored("depthOfField", &PostShaders::depthOfField)
        .Stored("colorLut", &PostShaders::colorLut)
        .Stored("uber", &PostShaders::uber)
        .Stored("ambientOcclusion", &PostShaders::ambientOcclusion);
    Description<BuiltinShaders>("PipelineResources.BuiltinShaders")
        .Stored("pbrLit", &BuiltinShaders::pbrLit)
        .Stored("phongLit", &BuiltinShaders::phongLit)
        .Stored("blit", &BuiltinShaders::blit)
        .Stored("blendBlit", &BuiltinShaders::blendBlit)
        .Stored("finalBlit", &BuiltinShaders::finalBlit)
        .Stored("copyDepth", &BuiltinShaders::copyDepth)
        .Stored("copyDepthCS", &BuiltinShaders::copyDepthCS);
    Description<TerrainShaders>("PipelineResources.TerrainShaders").Stored("grass", &TerrainShaders::grass);
    // The strings are separate from the C++ identifiers: renaming a member in code leaves its
    // registered name as it was, while editing a string changes it. A new member needs its own
    // `Stored` entry to be registered.
    Description<PipelineResources>("PipelineResources")
        .Base<BasePipelineResources>()
        .Stored("defaultMaterials", &PipelineResources::defaultMaterials)
        .Stored("featureMaterials", &PipelineResources::featureMaterials)
        .Stored("postShaders", &PipelineResources::postShaders)
        .Stored("builtinShaders", &PipelineResources::builtinShaders)
        .Stored("terrainShaders", &PipelineResources::terrainShaders)
        .Stored("renderingLayerMaskNames", &PipelineResources::renderingLayerMaskNames);
}

}    // namespace client
