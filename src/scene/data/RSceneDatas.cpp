/*
 * Looks map data up by name and parses a file only if the name isn't stored yet.
 */
#include "scene/data/RSceneDatas.h"

namespace client {

RSceneDatas::Run RSceneDatas::run;

Ref<RSceneData> RSceneDatas::TryGetSceneData(const std::string& sceneName) {
    const auto found = run.dataDic.find(sceneName);
    return found == run.dataDic.end() ? nullptr : found->second;
}

Ref<RSceneData> RSceneDatas::CreateSceneData(const std::string& sceneName, std::string_view file) {
    if (Ref<RSceneData> known = TryGetSceneData(sceneName)) return known;
    const Ref<RSceneData> data = MakeAsset<RSceneData>();
    data->name = sceneName;
    data->ReadDataInBuffer(file);
    // Before `Initialize` and after `OnGameStop`, data is handed out but not stored, so the next
    // call parses again.
    if (run.isInitialized) run.dataDic[sceneName] = data;
    return data;
}

}    // namespace client
