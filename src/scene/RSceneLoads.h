#pragma once

#include <deque>
#include <memory>
#include <string>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Changes maps for the scripts, one at a time and in the order in which they ask:
///     RSceneLoads.LoadScene("isle_main", function(ok) ... end)
/// The callback comes when the map shows, or with false when it can't be had: then the old one stays. It may come inside the call,
/// and may ask for the next map.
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
        std::deque<std::shared_ptr<LoadSceneItem>> loadSingleModeQueue;    // the first one is on its way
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
