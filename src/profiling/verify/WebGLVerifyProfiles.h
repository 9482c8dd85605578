#pragma once

#include "profiling/PanelProfile.h"
#include "profiling/verify/WebGLVerifySceneProfile.h"
#include "profiling/verify/WebGLVerifyTemplateProfile.h"

namespace client {

/// Loads all content once, to see that it is sound: templates with one button, whole maps with the other. While the view is closed a
/// check pauses. Findings stand in the error log; `Findings.h` says where.
class WebGLVerifyProfiles final : public PanelProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLVerifyProfiles;

    enum class ProfileState { None, TemplateProfiling, SceneProfiling };

    void Update() override;

    /// What the scene is seen from.
    void SetSceneFocusTransform(Transform* focus);

    ProfileState GetProfileState() const { return profileState; }

    void OnClickTemplateBtn();
    void OnClickSceneBtn();

private:
    void CreateView() override;
    template <class Check>
    void Switch(ProfileState state, Check& check, const Ref<Text>& label, const char* name);

    Ref<Text> templateLabel, sceneLabel;
    ProfileState profileState = ProfileState::None;
    WebGLVerifyTemplateProfile verifyTemplate;
    WebGLVerifySceneProfile verifyScene;
};

}    // namespace client
