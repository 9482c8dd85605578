#pragma once

#include "assets/delivery/LoadPriority.h"
#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"

namespace engine {
class SceneObject;
}

namespace client {

/// Counts the objects created from each template. A copy that is reused does not count again.
class WebGLGoProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLGoProfile;
    WebGLGoProfile() : TableProfile("go.csv", "【Res-SceneObject】") {}

    void OnCreateSceneObject(const std::string& bundleName, const std::string& assetName, SceneObject& instance,
                             LoadPriority loadPriority);

    std::string MakeTable() override;

private:
    struct GoItem {
        // Of the first object.
        int particleCount = 0;    // renderers that its effect lists
        LoadPriority priority{};

        int instantiateCount = 0;
        int frame = 0;    // of the latest object
    };
    OrderedMap<std::string, OrderedMap<std::string, GoItem>> goItemDic;    // by bundle and template
};

}    // namespace client
