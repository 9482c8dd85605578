#include "profiling/assets/WebGLDownloadProfile.h"

#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Format.h"
#include "engine/base/ParseNumber.h"

namespace client {
namespace {

bool IsLocalFile(const std::string& name) { return name.starts_with("file://"); }

/// Removes the number at the end of some pack names.
std::string WithoutNumber(const std::string& lzmaName) {
    constexpr std::size_t length = 16;
    const std::size_t last = lzmaName.rfind('_');
    const bool hasNumber =
        last != std::string::npos && lzmaName.size() - last - 1 == length && ParseNumber<std::int32_t>(lzmaName.substr(last + 1));
    return hasNumber ? lzmaName.substr(0, last) : lzmaName;
}

}    // namespace

std::string WebGLDownloadProfile::GetShortName(const std::string& name) {
    const std::string path = name.starts_with("http") ? WebGLUpdateUrl::PathBelowBase(name) : "";
    return path.empty() ? name : path;
}

WebGLDownloadProfile::DownloadItem& WebGLDownloadProfile::Add(RecordType recordType, const std::string& name) {
    return downloadList.emplace_back(DownloadItem{recordType, name, SRPTime::GetFrameTime(), WebGLGameEngineEvent::roleLevel});
}

void WebGLDownloadProfile::OnDownloadStart(const std::string& name, int waitFrameInQueue, LoadPriority loadPriority) {
    if (!isOpen || IsLocalFile(name)) return;
    const std::string shortName = GetShortName(name);
    if (shortName.starts_with("lzma") || !downloadDic.try_emplace(shortName, downloadList.size()).second) return;
    DownloadItem& item = Add(RecordType::Download, shortName);
    item.waitFrameInQueue = waitFrameInQueue;
    item.loadPriority = loadPriority;
}

void WebGLDownloadProfile::OnDownloadComplete(const std::string& name, int byteSize) {
    if (!isOpen || IsLocalFile(name)) return;
    const auto found = downloadDic.find(GetShortName(name));
    if (found == downloadDic.end()) return;
    DownloadItem& item = downloadList[found->second];
    if (++item.count > 1) return;
    item.costTime = SRPTime::GetFrameTime() - item.reqDownloadTime;
    item.size = byteSize;
}

void WebGLDownloadProfile::OnUnCompressLzma(const std::string& lzmaName, const std::string& /*name*/, int byteSize) {
    if (!isOpen) return;
    const std::string packName = WithoutNumber(lzmaName);
    if (reportSet.insert(packName).second) Add(RecordType::Lzma, packName).size = byteSize;
}

void WebGLDownloadProfile::AddEventName(const std::string& eventName) {
    if (isOpen && eventSet.insert(eventName).second) Add(RecordType::Event, Format("【Event】{0}", eventName));
}

std::string WebGLDownloadProfile::MakeTable() {
    std::string table = "Index, Name, Time(s), CostTime(s), WaitFrameInQueue, Size(kb), Priority, RoleLevel, Count\n";
    for (std::size_t i = 0; i < downloadList.size(); ++i) {
        const DownloadItem& item = downloadList[i];
        const bool isDownload = item.recordType == RecordType::Download, isEvent = item.recordType == RecordType::Event;
        const auto ofDownload = [&](std::string text) { return isDownload ? std::move(text) : "-"; };
        table += Format("{0}, {1}, {2:0.000}, {3}, {4}, {5}, {6}, Lv.{7}, {8}\n", i, InCell(item.name), item.reqDownloadTime,
                        ofDownload(Format("{0:0.000}", item.costTime)), ofDownload(ToText(item.waitFrameInQueue)),
                        isEvent ? "-" : Format("{0:0.0}", ToKb(item.size)), ofDownload(ToText(item.loadPriority)), item.roleLevel,
                        ofDownload(ToText(item.count)));
    }
    return table;
}

}    // namespace client
