#include "profiling/tools/EditorAids.h"

#include "core/util/DescribeSingleton.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/object/Describe.h"

namespace client {

void EditorResourceMgr::Describe() {
    Description<EditorResourceMgr>("EditorResourceMgr")
        .Static("IsExistsAsset", &IsExistsAsset)
        .Static("LoadSceneObject", &LoadSceneObject)
        .Static("LoadObject", &LoadObject)
        .Static("LoadLevelSync", &LoadLevelSync)
        .Static("LoadLevelAsync", &LoadLevelAsync)
        .Static("CacheOrginalInstanceMapping", &CacheOrginalInstanceMapping)
        .Static("SweepOriginalInstanceIdMap", &SweepOriginalInstanceIdMap)
        .Static("IsCanLoadAssetInSceneObj", &IsCanLoadAssetInSceneObj);
}

void RuntimeGUIMgr::Describe() {
    DescribeSingleton<RuntimeGUIMgr>("Singleton_RuntimeGUIMgr");
    Description<RuntimeGUIMgr>("RuntimeGUIMgr")
        .Base<Singleton<RuntimeGUIMgr>>()
        .Method("IsGUIOpening", &RuntimeGUIMgr::IsGUIOpening)
        .Method("GetGameSpeed", &RuntimeGUIMgr::GetGameSpeed);
}

void SceneDetails::Describe() {
    Description<SceneDetails>("SceneDetails").Base<Component>().Field("detailScene", &SceneDetails::detailScene);
}

void SceneDetails::LoadScene(const AssetID& assetId) {
    if (!assetId.IsEmpty()) IsLoaded(assetId);
}

bool SceneDetails::IsLoaded(const AssetID& /*assetId*/) const {
    // Logged twice: whether the scene exists and whether it is loaded, which is the same here.
    const bool isLoaded = Scene::IsLoaded(Path(detailScene.assetName).stem().string());
    Log::Info("{0}, {1}", isLoaded, isLoaded);
    return isLoaded;
}

void DrawColorBoxColider::Describe() {
    Description<DrawColorBoxColider>("DrawColorBoxColider")
        .Base<Component>()
        .Field("_layer", &DrawColorBoxColider::_layer)
        .Field("Color", &DrawColorBoxColider::Color);
}

void TestCase::Describe() { Description<TestCase>("TestCase").Base<Component>(); }

}    // namespace client
