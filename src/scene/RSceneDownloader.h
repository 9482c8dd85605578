#pragma once

#include <set>
#include <string>
#include <vector>

#include "assets/delivery/packs/WebGLSharedBuffers.h"
#include "engine/base/Callback.h"
#include "scene/data/RSceneData.h"

namespace client {

/// Fetches what a map needs before it can be built and shown: its file, and the bundles with its near ground and its small
/// textures. There is one for each map, and it does so once:
///     RSceneEngine::GetOrCreateSceneDownloader(name)->DownloadScene(name, [](bool ok) { ... });
/// The bundles stay loaded until the game stops.
class RSceneDownloader final : public Object {
public:
    enum class LoadState { None, Loading, LoadFail, LoadSucc };

    static void Describe();

    /// Whoever asks while it downloads joins. The callback may come inside the call. After a failure the next call tries again.
    void DownloadScene(const std::string& newSceneName, const Callback<void(bool)>& complete);
    /// It has ended, well or badly.
    bool IsDownloaded() const { return loadState == LoadState::LoadFail || loadState == LoadState::LoadSucc; }

private:
    void DownloadSceneData();
    void OnSceneData(const std::string& fileName, bool ok, const SharedBufferRef& buffer);
    /// Whether the file is the one that the manifest means, as far as that tells.
    bool IsGenuine(std::string_view pack) const;
    void CollectBundles();
    void DownloadBundles();
    void End(bool ok);

    LoadState loadState = LoadState::None;
    std::string sceneName;
    int wrongFileCount = 0;    // of this attempt
    Ref<RSceneData> sceneData;
    std::set<std::string> abNameSet;
    std::vector<Callback<void(bool)>> completes;    // in the order in which they asked
};

}    // namespace client
