#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "core/Client.h"

namespace client {

/// Renames classes and members for scripts. Each content build has its own table of names.
class WebGLLuaConfuse {
public:
    /// Reads the section of the start-up configuration pack. Returns false if it is damaged.
    static bool ReadDataInBuffer(std::string_view section);
    static std::string TryGetNewName(const std::string& oldName);

    static bool& isReadLuaInAssetBundle;
    static bool& isOpenProfile;

private:
    using Names = std::unordered_map<std::string, std::string>;

    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
