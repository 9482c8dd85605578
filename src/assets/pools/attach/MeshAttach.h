#pragma once

#include <set>
#include <string>
#include <vector>

#include "assets/pools/AssetLoan.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/graphics/components/Renderer.h"
#include "engine/graphics/resources/Mesh.h"

namespace client {

/// Loads the meshes for the renderers of a template while it is enabled, so that the template itself stays small and copies share
/// their meshes. A mesh may have simpler versions for figures that are far away:
///     attach->TryDynamicEnable(1);                  // required for `DynamicEnable`, which loads nothing before
///     if (attach->IsCanRendering()) figure.Show();
/// A renderer keeps showing its mesh after this component has released it.
class MeshAttach final : public Component, public IAssetAttach {
public:
    static void Describe();

    enum class LodEnableMethod { AutoEnableLevel0, AutoEnableLevel1, DynamicEnable, AutoEnableLevel2 };
    struct MeshItem {
        Ref<Renderer> renderer;
        /// String ids of the GUIDs of the meshes; 0 or less if there is none.
        std::int32_t guidStrId = 0, guidStrIdLod1 = 0, guidStrIdLod2 = 0;
        static void Describe();
    };
    std::vector<MeshItem> meshs;
    LodEnableMethod lodEnableMethod = LodEnableMethod::AutoEnableLevel0;

    /// From level 3 up, nothing is shown.
    void TryDynamicEnable(int lodLevel);
    int GetUseLodLevel() const { return dynamicUseLodLevel; }
    /// Whether all meshes are loaded. False while the component is disabled.
    bool IsCanRendering() const;

    void SetLoadPriority(LoadPriority newLoadPriority) override;
    /// Applies to meshes requested after this call.
    void SetMemoryTag(MemoryTag newMemoryTag) { memoryTag = newMemoryTag; }

    /// Null if there is no mesh for this renderer.
    const MeshItem* GetMeshItem(const Renderer* renderer) const;
    void ChangeRendererUseMeshData(const Renderer* renderer, std::int32_t guidStrId, std::int32_t guidStrIdLod1,
                                   std::int32_t guidStrIdLod2);
    /// Adds the bundles of all meshes of level 0.
    void GetAttachABNames(std::set<std::string>& attachAbNameSet) const;
    void ListAssets(std::vector<AssetToFetch>& assets) const override;

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { TryReleaseMesh(); }

private:
    enum class LoadState { None, Loading, Loaded, UnNeedLoad };
    struct MeshLoadedItem {
        AssetLoan<Mesh> mesh;
        LoadState loadState = LoadState::None;
        bool wasFetched = false;    // the renderer may still show a mesh that has been released
    };

    void TryGetMesh();
    void TryReleaseMesh();
    std::int32_t ChooseMesh(const MeshItem& item) const;
    void Show(Renderer& renderer, const Ref<Mesh>& mesh) const;

    std::vector<MeshLoadedItem> loadedMeshAssets;    // one for each of `meshs`, once loading has started
    LoadPriority loadPriority = LoadPriority::Normal;
    MemoryTag memoryTag = MemoryTag::Defualt;
    int dynamicUseLodLevel = 0;
    bool isHadDynamicEnable = false;
    bool isAskedEveryFrame = false;    // until all meshes are loaded
};

}    // namespace client
