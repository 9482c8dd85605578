#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Where each asset lies: components on templates name assets by the string id of a guid.
///     std::string bundle, asset;
///     if (WebGLDatabase::GuidToPath(guidStrId, bundle, asset)) ...
class WebGLDatabase {
public:
    /// The section of the start-up configuration pack. False when it is broken.
    static bool ReadDataInBuffer(std::string_view section);
    /// False and two empty texts for an unknown guid, which is logged once.
    static bool GuidToPath(std::int32_t guidStrId, std::string& abName, std::string& assetName);

private:
    struct AssetItem {
        std::int32_t guidStrId, bundleNameId, assetNameId;
    };

    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
