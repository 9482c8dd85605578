#pragma once

#include <deque>
#include <memory>
#include <string>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Changes maps for scripts, one at a time and in the order of the calls:
///     RSceneLoads.LoadScene("isle_main", function(ok) ... end)
/// The callback gets true when the map is shown, or false if it can't be loaded; then the old one stays. It may be called before
/// `LoadScene` returns, and may request the next map.
class RSceneLoads {
public:
    static void Describe();

    static void Initialize() { run.isInitialized = true; }
    static void OnGameStop() { run = {}; }

    static void LoadScene(const std::string& sceneName, const Callback<void(bool)>& loadComplete);

private:
    enum class LoadState { None, Loading, LoadFail, LoadCancel, LoadSucc, LoadSuccAndActiving, Unloaded };
    struct LoadSceneItem {
        std::string sceneName;
        LoadState loadState = LoadState::None;
        Callback<void(bool)> loadComplete;
    };
    struct Run {
        bool isInitialized = false;
        std::deque<std::shared_ptr<LoadSceneItem>> loadSingleModeQueue;    // the first one is being loaded
    };
    static Run run;

    static void TryLoadNext();
    static void OnDownloaded(const std::shared_ptr<LoadSceneItem>& item, bool ok);
    static void Show(const std::shared_ptr<LoadSceneItem>& item);
    static void OnShown(const std::shared_ptr<LoadSceneItem>& item, bool ok);
    static void Drop(const std::shared_ptr<LoadSceneItem>& item);
    static void Complete(const LoadSceneItem& item, bool ok);
};

}    // namespace client
