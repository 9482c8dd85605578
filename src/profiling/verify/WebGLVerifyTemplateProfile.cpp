#include "profiling/verify/WebGLVerifyTemplateProfile.h"

#include "actors/render/IActorRender.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/MainThread.h"
#include "profiling/ShowText.h"
#include "profiling/verify/Findings.h"
#include "render/optimize/SRPEffect.h"

namespace client {

struct WebGLVerifyTemplateProfile::Bundles {
    std::string name;
    std::vector<std::string> waiting, loaded;

    explicit Bundles(std::string name) : name(std::move(name)) {}
    Bundles(const Bundles&) = delete;
    ~Bundles() {
        for (const std::string& each : waiting) WebGLLoadUtility::CancleDownload(each, LoadRequester::AssetCheckProfile);
        for (const std::string& each : loaded) WebGLBundleCache::ReleaseAssetBundle(each);
    }
};

void WebGLVerifyTemplateProfile::Start(const Ref<Text>& console, const Callback<void()>& completion) {
    consoleText = console;
    completeCallback = completion;
    sceneObjectLayerRoot = Scene::Find("GameRoot/SceneObjLayer");
    effectLayerRoot = Scene::Find("GameRoot/EffectLayer");
    uiLayerRoot = Scene::Find("GameRoot/UILayer");
    waitDownloadABQueue.clear();
    for (const auto& [name, item] : WebGLAssetBundleManifest::abMd5Dic)
        if (name.ends_with("_template") && (name.starts_with("actors") || name.starts_with("effects2")))
            waitDownloadABQueue.push_back(name);
    state = State::WaitDownload;
    verifyCount = 0;
    verifyMaxCount = static_cast<int>(waitDownloadABQueue.size());
    nextDestoryGoTime = 0;
    ConsoleLog(Format("[{0}/{1}] 开始检测Template", 0, verifyMaxCount));
    OpenFindings("开始Template检测");
}

void WebGLVerifyTemplateProfile::Update() {
    UpdateDownloadTemplateAb();
    UpdateLoadTemplates();
    UpdateCreateGo();
    UpdateDestoryGo();
}

void WebGLVerifyTemplateProfile::UpdateDownloadTemplateAb() {
    if (state != State::WaitDownload) return;
    bundles.reset();    // their last copy was destroyed at the end of the last frame
    if (waitDownloadABQueue.empty()) return Complete();
    bundles = std::make_shared<Bundles>(std::move(waitDownloadABQueue.front()));
    waitDownloadABQueue.pop_front();
    ++verifyCount;
    Tell("正在下载", bundles->name);
    state = State::ABDownloading;

    std::vector<std::string> names = WebGLAssetBundleManifest::GetABDepList(bundles->name);
    names.push_back(bundles->name);
    bundles->waiting = names;
    for (const std::string& name : names)
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [this, waiting = std::weak_ptr(bundles), name](AssetBundle* bundle, LoadResult result) {
                const bool isLoaded = result == LoadResult::Succ && bundle;
                const auto all = waiting.lock();
                if (!all) {    // stopped
                    if (isLoaded) WebGLBundleCache::ReleaseAssetBundle(name);
                    return;
                }
                if (isLoaded) all->loaded.push_back(name);
                std::erase(all->waiting, name);
                if (all->waiting.empty()) OnDownloadTemplateABComplete();
            },
            LoadPriority::Sync, LoadRequester::AssetCheckProfile);
}

void WebGLVerifyTemplateProfile::OnDownloadTemplateABComplete() {
    const bool isLoaded = std::find(bundles->loaded.begin(), bundles->loaded.end(), bundles->name) != bundles->loaded.end();
    state = isLoaded ? State::ABDownloaded : State::WaitDownload;
}

void WebGLVerifyTemplateProfile::UpdateLoadTemplates() {
    if (state != State::ABDownloaded) return;
    Tell("正在加载Template", bundles->name);
    state = State::TemplateLoading;
    if (const Ref<AssetBundle> bundle = WebGLBundleCache::PeekAssetBundle(bundles->name))
        for (const Ref<Object>& each : bundle->LoadAll(TypeOf<SceneObject>()))
            waitCreateGoQueue.push_back(static_cast<SceneObject*>(each.Get()));
    state = State::TemplateLoaded;
}

void WebGLVerifyTemplateProfile::UpdateCreateGo() {
    if (state != State::TemplateLoaded) return;
    if (waitCreateGoQueue.empty()) {
        state = State::WaitDownload;
        return;
    }
    const Ref<SceneObject> source = waitCreateGoQueue.front();
    waitCreateGoQueue.pop_front();
    Tell("正在创建Go", source->name);
    state = State::GoCreating;
    Guarded("A template's copy", [&] {
        instance = &Clone(*source);
        instance->name = Format("{0}(ProfileVerify)", instance->name);
        Place(*instance);
    });
    state = State::GoCreated;
}

void WebGLVerifyTemplateProfile::Place(SceneObject& copy) const {
    if (auto* actor = copy.GetComponent<IActorRender>()) {
        copy.SetParent(sceneObjectLayerRoot.Get());
        if (scenefocusTransform) copy.GetTransform().SetPosition(scenefocusTransform->GetPosition());
        actor->SetUseMeshLODLevel(0);
        actor->SetUseMaterialLODLevel(0);
    } else if (const auto* effect = copy.GetComponent<SRPEffect>()) {
        const bool isOfUI = (effect->GetAssetMask() & AssetMaskFlag::UI) != AssetMaskFlag{};
        copy.SetParent((isOfUI ? uiLayerRoot : effectLayerRoot).Get());
    }
}

void WebGLVerifyTemplateProfile::UpdateDestoryGo() {
    if (state != State::GoCreated || SRPTime::GetFrameTime() < nextDestoryGoTime) return;
    if (instance) {
        Tell("正在释放Go", instance->name);
        nextDestoryGoTime = SRPTime::GetFrameTime() + 0.25f;
        Destroy(instance.Get());
    }
    instance = nullptr;
    state = waitCreateGoQueue.empty() ? State::WaitDownload : State::TemplateLoaded;
}

void WebGLVerifyTemplateProfile::Complete() {
    state = State::None;
    completeCallback();
    ConsoleLog(Format("检验完成! 数量 {0}", verifyMaxCount));
    ReportFindings("完成Template检测");
}

void WebGLVerifyTemplateProfile::Stop() {
    state = State::None;
    waitDownloadABQueue.clear();
    waitCreateGoQueue.clear();
    if (instance) DestroyNow(instance.Get());    // before its template is unloaded
    instance = nullptr;
    bundles.reset();
    ReportFindings("结束Template检测");
}

void WebGLVerifyTemplateProfile::ConsoleLog(const std::string& text) const { ShowText(consoleText, text); }

void WebGLVerifyTemplateProfile::Tell(std::string_view text, const std::string& name) const {
    ConsoleLog(Format("[{0}/{1}] {2}: {3}", verifyCount, verifyMaxCount, text, name));
}

}    // namespace client
