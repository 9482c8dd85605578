#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"
#include "profiling/timing/FrameTimes.h"

namespace client {

/// Records how often and how long each scene is played, and the best frame rate and highest GPU load of a visit. A visit is
/// recorded when the next scene begins to load.
class WebGLSceneProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLSceneProfile;
    WebGLSceneProfile() : TableProfile("scene.csv", "【Scene】") {}

    void Update() override;
    std::string MakeTable() override;

    void OnLoadSceneBegin(const std::string& sceneName);
    void OnLoadSceneEnd(const std::string& sceneName);
    /// The draw calls and triangles of one frame, as counted by the host page.
    void RecordGLRenderInfo(int dc, int triangle);

private:
    struct GLRenderInfoItem {
        int dc, triangle;
    };
    struct SceneItem {
        std::string name;
        bool isLoading = true;
        float enterTime = 0;
    };
    struct RecordItem {
        int enterCount = 0;
        float playTotalTime = 0;
        float avgFps = 0, lowFps = 0;
        int avgDC = 0, maxDC = 0, avgTriangle = 0, maxTriangle = 0;
    };

    bool IsPlaying() const { return isOpen && sceneItem && !sceneItem->isLoading; }
    void TryRecordScene();
    void ForgetVisit();

    OrderedMap<std::string, RecordItem> recordDic;    // by scene

    // The current visit.
    std::optional<SceneItem> sceneItem;
    FrameTimes frames;
    std::vector<GLRenderInfoItem> glRenderInfoList;
};

}    // namespace client
