#pragma once

#include "assets/pools/images/FontAttach.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// Brings the fonts that texts ask for with a `FontAttach`, each when the first text of its kind shows. A text is hidden
/// until its font is there.
///
/// | kind                  | comes from                                                                                     |
/// |-----------------------|------------------------------------------------------------------------------------------------|
/// | `DefaultTTF`          | "font_ttfs"; also the font of all texts without one of their own                               |
/// | `MainSceneDefaultTTF` | the same, but never starts the download                                                        |
/// | `ArtFont`             | its picture: first "uis/fonts_texture_lod1", which is coarse and quick, then "uis/fonts_texture" |
/// | `BuildinMinTTF`       | the bundle "ttf" that is installed with the app                                                |
/// | `TitleTTF`            | "title_ttfs"; it goes with the last text that shows it                                         |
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
    static void LoadHDArtFont(const Ref<Material>& material);
    static void LoadTitleFont();
    static void ShowTitleTexts();
};

}    // namespace client
