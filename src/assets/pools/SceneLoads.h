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

/// Loads whole scenes from bundles, with all bundles that they need:
///     SceneLoads.LoadScene("scenes/harbour", "harbour", Engine.Scenes.LoadMode.Single, function(ok) ... end)
/// Calls back with true when the scene's objects exist, or with false if loading has failed; then nothing has changed. The
/// callback may be called inside `LoadScene`, and may load another scene. Scenes that replace the current one are loaded one at a
/// time, in the order of the calls; additive scenes don't wait. `RSceneLoads` loads the maps of the game.
class SceneLoads {
public:
    static void Describe();

    static void Initialize();
    /// Releases the bundles of additive scenes that have been unloaded. On devices with little memory, also frees the files of
    /// all loaded scenes; their objects stay.
    static void Update();
    static void OnGameStop();

    static void LoadScene(const std::string& engineSceneBundleName, const std::string& engineSceneName,
                          SceneLoadMode loadSceneMode, const Callback<void(bool)>& loadComplete);
    /// For a scene that is not needed again soon. Releases its bundles, which would otherwise be kept for a while, and unloads
    /// the scene if it is additive.
    static void ReleaseScene(const std::string& engineSceneBundleName);
    /// Not supported; only logs an error.
    static void UnloadScene(const std::string& engineSceneName);

    // Statistics of this game: loaded scenes, and the bytes of their meshes.
    static const std::int32_t& totalLoadTimes;
    static const std::int64_t& totalLoadMeshSize;

private:
    enum class LoadState { None, Loading, LoadFail, LoadCancel, LoadSucc, LoadSuccAndActiving, Unloaded };
    struct SceneItem {
        std::string engineSceneBundleName, engineSceneName;
        SceneLoadMode loadSceneMode = SceneLoadMode::Single;
        Callback<void(bool)> loadComplete;
        LoadState loadState = LoadState::None;
        std::vector<std::string> useAbNames;    // bundles that it has a reference to, its own first
        std::size_t waitCount = 0;              // bundles still being loaded
        bool hasFailed = false;                 // a bundle could not be loaded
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
