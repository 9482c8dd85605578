#pragma once

#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"
#include "profiling/assets/Stays.h"

namespace client {

/// Follows the bundles through their cache: how often each came in and was taken, and how long it stayed.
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
        int size = 0;    // bytes, when it came first
        int useCount = 0;
        Stays stays;
    };
    OrderedMap<std::string, ABItem> abDic;    // by bundle
};

}    // namespace client
