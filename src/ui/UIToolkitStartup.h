#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Settings that the root passes to the UI before the first screen opens.
struct UIToolkitStartup {
    /// The game runs from downloaded bundles: `SystemInfos::s_isAssetBundle` under another name.
    static constexpr bool& s_IsAssetBunlde = UIData::isAssetBundle;

    static void Initialize(bool isLowMemDevice, bool isAssetBundle) {
        s_IsAssetBunlde = isAssetBundle;
        // How many unused meshes are kept for the next screen.
        MeshPool::OfSkeletons().SetMost(isLowMemDevice ? 128 : 2048);
        MeshPool::OfTexts().SetMost(isLowMemDevice ? 256 : 2048);
        MeshPool::Plain().SetMost(isLowMemDevice ? 256 : 2048);
    }

    static void SetCreateOverrideCanvasCallback(std::function<void(Canvas&)> action) {
        Graphic::createOverrideCanvasCallback = std::move(action);
    }
};

}    // namespace client
