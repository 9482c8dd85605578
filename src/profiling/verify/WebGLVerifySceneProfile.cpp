#include "profiling/verify/WebGLVerifySceneProfile.h"

#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/SceneLoads.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/volumes/Volume.h"
#include "profiling/ShowText.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/verify/Findings.h"
#include "render/kernel/SRPTime.h"
#include "render/pipeline/Cameras.h"
#include "scene/RSceneEngine.h"
#include "scene/optimize/ISceneOptimize.h"

namespace client {
namespace {

constexpr std::size_t mostLightmaps = 64;

std::string SceneNameOf(const std::string& bundleName) { return bundleName.substr(bundleName.rfind('/') + 1); }

/// The object "Main/Models" of a scene: the one that stays may have its own.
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
    if (!isGoingBack) {    // or else it still knows where it began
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
    // The lightmaps of an added scene need places, which only one that is loaded alone brings along.
    if (IsAdding()) RenderSettings::Current().lightmaps.assign(mostLightmaps, nullptr);
    SceneLoads::LoadScene(
        *map, SceneNameOf(*map), IsAdding() ? SceneLoadMode::Additive : SceneLoadMode::Single,
        [this, waiting = std::weak_ptr(map), name = *map, isAdded = IsAdding(), volume = orignalVolume](bool isLoaded) {
            if (!waiting.expired()) {
                state = isLoaded ? State::SceneLoadComplete : State::WaitLoadScene;
            } else if (isAdded && isLoaded) {
                SceneLoads::ReleaseScene(name);
                SetVolumeOfMainCamera(volume);    // the map has already put its own there
            }
        });
}

void WebGLVerifySceneProfile::UpdateLoadEnv() {
    if (state == State::SceneEnvLoading && !models) state = State::WaitLoadScene;    // it went, and its load with it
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
    // Nobody who plays on the scene that stays is moved: something of the map itself looks at it.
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
        RSceneEngine::ReapplySurroundings();    // of a streamed map, which may have got better ones meanwhile
        SetVolumeOfMainCamera(orignalVolume);
        return WebGLProfiles::OnSceneFocusTransformChange(orignalFocus.Get());
    }
    map = nullptr;
    isGoingBack = true;
    SceneLoads::LoadScene(orignalSceneAbName, SceneNameOf(orignalSceneAbName), SceneLoadMode::Single, lifeline.Tie([this](bool) {
        isGoingBack = false;
        if (state != State::None) return;    // the next check has begun, and comes back at its end
        for (const std::string& name : std::exchange(visitedAbNames, {})) SceneLoads::ReleaseScene(name);
        if (orignalFocus) orignalFocus->SetPosition(orignalScenePos);
        ISceneOptimize* scene = OptimizerOf(FindModels(SceneNameOf(orignalSceneAbName)));
        if (!scene) return;
        scene->StartLoadEngineAssets(orignalSceneAbName, [](bool) {});    // its file alone shows nothing
        scene->SetCenterPoint(orignalFocus.Get());
    }));
}

void WebGLVerifySceneProfile::ConsoleLog(const std::string& text) const { ShowText(consoleText, text); }

}    // namespace client
