#pragma once

#include "profiling/WebGLBaseProfile.h"
#include "profiling/timing/SubView.h"
#include "profiling/verify/WebGLVerifySceneProfile.h"
#include "profiling/verify/WebGLVerifyTemplateProfile.h"

namespace client {

/// Loads all content once, to see that it is sound: templates with one button, whole maps with the other. While the view is closed a
/// check pauses. Findings stand in the error log; `Findings.h` says where.
class WebGLVerifyProfiles final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLVerifyProfiles;

    enum class ProfileState { None, TemplateProfiling, SceneProfiling };

    void SetView(SceneObject& btnTemplate, Text& consoleText, Button& btn) override;
    void Start() override;
    void Stop(const ReportComplete& callback) override;
    void Update() override;

    /// What the scene is seen from.
    void SetSceneFocusTransform(Transform* focus);

    ProfileState GetProfileState() const { return profileState; }

    void OnClickTemplateBtn();
    void OnClickSceneBtn();

private:
    SubView view;
    Ref<Text> console;
    Ref<Text> templateLabel, sceneLabel;
    bool isViewCreated = false;
    ProfileState profileState = ProfileState::None;
    WebGLVerifyTemplateProfile verifyTemplate;
    WebGLVerifySceneProfile verifyScene;
};

}    // namespace client
