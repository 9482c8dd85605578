#pragma once

#include "assets/pools/materials/MaterialAttach.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// The material database: materials by number. All who show one share it, and give it back when they are done:
///     Ref<Material> roof = MaterialDatas::GetSharedMaterial(id);    // the same for everybody; nothing for an unknown id
///     renderer.SetMaterial(roof);
///     ...
///     MaterialDatas::ReleaseSharedMaterial(id);
/// They come without textures: those are the business of `MaterialAttach`. Who wants to change one for a single renderer takes
/// a clone, best from `MaterialMgr`. What has come back is reset, one a pass, and serves the next material of its shader.
class MaterialDatas {
public:
    /// The section of the configuration pack: eight tables, as `SerializeID` lists them. False when it is broken.
    static bool ReadDataInBuffer(std::string_view section);
    /// From now on there are materials. The bundle holds one for each shader.
    static void Initialize(const Ref<AssetBundle>& shaderBundle);
    static void Update();
    static void OnGameStop();

    static Ref<Material> GetSharedMaterial(int materialId);
    static void ReleaseSharedMaterial(int materialId);
    /// The textures that it needs; never null, and the same list for everybody.
    static MaterialAttach::PropertyItems GetSharedMaterialAttachTextures(int materialId);

    /// A copy for one renderer, with the textures that are there. A clone is its own clone.
    static Ref<Material> GetClonedMaterial(const Ref<Material>& material);
    static void ReleaseClonedMaterial(const Ref<Material>& clonedMaterial);
    static bool IsCloneMaterial(const Ref<Material>& material);
    /// Adds the living clones of a shared material to the list.
    static void TryGetClonedMaterials(const Ref<Material>& sharedMaterial, std::vector<Ref<Material>>& materials);

    /// Takes a texture that is about to be unloaded off all materials: they keep theirs when they give them back.
    static void ForgetTexture(const Texture& texture);

    // Statistics: shared materials and clones, and those that wait to be used again.
    static int GetUsingMaterialCount();
    static int GetMaterialPoolCount();

private:
    enum class SerializeID {
        PropertieNamePool,
        Float4Pool,
        PropertiesPool,
        TexturesPool,
        KeywordsPool,
        ShaderNamePool,
        MaterialData,
        MiscABMaterial,    // materials by the name of an asset: nobody asks for them
        Max
    };
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;
};

}    // namespace client
