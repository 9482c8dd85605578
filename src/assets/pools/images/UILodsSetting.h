#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// Which packs of small pictures there are, and which screens wait for them: the asset "uilodssetting.asset" of "misc/bundle".
class UILodsSetting final : public Object {
public:
    static void Describe();

    /// All are ids of the string pool.
    struct TemplateItem {
        std::int32_t abNameStrId = -1, assetNameStrId = -1;
        std::vector<std::int32_t> packageStrIdList;
        static void Describe();
    };

    bool isUse = false;
    // MiB that the small pictures may take, by what the device can hold.
    int lowMemSizeLimit = 10, normalMemSizeLimit = 20, bigMemSizeLimit = 50;
    std::vector<std::string> stealLoadPackage;    // packs that are fetched in the background, in this order
    std::vector<TemplateItem> templates;
    // What is left out of the report about large pictures that have no small version: pictures by how their bundles' names
    // begin, pictures by bundle, and templates by bundle.
    std::vector<std::string> excludeCollectRawimagePrefixList, excludeAbList, excludeTemplateAbList;
};

/// The asset "uiminlodssetting.asset" of "misc/bundle".
class UIMinLodsSetting final : public Object {
public:
    static void Describe();
    bool isUse = false;
};

}    // namespace client
