#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Atlases that hold copies of pictures from many others, so that a screen draws from few textures and waits for few downloads.
/// Which of them serve depends on how far the login has come, on the player's level and on the picture:
///
/// | atlas         | serves                                                                                        |
/// |---------------|-----------------------------------------------------------------------------------------------|
/// | `Login`       | until the player starts the game                                                              |
/// | `Xinshou0`    | from the end of the login to level 10, unless one of the next two is there already            |
/// | `MainUITask`  | images of that type                                                                           |
/// | `MainUI`      | images of that type, and all of the main UI's own atlas                                       |
/// | `Common`      | the bundles below "uis/images/"                                                               |
/// | `ItemIcon`    | the bundles whose names begin with "uis/uires/res/k7ui/item_"                                 |
class WebGLAliasAtlas {
public:
    /// What an image is used for.
    enum class AliasAtlasType { None, MainUI, MainUITask };

    static constexpr int aliasAtlasName_Xinshou0_Level = 3;        // up to it a player is new
    static constexpr int aliasAtlasName_Xinshou0_MaxLevel = 10;    // the last one that uses the atlas for new players

    static inline const std::string aliasAtlasAbName_Login = "uis/icons/aliasatlas/login_atlas";
    static inline const std::string aliasAtlasAbName_Xinshou0 = "uis/icons/aliasatlas/xinshou0_atlas";
    static inline const std::string aliasAtlasAbName_MainUI = "uis/icons/aliasatlas/mainui_atlas";
    static inline const std::string aliasAtlasAbName_MainUITask = "uis/icons/aliasatlas/mainuitask_atlas";
    static inline const std::string atlasABName_MainUI = "uis/uires/res/k7ui/mainui_atlas";
    static inline const std::string aName_SceneLoading = "uis/view2/miscpre_load/images_atlas";

    /// The section of the start-up configuration pack. False when it is broken.
    static bool ReadDataInBuffer(std::string_view section);

    /// Where the copy of a sprite lies that serves now; false when none does.
    static bool TryGetAliasName(const std::string& abName, const std::string& assetName, AliasAtlasType useAliasAtlasType,
                                std::string& aliasAbName, std::string& aliasAssetName);

    /// In debug mode the log names each sprite that should have a copy and was taken from its own atlas.
    static bool IsNeedCheckAliasAtlasWarm();
    static void TryCheckAliasAtlasWarm(const std::string& abName, const std::string& spriteName, AliasAtlasType aliasAtlasType);

private:
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
