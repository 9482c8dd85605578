#include "profiling/assets/WebGLAssetProfile.h"

#include "core/schedule/SRPTime.h"
#include "engine/base/Format.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

WebGLAssetProfile::AssetItem* WebGLAssetProfile::Find(const std::string& bundleName, const std::string& assetName) {
    auto* assets = abAssetsDic.Find(bundleName);
    return assets ? assets->Find(assetName) : nullptr;
}

void WebGLAssetProfile::OnLoadAsset(const std::string& bundleName, const std::string& assetName, Object* asset, int mem) {
    if (!isOpen) return;
    AssetItem& item = abAssetsDic[bundleName][assetName];
    if (item.loadTimes.loadCount == 0) {
        item.mem = mem;
        if (const auto* texture = As<Texture>(asset)) {
            item.assetType = AssetType::Texture;
            item.param1 = static_cast<int>(texture->GetFormat());
        } else if (const auto* mesh = As<Mesh>(asset)) {
            item.assetType = AssetType::Mesh;
            item.param1 = mesh->GetIndexCount(0) / 3;
        }
    }
    item.loadTimes.Begin(SRPTime::GetFrameTime());
}

void WebGLAssetProfile::OnUseAsset(const std::string& bundleName, const std::string& assetName) {
    if (!isOpen) return;
    if (AssetItem* item = Find(bundleName, assetName)) ++item->useCount;
}

void WebGLAssetProfile::OnUnloadAsset(const std::string& bundleName, const std::string& assetName) {
    if (!isOpen) return;
    if (AssetItem* item = Find(bundleName, assetName)) item->loadTimes.End(SRPTime::GetFrameTime());
}

std::string WebGLAssetProfile::MakeTable() {
    const float now = SRPTime::GetFrameTime();
    std::string table = "Name, AssetBundle, Mem(kb), Format, Triangle, LoadCount, ExistTime(s), UseCount, Active\n";
    for (const auto& [bundleName, assets] : abAssetsDic) {
        for (const auto& [assetName, item] : assets) {
            const bool isTexture = item.assetType == AssetType::Texture, isMesh = item.assetType == AssetType::Mesh;
            table += Format("{0}, {1}, {2}, {3}, {4}, {5}, {6:0.0}, {7}, {8}\n", InCell(assetName), InCell(bundleName),
                            isTexture || isMesh ? Format("{0:0.0}", ToKb(item.mem)) : "-",
                            isTexture ? ToText(static_cast<TextureFormat>(item.param1)) : "-", isMesh ? ToText(item.param1) : "-",
                            item.loadTimes.loadCount, item.loadTimes.GetAverage(now), item.useCount, item.loadTimes.IsActive());
        }
    }
    return table;
}

}    // namespace client
