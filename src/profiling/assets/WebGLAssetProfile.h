#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace engine {
class Object;
}

namespace client {

/// Counts the assets that are loaded, and their memory.
class WebGLAssetProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLAssetProfile;

    void OnLoadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/, Object* /*asset*/, int /*bytes*/) {}
    void OnUnloadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/) {}
    void OnUseAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/) {}
};

}    // namespace client
