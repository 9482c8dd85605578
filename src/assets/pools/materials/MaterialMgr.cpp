/*
 * Swaps a renderer's materials for clones and back again. The first `GetClonedMaterials` call for
 * a renderer records its current list in `rendererMatsDic`, installs the clones and notes which of
 * them `MaterialDatas` lent; the other getters only read that entry. `DropClones` ends it when the
 * caller resumes the shared materials or sets another one, or when `Update` finds the renderer
 * destroyed. Entries are keyed by object id, not by the renderer itself.
 */
#include "assets/pools/materials/MaterialMgr.h"

#include <algorithm>

#include "assets/pools/materials/MaterialDatas.h"

namespace client {

const MaterialMgr::Materials& MaterialMgr::GetClonedMaterials(const Ref<Renderer>& renderer) {
    static const Materials none;
    if (!renderer) return none;
    const auto [place, isNew] = rendererMatsDic.try_emplace(renderer.GetId());
    RendererItem& item = place->second;
    // The shared list is recorded only once. Reading `renderer->materials` again would store the
    // clones as the materials to restore.
    if (!isNew) return item.cloneMats;
    item.renderer = renderer;
    item.sharedMats = renderer->materials;
    for (const Ref<Material>& material : item.sharedMats) {
        if (!material || MaterialDatas::IsCloneMaterial(material)) continue;
        const bool isShared = MaterialDatas::IsSharedMaterial(material);
        item.cloneMats.push_back(isShared ? MaterialDatas::GetClonedMaterial(material) : material->Copy());
        // A renderer with one shared and one private material gets two clones, but only the first
        // is listed here. The second is a plain copy that `MaterialDatas` does not get back.
        if (isShared) item.lentMats.push_back(item.cloneMats.back());
    }
    // With nothing to clone, the renderer keeps its list. The entry stays, so later calls return
    // the same empty list without trying again.
    if (!item.cloneMats.empty()) renderer->materials = item.cloneMats;
    return item.cloneMats;
}

Ref<Material> MaterialMgr::GetClonedMaterial(const Ref<Renderer>& renderer) {
    const Materials& clones = GetClonedMaterials(renderer);
    return clones.empty() ? nullptr : clones.front();
}

const MaterialMgr::Materials* MaterialMgr::TryGetClonedMaterials(const Ref<Renderer>& renderer) const {
    const auto item = rendererMatsDic.find(renderer.GetId());
    return item == rendererMatsDic.end() ? nullptr : &item->second.cloneMats;
}

const MaterialMgr::Materials* MaterialMgr::TryGetSharedMaterials(const Ref<Renderer>& renderer) const {
    const auto item = rendererMatsDic.find(renderer.GetId());
    return item == rendererMatsDic.end() ? nullptr : &item->second.sharedMats;
}

MaterialMgr::Materials MaterialMgr::GetSharedMaterials(const Ref<Renderer>& renderer) const {
    if (!renderer) return {};
    const Materials* before = TryGetSharedMaterials(renderer);
    return before ? *before : renderer->materials;
}

Ref<Material> MaterialMgr::GetSharedMaterial(const Ref<Renderer>& renderer) const {
    if (!renderer) return nullptr;
    const Materials* before = TryGetSharedMaterials(renderer);
    const Materials& shared = before ? *before : renderer->materials;
    return shared.empty() ? nullptr : shared.front();
}

void MaterialMgr::ResumeSharedMaterials(const Ref<Renderer>& renderer) {
    const auto item = rendererMatsDic.find(renderer.GetId());
    if (item == rendererMatsDic.end()) return;
    // The entry is dropped even if the renderer is already destroyed; only the assignment needs a
    // living one.
    Materials shared = DropClones(item);
    if (renderer) renderer->materials = std::move(shared);
}

void MaterialMgr::SetSharedMaterial(const Ref<Renderer>& renderer, const Ref<Material>& material) {
    if (!renderer) return;
    if (const auto item = rendererMatsDic.find(renderer.GetId()); item != rendererMatsDic.end()) DropClones(item);
    renderer->SetMaterial(material);
}

MaterialMgr::Materials MaterialMgr::DropClones(Items::iterator place) {
    // Moves the entry out first, because erasing it destroys the lists that the loop and the
    // return value still need.
    const RendererItem item = std::move(place->second);
    rendererMatsDic.erase(place);
    for (const Ref<Material>& clone : item.lentMats) MaterialDatas::ReleaseClonedMaterial(clone);
    return item.sharedMats;
}

/// Releases the clones of one destroyed renderer per frame.
void MaterialMgr::Update() {
    const auto gone =
        std::find_if(rendererMatsDic.begin(), rendererMatsDic.end(), [](const auto& item) { return !item.second.renderer; });
    if (gone != rendererMatsDic.end()) DropClones(gone);
}

}    // namespace client
