#pragma once

#include <set>
#include <string>
#include <vector>

#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Callback.h"
#include "scene/data/RSceneData.h"

namespace client {

/// Downloads what a map needs before it can be built and shown: its file, and the bundles with its high-priority meshes and small
/// textures. There is one downloader for each map, and it downloads only once:
///     RSceneEngine::GetOrCreateSceneDownloader(name)->DownloadScene(name, [](bool ok) { ... });
/// The bundles stay loaded until the game stops.
class RSceneDownloader final : public Object {
public:
    enum class LoadState { None, Loading, LoadFail, LoadSucc };

    static void Describe();

    /// Calls during a download wait for the same one. The callback may be called before this returns. After a failure the next
    /// call tries again.
    void DownloadScene(const std::string& newSceneName, const Callback<void(bool)>& complete);
    /// True after a success or a failure.
    bool IsDownloaded() const { return loadState == LoadState::LoadFail || loadState == LoadState::LoadSucc; }

private:
    void DownloadSceneData();
    void OnSceneData(const std::string& fileName, bool ok, const SharedBufferRef& buffer);
    /// Whether the file has the checksum given by the manifest. Also true if the manifest has none.
    bool HasExpectedChecksum(std::string_view pack) const;
    void CollectBundles();
    void DownloadBundles();
    void End(bool ok);

    LoadState loadState = LoadState::None;
    std::string sceneName;
    int wrongFileCount = 0;    // in this attempt
    Ref<RSceneData> sceneData;
    std::set<std::string> abNameSet;
    std::vector<Callback<void(bool)>> completes;    // in the order of the calls
};

}    // namespace client
