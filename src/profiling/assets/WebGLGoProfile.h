#pragma once

#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace engine {
class SceneObject;
}

namespace client {

enum class LoadPriority;

/// Counts the objects that are made from templates.
class WebGLGoProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLGoProfile;

    void OnCreateSceneObject(const std::string& /*bundleName*/, const std::string& /*assetName*/, SceneObject& /*object*/,
                             LoadPriority /*priority*/) {}
};

}    // namespace client
