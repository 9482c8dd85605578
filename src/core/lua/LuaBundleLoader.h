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

/// Finds the scripts: in the downloaded Lua packs once there are any, before that in folders. Each file of a pack is served
/// once, so that the packs can give their memory back while the game goes from login to play.
class LuaBundleLoader final : public lua::ScriptReader {
public:
    using PackItem = std::shared_ptr<WebGLLoader::LuaAssetBundleItem>;
    using DestroyType = WebGLSharedBuffers::DestroyType;

    LuaBundleLoader();

    void SetLuaState(lua::State* state) { luaState = state; }
    bool ReadLuaFileInBundle() const;
    /// The first pack of a name stays.
    void TryAddLuaBundle(const std::string& bundleName, const PackItem& item);
    /// `require luaName`; a failure is logged.
    void RequireLuaFile(const std::string& luaName);
    /// The pack that serves the script next.
    std::string GetAbName(const std::string& luaName);
    /// Gives back what the pack holds of scripts that have been read.
    void ReleaseLuaAbBuffer(const std::string& abName, DestroyType destroyType);
    void OnEnterGameScene();
    void OnExtendedListCreateSucc();
    void Update();
    /// No script is found from now on.
    void Dispose();

    std::optional<std::string_view> ReadFile(const std::string& name) override;

private:
    /// A pack whose scripts are known by name.
    struct KnownPack {
        const std::string& abName;
        const char* stringPool;    // the script that fills the string pool, required as soon as the pack is there
        std::optional<std::set<std::string>> names;    // still to be served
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
