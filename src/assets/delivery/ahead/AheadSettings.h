#pragma once

#include <map>
#include <string>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"

namespace client {

// Assets in which authors list content to load ahead. The client does not read them at run time; its lists are in the
// configuration pack.

class WebGLStealDownloadSetting final : public Object {
public:
    struct ABItem {
        std::string name;
        int level = 0;
        LoadPriority loadPriority{};
    };
    static void Describe();

    std::vector<ABItem> abList, builtinABList;
    std::map<std::string, ABItem> abDic;
};

class WebGLStealLoadSetting final : public Object {
public:
    struct AssetItem {
        std::string assetKey;
        WebGLStealLoad::AssetType assetType{};
        LoadPriority loadPriority{};
        int level = 0;
    };
    struct ProfSexAssetGroupItem {
        int prof = 0, sex = 0;
        std::vector<AssetItem> assetItems;
    };
    static void Describe();

    bool isUseCollect = false;
    int minXinshouRoleLevel = 1, maxXinshouRoleLevel = 100;
    std::vector<AssetItem> assetList;
    std::vector<ProfSexAssetGroupItem> profSexXinshou0, builtinProfSexXinshou;
    std::map<std::string, AssetItem> assetDic;
};

/// The assets that new players see up to a certain level.
class WebGLXinshouAssets final : public Object {
public:
    struct AssetItem {
        std::string path, guid;
        bool chuangjue = false;    // seen during role creation
        int profFlag = 0, sexFlag = 0, level = 0;
    };
    static void Describe();

    bool isUseCollect = false;
    int xinshouRoleLevel = 20;
    std::vector<AssetItem> assetList;
    std::map<std::string, AssetItem> assetDic;
};

}    // namespace client
