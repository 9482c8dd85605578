#pragma once

#include "assets/delivery/LoadPriority.h"
#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"

namespace engine {
class SceneObject;
}

namespace client {

/// Counts the objects that are made from each template. One that is used again is not a new one.
class WebGLGoProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLGoProfile;
    WebGLGoProfile() : TableProfile("go.csv", "【Res-SceneObject】") {}

    void OnCreateSceneObject(const std::string& bundleName, const std::string& assetName, SceneObject& instance,
                             LoadPriority loadPriority);

    std::string MakeTable() override;

private:
    struct GoItem {
        // Of the first one.
        int particleCount = 0;    // renderers that its effect lists
        LoadPriority priority{};

        int instantiateCount = 0;
        int frame = 0;    // of the latest one
    };
    OrderedMap<std::string, OrderedMap<std::string, GoItem>> goItemDic;    // by bundle and template
};

}    // namespace client
