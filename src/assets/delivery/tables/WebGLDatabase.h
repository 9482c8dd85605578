#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Finds the bundle and the name of an asset by its GUID. Components in templates refer to assets by the string id of the GUID.
///     std::string bundle, asset;
///     if (WebGLDatabase::GuidToPath(guidStrId, bundle, asset)) ...
class WebGLDatabase {
public:
    /// Reads the section of the start-up configuration pack. Returns false if it is damaged.
    static bool ReadDataInBuffer(std::string_view section);
    /// Returns false and two empty texts for an unknown GUID, which is logged once.
    static bool GuidToPath(std::int32_t guidStrId, std::string& abName, std::string& assetName);

private:
    struct AssetItem {
        std::int32_t guidStrId, bundleNameId, assetNameId;
    };

    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
