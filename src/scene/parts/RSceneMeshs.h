#pragma once

#include <deque>
#include <unordered_map>

#include "engine/content/AssetBundle.h"
#include "scene/RSceneNodeTree.h"

namespace client {

/// Fetches the meshes of a map when their renderers come near, and keeps them for the next map. Renderers go by the number of
/// their record.
///     meshs.Initialize(data, nodeTree);
///     meshs.StartLoadMesh([](bool ok) { ... });    // when the high-priority ones that are near have come
///     meshs.TryLoadMesh(12);                       // then `Update` once a frame
/// The meshes lie in the bundles "base" and "high" of the map, or in one of their own. Those of high-priority renderers are
/// fetched at once, the others five at a time, and not before those.
class RSceneMeshs {
public:
    enum class LoadState { None, WaitLoad, Loading, LoadBeCancel, LoadFail, LoadSucc };
    using CompleteCallback = Callback<void(bool ok)>;

    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    /// The next one, for things that no map has as records. `bundleDirectory` has the bundles.
    void AddRenderer(const std::string& bundleDirectory, int meshSizeType, int meshId, const RendererNode& node);
    void Release();
    /// The callback may release the map, and give it another one.
    void StartLoadMesh(const CompleteCallback& complete);
    void Update();
    /// Somebody waits no longer for the high-priority ones.
    void EndWait();

    void TryLoadMesh(int renderer);
    /// Only what nobody else waits for, and what has not been asked for yet.
    void TryCancelLoadMesh(int renderer);

private:
    struct MeshAbItem {
        std::string abName;
        LoadState loadState = LoadState::WaitLoad;
        Ref<AssetBundle> ab;
        int totalAssetCount = 0, loadedAssetCount = 0;
        int downloadRetryCount = 0;
        int downloadNextRetryTime = 0;    // seconds of frame time
        bool highPriority = false;
        bool isAwaited = false;    // it is high-priority, and its first download has not ended
    };
    using MeshAbItemRef = std::shared_ptr<MeshAbItem>;    // late downloads find that it is gone
    struct MeshAssetItem {
        std::string abName, assetName;
        Ref<Mesh> mesh;
        MeshAbItemRef abItem;    // from the first time that the mesh had to be fetched
        int waitCount = 0;       // renderers
    };
    struct MeshRendererItem {
        MeshAssetItem* asset = nullptr;
        Ref<MeshFilter> meshFilter;
        Ref<MeshRenderer> meshRenderer;
        Ref<MeshCollider> collider;
        Ref<Mesh> mesh;    // in use
        LoadState loadState = LoadState::None;
        bool isListed = false;    // in one of the two lists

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
    /// Whether all are loaded whose bundles are there.
    bool UpdateLoading(WaitList& list, int maxLoadCount);
    void LoadMesh(MeshAssetItem& asset);
    void Complete(bool ok);

    std::vector<MeshRendererItem> meshRenderers;
    std::unordered_map<int, MeshAssetItem> meshAssetDic;               // by mesh id
    std::unordered_map<std::string, MeshAbItemRef> assetBundlePool;    // those that still have something to give
    std::deque<MeshAbItemRef> waitDownloadingABQueue;
    std::vector<MeshAbItemRef> waitDownloadingABHighQueue, downloadFailList;
    WaitList waitLoadMeshList, waitLoadMeshHighList;
    CompleteCallback highPriorityMeshLoadComplete;
    bool isStartLoad = false;
    int downloadingCount = 0, awaitedCount = 0;
};

}    // namespace client
