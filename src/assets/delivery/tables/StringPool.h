#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "assets/delivery/packs/WebGLSharedBuffers.h"
#include "engine/object/Object.h"

namespace client {

/// The texts of the string pool as an asset, for a client that runs from its local assets.
class WebGLStringPoolSetting final : public Object {
public:
    static void Describe();

    bool isIncludeGuidInBuild = false;
    std::vector<std::string> strings;    // by id
};

/// Texts by number. Tables and components name bundles, assets and guids by the id of a text that the start-up
/// configuration pack brings. Beside that, scripts hand over texts of their own and then speak of them by number:
///     local id = StringPool.LuaStringToId("cube")    -- good until 2000 more have been handed over
///     SceneObjects.CreateInId(id, ...)
class StringPool {
public:
    static void Describe();

    /// Reads the section of the configuration pack: int32 count, then the table of offsets and texts. False when it is broken.
    static bool ReadDataInBuffer(std::string_view section);
    static void ReadDataInSo(const WebGLStringPoolSetting& setting);

    /// Empty for an id that is not there; -1 stands for the empty text.
    static std::string GetString(std::int32_t index);

    /// -1 for an empty text.
    static std::int32_t LuaStringToId(const std::string& text);
    static std::string IdToLuaString(std::int32_t id);

    /// Forgets the texts of the scripts.
    static void Initialize();

private:
    static constexpr std::int32_t maxLuaStrCount = 2000;

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
