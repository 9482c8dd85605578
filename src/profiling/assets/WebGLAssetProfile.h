#pragma once

#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"
#include "profiling/assets/LoadTimes.h"

namespace engine {
class Object;
}

namespace client {

/// Records the loaded assets: their kind and memory, how often they are used, and how long they stay.
class WebGLAssetProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLAssetProfile;
    WebGLAssetProfile() : TableProfile("asset.csv", "【Res-Asset】") {}

    void OnLoadAsset(const std::string& bundleName, const std::string& assetName, Object* asset, int mem);
    void OnUseAsset(const std::string& bundleName, const std::string& assetName);
    void OnUnloadAsset(const std::string& bundleName, const std::string& assetName);

    std::string MakeTable() override;

private:
    enum class AssetType { Unknown, Texture, Mesh };
    struct AssetItem {
        // Taken at the first load.
        int mem = 0;    // bytes, estimated
        AssetType assetType = AssetType::Unknown;
        int param1 = 0;    // the format of a texture, the triangles of a mesh

        int useCount = 0;
        LoadTimes loadTimes;
    };
    AssetItem* Find(const std::string& bundleName, const std::string& assetName);

    OrderedMap<std::string, OrderedMap<std::string, AssetItem>> abAssetsDic;    // by bundle and asset
};

}    // namespace client
