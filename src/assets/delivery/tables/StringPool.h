#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/util/WebGLSharedBuffers.h"
#include "engine/object/Object.h"

namespace client {

/// The texts of the string pool as an asset, for a client that runs from local assets.
class WebGLStringPoolSetting final : public Object {
public:
    static void Describe();

    bool isIncludeGuidInBuild = false;
    std::vector<std::string> strings;    // by id
};

/// Texts by id. Tables and components refer to bundles, assets and GUIDs by the id of a text in the start-up configuration pack.
/// Separately, scripts can register their own texts and refer to them by id:
///     local id = StringPool.LuaStringToId("cube")    -- valid until 2000 more texts have been registered
///     SceneObjects.CreateInId(id, ...)
class StringPool {
public:
    static void Describe();

    /// Reads the section of the configuration pack: the number of texts (int32), their offsets, then the texts. Returns false if
    /// it is damaged.
    static bool ReadDataInBuffer(std::string_view section);
    static void ReadDataInSo(const WebGLStringPoolSetting& setting);

    /// Empty for an unknown id; -1 is the id of the empty text.
    static std::string GetString(std::int32_t index);

    /// -1 for an empty text.
    static std::int32_t LuaStringToId(const std::string& text);
    static std::string IdToLuaString(std::int32_t id);

    /// Removes the texts registered by scripts.
    static void Initialize();

private:
    static constexpr std::int32_t maxLuaStrCount = 2000;

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
