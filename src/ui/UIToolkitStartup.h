#pragma once

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// What the root tells the UI before the first screen.
struct UIToolkitStartup {
    static inline bool s_IsAssetBunlde = true;    // the game runs from downloaded bundles
    static inline Ref<SceneObject> canvasTemplate;

    static void Initialize(bool /*isLowMemDevice*/, bool isAssetBundle) { s_IsAssetBunlde = isAssetBundle; }
};

}    // namespace client
