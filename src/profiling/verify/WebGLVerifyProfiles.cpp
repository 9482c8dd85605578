#include "profiling/verify/WebGLVerifyProfiles.h"

namespace client {

void WebGLVerifyProfiles::SetView(SceneObject& btnTemplate, Text& consoleText, Button& btn) {
    view.SetView(btnTemplate, consoleText, btn);
    console = &consoleText;
}

void WebGLVerifyProfiles::Start() {
    isOpen = true;
    if (isViewCreated) return view.Show(true);
    isViewCreated = true;
    templateLabel = view.Add("VerifyTemplate", "开始Template检测", lifeline.Tie([this] { OnClickTemplateBtn(); }));
    sceneLabel = view.Add("VerifyScene", "开始Scene检测", lifeline.Tie([this] { OnClickSceneBtn(); }));
}

void WebGLVerifyProfiles::Stop(const ReportComplete& callback) {
    isOpen = false;
    view.Show(false);
    callback(true, "");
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
    if (profileState == ProfileState::TemplateProfiling) {
        verifyTemplate.Stop();
        profileState = ProfileState::None;
    } else if (profileState == ProfileState::None) {
        profileState = ProfileState::TemplateProfiling;
        verifyTemplate.Start(console, [this] {
            profileState = ProfileState::None;
            SubView::SetText(templateLabel, "开始Template");
        });
    }
    SubView::SetText(templateLabel, profileState == ProfileState::TemplateProfiling ? "结束Template" : "开始Template");
}

void WebGLVerifyProfiles::OnClickSceneBtn() {
    if (profileState == ProfileState::SceneProfiling) {
        verifyScene.Stop();
        profileState = ProfileState::None;
    } else if (profileState == ProfileState::None) {
        profileState = ProfileState::SceneProfiling;
        verifyScene.Start(console, [this] {
            profileState = ProfileState::None;
            SubView::SetText(sceneLabel, "开始Scene");
        });
    }
    SubView::SetText(sceneLabel, profileState == ProfileState::SceneProfiling ? "结束Scene" : "开始Scene");
}

}    // namespace client
