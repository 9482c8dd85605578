#pragma once

#include <cstdint>
#include <string>

#include "core/Client.h"

namespace client {

/// Names an asset in a bundle. Content files hold it as a record.
struct AssetID {
    static void Describe();

    std::string bundleName;
    std::string assetName;
    std::string assetGUID{};    // the content editor's id of the asset; does not count in comparisons

    bool IsEmpty() const { return bundleName.empty() || assetName.empty(); }
    std::string ToString() const { return bundleName + ": " + assetName; }
    std::int32_t GetHashCode() const;
    friend bool operator==(const AssetID& a, const AssetID& b) {
        return a.bundleName == b.bundleName && a.assetName == b.assetName;
    }
};

}    // namespace client
