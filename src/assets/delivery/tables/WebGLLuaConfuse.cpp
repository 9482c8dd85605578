#include "assets/delivery/tables/WebGLLuaConfuse.h"

#include "engine/base/ByteReader.h"

namespace client {

bool WebGLLuaConfuse::ReadDataInBuffer(std::string_view section) {
    // A pair of this text ends the normal names; those of the profile mode follow.
    constexpr std::string_view openProfileConfuseSplitFlag = "----openprofile----";
    Names names, profileNames;
    Names* current = &names;
    ByteReader reader(section);
    while (!reader.IsAtEnd()) {
        const std::string_view oldName = reader.ReadBytes(reader.Read<std::int16_t>());
        const std::string_view newName = reader.ReadBytes(reader.Read<std::int16_t>());
        if (!reader.IsGood()) return false;
        if (oldName == openProfileConfuseSplitFlag && newName == openProfileConfuseSplitFlag)
            current = &profileNames;
        else
            current->try_emplace(std::string(oldName), newName);
    }
    oldNewDic = std::move(names);
    oldNewInProfileDic = std::move(profileNames);
    return true;
}

std::string WebGLLuaConfuse::TryGetNewName(const std::string& oldName) {
    if (!isReadLuaInAssetBundle) return oldName;
    const Names& names = isOpenProfile ? oldNewInProfileDic : oldNewDic;
    const auto found = names.find(oldName);
    return found == names.end() ? oldName : found->second;
}

}    // namespace client
