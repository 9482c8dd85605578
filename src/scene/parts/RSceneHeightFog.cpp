#include "scene/parts/RSceneHeightFog.h"

#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/features/Features.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

const Keyword heightFogKeyword = "ENABLE_HEIGHT_FOG";

}    // namespace

void RSceneHeightFog::Initialize(const Ref<RSceneData>& newSceneData) {
    sceneData = newSceneData;
    isDirty = true;
    isEnable = sceneData->heightFog.isEnable == 1;
    if (isEnable)
        Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true, nullptr, true);
}

void RSceneHeightFog::Release() {
    sceneData = nullptr;
    isDirty = false;
    if (!std::exchange(isEnable, false)) return;
    ShaderGlobals::SetKeyword(heightFogKeyword, false);
    Features::Instance().RemoveFeature(this);
}

void RSceneHeightFog::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CameraRenderBegin && processStep != ProcessStep::CamerRenderEnd) return;
    UpdateProperties(pipelineContext);
    const auto cmd = CommandBuffer::Take("SetHeightfog");
    cmd->SetKeyword(heightFogKeyword, isEnable && processStep == ProcessStep::CameraRenderBegin);
    pipelineContext.context->Execute(*cmd);
}

void RSceneHeightFog::UpdateProperties(PipelineContext& pipelineContext) {
    if (std::exchange(isDirty, false)) SetProperties(pipelineContext);
}

void RSceneHeightFog::SetProperties(PipelineContext& pipelineContext) {
    const RSceneData::HeightFog& fog = sceneData->heightFog;
    const auto cmd = CommandBuffer::Take("SetHeightfog");
    cmd->SetGlobalColor("_FogHightColor", sceneData->GetColor(fog.heightColorId));
    cmd->SetGlobalVector("_HightFogParam1", {fog.fogDensity, fog.fogRate, fog.heightRate, fog.depthRate});
    cmd->SetGlobalVector("_HightFogParam2", {fog.heightStart, fog.heightEnd, fog.depthStart, fog.depthEnd});
    pipelineContext.context->Execute(*cmd);
}

}    // namespace client
