#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/content/AssetBundle.h"
#include "engine/ui/graphics/Text.h"

namespace client {

/// Creates a copy of each figure and effect template in the manifest, shows it in its usual layer, and destroys it again,
/// bundle by bundle. Errors are written to the error log.
class WebGLVerifyTemplateProfile {
public:
    WebGLVerifyTemplateProfile() = default;
    WebGLVerifyTemplateProfile(const WebGLVerifyTemplateProfile&) = delete;

    /// `completion` is called after the last template, but not after `Stop`.
    void Start(const Ref<Text>& console, const Callback<void()>& completion);
    void Stop();
    void Update();
    /// Figures are placed at this transform.
    void SetSceneFocusTransform(Transform* focus) { scenefocusTransform = focus; }
    void ConsoleLog(const std::string& text) const;

private:
    enum class State { None, WaitDownload, ABDownloading, ABDownloaded, TemplateLoading, TemplateLoaded, GoCreating, GoCreated };
    /// The bundle being checked and its dependencies. The last owner releases them to the cache.
    struct Bundles;

    void UpdateDownloadTemplateAb();
    void OnDownloadTemplateABComplete();
    void UpdateLoadTemplates();
    void UpdateCreateGo();
    void Place(SceneObject& instance) const;
    void UpdateDestoryGo();
    void Complete();
    void Tell(std::string_view text, const std::string& name) const;

    Ref<Text> consoleText;
    Callback<void()> completeCallback;
    Ref<SceneObject> sceneObjectLayerRoot, effectLayerRoot, uiLayerRoot;
    Ref<Transform> scenefocusTransform;
    State state = State::None;
    int verifyMaxCount = 0, verifyCount = 0;    // of bundles
    float nextDestoryGoTime = 0;
    std::deque<std::string> waitDownloadABQueue;
    std::shared_ptr<Bundles> bundles;
    std::deque<Ref<SceneObject>> waitCreateGoQueue;    // templates
    Ref<SceneObject> instance;
};

}    // namespace client
