#pragma once

#include <unordered_map>
#include <vector>

#include "core/util/Singleton.h"
#include "engine/graphics/components/Renderer.h"

namespace client {

/// Gives a renderer its own clones of its shared materials, for effects that change them:
///     for (const Ref<Material>& material : MaterialMgr::Instance().GetClonedMaterials(renderer)) ...
///     MaterialMgr::Instance().ResumeSharedMaterials(renderer);    // as it was before
/// All effects on a renderer work on the same clones. Those of a destroyed renderer go by themselves.
class MaterialMgr final : public Singleton<MaterialMgr> {
public:
    using Materials = std::vector<Ref<Material>>;

    /// Made at the first call. The list is good until they go.
    const Materials& GetClonedMaterials(const Ref<Renderer>& renderer);
    /// The first one, or nothing.
    Ref<Material> GetClonedMaterial(const Ref<Renderer>& renderer);
    /// Null for a renderer without clones.
    const Materials* TryGetClonedMaterials(const Ref<Renderer>& renderer) const;
    const Materials* TryGetSharedMaterials(const Ref<Renderer>& renderer) const;

    /// Those behind the clones, or what the renderer shows.
    Materials GetSharedMaterials(const Ref<Renderer>& renderer) const;
    Ref<Material> GetSharedMaterial(const Ref<Renderer>& renderer) const;
    void ResumeSharedMaterials(const Ref<Renderer>& renderer);
    /// Shows this one from now on, without clones.
    void SetSharedMaterial(const Ref<Renderer>& renderer, const Ref<Material>& material);

    void Update();
    void OnGameStop() { rendererMatsDic.clear(); }

private:
    struct RendererItem {
        Ref<Renderer> renderer;
        Materials sharedMats, cloneMats;
    };
    using Items = std::unordered_map<ObjectId, RendererItem>;
    /// Takes the renderer out of the table, and answers what it showed before.
    Materials DropClones(Items::iterator item);

    Items rendererMatsDic;
};

}    // namespace client
