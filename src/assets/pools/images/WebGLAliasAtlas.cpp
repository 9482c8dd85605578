/*
 * Maps a sprite to its copy in an alias atlas and reports sprites that were used without one.
 * `ReadDataInBuffer` fills the tables from the configuration, and until then each lookup fails.
 * `TryGetAliasName` tries the atlases in an order that depends on login step, level and image
 * type, and takes the first that contains the sprite. `TryCheckAliasAtlasWarm` is given the bundle
 * that was really used, and goes through the tables backwards to name the original sprite in its
 * message.
 */
#include "assets/pools/images/WebGLAliasAtlas.h"

#include <map>
#include <unordered_map>

#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/ByteReader.h"

namespace client {
namespace {

using LoginStepAction = WebGLGameEngineEvent::LoginStepAction;

/// The key of a sprite consists of its bundle and its name.
std::string KeyOf(const std::string& abName, const std::string& spriteName) { return abName + "/" + spriteName; }

}    // namespace

// The outer key is the short name of an atlas, such as "Login", while `abName` is the bundle to
// load it from.
struct WebGLAliasAtlas::Lasting {
    struct AliasAtlasItem {
        std::string abName;
        std::unordered_map<std::string, std::int32_t> spriteDic;      // by the sprite's key: string id of the copy's name
        std::unordered_map<std::string, std::string> checkWarmDic;    // by the copy's name: the sprite's key; only in debug mode
    };
    std::map<std::string, AliasAtlasItem> aliasAtlasDic;    // read again at each start of the game
};
WebGLAliasAtlas::Lasting WebGLAliasAtlas::lasting;

// Format, repeated to the end: string ids of the atlas and its bundle, the number of sprites, and for each sprite the string ids
// of its key and of the copy's name (all int32).
bool WebGLAliasAtlas::ReadDataInBuffer(std::string_view section) {
    // Reads into a separate object and moves it to `lasting` only at the end, so damaged data
    // leaves the previous tables in place.
    Lasting read;
    ByteReader reader(section);
    while (reader.IsGood() && !reader.IsAtEnd()) {
        const std::string aliasName = StringPool::GetString(reader.Read<std::int32_t>());
        Lasting::AliasAtlasItem item{.abName = StringPool::GetString(reader.Read<std::int32_t>())};
        const auto count = reader.Read<std::int32_t>();
        // Each sprite takes two `int32`, 8 bytes, so a count that exceeds the remaining data is
        // refused before the loop.
        if (!reader.HasRoomFor(count, 8)) return false;
        for (std::int32_t i = 0; i < count; ++i) {
            const std::string key = StringPool::GetString(reader.Read<std::int32_t>());
            const auto aliasId = reader.Read<std::int32_t>();
            // If a key occurs twice in an atlas, the first copy is kept.
            item.spriteDic.emplace(key, aliasId);
            if (IsNeedCheckAliasAtlasWarm()) item.checkWarmDic.emplace(StringPool::GetString(aliasId), key);
        }
        // Checked after the sprites have been read, so that the reader stands at the next atlas
        // even if this one is dropped. The first atlas of a name is kept.
        if (read.aliasAtlasDic.contains(aliasName))
            Log::Error("[WebGLAliasAtlas] ReadDataInBuffer：BigBug, aliasName重复 {0}, {1}, {2} ", aliasName, item.abName, count);
        else
            read.aliasAtlasDic.emplace(aliasName, std::move(item));
    }
    if (!reader.IsGood()) return false;
    lasting = std::move(read);
    return true;
}

bool WebGLAliasAtlas::TryGetAliasName(const std::string& abName, const std::string& assetName, AliasAtlasType useAliasAtlasType,
                                      std::string& aliasAbName, std::string& aliasAssetName) {
    // Cleared first, so both names are empty whenever the result is false.
    aliasAbName.clear();
    aliasAssetName.clear();
    if (!SystemInfos::s_isAssetBundle || abName.empty() || assetName.empty()) return false;
    const std::string key = KeyOf(abName, assetName);
    // Fills in both names when it finds the sprite. The conditions below rely on short-circuiting:
    // the search ends with the first hit, so their order is the order of preference.
    const auto isIn = [&](const char* aliasName) {
        const auto atlas = lasting.aliasAtlasDic.find(aliasName);
        if (atlas == lasting.aliasAtlasDic.end()) return false;
        const auto sprite = atlas->second.spriteDic.find(key);
        if (sprite == atlas->second.spriteDic.end()) return false;
        aliasAbName = atlas->second.abName;
        aliasAssetName = StringPool::GetString(sprite->second);
        return true;
    };
    // Tells whether an atlas is already loaded. Up to level 10 the main UI atlases are used only
    // in that case; otherwise `Xinshou0` serves instead of another download.
    const auto isThere = [](const std::string& bundle) { return SpriteAtlasPools::Instance().IsExistsAtlas(bundle); };
    const bool isForTask = useAliasAtlasType == AliasAtlasType::MainUITask;
    const bool isForMainUI = useAliasAtlasType == AliasAtlasType::MainUI || abName == atlasABName_MainUI;

    const LoginStepAction step = WebGLGameEngineEvent::loginStepAction;
    // A sprite that is not in `Login` isn't given up; it goes on to the general rules at the end.
    if (step <= LoginStepAction::LoginStep_OpenLoginView && isIn("Login")) return true;
    // At level 10 this block still applies, at level 11 it is skipped. If it finds nothing, the
    // rules below follow.
    if (step >= LoginStepAction::LoginStep_CloseLoginView &&
        WebGLGameEngineEvent::roleLevel <= aliasAtlasName_Xinshou0_MaxLevel) {
        if (isForTask && isThere(aliasAtlasAbName_MainUITask) && isIn("MainUITask")) return true;
        if (isForMainUI && isThere(aliasAtlasAbName_MainUI) && isIn("MainUI")) return true;
        if (isIn("Xinshou0")) return true;
    }
    // Here the atlases are used whether or not they are loaded. A task image that `MainUITask`
    // lacks can still come from `Common`, if its bundle is below "uis/images/".
    return (isForTask && isIn("MainUITask")) || (isForMainUI && isIn("MainUI")) ||
           (abName.starts_with("uis/images/") && isIn("Common")) ||
           (abName.starts_with("uis/uires/res/k7ui/item_") && isIn("ItemIcon"));
}

// Also decides whether `ReadDataInBuffer` builds the reverse table, without which the report can't
// trace a copy to its original.
bool WebGLAliasAtlas::IsNeedCheckAliasAtlasWarm() { return !SystemInfos::s_isAssetBundle || SystemInfos::GetIsDebugMode(); }

void WebGLAliasAtlas::TryCheckAliasAtlasWarm(const std::string& abName, const std::string& spriteName,
                                             AliasAtlasType aliasAtlasType) {
    if (!IsNeedCheckAliasAtlasWarm()) return;
    const LoginStepAction step = WebGLGameEngineEvent::loginStepAction;
    const int level = WebGLGameEngineEvent::roleLevel;
    const bool isForNewPlayers = abName == aliasAtlasAbName_Xinshou0;
    // True for an image of this type that didn't come from the alias atlas, and for each sprite
    // taken from the main UI's own atlas.
    const bool isForMainUI =
        (aliasAtlasType == AliasAtlasType::MainUI && abName != aliasAtlasAbName_MainUI) || abName == atlasABName_MainUI;
    // The cases are tried in order and the first match gives the message. The bundles of expected
    // atlases are excluded in each case. Up to level 3 a sprite is checked against `Xinshou0`,
    // from level 4 on against the atlas for its image type.
    std::string message;
    if (step <= LoginStepAction::LoginStep_OpenLoginView && abName != aliasAtlasAbName_Login)
        message = "[WebGLAliasAtlas] 必须收集处理，将影响启动速度！！原因: 在点击开始游戏前使用未收集的登陆资源, !!";
    else if (level <= aliasAtlasName_Xinshou0_Level && step == LoginStepAction::LoginStep_CloseLoginView &&
             abName != aName_SceneLoading && !isForNewPlayers)
        message = Format("[WebGLAliasAtlas] 在新手期使用了未收集的新手资源, 必须收集处理: {0}", "Xinshou0");
    else if (level > aliasAtlasName_Xinshou0_Level && aliasAtlasType == AliasAtlasType::MainUITask &&
             abName != aliasAtlasAbName_MainUITask && !isForNewPlayers)
        message = Format("[WebGLAliasAtlas] 资源漏收集影响DC:  {0}", "MainUITask");
    else if (level > aliasAtlasName_Xinshou0_Level && isForMainUI && !isForNewPlayers)
        message = Format("[WebGLAliasAtlas] 资源漏收集影响DC:  {0}", "MainUI");
    else
        return;
    // Report the original sprite instead of its copy.
    std::string bundle = abName, sprite = spriteName;
    // Only an atlas with the current bundle can match. If none does, the sprite was no copy and is
    // reported under the names passed in.
    for (const auto& [name, item] : lasting.aliasAtlasDic) {
        const auto original = item.abName == bundle ? item.checkWarmDic.find(sprite) : item.checkWarmDic.end();
        if (original == item.checkWarmDic.end()) continue;
        // The key is split at its last slash, the reverse of `KeyOf`: "uis/icons/a_atlas/sword"
        // gives the bundle "uis/icons/a_atlas" and the sprite "sword". The bundle itself contains
        // slashes, so searching from the front would cut it short.
        const std::size_t slash = original->second.rfind('/');
        if (slash == std::string::npos) continue;
        bundle = original->second.substr(0, slash);
        sprite = original->second.substr(slash + 1);
    }
    WebGLLogs::LogError(WebGLLogType::Error_One, Format("{0} {1} {2}", message, bundle, sprite));
}

}    // namespace client
