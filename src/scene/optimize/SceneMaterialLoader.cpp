#include "scene/optimize/SceneMaterialLoader.h"

#include "scene/optimize/SceneOptimize.h"

namespace client {

bool SceneMaterialLoader::InitializeMeshRenderers(const SceneOptimize& scene, const std::vector<Ref<MeshFilter>>& filters,
                                                  const std::string& bundleDirName, const Ref<MaterialAttach>& attach) {
    const auto fail = [](const auto&... error) {
        Log::Error(error...);
        return false;
    };
    if (!attach) return fail("[SceneMaterialLoader] InitializeMeshRenderers 失败，没有挂载MaterialAttach.   {0}", bundleDirName);
    if (scene.materialIds.empty())
        return fail("[SceneMaterialLoader] InitializeMeshRenderers 失败，请开启materialLod功能, {0}", bundleDirName);
    if (filters.size() != scene.materialIds.size())
        return fail("[SceneMaterialLoader] InitializeMeshLoad Error!数量不一致，需要重新生成, {0} {1}, {2}", bundleDirName,
                    filters.size(), scene.materialIds.size());
    for (std::size_t i = 0; i < filters.size(); ++i)
        AddRenderer(scene.materialIds[i], filters[i]->owner.GetComponent<MeshRenderer>());
    for (const MaterialAttach::MaterialItem& item : attach->materials) AddMaterial(item.materialId);    // of other objects
    FinishRenderers(bundleDirName);
    return true;
}

}    // namespace client
