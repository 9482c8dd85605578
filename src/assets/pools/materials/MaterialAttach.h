#pragma once

#include <map>
#include <memory>
#include <set>
#include <unordered_map>

#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/graphics/components/Renderer.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

class AttachItem;

/// Gives the renderers and graphics of a template their materials from the material database, and fetches the textures of
/// those that are to be drawn. It stands at the root of the template:
///     {"type": "MaterialAttach", "renderers": [{"renderer": "Body", "materialId": "$material:roof"}],
///                                "materials": [{"materialId": "$material:roof"}]}
/// The materials are there from the start, and copies share them. Textures come for those that `materials` lists: while the
/// component is on, or with `isAutoEnable` off while somebody wants them drawn.
///     attach->EnableMaterial(material, MaterialAttach::Actor, false);
///     renderer.isForcedOff = !attach->IsMaterialCanRendering(material);    // in each frame until it is ready
///     attach->DisableMaterial(material, MaterialAttach::Actor);
class MaterialAttach final : public Component, public IAssetAttach {
public:
    static void Describe();
    MaterialAttach();
    ~MaterialAttach() override;

    /// Who wants a material drawn. Each has a bit of its own, so that none takes the textures from another.
    enum EnableTriggerFlag { SRPEffect = 1, Actor = 2, Scene = 8 };

    struct RendererItem {
        Ref<Renderer> renderer;
        int materialId = 0;
    };
    struct GraphicItem {
        Ref<Graphic> graphic;
        int materialId = 0;
    };
    /// A texture that a material needs. All are ids of the string pool.
    struct PropertyItem {
        std::int32_t nameId, assetGuidStrId;
        std::int32_t assetGuidStrIdLod1;    // the small one to begin with; 0 or less for none
    };
    using PropertyItems = std::shared_ptr<const std::vector<PropertyItem>>;
    struct MaterialItem {
        Ref<Material> material;
        int materialId = 0;
        PropertyItems properties;
        bool isAutoEnable = true;
    };
    std::vector<RendererItem> renderers;
    std::vector<MaterialItem> materials;    // each once
    std::vector<GraphicItem> graphics;

    /// Takes a reference of the database for each item of the three lists, and gives them back.
    void CreateSharedMaterials();
    void ReleaseMaterials();

    void EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, bool isUseLod);
    void DisableMaterial(const Ref<Material>& material, int enableTriggerFlag);
    void EnableAllMaterials(int enableTriggerFlag, bool isUseLod);
    /// Whether all its textures are there. One that is not listed here needs none.
    bool IsMaterialCanRendering(const Ref<Material>& material) const;
    bool IsAllMaterialCanRendering() const;

    /// Further materials, by an id from 0 up. They are fetched at once, whether the component is on or not.
    void AddAttachItem(int id, const std::vector<MaterialItem>& items);
    void RemoveAttachItem(int id);

    void SetLoadPriority(LoadPriority newLoadPriority) override;
    void SetMemoryTag(MemoryTag newMemoryTag) { memoryTag = newMemoryTag; }
    /// Adds the bundles in which its textures lie.
    void GetAttachABNames(std::set<std::string>& bundleNames) const;

    void OnLoadTemplate() override { CreateSharedMaterials(); }
    void OnUnloadTemplate() override { ReleaseMaterials(); }
    void ListAssets(std::vector<AssetToFetch>& assets) const override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override { TryDestroy(); }

private:
    void TryInitialize();
    void TryDestroy();

    static constexpr int ownGroup = -1;    // that of `materials`
    std::map<int, std::unique_ptr<AttachItem>> attachGroupDic;
    bool isInitialized = false, isActive = false;
    struct Wait {
        Ref<Material> material;
        int triggers = 0;
    };
    std::unordered_map<ObjectId, Wait> waitEnableDic;    // wanted while the component is off
    LoadPriority loadPriority = LoadPriority::Normal;
    MemoryTag memoryTag = MemoryTag::Defualt;
    bool isUseLod = false;
};

}    // namespace client
