#include "assets/delivery/ahead/AheadSettings.h"

#include "engine/object/Describe.h"

namespace client {

void WebGLStealDownloadSetting::Describe() {
    Description<ABItem>("WebGLStealDownloadSetting.ABItem")
        .Stored("name", &ABItem::name)
        .Stored("level", &ABItem::level)
        .Stored("loadPriority", &ABItem::loadPriority);
    Description<WebGLStealDownloadSetting>("WebGLStealDownloadSetting")
        .Base<Object>()
        .Stored("abList", &WebGLStealDownloadSetting::abList)
        .Stored("builtinABList", &WebGLStealDownloadSetting::builtinABList)
        .Stored("abDic", &WebGLStealDownloadSetting::abDic);
}

void WebGLStealLoadSetting::Describe() {
    using Type = WebGLStealLoad::AssetType;
    DescribeEnum<Type>("WebGLStealLoad.AssetType", {{"Unknown", Type::Unknown},
                                                    {"Texture", Type::Texture},
                                                    {"Mesh", Type::Mesh},
                                                    {"SceneObject", Type::SceneObject},
                                                    {"AnimClip", Type::AnimClip},
                                                    {"SpriteAtlas", Type::SpriteAtlas}});
    Description<AssetItem>("WebGLStealLoadSetting.AssetItem")
        .Stored("assetKey", &AssetItem::assetKey)
        .Stored("assetType", &AssetItem::assetType)
        .Stored("loadPriority", &AssetItem::loadPriority)
        .Stored("level", &AssetItem::level);
    Description<ProfSexAssetGroupItem>("WebGLStealLoadSetting.ProfSexAssetGroupItem")
        .Stored("prof", &ProfSexAssetGroupItem::prof)
        .Stored("sex", &ProfSexAssetGroupItem::sex)
        .Stored("assetItems", &ProfSexAssetGroupItem::assetItems);
    Description<WebGLStealLoadSetting>("WebGLStealLoadSetting")
        .Base<Object>()
        .Stored("isUseCollect", &WebGLStealLoadSetting::isUseCollect)
        .Stored("minXinshouRoleLevel", &WebGLStealLoadSetting::minXinshouRoleLevel)
        .Stored("maxXinshouRoleLevel", &WebGLStealLoadSetting::maxXinshouRoleLevel)
        .Stored("assetList", &WebGLStealLoadSetting::assetList)
        .Stored("profSexXinshou0", &WebGLStealLoadSetting::profSexXinshou0)
        .Stored("builtinProfSexXinshou", &WebGLStealLoadSetting::builtinProfSexXinshou)
        .Stored("assetDic", &WebGLStealLoadSetting::assetDic);
}

void WebGLXinshouAssets::Describe() {
    Description<AssetItem>("WebGLXinshouAssets.AssetItem")
        .Stored("path", &AssetItem::path)
        .Stored("guid", &AssetItem::guid)
        .Stored("chuangjue", &AssetItem::chuangjue)
        .Stored("profFlag", &AssetItem::profFlag)
        .Stored("sexFlag", &AssetItem::sexFlag)
        .Stored("level", &AssetItem::level);
    Description<WebGLXinshouAssets>("WebGLXinshouAssets")
        .Base<Object>()
        .Stored("isUseCollect", &WebGLXinshouAssets::isUseCollect)
        .Stored("xinshouRoleLevel", &WebGLXinshouAssets::xinshouRoleLevel)
        .Stored("assetList", &WebGLXinshouAssets::assetList)
        .Stored("assetDic", &WebGLXinshouAssets::assetDic);
}

}    // namespace client
