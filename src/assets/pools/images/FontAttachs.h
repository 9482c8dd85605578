#pragma once

#include "assets/pools/images/FontAttach.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// Loads the fonts for texts with a `FontAttach`, each when the first text of its type is shown. A text is hidden until its font
/// is loaded. After a failure, a font is requested again while texts wait for it, each time after a `RetryPause`.
///
/// | type                  | source                                                                                         |
/// |-----------------------|------------------------------------------------------------------------------------------------|
/// | `DefaultTTF`          | "font_ttfs"; also the font of all texts without one of their own                               |
/// | `MainSceneDefaultTTF` | the same font, but never starts the download                                                   |
/// | `ArtFont`             | its texture: first "uis/fonts_texture_lod1", which is small, then "uis/fonts_texture"          |
/// | `BuildinMinTTF`       | the bundle "ttf" in the app package                                                            |
/// | `TitleTTF`            | "title_ttfs"; unloaded with the last text that uses it                                         |
class FontAttachs {
public:
    using FontType = FontAttach::FontType;

    static void TryLoadFont(FontType fontType, FontAttach* fontAttach);
    static void TryReleaseFont(FontType fontType, FontAttach* fontAttach);
    static void OnGameStop();

private:
    struct Run;
    static Run run;

    static void LoadDefaultFont();
    static void LoadMainSceneDefaultFont(FontAttach& fontAttach);
    static void LoadArtFont();
    static void LoadHDArtFont();
    static void LoadTitleFont();
    static void ShowTitleTexts();
    static bool HasArrived(const AssetBundle* bundle, FontType fontType, void (*load)(), const std::string& failure);
};

}    // namespace client
