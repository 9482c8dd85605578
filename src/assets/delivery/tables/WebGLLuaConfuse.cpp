#include "assets/delivery/tables/WebGLLuaConfuse.h"

#include "engine/base/ByteReader.h"

namespace client {

/// State that outlives a restart.
struct WebGLLuaConfuse::Lasting {
    bool isReadLuaInAssetBundle = true;
    bool isOpenProfile = false;
    Names oldNewDic, oldNewInProfileDic;
};

WebGLLuaConfuse::Lasting WebGLLuaConfuse::lasting;
bool& WebGLLuaConfuse::isReadLuaInAssetBundle = lasting.isReadLuaInAssetBundle;
bool& WebGLLuaConfuse::isOpenProfile = lasting.isOpenProfile;

bool WebGLLuaConfuse::ReadDataInBuffer(std::string_view section) {
    // A pair with this text twice separates the normal names from those of profile mode.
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
    lasting.oldNewDic = std::move(names);
    lasting.oldNewInProfileDic = std::move(profileNames);
    return true;
}

std::string WebGLLuaConfuse::TryGetNewName(const std::string& oldName) {
    if (!lasting.isReadLuaInAssetBundle) return oldName;
    const Names& names = lasting.isOpenProfile ? lasting.oldNewInProfileDic : lasting.oldNewDic;
    const auto found = names.find(oldName);
    return found == names.end() ? oldName : found->second;
}

}    // namespace client
