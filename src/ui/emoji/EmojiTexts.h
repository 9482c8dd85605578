#pragma once

#include "core/Client.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// The emoji atlas and the texts that show emojis.
class EmojiTexts {
public:
    static void Initialize() {}
    static void LoadAndBuildEmojiSetting(const Ref<AssetBundle>& /*bundle*/) {}
    static void OnPixelRatioChanged() {}
    static void OnGameStop() {}
};

}    // namespace client
