#include "assets/delivery/tables/WebGLDatabase.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "assets/delivery/tables/StringPool.h"
#include "engine/base/ByteReader.h"
#include "engine/base/Log.h"

namespace client {

/// State that outlives a restart.
struct WebGLDatabase::Lasting {
    std::vector<AssetItem> assets;    // sorted by GUID id
    std::unordered_set<std::int32_t> errorGuidCache;
};

WebGLDatabase::Lasting WebGLDatabase::lasting;

bool WebGLDatabase::ReadDataInBuffer(std::string_view section) {
    ByteReader reader(section);
    reader.Read<std::int32_t>();    // skip the count; the records fill the rest of the section
    if (!reader.IsGood() || reader.Remaining() % sizeof(AssetItem) != 0) return false;
    std::vector<AssetItem> items(reader.Remaining() / sizeof(AssetItem));
    const std::string_view records = reader.ReadBytes(static_cast<std::int64_t>(reader.Remaining()));
    records.copy(reinterpret_cast<char*>(items.data()), records.size());

    const auto isBefore = [](const AssetItem& a, const AssetItem& b) { return a.guidStrId < b.guidStrId; };
    const auto isSame = [](const AssetItem& a, const AssetItem& b) { return a.guidStrId == b.guidStrId; };
    if (!std::is_sorted(items.begin(), items.end(), isBefore)) std::stable_sort(items.begin(), items.end(), isBefore);
    items.erase(std::unique(items.begin(), items.end(), isSame), items.end());    // keeps the first record of each GUID
    lasting.assets = std::move(items);
    return true;
}

bool WebGLDatabase::GuidToPath(std::int32_t guidStrId, std::string& abName, std::string& assetName) {
    const auto found = std::lower_bound(lasting.assets.begin(), lasting.assets.end(), guidStrId,
                                        [](const AssetItem& item, std::int32_t id) { return item.guidStrId < id; });
    if (found != lasting.assets.end() && found->guidStrId == guidStrId) {
        abName = StringPool::GetString(found->bundleNameId);
        assetName = StringPool::GetString(found->assetNameId);
        return true;
    }
    abName.clear();
    assetName.clear();
    if (lasting.errorGuidCache.insert(guidStrId).second)
        Log::Error("[WebGLAssetDatabase] GuidToPath 失败，database找不到对应的guid, {0}, {1}", guidStrId,
                   StringPool::GetString(guidStrId));
    return false;
}

}    // namespace client
