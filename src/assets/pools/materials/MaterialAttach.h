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

/// Assigns materials from `MaterialDatas` to the renderers and graphics of a template, and loads the textures of the materials to
/// be drawn. It must be at the root of the template:
///     {"type": "MaterialAttach", "renderers": [{"renderer": "Body", "materialId": "$material:roof"}],
///                                "materials": [{"materialId": "$material:roof"}]}
/// The materials are assigned when the template is loaded, and its copies share them. The textures of those in `materials` are
/// loaded while the component is enabled, or, without `isAutoEnable`, while a trigger enables the material.
///     attach->EnableMaterial(material, MaterialAttach::Actor, false);
///     renderer.isForcedOff = !attach->IsMaterialCanRendering(material);    // in each frame until it is loaded
///     attach->DisableMaterial(material, MaterialAttach::Actor);
class MaterialAttach final : public Component, public IAssetAttach {
public:
    static void Describe();
    MaterialAttach();
    ~MaterialAttach() override;

    /// The parts of the client that can enable a material. Each has its own bit, so that none releases textures that another one
    /// needs.
    enum EnableTriggerFlag { SRPEffect = 1, Actor = 2, Scene = 8 };

    struct RendererItem {
        Ref<Renderer> renderer;
        int materialId = 0;
    };
    struct GraphicItem {
        Ref<Graphic> graphic;
        int materialId = 0;
    };
    /// A texture that a material needs. All ids are from the string pool.
    struct PropertyItem {
        std::int32_t nameId, assetGuidStrId;
        std::int32_t assetGuidStrIdLod1;    // a small version to show first; 0 or less for none
    };
    using PropertyItems = std::shared_ptr<const std::vector<PropertyItem>>;
    struct MaterialItem {
        Ref<Material> material;
        int materialId = 0;
        PropertyItems properties;
        bool isAutoEnable = true;
    };
    std::vector<RendererItem> renderers;
    std::vector<MaterialItem> materials;    // without duplicates
    std::vector<GraphicItem> graphics;

    /// Take and release a reference in `MaterialDatas` for each item of the three lists.
    void CreateSharedMaterials();
    void ReleaseMaterials();

    void EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, bool isUseLod);
    void DisableMaterial(const Ref<Material>& material, int enableTriggerFlag);
    void EnableAllMaterials(int enableTriggerFlag, bool isUseLod);
    /// Whether all textures of the material are loaded. True for a material that is not in `materials`.
    bool IsMaterialCanRendering(const Ref<Material>& material) const;
    bool IsAllMaterialCanRendering() const;

    /// Adds further materials under an id of 0 or more. Their textures are loaded at once, even if the component is disabled.
    void AddAttachItem(int id, const std::vector<MaterialItem>& items);
    void RemoveAttachItem(int id);

    void SetLoadPriority(LoadPriority newLoadPriority) override;
    void SetMemoryTag(MemoryTag newMemoryTag) { memoryTag = newMemoryTag; }
    /// Whether the next textures are loaded as small versions, where these exist.
    void SetIsUseLod(bool newIsUseLod) { isUseLod = newIsUseLod; }
    /// Adds the bundles of its textures.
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

    static constexpr int ownGroup = -1;    // the id of the group for `materials`
    std::map<int, std::unique_ptr<AttachItem>> attachGroupDic;
    bool isInitialized = false, isActive = false;
    struct Wait {
        Ref<Material> material;
        int triggers = 0;
    };
    std::unordered_map<ObjectId, Wait> waitEnableDic;    // materials enabled while the component is disabled
    LoadPriority loadPriority = LoadPriority::Normal;
    MemoryTag memoryTag = MemoryTag::Defualt;
    bool isUseLod = false;
};

}    // namespace client
