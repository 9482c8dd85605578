#include "assets/delivery/startup/WebGLLoaderView.h"

#include <cmath>
#include <numeric>

#include "assets/delivery/files/EncryptMgr.h"
#include "assets/delivery/files/PackagedFiles.h"
#include "core/host/WebGLChannelAgent.h"
#include "engine/base/Files.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/Text.h"
#include "root/GameRoot.h"
#include "ui/binding/UINameTable.h"

namespace client {
namespace {

// The share of each step in the progress, out of 100.
constexpr int budgets[] = {10, 5, 5, 40, 20, 20};
static_assert(std::size(budgets) == static_cast<std::size_t>(WebGLLoader::LoadStepType::Max));

// The login fills the rest of the bar.
constexpr float totalCostPercent = 0.7f;

/// The background image that the channel's SDK has added to the app package, or an empty text.
std::string ReadSdkPicture() {
    constexpr const char* name = "AgentAssets/loading_bg.png";
    if (!WebGLChannelAgent::NeedSDK() || PackagedFiles::ReadFileList().find(name) == std::string::npos) return {};
    const std::string path = DeviceFacts::Get().packagePath + "/" + name;
    return ReadFile(EncryptMgr::IsEncryptAsset() ? EncryptMgr::DecryptAgentAssets(EncryptMgr::GetAliasResPath(path)) : path)
        .value_or("");
}

}    // namespace

WebGLLoaderView::WebGLLoaderView(const Ref<SceneObject>& root) {
    if (!root) {
        Log::Warning("[WebGLLoaderView] The first scene has no loading template, so a failed start is only logged");
        return;
    }
    const UINameTable* names = root->GetComponent<UINameTable>();
    const auto find = [&](const char* name) { return names ? names->Find(name) : nullptr; };
    const auto findPart = [&]<class T>(const char* name, Ref<T>& part) {
        if (SceneObject* object = find(name)) part = object->GetComponent<T>();
        if (!part) Log::Error("[WebGLLoaderView] The loading template has no {0}", name);
    };
    Ref<Button> boxBtn;
    findPart("ProgressTxt", progressTxt);
    findPart("Slider", slider);
    findPart("title", boxTtileTxt);
    findPart("box_content", boxContentTxt);
    findPart("btn_name", btnNameTxt);
    findPart("box_btn", boxBtn);
    findPart("Background", bg);
    findPart("BackgroundURL", urlBg);
    messageBox = find("MessageBox");
    if (boxBtn) boxBtn->onClick.AddListener(lifeline.Tie([this] { OnClickMessageBoxBtn(); }));
    if (progressTxt) progressTxt->SetText("正在请求网络");
    if (slider) slider->SetValue(0);
    FlushBg();
}

WebGLLoaderView::~WebGLLoaderView() {
    if (sliderTweener) sliderTweener->Kill();
    DestorySdkBg();
}

void WebGLLoaderView::FlushBg() {
    if (const std::string picture = ReadSdkPicture(); !picture.empty()) sdkBg = Texture::Load(picture);
    if (urlBg && sdkBg) {
        urlBg->SetTexture(sdkBg);
        urlBg->SetEnabled(true);    // the template may switch it off, so that no white image is seen before
    }
    if (urlBg) urlBg->owner.SetActive(static_cast<bool>(sdkBg));
    if (bg) bg->owner.SetActive(!sdkBg);
}

void WebGLLoaderView::DestorySdkBg() { Destroy(std::exchange(sdkBg, nullptr).Get()); }

// ---- Progress ----------------------------------------------------------------------------------------------------

void WebGLLoaderView::OnLoadProgress(WebGLLoader::LoadStepType step, float progress) {
    constexpr float seconds = 2;
    const auto index = static_cast<std::size_t>(step);
    if (index >= costs.size()) {
        Log::Error("[WebGLLoaderView] OnLoadProgress 没有配置对应的加载步类型 {0}", static_cast<int>(step));
        return;
    }
    costs[index] = static_cast<int>(std::nearbyint(static_cast<float>(budgets[index]) * progress));
    const int cost = std::accumulate(costs.begin(), costs.end(), 0);
    if (sliderTweener) sliderTweener->Kill();
    if (cost >= 100)
        ShowProgress(100 * totalCostPercent);
    else
        sliderTweener =
            &TweenManager::FromTo(lastProgress, static_cast<float>(cost) * totalCostPercent, seconds, [this](float percent) {
                 ShowProgress(percent);
             }).SetEase(Ease::OutCirc);
    FlushPanel();
}

void WebGLLoaderView::ShowProgress(float percent) {
    lastProgress = percent;
    if (progressTxt) progressTxt->SetText(Format("正在加载资源，请稍等【{0:0.0}%】", percent));
    if (slider) slider->SetValue(percent / 100);
}

// During audits, the query server may hide the progress bar and its text.
void WebGLLoaderView::FlushPanel() {
    const JsonObject* reply = GameRoot::GetQueryContentTab();
    const JsonElement* isHidden = reply ? reply->GetValue({"param_list", "switch_list", "newui_audit_version"}) : nullptr;
    if (isPanelDecided || !isHidden || !isHidden->AsBoolean()) return;
    isPanelDecided = true;
    if (slider) slider->owner.SetActive(!*isHidden->AsBoolean());
    if (progressTxt) progressTxt->owner.SetActive(!*isHidden->AsBoolean());
}

// ---- The message box ---------------------------------------------------------------------------------------------

void WebGLLoaderView::OnLoadComplete(bool isSucc, const std::string& reason) {
    if (!isSucc) ShowMessageBox(reason);
}

void WebGLLoaderView::ShowMessageBox(const std::string& reason) {
    clickCallback = [] {
        if (GameRoot* root = GameRoot::Instance()) root->Restart();
    };
    if (boxTtileTxt) boxTtileTxt->SetText("提示");
    if (boxContentTxt) boxContentTxt->SetText(reason);
    if (btnNameTxt) btnNameTxt->SetText("确定");
    if (messageBox) messageBox->SetActive(true);
}

void WebGLLoaderView::OnClickMessageBoxBtn() {
    clickCallback();
    if (messageBox) messageBox->SetActive(false);
}

}    // namespace client
