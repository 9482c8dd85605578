/*
 * Ties the font of a text to the enabling of this component, and leaves loading, waiting and
 * sharing to the static functions of `FontAttachs`.
 */
#include "assets/pools/images/FontAttach.h"

#include "assets/pools/images/FontAttachs.h"
#include "engine/object/Describe.h"

namespace client {

void FontAttach::Describe() {
    DescribeEnum<FontType>("FontAttach.FontType", {{"DefaultTTF", FontType::DefaultTTF},
                                                   {"ArtFont", FontType::ArtFont},
                                                   {"BuildinMinTTF", FontType::BuildinMinTTF},
                                                   {"MainSceneDefaultTTF", FontType::MainSceneDefaultTTF},
                                                   {"TitleTTF", FontType::TitleTTF}});
    Description<FontAttach>("FontAttach").Base<Component>().Stored("fontType", &FontAttach::fontType);
}

void FontAttach::OnEnabled() { FontAttachs::TryLoadFont(fontType, this); }
// Only `TitleTTF` is counted and given back here; the other types keep their font when the
// component is disabled.
void FontAttach::OnDisabled() { FontAttachs::TryReleaseFont(fontType, this); }

}    // namespace client
