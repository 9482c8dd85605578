#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "profiling/TableProfile.h"

namespace client {

/// Lists the downloads in the order in which they began, with the events of the game and the unpacked packs between them.
class WebGLDownloadProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLDownloadProfile;
    WebGLDownloadProfile() : TableProfile("download.csv", "【Download】") {}

    /// `name` is a bundle name or a URL. Only the first request of a name counts, and its first completion.
    void OnDownloadStart(const std::string& name, int waitFrameInQueue, LoadPriority loadPriority);
    void OnDownloadComplete(const std::string& name, int byteSize);
    /// Adds one row for each pack, with the size of the first bundle unpacked from it.
    void OnUnCompressLzma(const std::string& lzmaName, const std::string& name, int byteSize);
    void AddEventName(const std::string& eventName) override;

    /// A URL without the address of the content server.
    static std::string GetShortName(const std::string& name);

    std::string MakeTable() override;

private:
    enum class RecordType { Download, Event, Lzma };
    struct DownloadItem {
        RecordType recordType;
        std::string name;
        float reqDownloadTime;
        int roleLevel;
        int size = 0;    // bytes
        LoadPriority loadPriority{};
        int waitFrameInQueue = 0;
        float costTime = 0;
        int count = 0;    // completions
    };
    DownloadItem& Add(RecordType recordType, const std::string& name);

    std::vector<DownloadItem> downloadList;
    std::unordered_map<std::string, std::size_t> downloadDic;    // the index of each download in the list
    std::unordered_set<std::string> eventSet, reportSet;         // events and packs that already have a row
};

}    // namespace client
