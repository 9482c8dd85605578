#include "scene/parts/RSceneMeshs.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/meshes/SceneMeshPools.h"
#include "core/log/WebGLLogs.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Text.h"
#include "render/optimize/Renderers.h"
#include "render/settings/PipelineTypes.h"

namespace client {
namespace {

LoadRequester RequesterOf(bool isHighPriority) {
    return isHighPriority ? LoadRequester::SceneMeshHighLoader : LoadRequester::SceneMeshLoader;
}

}    // namespace

void RSceneMeshs::Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree) {
    const std::string bundleDirectory = Format("scenes/map/{0}/scenemeshs", Replace(sceneData->sceneName, "_main", ""));
    const auto& nodes = nodeTree.GetRendererNodes();
    meshRenderers.reserve(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const RSceneData::RendererItem& record = sceneData->renderers[i];
        AddRenderer(bundleDirectory, record.meshSizeType, record.meshId, *nodes[i]);
    }
}

void RSceneMeshs::AddRenderer(const std::string& bundleDirectory, int meshSizeType, int meshId, const RendererNode& node) {
    const auto [place, isNew] = meshAssetDic.try_emplace(meshId);
    MeshAssetItem& asset = place->second;
    if (isNew) {
        const std::string stem = Format("{0}_{1}", meshSizeType, meshId);
        asset.assetName = stem + ".asset";
        asset.abName = bundleDirectory + "/" + (meshSizeType == 0 ? "base" : meshSizeType == 2 ? "high" : stem);
    }
    meshRenderers.push_back({&asset, node.meshFilter, node.meshRenderer, node.meshCollider});
    Renderers::Add(node.meshRenderer.Get(), Renderers::RendererTag::Scene);
}

void RSceneMeshs::StartLoadMesh(const CompleteCallback& complete) {
    highPriorityMeshLoadComplete = complete;
    isStartLoad = true;
}

// Requests of renderers

bool RSceneMeshs::MeshRendererItem::IsHighPriority() const {
    return meshRenderer && (meshRenderer->renderingLayers & static_cast<std::uint32_t>(RenderingLayerMask::HighPriorityLoad));
}

void RSceneMeshs::MeshRendererItem::UseMesh(const Ref<Mesh>& newMesh) {
    if (newMesh == mesh) return;
    loadState = LoadState::LoadSucc;
    mesh = newMesh;
    if (meshFilter) meshFilter->mesh = mesh;
    if (collider) collider->SetMesh(mesh);
}

void RSceneMeshs::TryLoadMesh(int renderer) {
    MeshRendererItem& item = meshRenderers[renderer];
    MeshAssetItem& asset = *item.asset;
    if (item.mesh || item.loadState == LoadState::LoadFail) return;
    if (!asset.mesh && !asset.abItem) asset.mesh = SceneMeshPools::Instance().GetMesh(asset.abName, asset.assetName);
    if (asset.mesh) return item.UseMesh(asset.mesh);

    const bool isHighPriority = item.IsHighPriority();
    Fetch(asset, isHighPriority);
    if (item.loadState != LoadState::None && item.loadState != LoadState::LoadBeCancel) return;
    SetWaiting(item, true);
    if (!std::exchange(item.isListed, true)) (isHighPriority ? waitLoadMeshHighList : waitLoadMeshList).push_back(renderer);
}

void RSceneMeshs::SetWaiting(MeshRendererItem& item, bool isWaiting) {
    item.loadState = isWaiting ? LoadState::WaitLoad : LoadState::LoadBeCancel;
    item.asset->waitCount += isWaiting ? 1 : -1;
}

void RSceneMeshs::Fetch(MeshAssetItem& asset, bool isHighPriority) {
    MeshAbItemRef& abItem = assetBundlePool[asset.abName];
    if (!abItem) {
        abItem = std::make_shared<MeshAbItem>();
        abItem->abName = asset.abName;
        abItem->totalAssetCount = WebGLAssetBundleManifest::GetABAssetCount(asset.abName);
        waitDownloadingABQueue.push_back(abItem);
    }
    asset.abItem = abItem;
    if (!isHighPriority || abItem->highPriority) return;
    abItem->highPriority = true;
    waitDownloadingABHighQueue.push_back(abItem);
    if (abItem->loadState != LoadState::WaitLoad && abItem->loadState != LoadState::Loading) return;
    abItem->isAwaited = true;
    ++awaitedCount;
    WebGLLoadUtility::TryChangeDownloadPriority(asset.abName, LoadPriority::WxSync);    // it may already be running
}

void RSceneMeshs::TryCancelLoadMesh(int renderer) {
    MeshRendererItem& item = meshRenderers[renderer];
    MeshAssetItem& asset = *item.asset;
    if (item.loadState != LoadState::WaitLoad || !asset.abItem || asset.abItem->highPriority || asset.abItem->totalAssetCount > 1)
        return;
    SetWaiting(item, false);
    if (asset.waitCount > 0 || asset.abItem->loadState != LoadState::WaitLoad) return;
    asset.abItem->loadState = LoadState::LoadBeCancel;
    assetBundlePool.erase(asset.abName);
    asset.abItem = nullptr;
}

// Downloading and loading

void RSceneMeshs::Update() {
    if (!isStartLoad) return;
    UpdateDownloading();
    UpdateRetry();
    const bool isAllLoaded = UpdateLoading(waitLoadMeshHighList, 100);
    if (!highPriorityMeshLoadComplete)
        UpdateLoading(waitLoadMeshList, 5);
    else if (awaitedCount == 0 && isAllLoaded)
        Complete(true);
}

void RSceneMeshs::Complete(bool ok) { std::exchange(highPriorityMeshLoadComplete, nullptr)(ok); }

void RSceneMeshs::EndWait() {
    if (highPriorityMeshLoadComplete) Complete(false);
}

void RSceneMeshs::UpdateDownloading() {
    constexpr int maxDownloadingCount = 5;
    for (const MeshAbItemRef& abItem : std::exchange(waitDownloadingABHighQueue, {})) ReqDownloadAssetBundle(abItem);
    while (!waitDownloadingABQueue.empty() && downloadingCount < maxDownloadingCount) {
        const MeshAbItemRef abItem = std::move(waitDownloadingABQueue.front());
        waitDownloadingABQueue.pop_front();
        if (!abItem->highPriority) ReqDownloadAssetBundle(abItem);
    }
}

void RSceneMeshs::ReqDownloadAssetBundle(const MeshAbItemRef& abItem) {
    if (abItem->loadState != LoadState::WaitLoad) return;    // cancelled, or already requested
    abItem->loadState = LoadState::Loading;
    ++downloadingCount;
    const auto onDone = [this, name = abItem->abName, weak = std::weak_ptr(abItem)](AssetBundle* ab, LoadResult) {
        if (const MeshAbItemRef waiting = weak.lock())
            OnDownloadComplete(waiting, ab);
        else if (ab)
            WebGLBundleCache::ReleaseAssetBundle(name);
    };
    WebGLLoadUtility::DownloadAssetBundle(abItem->abName, onDone,
                                          abItem->highPriority ? LoadPriority::WxSync : LoadPriority::Normal,
                                          RequesterOf(abItem->highPriority));
}

void RSceneMeshs::OnDownloadComplete(const MeshAbItemRef& abItem, const Ref<AssetBundle>& ab) {
    constexpr int maxRetryCount = 8;
    --downloadingCount;
    if (std::exchange(abItem->isAwaited, false)) --awaitedCount;
    abItem->ab = ab;
    abItem->loadState = ab ? LoadState::LoadSucc : LoadState::LoadFail;
    if (ab) return;
    downloadFailList.push_back(abItem);
    if (abItem->downloadRetryCount >= maxRetryCount) {
        abItem->retryPause.Start();
        return WebGLLogs::LogError(WebGLLogType::Error_One, "[SceneMeshLoader] ReqDownloadAssetBundle，下载mesh失败");
    }
    ++abItem->downloadRetryCount;
    abItem->downloadNextRetryTime = static_cast<int>(SRPTime::GetFrameTime()) + 1;
}

void RSceneMeshs::UpdateRetry() {
    std::erase_if(downloadFailList, [&](const MeshAbItemRef& abItem) {
        if (SRPTime::GetFrameTime() < static_cast<float>(abItem->downloadNextRetryTime)) return false;
        // After the first attempts, a bundle waits until no other is loading. Otherwise, many missing files would delay the rest.
        const bool isIdle = downloadingCount == 0 && waitDownloadingABQueue.empty() && waitDownloadingABHighQueue.empty();
        if (abItem->retryPause.IsRepeated() && (abItem->retryPause.IsRunning() || !isIdle)) return false;
        abItem->loadState = LoadState::WaitLoad;
        if (abItem->highPriority)
            waitDownloadingABHighQueue.push_back(abItem);
        else
            waitDownloadingABQueue.push_back(abItem);
        return true;
    });
}

bool RSceneMeshs::UpdateLoading(WaitList& list, int maxLoadCount) {
    bool isAllLoaded = true;
    int loadCount = 0;
    std::erase_if(list, [&](int renderer) {
        MeshRendererItem& item = meshRenderers[renderer];
        MeshAssetItem& asset = *item.asset;
        if (item.loadState == LoadState::WaitLoad) {
            if (!asset.mesh) {
                if (!asset.abItem || !asset.abItem->ab) return false;
                isAllLoaded = loadCount < maxLoadCount;
                if (!isAllLoaded) return false;
                ++loadCount;
                LoadMesh(asset);
            }
            --asset.waitCount;
            item.loadState = LoadState::LoadFail;
            item.UseMesh(asset.mesh);
        }
        item.isListed = false;
        return true;
    });
    return isAllLoaded;
}

void RSceneMeshs::LoadMesh(MeshAssetItem& asset) {
    const MeshAbItemRef abItem = asset.abItem;
    asset.mesh = abItem->ab->Load<Mesh>(asset.assetName);
    // A missing mesh is not counted, or the bundle would be unloaded before its last mesh is created.
    if (!asset.mesh) return WebGLLogs::LogError(WebGLLogType::Error_One, "[SceneMeshLoader] UpdateLoading，加载mesh失败");
    SceneMeshPools::Instance().OnLoadMesh(asset.abName, asset.assetName, asset.mesh.Get());
    if (++abItem->loadedAssetCount != abItem->totalAssetCount) return;
    // If the bundle has other users, our reference is kept: releasing it could later unload the meshes along with the bundle.
    WebGLBundleCache::TryAssetBundleUnloadFalse(asset.abName);
    assetBundlePool.erase(asset.abName);
}

void RSceneMeshs::Release() {
    highPriorityMeshLoadComplete = nullptr;
    isStartLoad = false;
    downloadingCount = awaitedCount = 0;
    waitLoadMeshList.clear();
    waitLoadMeshHighList.clear();
    waitDownloadingABQueue.clear();
    waitDownloadingABHighQueue.clear();
    downloadFailList.clear();
    for (const MeshRendererItem& item : meshRenderers) Renderers::Remove(item.meshRenderer.Get());
    meshRenderers.clear();
    for (const auto& [id, asset] : meshAssetDic)
        if (asset.mesh) SceneMeshPools::Instance().ReleaseMesh(asset.abName, asset.assetName, asset.mesh);
    meshAssetDic.clear();
    for (const auto& [name, abItem] : std::exchange(assetBundlePool, {})) {
        if (abItem->ab) WebGLBundleCache::TryAssetBundleUnloadFalse(name);
        if (abItem->loadState == LoadState::Loading) {
            // Cancelled, so that the next map can request the bundle again.
            WebGLLoadUtility::CancleDownload(name, LoadRequester::SceneMeshLoader);
            WebGLLoadUtility::CancleDownload(name, LoadRequester::SceneMeshHighLoader);
        }
    }
}

}    // namespace client
