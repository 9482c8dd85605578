#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Alias atlases contain copies of sprites from many other atlases, so that a screen needs fewer textures and downloads. The one
/// to use depends on the login step, the player's level and the sprite:
///
/// | atlas         | is used for                                                                                   |
/// |---------------|-----------------------------------------------------------------------------------------------|
/// | `Login`       | all sprites until the player starts the game                                                  |
/// | `Xinshou0`    | all sprites from the end of the login to level 10, if neither of the next two is loaded       |
/// | `MainUITask`  | images of this type                                                                           |
/// | `MainUI`      | images of this type, and sprites of the main UI's own atlas                                   |
/// | `Common`      | bundles below "uis/images/"                                                                   |
/// | `ItemIcon`    | bundles whose names begin with "uis/uires/res/k7ui/item_"                                     |
class WebGLAliasAtlas {
public:
    /// The purpose of an image.
    enum class AliasAtlasType { None, MainUI, MainUITask };

    static constexpr int aliasAtlasName_Xinshou0_Level = 3;        // up to this level, a player is new
    static constexpr int aliasAtlasName_Xinshou0_MaxLevel = 10;    // last level that uses the atlas for new players

    static inline const std::string aliasAtlasAbName_Login = "uis/icons/aliasatlas/login_atlas";
    static inline const std::string aliasAtlasAbName_Xinshou0 = "uis/icons/aliasatlas/xinshou0_atlas";
    static inline const std::string aliasAtlasAbName_MainUI = "uis/icons/aliasatlas/mainui_atlas";
    static inline const std::string aliasAtlasAbName_MainUITask = "uis/icons/aliasatlas/mainuitask_atlas";
    static inline const std::string atlasABName_MainUI = "uis/uires/res/k7ui/mainui_atlas";
    static inline const std::string aName_SceneLoading = "uis/view2/miscpre_load/images_atlas";

    /// Reads the section of the start-up configuration pack. Returns false if it is damaged.
    static bool ReadDataInBuffer(std::string_view section);

    /// Finds the copy of a sprite to use now. Returns false if there is none.
    static bool TryGetAliasName(const std::string& abName, const std::string& assetName, AliasAtlasType useAliasAtlasType,
                                std::string& aliasAbName, std::string& aliasAssetName);

    /// In debug mode, logs each sprite that should have a copy but was taken from its own atlas.
    static bool IsNeedCheckAliasAtlasWarm();
    static void TryCheckAliasAtlasWarm(const std::string& abName, const std::string& spriteName, AliasAtlasType aliasAtlasType);

private:
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
