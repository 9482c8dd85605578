#pragma once

#include "profiling/PanelProfile.h"
#include "profiling/verify/WebGLVerifySceneProfile.h"
#include "profiling/verify/WebGLVerifyTemplateProfile.h"

namespace client {

/// Loads all content once to find errors in it: one button checks templates, the other one whole maps. A check pauses while
/// the view is closed. Errors are written to the error log, as described in `Findings.h`.
class WebGLVerifyProfiles final : public PanelProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLVerifyProfiles;

    enum class ProfileState { None, TemplateProfiling, SceneProfiling };

    void Update() override;

    /// The point from which the scene is viewed.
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
