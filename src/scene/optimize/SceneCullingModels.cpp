/*
 * Decides by distance which objects of a scene are shown, one slice of the list per UpdateCull,
 * and passes the result to their renderers along with the loaders that are ready. Initialize fills
 * the list, and CreateLoaders then numbers the renderers in it and prepares the loaders, so both
 * must run in this order before loading starts. Each loader has its own state, so one may fail
 * while the other works.
 */
#include "scene/optimize/SceneCullingModels.h"

#include "core/host/SystemInfos.h"
#include "engine/base/Text.h"
#include "render/optimize/RendererVisibles.h"
#include "scene/optimize/SceneOptimize.h"

namespace client {

void SceneCullingModels::Initialize() {
    scene.GetAllObjects(cullingList);
    // One type is expected for each object and one for each of its renderers: two objects with 3
    // and 1 renderers need 2 + 3 + 1 = 6.
    std::size_t count = cullingList.size();
    for (const CullingItem& item : cullingList) count += item.cullingRenderers.size();
    if (count != scene.cullingDisTypes.size())
        Log::Error("[SceneCullingModels]裁剪数量配置不一致，请用工具生成, {0}  {1}", count, scene.cullingDisTypes.size());
}

void SceneCullingModels::CreateLoaders(const std::string& engineSceneBundleName, const Ref<MaterialAttach>& materialAttach) {
    if (meshLoaderState != LoaderState::None) return;
    std::vector<Ref<MeshFilter>> filters;
    scene.GetCullingMeshFilters(filters);
    // Both loaders get this same list, so one number serves for both. It must be set before
    // WaitForMaterials, which skips renderers without one.
    NumberRenderers(filters);
    const auto stateOf = [](bool isReady) { return isReady ? LoaderState::Ready : LoaderState::Failed; };
    // For example, "scenes/village_main" becomes "scenes/village/scenemeshs".
    const std::string bundleDirName = Replace(engineSceneBundleName, "_main", "/scenemeshs");
    meshLoaderState = stateOf(sceneMeshLoader.InitializeMeshRenderers(scene, filters, bundleDirName));
    materialLoaderState =
        stateOf(sceneMaterialLoader.InitializeMeshRenderers(scene, filters, engineSceneBundleName, materialAttach));
    // Renderers may wait just for a loader that can deliver; with a failed one they would wait for
    // nothing.
    if (materialLoaderState == LoaderState::Ready) WaitForMaterials();
}

void SceneCullingModels::NumberRenderers(const std::vector<Ref<MeshFilter>>& filters) {
    // Maps a renderer to the position of its filter. Filters without a renderer are left out but
    // still counted, so the numbers remain valid indices into the list.
    std::unordered_map<ObjectId, int> numbers;
    for (std::size_t i = 0; i < filters.size(); ++i)
        if (const auto* renderer = filters[i]->owner.GetComponent<MeshRenderer>())
            numbers.emplace(renderer->GetId(), static_cast<int>(i));
    for (CullingItem& item : cullingList)
        for (CullingRenderItem& part : item.cullingRenderers) {
            const auto found = part.renderer ? numbers.find(part.renderer->GetId()) : numbers.end();
            if (found != numbers.end()) part.index = found->second;
        }
}

void SceneCullingModels::StartLoadMesh(const CompleteCallback& complete) {
    // Also covers a call before CreateLoaders: the callback gets false at once instead of being
    // left waiting.
    if (meshLoaderState != LoaderState::Ready) return complete(false);
    sceneMeshLoader.StartLoadMesh(complete);
}

void SceneCullingModels::StartLoadMaterial(bool isUseLod, const CompleteCallback& complete) {
    if (materialLoaderState != LoaderState::Ready) return complete(false);
    sceneMaterialLoader.StartLoadMaterial(isUseLod, complete);
}

/// Hides renderers that have a material until its textures are loaded; they would be white.
void SceneCullingModels::WaitForMaterials() {
    for (CullingItem& item : cullingList)
        for (CullingRenderItem& part : item.cullingRenderers)
            if (part.index >= 0 && part.renderer && part.renderer->GetMaterial()) part.isMaterialCanRendering = false;
}

void SceneCullingModels::UpdateAssetLoader() {
    sceneMeshLoader.Update();
    sceneMaterialLoader.Update();
}

void SceneCullingModels::HideAll() {
    // Marks each object as inactive, so the next check that finds it near sees a change and shows
    // it again.
    for (CullingItem& item : cullingList) SetCullingObjActive(item, false, false);
    StartOver();
}

void SceneCullingModels::SetCullEnable(bool enable, bool immediately) {
    isCullEnable = enable;
    // In these cases UpdateCull makes the change slice by slice: with culling on it hides what is
    // far, with culling off it shows everything it visits.
    if (enable || !immediately || meshLoaderState == LoaderState::None) return;
    for (CullingItem& item : cullingList)
        if (item.cullingDisType < CullingDisType::CullNone) SetCullingObjActive(item, false, true);
}

// With asset bundles, culling waits until CreateLoaders has run, even if a loader failed; without
// them it starts at once.
void SceneCullingModels::Update() {
    // Without its meshes, a scene has nothing to show.
    if (!SystemInfos::s_isAssetBundle || meshLoaderState != LoaderState::None) UpdateCull(200);
}

void SceneCullingModels::UpdateCull(int maxCheckCount) {
    const Slice slice = TakeSlice(maxCheckCount, static_cast<int>(cullingList.size()));
    for (int i = slice.first; i <= slice.last; ++i) {
        CullingItem& item = cullingList[i];
        // With culling off, the object is shown whatever its distance, and its parts are not
        // judged separately.
        SetCullingObjActive(item, isCullEnable, !isCullEnable || CalcDistanceVisible(item.cullingDisType, item.postion));
    }
}

void SceneCullingModels::SetCullingObjActive(CullingItem& item, bool calcChildRener, bool isActive) {
    constexpr int smallerBy = 4;    // difference of the types
    constexpr float nearby = 100;
    // Objects that stay hidden need no update. Visible ones do if they have several renderers, as each may be shown or hidden
    // separately.
    const bool isAsBefore = std::exchange(item.isActive, isActive) == isActive, hasSeveral = item.cullingRenderers.size() > 1;
    if (isAsBefore && !(isActive && hasSeveral)) return;
    // The parts of a hidden object are hidden with it, without looking at their own distances.
    const bool looksAtParts = calcChildRener && isActive && hasSeveral;
    for (CullingRenderItem& part : item.cullingRenderers) {
        // For an object of type 7, a part of type 3 counts as small if that is not above Cull180,
        // while a part of type 4 does not, as 4 + 4 is more than 7. Parts that are not small
        // follow the object.
        const bool isSmall = part.cullingDisType <= CullingDisType::Cull180 &&
                             static_cast<int>(part.cullingDisType) + smallerBy <= static_cast<int>(item.cullingDisType);
        SetRendererActive(part,
                          looksAtParts && isSmall ? CalcDistanceVisible(part.cullingDisType, part.postion, nearby) : isActive);
    }
}

void SceneCullingModels::SetRendererActive(CullingRenderItem& item, bool isActive) {
    // Without a material loader, the renderer must not wait for its material.
    if (materialLoaderState != LoaderState::Ready || item.index < 0) item.isMaterialCanRendering = true;
    // A null pointer stands for a loader that is not ready.
    item.SetRendererActive(isActive, meshLoaderState == LoaderState::Ready ? &sceneMeshLoader : nullptr,
                           materialLoaderState == LoaderState::Ready ? &sceneMaterialLoader : nullptr);
}

void SceneCullingModels::Release() {
    Reset();
    // Back to None, so that CreateLoaders works again for the next scene.
    meshLoaderState = materialLoaderState = LoaderState::None;
    // The loaders keep pointers to the renderers in the list, so they are released while it still
    // exists.
    sceneMeshLoader.Release();
    sceneMaterialLoader.Release();
    // The member is emptied before anything is destroyed, so a call that comes back here meanwhile
    // finds no objects.
    for (const CullingItem& item : std::exchange(cullingList, {})) {
        for (const CullingRenderItem& part : item.cullingRenderers) RendererVisibles::UnRegister(part.renderer.Get());
        if (item.transform) Destroy(&item.transform->owner);
    }
}

}    // namespace client
