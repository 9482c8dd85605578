#include "profiling/verify/WebGLVerifyProfiles.h"

namespace client {

void WebGLVerifyProfiles::CreateView() {
    templateLabel = AddButton("VerifyTemplate", "开始Template检测", [this] { OnClickTemplateBtn(); });
    sceneLabel = AddButton("VerifyScene", "开始Scene检测", [this] { OnClickSceneBtn(); });
}

void WebGLVerifyProfiles::Update() {
    if (!isOpen) return;
    if (profileState == ProfileState::TemplateProfiling) verifyTemplate.Update();
    if (profileState == ProfileState::SceneProfiling) verifyScene.Update();
}

void WebGLVerifyProfiles::SetSceneFocusTransform(Transform* focus) {
    verifyTemplate.SetSceneFocusTransform(focus);
    verifyScene.SetSceneFocusTransform(focus);
}

void WebGLVerifyProfiles::OnClickTemplateBtn() {
    Switch(ProfileState::TemplateProfiling, verifyTemplate, templateLabel, "Template");
}
void WebGLVerifyProfiles::OnClickSceneBtn() { Switch(ProfileState::SceneProfiling, verifyScene, sceneLabel, "Scene"); }

/// Starts or stops a check. Does nothing while the other check runs.
template <class Check>
void WebGLVerifyProfiles::Switch(ProfileState state, Check& check, const Ref<Text>& label, const char* name) {
    if (profileState == state) {
        check.Stop();
        profileState = ProfileState::None;
    } else if (profileState == ProfileState::None) {
        profileState = state;
        check.Start(consoleText, [this, label, name] {
            profileState = ProfileState::None;
            ShowText(label, Format("开始{0}", name));
        });
    }
    ShowText(label, Format(profileState == state ? "结束{0}" : "开始{0}", name));
}

}    // namespace client
