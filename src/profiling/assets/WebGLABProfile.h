#pragma once

#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"
#include "profiling/assets/LoadTimes.h"

namespace client {

/// Records for each bundle in the cache how often it was loaded and used, and how long it stayed.
class WebGLABProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLABProfile;
    WebGLABProfile() : TableProfile("ab.csv", "【Res-AssetBundle】") {}

    void OnCacheAssetBundle(const std::string& bundleName, int size);
    void OnUseBundle(const std::string& bundleName);
    void OnUnloadAssetBundle(const std::string& bundleName);

    std::string MakeTable() override;

private:
    struct ABItem {
        int size = 0;    // bytes, at the first load
        int useCount = 0;
        LoadTimes loadTimes;
    };
    OrderedMap<std::string, ABItem> abDic;    // by bundle
};

}    // namespace client
