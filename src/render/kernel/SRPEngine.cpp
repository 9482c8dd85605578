#include "render/kernel/SRPEngine.h"

#include "core/FrameOrder.h"
#include "core/schedule/SRPTime.h"
#include "engine/graphics/drawing/RenderContext.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "render/features/Features.h"
#include "render/kernel/Executers.h"
#include "render/kernel/SRPScheduler.h"
#include "render/kernel/WebGLJobs.h"
#include "render/optimize/Effects.h"
#include "render/optimize/culling/WebGLBoundsCullings.h"
#include "render/optimize/instancing/GPUInstances.h"
#include "render/settings/QevRenderPipelineAsset.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

using AssetSet = std::map<ObjectId, Ref<Object>>;

Ref<SRPEngine> impl;
Ref<RenderPipelineAsset> defaultRenderPipleineAsset;
AssetSet assetsNeedUnloadWhenGameRestart, assetsNeedUnloadWhenSceneChange;

void Unload(AssetSet& assets) {
    // Destroying an asset may change the set.
    for (const auto& [id, asset] : std::exchange(assets, {})) DestroyNow(asset);
}

void EnsureDisposePipeline() {
    if (SRPEngine::GetPipelineAsset()) RenderPipelineAsset::SetActive(nullptr);
}

}    // namespace

void SRPEngine::Describe() { Description<SRPEngine>("SRPEngine").Base<Component>().FrameOrder(frameOrder::renderEngine); }

void SRPEngine::StartUpEngine() {
    if (isEngineRunning) return;
    Log::Info("[SRPEngine] StartUp");
    isEngineRunning = true;
    RenderTextures::Instance().Initialize();
    Executers::Instance().Initialize();
    Features::Instance().Initialize();
    Effects::Instance().Initialize();
    SRPScheduler::Instance().Initialize();
    WebGLBoundsCullings::Instance().Initialize();
    WebGLJobs::Instance().Initialize();
}

void SRPEngine::CheckRuntimeInstance() {
    if (impl) return;
    SceneObject* object = Scene::FindRoot("SRPEngine");
    if (!object) object = &SceneObject::Create("SRPEngine");
    object->isKeptAcrossScenes = true;
    impl = object->GetOrAddComponent<SRPEngine>();
}

void SRPEngine::DisposeEngine() {
    isEngineRunning = false;
    EnsureDisposePipeline();
    ClearColor();
    WebGLJobs::Instance().Dispose();
    WebGLBoundsCullings::Instance().Dispose();
    SRPScheduler::Instance().Dispose();
    GPUInstances::Instance().Dispose();
    Effects::Instance().Dispose();
    Features::Instance().Dispose();
    Executers::Instance().Dispose();
    RenderTextures::Instance().Dispose();
    // The next frame creates a new pipeline from this asset. It only clears the screen until the engine runs again.
    if (defaultRenderPipleineAsset) RenderPipelineAsset::SetActive(defaultRenderPipleineAsset);
}

void SRPEngine::ClearColor() {
    const auto buffer = CommandBuffer::Take("ClearColor");
    buffer->SetTarget(TargetId::CameraTarget());
    buffer->ClearTarget(ClearFlags::All, black);
    RenderContext().Execute(*buffer);
}

void SRPEngine::ExecuteUpdate() {
    if (!impl) return;
    if (isAutoUpdate) Log::Error("[SRPEngine] ExecuteUpdateEngine, 必须关掉isAutoUpdate才能调用该方法!");
    InternalUpdate();
}

void SRPEngine::InternalUpdate() {
    if (!isEngineRunning) return;
    SRPTime::Update();
    SRPScheduler::Instance().Update();
    RenderTextures::Instance().Update();
}

QevRenderPipelineAsset* SRPEngine::GetPipelineAsset() {
    return As<QevRenderPipelineAsset>(RenderPipelineAsset::GetActive().Get());
}

void SRPEngine::AddAsset(const Ref<Object>& asset, bool unloadWhenSceneChange) {
    if (asset) (unloadWhenSceneChange ? assetsNeedUnloadWhenSceneChange : assetsNeedUnloadWhenGameRestart)[asset.GetId()] = asset;
}

void SRPEngine::RemoveAsset(const Ref<Object>& asset) {
    assetsNeedUnloadWhenGameRestart.erase(asset.GetId());
    assetsNeedUnloadWhenSceneChange.erase(asset.GetId());
}

void SRPEngine::UnloadAllAssets() {
    Unload(assetsNeedUnloadWhenGameRestart);
    Unload(assetsNeedUnloadWhenSceneChange);
}

void SRPEngine::OnPrepareChangeScene() { Unload(assetsNeedUnloadWhenSceneChange); }

int SRPEngine::ExecuteStartRoutine(Routine routine) { return impl ? impl->StartRoutine(std::move(routine)) : 0; }

void SRPEngine::ExecuteStopRoutine(int routine) {
    if (impl) impl->StopRoutine(routine);
}

void SRPEngine::ExecuteStopAllRoutines() {
    if (impl) impl->StopAllRoutines();
}

void SRPEngine::OnCreated() {
    FrameCount = 0;
    // Use a pipeline with default settings until the content brings its own.
    if (!RenderPipelineAsset::GetActive()) RenderPipelineAsset::SetActive(MakeAsset<QevRenderPipelineAsset>());
    if (!defaultRenderPipleineAsset) defaultRenderPipleineAsset = GetPipelineAsset();
}

void SRPEngine::OnFrame() {
    ++FrameCount;
    if (isAutoUpdate) InternalUpdate();
}

}    // namespace client
