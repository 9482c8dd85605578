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

/// Makes a copy of each template of figures and effects that the manifest knows, shows it where it would live, and destroys it
/// again, bundle by bundle. What is wrong with them stands in the error log.
class WebGLVerifyTemplateProfile {
public:
    WebGLVerifyTemplateProfile() = default;
    WebGLVerifyTemplateProfile(const WebGLVerifyTemplateProfile&) = delete;

    /// `completion` comes when all have been seen, not when it is stopped.
    void Start(const Ref<Text>& console, const Callback<void()>& completion);
    void Stop();
    void Update();
    /// Figures stand there.
    void SetSceneFocusTransform(Transform* focus) { scenefocusTransform = focus; }
    void ConsoleLog(const std::string& text) const;

private:
    enum class State { None, WaitDownload, ABDownloading, ABDownloaded, TemplateLoading, TemplateLoaded, GoCreating, GoCreated };
    /// The bundle that is looked at, and those that it needs. Goes back to the cache with its last owner.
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
