#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "profiling/TableProfile.h"

namespace client {

/// Lists the assets in the order in which they were asked for, with the events of the game between them.
class WebGLLoadProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLLoadProfile;
    WebGLLoadProfile() : TableProfile("load.csv", "【Load】") {}

    /// Only the first request of an asset counts, and its first completion.
    void OnLoadStart(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority, bool isAsync);
    /// The frames spent waiting for the bundle, and then for the load itself.
    void OnLoadComplete(const std::string& bundleName, const std::string& assetName, int waitDownloadFrame, int waitLoadFrame);
    void ChangeLoadPriority(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority);
    void AddEventName(const std::string& eventName) override;

    std::string MakeTable() override;

private:
    enum class RecordType { LoadAsset, Event };
    struct LoadItem {
        RecordType recordType;
        std::string bundleName, assetName;    // an event has only an `assetName`
        float time;
        int roleLevel;
        LoadPriority loadPriority{};
        bool isAsync = false;
        int waitDownloadFrame = 0, waitLoadFrame = 0;
        int count = 0;    // completions
    };
    LoadItem& Add(RecordType recordType, const std::string& bundleName, const std::string& assetName);
    LoadItem* Find(const std::string& bundleName, const std::string& assetName);

    std::vector<LoadItem> loadList;
    std::unordered_map<std::string, std::unordered_map<std::string, std::size_t>> abAssetLoadDic;    // indices in the list
    std::unordered_set<std::string> eventSet;    // events that already have a row
};

}    // namespace client
