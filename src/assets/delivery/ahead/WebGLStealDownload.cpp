#include "assets/delivery/ahead/WebGLStealDownload.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "engine/base/Clock.h"
#include "render/kernel/SystemInfos.h"

namespace client {

bool WebGLStealDownload::ReadDataInBuffer(std::string_view section, int settingId) {
    return abLists.Read(section, settingId, 8, [](ByteReader& reader) {
        const auto nameStrId = reader.Read<std::int32_t>();
        return LoadAbItem{nameStrId, reader.Read<std::int32_t>()};
    });
}

void WebGLStealDownload::StartStealXinshou() {
    if (steaLoadState != LoadState::None || !SystemInfos::s_isAssetBundle || !abLists.Start()) return;
    steaLoadState = LoadState::WaitLoad;
    for (std::size_t i = abLists.next; i < abLists.GetItems().size(); ++i)
        waitDownloadAbNameStrIdSet.insert(abLists.GetItems()[i].nameStrId);
}

void WebGLStealDownload::Update() {
    if (Clock::RealTime() < nextDownloadTime) return;
    // A bundle that is there already ends inside the call, and the next one follows at once.
    while (steaLoadState == LoadState::WaitLoad && abLists.HasNext()) {
        const LoadAbItem item = abLists.TakeNext();
        steaLoadState = LoadState::Loading;
        waitDownloadAbNameStrIdSet.erase(item.nameStrId);
        WebGLLoadUtility::StealDownload(StringPool::GetString(item.nameStrId), true, OnDownloadComplete, StealKeepTime());
    }
}

void WebGLStealDownload::OnDownloadComplete(const std::string& bundleName, bool isSucc) {
    constexpr float pause = 0.05f;
    if (isSucc) stealDownloadSize += WebGLAssetBundleManifest::TryGetABSize(bundleName);
    nextDownloadTime = Clock::RealTime() + pause;
    steaLoadState = abLists.IsAtEnd() ? LoadState::Loaded : LoadState::WaitLoad;
    if (steaLoadState == LoadState::Loaded) abLists.DropItems();
}

void WebGLStealDownload::OnRoleLevelChange() {
    if (steaLoadState == LoadState::WaitLoad || steaLoadState == LoadState::Loading) abLists.UpdateWindow();
}

void WebGLStealDownload::Clear() {
    abLists = {};
    steaLoadState = LoadState::None;
    nextDownloadTime = 0;
    stealDownloadSize = 0;
    waitDownloadAbNameStrIdSet.clear();
}

}    // namespace client
