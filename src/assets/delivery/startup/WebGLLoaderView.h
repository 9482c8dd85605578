#pragma once

#include <array>
#include <string>

#include "assets/delivery/startup/WebGLLoader.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/SceneObject.h"
#include "engine/tween/Tween.h"

namespace engine {
class RawImage;
class Slider;
class Text;
}    // namespace engine

namespace client {

/// The first screen that a player sees: an image, a progress bar, and a message box if the start has failed.
class WebGLLoaderView {
public:
    /// `root` is an instance of the loading template; its `UINameTable` names the parts.
    explicit WebGLLoaderView(const Ref<SceneObject>& root);
    ~WebGLLoaderView();
    WebGLLoaderView(const WebGLLoaderView&) = delete;

    void OnLoadProgress(WebGLLoader::LoadStepType step, float progress);
    void OnLoadComplete(bool isSucc, const std::string& reason);
    /// Shows the reason, with a button that restarts the client.
    void ShowMessageBox(const std::string& reason);
    void OnClickMessageBoxBtn();
    /// Frees the background image of the channel's SDK.
    void DestorySdkBg();

private:
    void FlushBg();
    void FlushPanel();
    void ShowProgress(float percent);

    Ref<Text> progressTxt, boxTtileTxt, boxContentTxt, btnNameTxt;
    Ref<Slider> slider;
    Ref<RawImage> bg, urlBg;
    Ref<SceneObject> messageBox;
    Callback<void()> clickCallback;

    std::array<int, static_cast<std::size_t>(WebGLLoader::LoadStepType::Max)> costs{};    // what each step has added to 100
    float lastProgress = 0;                                                               // shown percentage
    Ref<Tween> sliderTweener;
    bool isPanelDecided = false;
    Ref<Texture> sdkBg;
    Lifeline lifeline;    // scripts may keep the button alive
};

}    // namespace client
