#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

enum class LoadPriority;

/// Times the loads of assets.
class WebGLLoadProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLLoadProfile;

    void OnLoadStart(const std::string& /*bundleName*/, const std::string& /*assetName*/, LoadPriority /*priority*/,
                     bool /*isAsync*/) {}
    void OnLoadComplete(const std::string& /*bundleName*/, const std::string& /*assetName*/, int /*downloadFrames*/,
                        int /*loadFrames*/) {}
    void ChangeLoadPriority(const std::string& /*bundleName*/, const std::string& /*assetName*/, LoadPriority /*priority*/) {}
};

}    // namespace client
