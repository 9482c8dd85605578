#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "core/Client.h"

namespace client {

/// The names under which scripts know what the client shows them: each content build brings its own replacements.
class WebGLLuaConfuse {
public:
    /// The section of the start-up configuration pack. False when it is broken.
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
