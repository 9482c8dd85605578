#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Follows the bundles through their cache.
class WebGLABProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLABProfile;

    void OnCacheAssetBundle(const std::string& /*bundleName*/, int /*bytes*/) {}
    void OnUseBundle(const std::string& /*bundleName*/) {}
    void OnUnloadAssetBundle(const std::string& /*bundleName*/) {}
};

}    // namespace client
