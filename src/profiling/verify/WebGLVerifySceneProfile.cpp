#include "profiling/verify/WebGLVerifySceneProfile.h"

#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/SceneLoads.h"
#include "core/schedule/SRPTime.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/volumes/Volume.h"
#include "profiling/ShowText.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/verify/Findings.h"
#include "render/pipeline/Cameras.h"
#include "scene/RSceneEngine.h"
#include "scene/optimize/ISceneOptimize.h"

namespace client {
namespace {

constexpr std::size_t mostLightmaps = 64;

std::string SceneNameOf(const std::string& bundleName) { return bundleName.substr(bundleName.rfind('/') + 1); }

/// Finds "Main/Models" in one scene only, because the original scene may have an object of the same name.
Ref<SceneObject> FindModels(const std::string& sceneName) {
    for (const Ref<SceneObject>& root : Scene::FindRootsOf(sceneName))
        if (root && root->name == "Main")
            if (SceneObject* models = root->Find("Models")) return models;
    return nullptr;
}

ISceneOptimize* OptimizerOf(const Ref<SceneObject>& models) {
    return models ? models->GetComponentInParents<ISceneOptimize>(true) : nullptr;
}

Volume* VolumeOfMainCamera() {
    Camera* camera = Cameras::mainCamera();
    return camera ? camera->owner.GetComponent<Volume>() : nullptr;
}
void SetVolumeOfMainCamera(const Ref<VolumeProfile>& profile) {
    if (Volume* volume = VolumeOfMainCamera()) volume->profile = profile;
}

}    // namespace

void WebGLVerifySceneProfile::Start(const Ref<Text>& console, const Callback<void()>& completion) {
    consoleText = console;
    completeCallback = completion;
    waitLoadSceneQueue.clear();
    for (const auto& [name, item] : WebGLAssetBundleManifest::abMd5Dic)
        if (name.starts_with("scenes/map") && name.ends_with("_main") && name.find("q27_map2_main") == std::string::npos)
            waitLoadSceneQueue.push_back(name);
    if (!isGoingBack) {    // otherwise the values from before the last check still hold
        const ISceneOptimize* first = OptimizerOf(Scene::Find("Main/Models"));
        orignalSceneAbName = first ? first->GetEngineSceneBundleName() : "";
        orignalFocus = sceneFocusTransform;
        if (orignalFocus) orignalScenePos = orignalFocus->GetPosition();
        const Volume* volume = VolumeOfMainCamera();
        orignalVolume = volume ? volume->profile : nullptr;
        if (IsAdding()) orignalLightmaps = RenderSettings::Current().lightmaps;
    }
    state = State::WaitLoadScene;
    verifyCount = 0;
    verifyMaxCount = static_cast<int>(waitLoadSceneQueue.size());
    nextCloseSceneTime = 0;
    ConsoleLog(Format("[{0}/{1}] 开始检测Scene", 0, verifyMaxCount));
    OpenFindings("开始Scene检测");
}

void WebGLVerifySceneProfile::Update() {
    UpdateLoadScene();
    UpdateLoadEnv();
    UpdateCloseScene();
}

void WebGLVerifySceneProfile::UpdateLoadScene() {
    if (state != State::WaitLoadScene) return;
    if (IsAdding()) LeaveAddedScene();
    if (waitLoadSceneQueue.empty()) return Complete();
    map = std::make_shared<std::string>(std::move(waitLoadSceneQueue.front()));
    waitLoadSceneQueue.pop_front();
    visitedAbNames.push_back(*map);
    ++verifyCount;
    ConsoleLog(Format("[{0}/{1}] 正在加载Scene: {2}", verifyCount, verifyMaxCount, *map));
    state = State::SceneLoading;
    // An added scene needs free entries for its lightmaps. Only a scene that is loaded alone creates them itself.
    if (IsAdding()) RenderSettings::Current().lightmaps.assign(mostLightmaps, nullptr);
    SceneLoads::LoadScene(
        *map, SceneNameOf(*map), IsAdding() ? SceneLoadMode::Additive : SceneLoadMode::Single,
        [this, waiting = std::weak_ptr(map), name = *map, isAdded = IsAdding(), volume = orignalVolume](bool isLoaded) {
            if (!waiting.expired()) {
                state = isLoaded ? State::SceneLoadComplete : State::WaitLoadScene;
            } else if (isAdded && isLoaded) {
                SceneLoads::ReleaseScene(name);
                SetVolumeOfMainCamera(volume);    // the map has already set its own
            }
        });
}

void WebGLVerifySceneProfile::UpdateLoadEnv() {
    if (state == State::SceneEnvLoading && !models) state = State::WaitLoadScene;    // the map was destroyed while it was loading
    if (state != State::SceneLoadComplete) return;
    state = State::SceneEnvLoading;
    models = FindModels(SceneNameOf(*map));
    ISceneOptimize* scene = OptimizerOf(models);
    if (!scene) {
        Log::Error("[WebGLVerifySceneProfile] {0}: there is no Main/Models below an ISceneOptimize", *map);
        state = State::WaitLoadScene;
        return;
    }
    scene->StartLoadEngineAssets(*map, lifeline.Tie([this, waiting = std::weak_ptr(map)](bool) {
        if (!waiting.expired() && state == State::SceneEnvLoading) OnEnvLoaded();
    }));
}

void WebGLVerifySceneProfile::OnEnvLoaded() {
    state = State::SceneEnvLoaded;
    ISceneOptimize* scene = OptimizerOf(models);
    if (!scene) return;
    // The player's position in the original scene must not change, so the focus is a new object in the map.
    if (IsAdding() || !sceneFocusTransform)
        sceneFocusTransform = &SceneObject::Create("Focus", &models->GetRoot()).GetTransform();
    if (scene->GetSceneDriverPos() != Vector3(0.0f)) sceneFocusTransform->SetPosition(scene->GetSceneDriverPos());
    scene->SetCenterPoint(sceneFocusTransform.Get());
}

void WebGLVerifySceneProfile::UpdateCloseScene() {
    if (state != State::SceneEnvLoaded || SRPTime::GetFrameTime() < nextCloseSceneTime) return;
    nextCloseSceneTime = SRPTime::GetFrameTime() + 1;
    state = State::WaitLoadScene;
}

void WebGLVerifySceneProfile::LeaveAddedScene() {
    map = nullptr;
    models = nullptr;
    for (const std::string& name : std::exchange(visitedAbNames, {})) SceneLoads::ReleaseScene(name);
}

void WebGLVerifySceneProfile::Complete() {
    state = State::None;
    completeCallback();
    GoBackToOrginalSceneName();
    ConsoleLog(Format("检验完成! 数量 {0}", verifyMaxCount));
    ReportFindings("结束Scene检测");
}

void WebGLVerifySceneProfile::Stop() {
    state = State::None;
    waitLoadSceneQueue.clear();
    GoBackToOrginalSceneName();
    ReportFindings("结束Scene检测");
}

void WebGLVerifySceneProfile::GoBackToOrginalSceneName() {
    if (IsAdding()) {
        LeaveAddedScene();
        RenderSettings::Current().lightmaps = std::exchange(orignalLightmaps, {});
        RSceneEngine::ReapplyLightmapsAndSky();    // a streamed map may have loaded better ones in the meantime
        SetVolumeOfMainCamera(orignalVolume);
        return WebGLProfiles::OnSceneFocusTransformChange(orignalFocus.Get());
    }
    map = nullptr;
    isGoingBack = true;
    SceneLoads::LoadScene(orignalSceneAbName, SceneNameOf(orignalSceneAbName), SceneLoadMode::Single, lifeline.Tie([this](bool) {
        isGoingBack = false;
        if (state != State::None) return;    // the next check has begun and will return at its end
        for (const std::string& name : std::exchange(visitedAbNames, {})) SceneLoads::ReleaseScene(name);
        if (orignalFocus) orignalFocus->SetPosition(orignalScenePos);
        ISceneOptimize* scene = OptimizerOf(FindModels(SceneNameOf(orignalSceneAbName)));
        if (!scene) return;
        scene->StartLoadEngineAssets(orignalSceneAbName, [](bool) {});    // the scene file alone shows nothing
        scene->SetCenterPoint(orignalFocus.Get());
    }));
}

void WebGLVerifySceneProfile::ConsoleLog(const std::string& text) const { ShowText(consoleText, text); }

}    // namespace client
