#pragma once

#include <string>

#include "engine/object/Object.h"

namespace client {

/// Assets without bundles, for the tool that the game is made with. The game itself has none.
struct WebGLEditorResourceMgr {
    template <class T>
    static Ref<T> LoadObject(const std::string& /*bundleName*/, const std::string& /*assetName*/) {
        return {};
    }
};

}    // namespace client
