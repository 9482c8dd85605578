/*
 * Creates the renderer on demand and drives it through each frame: begin, three calls for each
 * camera, end. The end is tied to a scope, so it also follows a frame that breaks off.
 */
#include "render/pipeline/QevRenderPipeline.h"

#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/QualitySettings.h"
#include "profiling/WebGLProfiles.h"
#include "render/kernel/SRPEngine.h"

namespace client {

bool QevRenderPipeline::TryInitialize() {
    if (!SRPEngine::isEngineRunning) return false;
    if (forwardRender) return true;
    Log::Info("[QevRenderPipeline] Initialize");
    forwardRender = std::make_unique<ForwardRender>(pipelineAsset);
    // These two settings are read only when the renderer is created; a later change in the asset
    // has no effect here until `Dispose` and a new start.
    QualitySettings::isPipelineBatching = pipelineAsset->useSRPBatch;
    QualitySettings::masterTextureLimit = static_cast<int>(pipelineAsset->quality.masterTextureLimit);
    return true;
}

void QevRenderPipeline::Render(RenderContext& context, std::span<Camera* const> cameras) {
    if (!TryInitialize()) return SRPEngine::ClearColor();
    WebGLProfiles::OnPipelineMonitorRenderBegin();
    const struct End {    // runs even if a step throws
        ForwardRender& render;
        ~End() {
            // An exception that leaves a destructor ends the program, hence the guard.
            Guarded("MonitorRenderEnd", [this] { render.MonitorRenderEnd(); });
            WebGLProfiles::OnPipelineMonitorRenderEnd();
        }
    } end{*forwardRender};
    MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    forwardRender->MonitorRenderBegin(context, cameras);
    for (Camera* camera : cameras) {
        WebGLProfiles::OnCameraRenderBegin(*camera);
        RenderContext::CameraBegins().Invoke(camera);
        forwardRender->CameraRenderBegin(*camera);
        forwardRender->CameraRender();
        forwardRender->CameraRenderEnd();
        context.EndCamera();
    }
}

void QevRenderPipeline::Dispose() {
    if (!forwardRender) return;
    Log::Info("[QevRenderPipeline] Dispose");
    forwardRender->Dispose();
    // Lets a later `Render` create a new renderer, and makes a second `Dispose` return at once.
    forwardRender = nullptr;
}

}    // namespace client
