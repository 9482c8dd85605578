#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// Lists the packs of small images, and the screens that wait for them: the asset "uilodssetting.asset" in "misc/bundle".
class UILodsSetting final : public Object {
public:
    static void Describe();

    /// All ids are from the string pool.
    struct TemplateItem {
        std::int32_t abNameStrId = -1, assetNameStrId = -1;
        std::vector<std::int32_t> packageStrIdList;
        static void Describe();
    };

    bool isUse = false;
    // Limits for the memory of small images in MiB, by `MemoryCapacity`.
    int lowMemSizeLimit = 10, normalMemSizeLimit = 20, bigMemSizeLimit = 50;
    std::vector<std::string> stealLoadPackage;    // packs to load in the background, in this order
    std::vector<TemplateItem> templates;
    // Exceptions from the report on large images without a small version: images by the prefix of their bundle, images by bundle,
    // and templates by bundle.
    std::vector<std::string> excludeCollectRawimagePrefixList, excludeAbList, excludeTemplateAbList;
};

/// The asset "uiminlodssetting.asset" in "misc/bundle".
class UIMinLodsSetting final : public Object {
public:
    static void Describe();
    bool isUse = false;
};

}    // namespace client
