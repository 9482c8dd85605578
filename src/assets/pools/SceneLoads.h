#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Scene.h"

namespace client {

/// Loads whole scenes that lie in bundles, with all bundles that they need:
///     SceneLoads.LoadScene("scenes/harbour", "harbour", Engine.Scenes.LoadMode.Single, function(ok) ... end)
/// The callback comes when the objects are there, or with false when the scene can't be had: then nothing has changed. It may come
/// inside the call, and may ask for the next scene. Those that take the place of others come one at a time, in the order in which
/// they were asked for; one that is added does not wait. Maps of the game come from `RSceneLoads`.
class SceneLoads {
public:
    static void Describe();

    static void Initialize();
    /// Lets go of the files of added scenes that have ended. A phone with little memory does so with all, and keeps their objects.
    static void Update();
    static void OnGameStop();

    static void LoadScene(const std::string& engineSceneBundleName, const std::string& engineSceneName,
                          SceneLoadMode loadSceneMode, const Callback<void(bool)>& loadComplete);
    /// For a scene that nobody comes back to: its bundles go, which would else stay for a while. One that was added goes itself.
    static void ReleaseScene(const std::string& engineSceneBundleName);
    /// Not supported: it only says so in the log.
    static void UnloadScene(const std::string& engineSceneName);

    // Statistics of this game: scenes that came, and the bytes of their meshes.
    static const std::int32_t& totalLoadTimes;
    static const std::int64_t& totalLoadMeshSize;

private:
    enum class LoadState { None, Loading, LoadFail, LoadCancel, LoadSucc, LoadSuccAndActiving, Unloaded };
    struct SceneItem {
        std::string engineSceneBundleName, engineSceneName;
        SceneLoadMode loadSceneMode = SceneLoadMode::Single;
        Callback<void(bool)> loadComplete;
        LoadState loadState = LoadState::None;
        std::vector<std::string> useAbNames;    // bundles that it holds, its own first
        std::size_t waitCount = 0;              // bundles that have yet to come
        bool hasFailed = false;                 // one of them did not
    };
    struct Run;
    static Run run;

    static void TryLoadNext();
    static void LoadSceneInSceneItem(const std::shared_ptr<SceneItem>& item);
    static void OnBundle(const std::shared_ptr<SceneItem>& item, const std::string& bundleName, bool ok);
    static void OnActive(const std::shared_ptr<SceneItem>& item);
    static void Fail(const std::shared_ptr<SceneItem>& item);
    static void Complete(const SceneItem& item, bool ok);

    static void TryUnloadLastLoadedSingleScenes();
    static void ReleaseEndedScenes();
    static void ReleaseBundles(SceneItem& item);
    static void TryUnloadFalseAllAb(SceneItem& item);
};

}    // namespace client
