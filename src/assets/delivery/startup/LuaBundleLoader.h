#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "assets/delivery/startup/WebGLLoader.h"
#include "engine/lua/ScriptReader.h"

namespace engine::lua {
class State;
}

namespace client {

/// Loads the scripts: from the downloaded Lua packs once there are any, before that from folders. Each file of a pack can be
/// loaded only once, so that the packs can free their memory on the way from login to play.
class LuaBundleLoader final : public lua::ScriptReader {
public:
    using PackItem = std::shared_ptr<WebGLLoader::LuaAssetBundleItem>;
    using DestroyType = WebGLSharedBuffers::DestroyType;

    LuaBundleLoader();

    void SetLuaState(lua::State* state) { luaState = state; }
    bool ReadLuaFileInBundle() const;
    /// Ignored if there is a pack of that name.
    void TryAddLuaBundle(const std::string& bundleName, const PackItem& item);
    /// `require luaName`; a failure is logged.
    void RequireLuaFile(const std::string& luaName);
    /// The pack that contains the script. The script then counts as loaded: the next call names another pack.
    std::string GetAbName(const std::string& luaName);
    /// Frees the memory of scripts that have been loaded from the pack.
    void ReleaseLuaAbBuffer(const std::string& abName, DestroyType destroyType);
    void OnEnterGameScene();
    void OnExtendedListCreateSucc();
    void Update();
    /// Frees all packs. No script is found after that.
    void Dispose();

    std::optional<std::string_view> ReadFile(const std::string& name) override;

private:
    /// A pack whose scripts are known by name.
    struct KnownPack {
        const std::string& abName;
        const char* stringPool;    // the script that fills the string pool, run as soon as the pack is added; may be null
        std::optional<std::set<std::string>> names;    // that have not been loaded yet
    };

    void BuildNames();
    void TryUnloadLoginAssetBundle();
    LuaLzmaBundle* FindPack(const std::string& abName) const;

    std::map<std::string, PackItem> luabDic;
    std::array<KnownPack, 5> packs;    // in the order in which a script is looked up
    lua::State* luaState = nullptr;
    int nextCheckLoginLuaAbUnloadStateTime = 0;    // in seconds of frame time; 0: nothing to check
    bool isDisposed = false;
};

}    // namespace client
