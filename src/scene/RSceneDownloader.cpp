#include "scene/RSceneDownloader.h"

#include <memory>

#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "core/util/MD5.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"
#include "scene/data/RSceneDatas.h"

namespace client {

void RSceneDownloader::Describe() {
    Description<RSceneDownloader>("SrpEngine.WebGL.RSceneDownloader")
        .Base<Object>()
        .Method("DownloadScene", &RSceneDownloader::DownloadScene)
        .Method("IsDownloaded", &RSceneDownloader::IsDownloaded);
}

void RSceneDownloader::DownloadScene(const std::string& newSceneName, const Callback<void(bool)>& complete) {
    if (loadState == LoadState::LoadSucc) return complete(true);
    completes.push_back(complete);
    if (loadState == LoadState::Loading) return;
    loadState = LoadState::Loading;
    sceneName = newSceneName;
    DownloadSceneData();
}

void RSceneDownloader::DownloadSceneData() {
    const std::string packName = Format("lzmas/{0}", sceneName);
    const std::string fileName = Format("{0}_{1}", packName, WebGLLzmaBundles::GetLzmaMd5(packName));
    WebGLLoadUtility::RequestGetLzma(
        Format("{0}/{1}", WebGLUpdateUrl::GetUpdateUrl(), WebGLUpdateUrl::EscapeName(fileName)),
        [self = Ref<RSceneDownloader>(this), fileName](bool ok, const SharedBufferRef& buffer) {
            if (self) self->OnSceneData(fileName, ok, buffer);
        },
        16, 15, true);
}

bool RSceneDownloader::HasExpectedChecksum(std::string_view pack) const {
    constexpr std::size_t digits = 32;
    const std::string md5 = WebGLLzmaBundles::GetLzmaMd5("lzmas/" + sceneName);
    return md5.size() != digits || MD52::GetMD5(pack) == ToLower(md5);
}

void RSceneDownloader::OnSceneData(const std::string& fileName, bool ok, const SharedBufferRef& buffer) {
    constexpr int mostWrongFiles = 3;    // after that, the manifest is assumed to be wrong, not the file
    const std::string_view pack = buffer ? buffer->Content() : std::string_view();
    MemoryStreamUtility::LzmaHeader header;
    if (!ok) {
        Log::Error("[RSceneDownloader] DownloadSceneData，场景数据加载失败, 请确保Scene名字以_Main结尾, {0}",
                   Format("{0}/{1}", WebGLUpdateUrl::GetUpdateUrl(), fileName));
    } else if (!MemoryStreamUtility::TryReadLzmaHeader(pack, header) ||
               static_cast<std::size_t>(header.bytesSize) != pack.size()) {
        Log::Error("[RSceneDownloader] ReadLzma Fail, 大小不一致， {0}, {1}", pack.size(), header.bytesSize);
        ok = false;
    } else if (wrongFileCount < mostWrongFiles && !HasExpectedChecksum(pack)) {
        // Otherwise the wrong data would be shown, and would stay in the cache until the next version.
        ++wrongFileCount;
        WebGLLoadCache::DropFile(fileName);
        WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
        return DownloadSceneData();
    }
    wrongFileCount = 0;
    // Maps are stored uncompressed, whatever the header says.
    if (ok) sceneData = RSceneDatas::CreateSceneData(sceneName, pack.substr(MemoryStreamUtility::LzmaHeadByteSize));
    if (buffer) WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
    if (!ok) return End(false);
    CollectBundles();
    DownloadBundles();
}

void RSceneDownloader::CollectBundles() {
    const auto addBundleOf = [&](std::int32_t guidStrId) {
        std::string bundle, asset;
        if (WebGLDatabase::GuidToPath(guidStrId, bundle, asset)) abNameSet.insert(bundle);
    };
    addBundleOf(sceneData->skyboxMeshGuidStrId);
    addBundleOf(sceneData->skyboxTextureGuidStrIdLod);
    for (const std::int32_t lightmap : sceneData->lightmapGuidStrIdsLod) addBundleOf(lightmap);

    std::set<int> materialIds;
    for (const RSceneData::RendererItem& renderer : sceneData->renderers) materialIds.insert(renderer.materialId);
    for (const int materialId : materialIds)
        for (const MaterialAttach::PropertyItem& texture : *MaterialDatas::GetSharedMaterialAttachTextures(materialId))
            if (texture.assetGuidStrIdLod1 > 0) addBundleOf(texture.assetGuidStrIdLod1);

    const std::string highMeshs = Format("scenes/map/{0}/scenemeshs/high", Replace(sceneName, "_main", ""));
    if (WebGLAssetBundleManifest::IsExists(highMeshs)) abNameSet.insert(highMeshs);
}

void RSceneDownloader::DownloadBundles() {
    if (abNameSet.empty()) return End(true);
    // If a bundle can't be loaded, the map is still shown.
    const auto waiting = std::make_shared<std::size_t>(abNameSet.size());
    const std::set<std::string> names = abNameSet;    // a copy, as the last callback may start another download
    for (const std::string& name : names)
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [self = Ref<RSceneDownloader>(this), name, waiting](AssetBundle*, LoadResult) {
                WebGLBundleCache::GetAssetBundle(name);    // the reference keeps it loaded for the map
                if (--*waiting == 0 && self) self->End(true);
            },
            LoadPriority::WxSync);
}

void RSceneDownloader::End(bool ok) {
    loadState = ok ? LoadState::LoadSucc : LoadState::LoadFail;
    for (const Callback<void(bool)>& complete : std::exchange(completes, {}))
        Guarded("Callback of a map download", [&] { complete(ok); });
}

}    // namespace client
