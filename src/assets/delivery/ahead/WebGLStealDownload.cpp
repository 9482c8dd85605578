#include "assets/delivery/ahead/WebGLStealDownload.h"

#include <unordered_set>

#include "assets/delivery/ahead/StealLists.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"

namespace client {

/// State that ends with the game.
struct WebGLStealDownload::Run {
    StealLists<LoadAbItem> abLists;
    LoadState steaLoadState = LoadState::None;
    float nextDownloadTime = 0;
    std::unordered_set<std::int32_t> waitDownloadAbNameStrIdSet;
    std::int32_t stealDownloadSize = 0;
};

WebGLStealDownload::Run WebGLStealDownload::run;
const std::int32_t& WebGLStealDownload::stealDownloadSize = run.stealDownloadSize;

bool WebGLStealDownload::ReadDataInBuffer(std::string_view section, int settingId) {
    return run.abLists.Read(section, settingId, 8, [](ByteReader& reader) {
        const auto nameStrId = reader.Read<std::int32_t>();
        return LoadAbItem{nameStrId, reader.Read<std::int32_t>()};
    });
}

void WebGLStealDownload::SetUseSttingId(int settingId) { run.abLists.Use(settingId); }
bool WebGLStealDownload::IsInWaitStealDownload(std::int32_t abNameStrId) {
    return run.waitDownloadAbNameStrIdSet.contains(abNameStrId);
}
std::int32_t WebGLStealDownload::GetStealDownloadIndex() { return run.abLists.next; }
std::int32_t WebGLStealDownload::GetTargetDownloadIndex() { return run.abLists.last; }

void WebGLStealDownload::StartStealXinshou() {
    if (run.steaLoadState != LoadState::None || !SystemInfos::s_isAssetBundle || !run.abLists.Start()) return;
    run.steaLoadState = LoadState::WaitLoad;
    for (std::size_t i = run.abLists.next; i < run.abLists.GetItems().size(); ++i)
        run.waitDownloadAbNameStrIdSet.insert(run.abLists.GetItems()[i].nameStrId);
}

void WebGLStealDownload::Update() {
    if (Clock::RealTime() < run.nextDownloadTime) return;
    // For a bundle that is already on the disk, the callback runs inside the call, and the next one starts at once.
    while (run.steaLoadState == LoadState::WaitLoad && run.abLists.HasNext()) {
        const LoadAbItem item = run.abLists.TakeNext();
        run.steaLoadState = LoadState::Loading;
        run.waitDownloadAbNameStrIdSet.erase(item.nameStrId);
        // A bundle on the disk is quickly loaded again, so it need not take up memory until then.
        const int keepTime = WebGLLoadCache::IsUseCache() ? 0 : StealKeepTime();
        WebGLLoadUtility::StealDownload(StringPool::GetString(item.nameStrId), true, OnDownloadComplete, keepTime);
    }
}

void WebGLStealDownload::OnDownloadComplete(const std::string& bundleName, bool isSucc) {
    constexpr float pause = 0.05f;
    if (isSucc) run.stealDownloadSize += WebGLAssetBundleManifest::TryGetABSize(bundleName);
    run.nextDownloadTime = Clock::RealTime() + pause;
    run.steaLoadState = run.abLists.IsAtEnd() ? LoadState::Loaded : LoadState::WaitLoad;
    if (run.steaLoadState == LoadState::Loaded) run.abLists.DropItems();
}

void WebGLStealDownload::OnRoleLevelChange() {
    if (run.steaLoadState == LoadState::WaitLoad || run.steaLoadState == LoadState::Loading) run.abLists.UpdateWindow();
}

void WebGLStealDownload::Clear() { run = {}; }

}    // namespace client
