#include "assets/delivery/startup/LuaBundleLoader.h"

#include "assets/delivery/packs/WebGLLuaLzmaBundles.h"
#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "core/host/SystemInfos.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/lua/State.h"

namespace client {
namespace {

constexpr int secondsUntilLoginPackIsGone = 30;

/// "lib/startup.lua" has the name "startup" in a pack.
std::string LuaNameOf(const std::string& fileName) {
    const std::string name = fileName.substr(fileName.rfind('/') + 1);
    return ToLower(name.substr(0, name.find('.')));
}

}    // namespace

LuaBundleLoader::LuaBundleLoader()
    : packs{{{WebGLLoader::loginLuaName, "login_strpool", {}},
             {WebGLLoader::xinshouLuaName, "xinshou_strpool", {}},
             {WebGLLoader::gameCfgLuaName, nullptr, {}},
             {WebGLLoader::gameLuaName, nullptr, {}},
             {WebGLLoader::miscLuaName, "game_strpool", {}}}} {
    WebGLLuaConfuse::isReadLuaInAssetBundle = true;
}

bool LuaBundleLoader::ReadLuaFileInBundle() const { return SystemInfos::s_isAssetBundle; }

LuaLzmaBundle* LuaBundleLoader::FindPack(const std::string& abName) const {
    const auto item = luabDic.find(abName);
    return item == luabDic.end() ? nullptr : item->second->lzmaBundle.get();
}

void LuaBundleLoader::TryAddLuaBundle(const std::string& bundleName, const PackItem& item) {
    if (isDisposed) return;
    luabDic.emplace(bundleName, item);
    BuildNames();
}

void LuaBundleLoader::BuildNames() {
    for (KnownPack& pack : packs) {
        LuaLzmaBundle* bundle = pack.names ? nullptr : FindPack(pack.abName);
        if (!bundle) continue;
        const std::vector<std::string>& names = bundle->GetAllAssetNames();
        pack.names.emplace(names.begin(), names.end());
        if (pack.stringPool && ReadLuaFileInBundle()) RequireLuaFile(pack.stringPool);
    }
}

void LuaBundleLoader::RequireLuaFile(const std::string& luaName) {
    if (luaState) Guarded("[LuaBundleLoader] RequireLuaFile", [&] { luaState->Require(luaName); });
}

std::string LuaBundleLoader::GetAbName(const std::string& luaName) {
    BuildNames();
    for (KnownPack& pack : packs)
        if (pack.names && pack.names->erase(luaName) > 0) return pack.abName;
    return "lua/" + luaName.substr(0, 1);
}

std::optional<std::string_view> LuaBundleLoader::ReadFile(const std::string& name) {
    if (isDisposed) return std::nullopt;
    if (!ReadLuaFileInBundle() || luabDic.empty()) return ScriptReader::ReadFile(name);
    if (!packs.front().names) {
        Log::Error("[LuaBundleLoader] BigBug,  loginAB还没有初始完毕？不符合预期， {0}", name);
        return ScriptReader::ReadFile(name);
    }
    const std::string luaName = LuaNameOf(name), abName = GetAbName(luaName);
    if (LuaLzmaBundle* bundle = FindPack(abName)) return bundle->LoadLuaBytes(luaName);
    Log::Error(luabDic.contains(abName) ? "[LuaBundleLoader] ReadFile, AB已被释放，无法再请求加载 {0} , {1},  {2}"
                                        : "[LuaBundleLoader] ReadFile, 不存在luaAbItem {0} , {1}, {2}",
               name, abName, luaName);
    return std::nullopt;
}

void LuaBundleLoader::ReleaseLuaAbBuffer(const std::string& abName, DestroyType destroyType) {
    if (!ReadLuaFileInBundle()) return;
    if (LuaLzmaBundle* bundle = FindPack(abName))
        bundle->ReleaseLoadedBuffer(destroyType);
    else
        Log::Error("[LuaBundleLoader] ClearLoadBuffer, 不存在luaAbItem {0}", abName);
}

void LuaBundleLoader::TryUnloadLoginAssetBundle() {
    const auto login = luabDic.find(WebGLLoader::loginLuaName);
    if (login == luabDic.end()) return;
    login->second->Dispose(DestroyType::Immediate);
    luabDic.erase(login);
}

void LuaBundleLoader::OnEnterGameScene() {
    TryUnloadLoginAssetBundle();
    nextCheckLoginLuaAbUnloadStateTime = static_cast<int>(SRPTime::GetFrameTime()) + secondsUntilLoginPackIsGone;
}

void LuaBundleLoader::OnExtendedListCreateSucc() { ReleaseLuaAbBuffer(WebGLLoader::gameLuaName, DestroyType::Immediate); }

void LuaBundleLoader::Update() {
    if (nextCheckLoginLuaAbUnloadStateTime >= 1 && SRPTime::GetFrameTime() >= nextCheckLoginLuaAbUnloadStateTime &&
        ReadLuaFileInBundle()) {
        nextCheckLoginLuaAbUnloadStateTime = 0;
        if (luabDic.contains(WebGLLoader::loginLuaName))
            Log::Error("[LuaBundleLoader] 优化失效, 没有释放掉loginLuaAb，将占用额外内存, 请重新收集, {0}",
                       WebGLLoader::loginLuaName);
    }
    for (const auto& [name, item] : luabDic)
        if (item->lzmaBundle) item->lzmaBundle->TryCompactionBuffer();
}

void LuaBundleLoader::Dispose() {
    isDisposed = true;
    for (const auto& [name, item] : luabDic) item->Dispose(DestroyType::Immediate);
    luabDic.clear();
}

}    // namespace client
