#pragma once

#include "assets/pools/materials/MaterialAttach.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// The material database. Materials are shared by id, and reference-counted:
///     Ref<Material> roof = MaterialDatas::GetSharedMaterial(id);    // the same object for all callers; null for an unknown id
///     renderer.SetMaterial(roof);
///     ...
///     MaterialDatas::ReleaseSharedMaterial(id);
/// The materials have no textures; `MaterialAttach` loads them. To change a material for a single renderer, use a clone, best
/// from `MaterialMgr`. Released materials are reset, one per pass, and reused for materials with the same shader.
class MaterialDatas {
public:
    /// Reads the section of the configuration pack: eight tables in the order of `SerializeID`. Returns false if it is damaged.
    static bool ReadDataInBuffer(std::string_view section);
    /// Materials are available after this call. The bundle contains one material for each shader.
    static void Initialize(const Ref<AssetBundle>& shaderBundle);
    static void Update();
    static void OnGameStop();

    static Ref<Material> GetSharedMaterial(int materialId);
    static void ReleaseSharedMaterial(int materialId);
    static bool IsSharedMaterial(const Ref<Material>& material);
    /// The textures that a material needs. Never null, and the same list for all callers.
    static MaterialAttach::PropertyItems GetSharedMaterialAttachTextures(int materialId);

    /// Returns a copy for one renderer, with the textures loaded so far. For a clone, returns the clone itself.
    static Ref<Material> GetClonedMaterial(const Ref<Material>& material);
    static void ReleaseClonedMaterial(const Ref<Material>& clonedMaterial);
    static bool IsCloneMaterial(const Ref<Material>& material);
    /// Adds the existing clones of a shared material to the list.
    static void TryGetClonedMaterials(const Ref<Material>& sharedMaterial, std::vector<Ref<Material>>& materials);

    /// Removes a texture that is about to be unloaded from all materials, which keep their textures after releasing them.
    static void ForgetTexture(const Texture& texture);

    // Statistics: shared materials and clones in use, and materials in the pool.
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
        MiscABMaterial,    // materials by asset name; not used
        Max
    };
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;
};

}    // namespace client
