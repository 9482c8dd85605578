#pragma once

#include <string>
#include <unordered_map>

#include "scene/data/RSceneData.h"

namespace client {

/// The maps that have been read, by name, until the game stops.
class RSceneDatas {
public:
    static void Initialize() { run.isInitialized = true; }
    static void OnGameStop() { run = {}; }

    /// Reads a map's file, or answers what an earlier one of that name gave: the file is then not looked at.
    static Ref<RSceneData> CreateSceneData(const std::string& sceneName, std::string_view file);
    /// Nothing for a map that has not been read.
    static Ref<RSceneData> TryGetSceneData(const std::string& sceneName);

private:
    struct Run {
        bool isInitialized = false;
        std::unordered_map<std::string, Ref<RSceneData>> dataDic;
    };
    static Run run;
};

}    // namespace client
