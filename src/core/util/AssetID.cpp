#include "core/util/AssetID.h"

#include "engine/object/Describe.h"

namespace client {

void AssetID::Describe() {
    Description<AssetID>("Zolten.AssetID")
        .Stored("bundleName", &AssetID::bundleName)
        .Stored("assetName", &AssetID::assetName)
        .Stored("assetGUID", &AssetID::assetGUID)
        .StaticProperty("Empty", [] { return AssetID(); })
        .Variable("BundleName", &AssetID::bundleName)
        .Variable("AssetName", &AssetID::assetName)
        .Property("IsEmpty", &AssetID::IsEmpty)
        .Method("ToString", &AssetID::ToString)
        .Method("Equals", [](AssetID& self, const AssetID& other) { return self == other; })
        .Method("GetHashCode", &AssetID::GetHashCode)
        .Operator("__tostring", [](const AssetID& id) { return id.ToString(); })
        .Operator("__eq", [](const AssetID& a, const AssetID& b) { return a == b; });
}

std::int32_t AssetID::GetHashCode() const {
    const auto hashOf = [](const std::string& text) { return static_cast<std::uint32_t>(std::hash<std::string>()(text)); };
    return static_cast<std::int32_t>(hashOf(bundleName) * 397u ^ hashOf(assetName));
}

}    // namespace client
