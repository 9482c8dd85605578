#include "scene/RSceneEngine.h"

#include <cmath>

#include "core/schedule/SRPTime.h"
#include "engine/base/MainThread.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPScheduler.h"
#include "scene/RScene.h"
#include "scene/RSceneDownloader.h"
#include "scene/RSceneLoads.h"
#include "scene/data/RSceneDatas.h"

namespace client {

RSceneEngine::Run RSceneEngine::run;

void RSceneEngine::Describe() {
    lua::DescribeCallback<GetSceneNameDelegate>("SrpEngine.WebGL.RSceneEngine.GetSceneNameDelegate");
    Description<RSceneEngine>("SrpEngine.WebGL.RSceneEngine")
        .StaticOnly()
        .Static("Initialize", &RSceneEngine::Initialize)
        .Static("OnGameStop", &RSceneEngine::OnGameStop)
        .Static("Update", &RSceneEngine::Update)
        .Static("SetUnloadUnusedAssetsTime", &RSceneEngine::SetUnloadUnusedAssetsTime)
        .Static("GetLinkTransform", &RSceneEngine::GetLinkTransform)
        .Static("SetLinkTransformActive", &RSceneEngine::SetLinkTransformActive)
        .Static("SetFocusTransform", &RSceneEngine::SetFocusTransform)
        .Static("SetCullingDistanceFactor", &RSceneEngine::SetCullingDistanceFactor)
        .Static("SetGetSceneNameAction", &RSceneEngine::SetGetSceneNameAction)
        .Static("GetReflectionProbe", &RSceneEngine::GetReflectionProbe)
        .Static("GetMinimapCamera", &RSceneEngine::GetMinimapCamera)
        .Static("GetHeroLight", &RSceneEngine::GetHeroLight)
        .Static("GetShadowLightRotation", &RSceneEngine::GetShadowLightRotation)
        .Static("TransformWorldToMinimapUV", &RSceneEngine::TransformWorldToMinimapUV)
        .Static("TransformMinimapUVToWorld", &RSceneEngine::TransformMinimapUVToWorld)
        .Static("GetOrCreateSceneDownloader", &RSceneEngine::GetOrCreateSceneDownloader)
        .Static("TryCreateEmptyCrateEngineScene", &RSceneEngine::TryCreateEmptyCrateEngineScene)
        .Static("InitializeScene", &RSceneEngine::InitializeScene);
}

void RSceneEngine::Initialize() {
    if (std::exchange(run.isInitialized, true)) return;
    RSceneDatas::Initialize();
    RSceneLoads::Initialize();
    for (std::shared_ptr<RScene>& scene : run.scenes) scene = std::make_shared<RScene>();
}

void RSceneEngine::Update() {
    if (!run.root) LeaveMaps();
    const auto scenes = run.scenes;    // a copy, as a script may stop the game meanwhile
    for (const std::shared_ptr<RScene>& scene : scenes)
        if (scene) scene->Update();
}

void RSceneEngine::ReleaseScenes() {
    for (const std::shared_ptr<RScene>& scene : run.scenes)
        if (scene) scene->Release();
}

/// Another engine scene has replaced the maps. They must no longer change its sky and its light.
void RSceneEngine::LeaveMaps() {
    ReleaseScenes();
    if (!run.mapComplete) return;
    Log::Warning("[RSceneEngine] Another scene has replaced the maps while the next one was being loaded");
    std::exchange(run.mapComplete, {})(false);
}

void RSceneEngine::OnGameStop() {
    RSceneDatas::OnGameStop();
    RSceneLoads::OnGameStop();
    ReleaseScenes();
    std::exchange(run, {});
}

// ---- The current map ---------------------------------------------------------------------------------------------

SceneObject* RSceneEngine::GetLinkTransform(const std::string& name) {
    const RScene* active = GetActive();
    return active ? active->GetLinkTransform(name) : nullptr;
}
void RSceneEngine::SetLinkTransformActive(const std::string& name, bool isActive) {
    if (RScene* active = GetActive()) active->SetLinkTransformActive(name, isActive);
}
ReflectionProbe* RSceneEngine::GetReflectionProbe() {
    const RScene* active = GetActive();
    return active ? active->GetReflectionProbe() : nullptr;
}
MinimapCamera* RSceneEngine::GetMinimapCamera() {
    const RScene* active = GetActive();
    return active ? active->GetMinimapCamera() : nullptr;
}
Light* RSceneEngine::GetHeroLight() {
    const RScene* active = GetActive();
    return active ? active->GetHeroLight() : nullptr;
}
Vector3 RSceneEngine::GetShadowLightRotation() {
    const RScene* active = GetActive();
    return active ? active->GetShadowLightRotation() : Vector3();
}
Vector2 RSceneEngine::TransformWorldToMinimapUV(Vector3 position) {
    const RScene* active = GetActive();
    return active ? active->TransformWorldToMinimapUV(position) : Vector2();
}
Vector3 RSceneEngine::TransformMinimapUVToWorld(Vector2 uv) {
    const RScene* active = GetActive();
    return active ? active->TransformMinimapUVToWorld(uv) : Vector3();
}
void RSceneEngine::SetCullingDistanceFactor(float factor) {
    if (RScene* active = GetActive()) active->SetCullingDistanceFactor(factor);
}
void RSceneEngine::SetFocusTransform(const Ref<SceneObject>& focus) {
    run.focusTransform = focus;
    if (RScene* active = GetActive()) active->SetFocusTransform(focus);
}

void RSceneEngine::ReapplyLightmapsAndSky() {
    if (RScene* active = GetActive()) active->ApplySurroundings();
}

// ---- The steps of a map change -----------------------------------------------------------------------------------

Ref<RSceneDownloader> RSceneEngine::GetOrCreateSceneDownloader(const std::string& sceneName) {
    Ref<RSceneDownloader>& downloader = run.sceneDownloaderDic[sceneName];
    if (!downloader) downloader = MakeAsset<RSceneDownloader>();
    return downloader;
}

void RSceneEngine::TryCreateEmptyCrateEngineScene(const Callback<void()>& complete) {
    if (!run.isInitialized) return;
    if (run.root) return complete();
    run.waitEmptyScene.push_back(complete);
    if (run.waitEmptyScene.size() > 1) return;
    run.isEmptySceneCreated = true;
    Scene::LoadAfterFrame("empty", [] {
        RenderSettings::Current() = {};    // a map sets only some of them
        SceneObject::Create("Main");
    });
    SRPScheduler::Instance().Delay(&RSceneEngine::OnEmptySceneCreated);
}

void RSceneEngine::OnEmptySceneCreated() {
    if (!run.isInitialized) return;
    ReleaseScenes();    // the engine scene with their objects has been replaced
    run.root = Scene::FindRoot("Main");
    for (const Callback<void()>& complete : std::exchange(run.waitEmptyScene, {}))
        Guarded("Callback for the scene of maps", [&] { complete(); });
}

void RSceneEngine::InitializeScene(const std::string& sceneName, const Ref<RSceneData>& sceneData,
                                   const CompleteCallback& complete) {
    if (!sceneData) {
        Log::Error("[RSceneEngine] InitializeScene失败，场景数据不存在: {0}", sceneName);
        return complete(false);
    }
    if (!run.root) {
        Log::Error("[RSceneEngine] There is no object \"Main\" for the map {0}", sceneName);
        return complete(false);
    }
    RScene& active = *GetActive();
    if (active.GetSceneName() == sceneName) return complete(true);
    run.root->name = Format("Main({0})", sceneName);
    const std::shared_ptr<RScene> next = run.scenes[1 - static_cast<std::size_t>(run.curActiveSceneIndex)];
    const bool isBuilt = Guarded("A map change", [&] {
        next->Initialize(run.root, sceneData, sceneName);
        active.SetFocusTransform(nullptr);
        next->SetFocusTransform(run.focusTransform);
        run.mapComplete = complete;
        next->StartLoadBaseAssets([sceneName](bool ok) {
            ShowNext(sceneName, ok);
            std::exchange(run.mapComplete, {})(true);
            TryUnloadUnusedAssets();
        });
    });
    if (isBuilt || GetActive() == next.get()) return;
    // A map that can't be built must not block the next ones in the queue.
    next->Release();
    SetFocusTransform(run.focusTransform);    // the old map stays
    run.mapComplete = {};
    complete(false);
}

void RSceneEngine::ShowNext(const std::string& sceneName, bool ok) {
    GetActive()->Release();
    run.curActiveSceneIndex = 1 - run.curActiveSceneIndex;
    RScene& active = *GetActive();
    active.SetFocusTransform(run.focusTransform);
    // Late assets of the old map may have replaced the light and the sky of the new one.
    active.ApplySurroundings();
    if (!ok) Log::Error("[RSceneEngine] InitializeScene，基础资源加载失败，将导致渲染问题: {0}", sceneName);
}

void RSceneEngine::TryUnloadUnusedAssets() {
    if (SRPTime::GetFrameTime() <= run.nextUnloadUnusedAssetsTime) return;
    AssetBundle::DropUnusedAssets();
    run.nextUnloadUnusedAssetsTime = std::floor(SRPTime::GetFrameTime()) + static_cast<double>(run.unloadUnusedAssetsTime);
}

// ---- Messages from the server ------------------------------------------------------------------------------------

bool RSceneEngine::TryStopMsgForLoadScene(int /*msgId*/, int sceneId, const Callback<void(bool)>& setStopActoin) {
    if (!run.isEmptySceneCreated || !run.getSceneNameAction) return false;
    // If the script fails, the message is not held back. Otherwise it would block all later ones.
    std::string sceneName;
    Guarded("The name of a scene", [&] { sceneName = run.getSceneNameAction(sceneId); });
    if (sceneName.empty()) return false;
    const Ref<RSceneDownloader> downloader = GetOrCreateSceneDownloader(sceneName);
    if (downloader->IsDownloaded()) return false;
    setStopActoin(true);
    downloader->DownloadScene(sceneName, [setStopActoin](bool) {
        try {
            setStopActoin(false);
        } catch (const std::exception& exception) {
            Log::Error(exception.what());
        }
    });
    return true;
}

}    // namespace client
