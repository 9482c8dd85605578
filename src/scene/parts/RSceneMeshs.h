#pragma once

#include <deque>
#include <unordered_map>

#include "assets/delivery/RetryPause.h"
#include "engine/content/AssetBundle.h"
#include "scene/RSceneNodeTree.h"

namespace client {

/// Loads the meshes of a map when their renderers come near, and keeps them for the next map. A renderer is identified by the
/// index of its record.
///     meshs.Initialize(data, nodeTree);
///     meshs.StartLoadMesh([](bool ok) { ... });    // called when the high-priority meshes nearby are loaded
///     meshs.TryLoadMesh(12);                       // then `Update` once a frame
/// The meshes are in the bundles "base" and "high" of the map, or in bundles of their own. Bundles for high-priority renderers
/// are downloaded at once, others at most five at a time. The meshes of the other renderers are loaded only after the callback.
class RSceneMeshs {
public:
    enum class LoadState { None, WaitLoad, Loading, LoadBeCancel, LoadFail, LoadSucc };
    using CompleteCallback = Callback<void(bool ok)>;

    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    /// Adds the next renderer, for scenes without map records. `bundleDirectory` contains the bundles.
    void AddRenderer(const std::string& bundleDirectory, int meshSizeType, int meshId, const RendererNode& node);
    void Release();
    /// The callback may release the map and start another one.
    void StartLoadMesh(const CompleteCallback& complete);
    void Update();
    /// Stops waiting for the high-priority meshes.
    void EndWait();

    void TryLoadMesh(int renderer);
    /// Cancels a request only if no other renderer waits for the same mesh and its download has not started.
    void TryCancelLoadMesh(int renderer);

private:
    struct MeshAbItem {
        std::string abName;
        LoadState loadState = LoadState::WaitLoad;
        Ref<AssetBundle> ab;
        int totalAssetCount = 0, loadedAssetCount = 0;
        int downloadRetryCount = 0;
        int downloadNextRetryTime = 0;    // seconds of frame time
        RetryPause retryPause;            // after the first attempts
        bool highPriority = false;
        bool isAwaited = false;    // high-priority, and its first download is not finished
    };
    using MeshAbItemRef = std::shared_ptr<MeshAbItem>;    // shared, so that a late download can detect that the map was released
    struct MeshAssetItem {
        std::string abName, assetName;
        Ref<Mesh> mesh;
        MeshAbItemRef abItem;    // null until the mesh has to be loaded
        int waitCount = 0;       // waiting renderers
    };
    struct MeshRendererItem {
        MeshAssetItem* asset = nullptr;
        Ref<MeshFilter> meshFilter;
        Ref<MeshRenderer> meshRenderer;
        Ref<MeshCollider> collider;
        Ref<Mesh> mesh;    // the mesh in use
        LoadState loadState = LoadState::None;
        bool isListed = false;    // in one of the two lists of waiting renderers

        bool IsHighPriority() const;
        void UseMesh(const Ref<Mesh>& newMesh);
    };
    using WaitList = std::vector<int>;

    void Fetch(MeshAssetItem& asset, bool isHighPriority);
    void SetWaiting(MeshRendererItem& item, bool isWaiting);

    void UpdateDownloading();
    void ReqDownloadAssetBundle(const MeshAbItemRef& abItem);
    void OnDownloadComplete(const MeshAbItemRef& abItem, const Ref<AssetBundle>& ab);
    void UpdateRetry();
    /// Returns whether all meshes are loaded whose bundles are available.
    bool UpdateLoading(WaitList& list, int maxLoadCount);
    void LoadMesh(MeshAssetItem& asset);
    void Complete(bool ok);

    std::vector<MeshRendererItem> meshRenderers;
    std::unordered_map<int, MeshAssetItem> meshAssetDic;               // keyed by mesh id
    std::unordered_map<std::string, MeshAbItemRef> assetBundlePool;    // bundles with meshes that are not loaded yet
    std::deque<MeshAbItemRef> waitDownloadingABQueue;
    std::vector<MeshAbItemRef> waitDownloadingABHighQueue, downloadFailList;
    WaitList waitLoadMeshList, waitLoadMeshHighList;
    CompleteCallback highPriorityMeshLoadComplete;
    bool isStartLoad = false;
    int downloadingCount = 0, awaitedCount = 0;
};

}    // namespace client
