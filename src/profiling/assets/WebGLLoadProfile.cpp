#include "profiling/assets/WebGLLoadProfile.h"

#include "core/WebGLGameEngineEvent.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Format.h"

namespace client {

WebGLLoadProfile::LoadItem& WebGLLoadProfile::Add(RecordType recordType, const std::string& bundleName,
                                                  const std::string& assetName) {
    return loadList.emplace_back(
        LoadItem{recordType, bundleName, assetName, SRPTime::GetFrameTime(), WebGLGameEngineEvent::roleLevel});
}

WebGLLoadProfile::LoadItem* WebGLLoadProfile::Find(const std::string& bundleName, const std::string& assetName) {
    const auto assets = abAssetLoadDic.find(bundleName);
    if (assets == abAssetLoadDic.end()) return nullptr;
    const auto place = assets->second.find(assetName);
    return place == assets->second.end() ? nullptr : &loadList[place->second];
}

void WebGLLoadProfile::OnLoadStart(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                                   bool isAsync) {
    if (!isOpen || !abAssetLoadDic[bundleName].try_emplace(assetName, loadList.size()).second) return;
    LoadItem& item = Add(RecordType::LoadAsset, bundleName, assetName);
    item.loadPriority = loadPriority;
    item.isAsync = isAsync;
}

void WebGLLoadProfile::OnLoadComplete(const std::string& bundleName, const std::string& assetName, int waitDownloadFrame,
                                      int waitLoadFrame) {
    LoadItem* item = isOpen ? Find(bundleName, assetName) : nullptr;
    if (!item || ++item->count > 1) return;
    item->waitDownloadFrame = waitDownloadFrame;
    item->waitLoadFrame = waitLoadFrame;
}

void WebGLLoadProfile::ChangeLoadPriority(const std::string& bundleName, const std::string& assetName,
                                          LoadPriority loadPriority) {
    LoadItem* item = isOpen ? Find(bundleName, assetName) : nullptr;
    if (item && item->count == 0) item->loadPriority = loadPriority;
}

void WebGLLoadProfile::AddEventName(const std::string& eventName) {
    if (isOpen && eventSet.insert(eventName).second) Add(RecordType::Event, "", Format("【Event】{0}", eventName));
}

std::string WebGLLoadProfile::MakeTable() {
    std::string table =
        "Index, Name, AssetBundle, Time(s), WaitDownloadFrame, WaitLoadFrame, Async, Priority, RoleLevel, Count\n";
    for (std::size_t i = 0; i < loadList.size(); ++i) {
        const LoadItem& item = loadList[i];
        const auto ofAsset = [&](std::string text) { return item.recordType == RecordType::LoadAsset ? std::move(text) : "-"; };
        table += Format("{0}, {1}, {2}, {3:0.000}, {4}, {5}, {6}, {7}, Lv.{8}, {9}\n", i, InCell(item.assetName),
                        ofAsset(InCell(item.bundleName)), item.time, ofAsset(ToText(item.waitDownloadFrame)),
                        ofAsset(ToText(item.waitLoadFrame)), ofAsset(ToText(item.isAsync)), ofAsset(ToText(item.loadPriority)),
                        item.roleLevel, ofAsset(ToText(item.count)));
    }
    return table;
}

}    // namespace client
