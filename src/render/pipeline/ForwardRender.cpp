/*
 * Carries a frame through the pipeline by handing one shared `PipelineContext` to each entry of a
 * list of steps. At the start of the frame it loads the settings and works out, for all cameras in
 * advance, what each one needs. Each camera then gets its index, culling results and flags before
 * its drawing steps run. The cameras must come in the same order as at the start, because the
 * index is the only link to their flags.
 */
#include "render/pipeline/ForwardRender.h"

#include "engine/graphics/drawing/RenderTrace.h"
#include "render/features/Features.h"
#include "render/kernel/Executers.h"
#include "render/optimize/Effects.h"
#include "render/optimize/culling/Cullings.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {
namespace {

// `Execute` indexes this with the number of a `ProcessStep`, so the entries must keep the order of
// that enum.
constexpr const char* stepNames[] = {"MonitorRenderBegin", "CameraRenderBegin", "CamerRender",
                                     "CamerRenderEnd",     "MonitorRenderEnd",  "PipelineDispose"};

}    // namespace

// The order of this list is the order in which the steps run. It points to members of this very
// object, so a copy would drive the steps of the original; the deleted copy constructor of
// `PipelineContext` rules copies out.
ForwardRender::ForwardRender(const Ref<QevRenderPipelineAsset>& asset)
    : pipelineContext(asset),
      executeList{{{&Executers::Instance(), "Executers"},
                   {&Features::Instance(), "Features"},
                   {&shaderConstants, "ShaderConstants"},
                   {&renderTarget, "RenderTarget"},
                   {&Cullings::Instance(), "Cullings"},
                   {&forwardLight, "ForwardLight"},
                   {&mainShadowmap, "MainShadowmap"},
                   {&earlyDrawPass, "EarlyDrawPass"},
                   {&depthMap, "DepthMap"},
                   {&drawPass, "DrawPass"},
                   {&postProcessing, "PostProcessing"}}} {}

void ForwardRender::Execute(ProcessStep processStep) {
    if (!RenderTrace::IsOn()) {
        for (const PipelineExecuteItem& item : executeList) item.execute->Execute(processStep, pipelineContext);
        return;
    }
    RenderTrace::Write(std::string("point ") + stepNames[static_cast<int>(processStep)]);
    for (const PipelineExecuteItem& item : executeList) {
        const RenderTrace::Indent indent;
        RenderTrace::Write(std::string("step ") + item.name);
        // Lives until the end of the loop body, and so through the whole step.
        const RenderTrace::Indent more;
        item.execute->Execute(processStep, pipelineContext);
    }
}

void ForwardRender::MonitorRenderBegin(RenderContext& context, std::span<Camera* const> cameras) {
    Cameras::SetCameras(cameras);
    pipelineContext.OnMonitorRenderBegin();
    pipelineContext.AssemblySetting();
    pipelineContext.context = &context;
    Execute(ProcessStep::MonitorRenderBegin);

    // One entry is added for each camera, so an entry's position equals the later
    // `cameraRenderIndex`. The settings must be in the context by now, since the steps are asked
    // with it.
    attributeFlags.clear();
    for (Camera* camera : cameras) {
        pipelineContext.SetCamera(*camera);
        attributeFlags.push_back(FindAttributeFlags());
    }
}

AttributeFlag ForwardRender::FindAttributeFlags() {
    PipelineContext& context = pipelineContext;
    AttributeFlag flags = postProcessing.GetAttributeFlag(context) | depthMap.GetAttributeFlag(context) |
                          mainShadowmap.GetAttributeFlag(context) | drawPass.GetAttributeFlag(context) |
                          Features::Instance().GetAttributeFlag(context) | Cullings::Instance().GetAttributeFlag(context) |
                          Effects::Instance().GetAttributeFlag(context);
    // A main camera with a scale of 0.5, for example, gets `Intermediate` even if no step asked
    // for it.
    const bool isScaled = context.isMainCamera && Cameras::s_MainCameraScale != 1;
    if (isScaled || Has(flags, AttributeFlag::DepthMap | AttributeFlag::IncludeTransparentDepthMap))
        flags |= AttributeFlag::Intermediate;
    return flags;
}

// Combines the flags from this index to the last camera. With three cameras, 1 combines the
// entries 1 and 2, and 3 gives `None`, so asking for the cameras after the last one is allowed.
AttributeFlag ForwardRender::FlagsFrom(int camera) const {
    AttributeFlag flags = AttributeFlag::None;
    for (std::size_t i = static_cast<std::size_t>(camera); i < attributeFlags.size(); ++i) flags |= attributeFlags[i];
    return flags;
}

void ForwardRender::CameraRenderBegin(Camera& camera) {
    // Clears the camera, so it has to come before `SetCamera`. The index starts the frame at -1
    // and becomes 0 for the first camera.
    pipelineContext.OnCameraRenderBegin();
    pipelineContext.SetCamera(camera);
    ++pipelineContext.cameraRenderIndex;
    Cameras::SetCurrentCamera(pipelineContext);
    Execute(ProcessStep::CameraRenderBegin);
}

void ForwardRender::CameraRender() {
    PipelineContext& context = pipelineContext;
    context.context->SetCamera(*context.camera);
    RenderPipelineUtil::GetCullingResults(context, false, context.cullingResults);
    context.curCameraAtrributeFlag = attributeFlags[static_cast<std::size_t>(context.cameraRenderIndex)];
    context.camerasAttributeFlag = FlagsFrom(context.cameraRenderIndex);
    context.nextCamerasAttributeFlag = FlagsFrom(context.cameraRenderIndex + 1);
    // Takes the context, so the flags above are filled in first; the steps then run with the mode
    // already chosen.
    depthMap.CalcDepthDrawMode(context);
    Execute(ProcessStep::CamerRender);
    earlyDrawPass.OnCameraRenderExecuteComplete(context);
}

void ForwardRender::MonitorRenderEnd() {
    Cameras::OnMonitorRenderEnd();
    Execute(ProcessStep::MonitorRenderEnd);
}

void ForwardRender::Dispose() {
    // The steps go first, while the shared materials and the settings in the context still exist.
    Execute(ProcessStep::PipelineDispose);
    pipelineContext.OnPipelineDispose();
}

}    // namespace client
