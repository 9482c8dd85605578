#pragma once

#include <string>
#include <unordered_map>

#include "scene/data/RSceneData.h"

namespace client {

/// The data of all maps read so far, by name, until the game stops.
class RSceneDatas {
public:
    static void Initialize() { run.isInitialized = true; }
    static void OnGameStop() { run = {}; }

    /// Reads a map's file. If the map was read before, this returns the same data and ignores `file`.
    static Ref<RSceneData> CreateSceneData(const std::string& sceneName, std::string_view file);
    /// Null if the map has not been read.
    static Ref<RSceneData> TryGetSceneData(const std::string& sceneName);

private:
    struct Run {
        bool isInitialized = false;
        std::unordered_map<std::string, Ref<RSceneData>> dataDic;
    };
    static Run run;
};

}    // namespace client
