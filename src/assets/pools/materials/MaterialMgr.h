#pragma once

#include <unordered_map>
#include <vector>

#include "core/util/Singleton.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Replaces a renderer's shared materials by its own clones, for effects that change them:
///     for (const Ref<Material>& material : MaterialMgr::Instance().GetClonedMaterials(renderer)) ...
///     MaterialMgr::Instance().ResumeSharedMaterials(renderer);    // restores the shared materials
/// All effects on a renderer use the same clones. The clones of destroyed renderers are released automatically.
class MaterialMgr final : public Singleton<MaterialMgr> {
public:
    using Materials = std::vector<Ref<Material>>;

    /// Creates the clones at the first call. The list is valid until they are released.
    const Materials& GetClonedMaterials(const Ref<Renderer>& renderer);
    /// The first clone, or null.
    Ref<Material> GetClonedMaterial(const Ref<Renderer>& renderer);
    /// Null for a renderer without clones.
    const Materials* TryGetClonedMaterials(const Ref<Renderer>& renderer) const;
    const Materials* TryGetSharedMaterials(const Ref<Renderer>& renderer) const;

    /// The materials from before the cloning, or the current ones if there are no clones.
    Materials GetSharedMaterials(const Ref<Renderer>& renderer) const;
    Ref<Material> GetSharedMaterial(const Ref<Renderer>& renderer) const;
    void ResumeSharedMaterials(const Ref<Renderer>& renderer);
    /// Releases the clones and sets this material.
    void SetSharedMaterial(const Ref<Renderer>& renderer, const Ref<Material>& material);

    void Update();
    void OnGameStop() { rendererMatsDic.clear(); }

private:
    struct RendererItem {
        Ref<Renderer> renderer;
        Materials sharedMats, cloneMats;
        Materials lentMats;    // those clones that go back to `MaterialDatas`; the others are plain copies
    };
    using Items = std::unordered_map<ObjectId, RendererItem>;
    /// Releases the clones, removes the entry, and returns the shared materials.
    Materials DropClones(Items::iterator item);

    Items rendererMatsDic;
};

}    // namespace client
