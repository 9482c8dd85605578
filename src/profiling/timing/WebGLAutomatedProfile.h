#pragma once

#include <string>
#include <vector>

#include "core/Client.h"

namespace engine {
class SceneObject;
}

namespace client {

/// Records which objects are clicked, and when. Off by default.
class WebGLAutomatedProfile {
public:
    struct RecordItem {
        std::string path;
        float time;    // seconds since `startRecordTime`
    };

    static inline bool isOpen = false;
    static inline float startRecordTime = 0;
    static inline std::vector<RecordItem> recordList;

    static void TrackClick(const SceneObject* target);
    /// The name and sibling index of each level: "GameRoot|0/UILayer|3/bag|5".
    static std::string GetTransformPath(const SceneObject* object);
};

}    // namespace client
