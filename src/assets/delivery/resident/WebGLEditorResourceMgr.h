#pragma once

#include <string>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// Loads assets without bundles in the authoring tool. In the game, it always returns null.
struct WebGLEditorResourceMgr {
    template <class T>
    static Ref<T> LoadObject(const std::string& /*bundleName*/, const std::string& /*assetName*/) {
        return {};
    }
};

}    // namespace client
