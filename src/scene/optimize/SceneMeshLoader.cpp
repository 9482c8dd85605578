#include "scene/optimize/SceneMeshLoader.h"

#include "scene/optimize/SceneOptimize.h"

namespace client {

bool SceneMeshLoader::InitializeMeshRenderers(const SceneOptimize& scene, const std::vector<Ref<MeshFilter>>& filters,
                                              const std::string& bundleDirName) {
    const auto fail = [](const auto&... error) {
        Log::Error(error...);
        return false;
    };
    const std::size_t count = scene.meshIds.size();
    if (count == 0) return fail("[SceneMeshLoader] InitializeMeshLoad 失败，请开启meshLoad功能, {0}", bundleDirName);
    if (scene.meshSizeTypes.size() != count)
        return fail("[SceneMeshLoader] InitializeMeshLoad 失败，meshIds和meshSizeTypes长度不一致 {0} {1} {2}", bundleDirName,
                    count, scene.meshSizeTypes.size());
    if (filters.size() != count)
        return fail("[SceneMeshLoader] InitializeMeshLoad Error!数量不一致，需要重新生成, {0} {1}, {2}", bundleDirName,
                    filters.size(), count);
    for (std::size_t i = 0; i < count; ++i) {
        filters[i]->mesh = nullptr;
        RendererNode node;
        node.meshFilter = filters[i];
        node.meshRenderer = filters[i]->owner.GetComponent<MeshRenderer>();
        node.meshCollider = filters[i]->owner.GetComponent<MeshCollider>();
        AddRenderer(bundleDirName, scene.meshSizeTypes[i], scene.meshIds[i], node);
    }
    return true;
}

}    // namespace client
