#include "render/targets/RenderTarget.h"

#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

RenderTarget* livingTarget = nullptr;

ClearFlags WhatToClear(const PipelineContext& context) {
    switch (context.camera->clearMode) {
        case CameraClear::Depth:
            return context.cameraRenderIndex <= 0 ? ClearFlags::All : ClearFlags::DepthStencil;
        case CameraClear::Nothing:
            return ClearFlags::Nothing;
        default:
            return ClearFlags::All;
    }
}

}    // namespace

RenderTarget::RenderTarget() { livingTarget = this; }
RenderTarget::~RenderTarget() {
    if (livingTarget == this) livingTarget = nullptr;
}
RenderTarget& RenderTarget::Instance() {
    if (!livingTarget) throw std::logic_error("There is no active render pipeline");
    return *livingTarget;
}

void RenderTarget::Execute(ProcessStep processStep, PipelineContext&) {
    // Also at the beginning, as a frame that failed half-way leaves its state behind.
    if (processStep == ProcessStep::MonitorRenderBegin || processStep == ProcessStep::MonitorRenderEnd) Reset();
}

void RenderTarget::Reset() {
    for (Ref<RenderTexture>& texture : intermediateColorRTs) RenderTextures::Release(texture);
    RenderTextures::Release(intermediateDepthRT);
    intermediateRTIndex = -1;
    stateStack.clear();
    finalBlit = nullptr;
    waitingForBlit = {};
}

// Binding

void RenderTarget::WrapperTarget(CommandBuffer& cmd, const TargetId& colorRT, const RenderBufferAction& colorAction) {
    WrapperTarget(cmd, colorRT, colorAction, {}, colorAction);
}

void RenderTarget::WrapperTarget(CommandBuffer& cmd, const TargetId& colorRT, const RenderBufferAction& colorAction,
                                 const TargetId& depthRT, const RenderBufferAction& depthAction) {
    const bool sharesDepth = depthRT.kind == TargetId::Kind::None && livingTarget && livingTarget->IsIntermediate(colorRT);
    cmd.SetTarget(colorRT, colorAction.GetAction(), sharesDepth ? TargetId(livingTarget->intermediateDepthRT) : depthRT,
                  depthAction.GetAction());
    cmd.ClearTarget(colorAction.GetClearFlag(), colorAction.GetClearColor());
}

void RenderTarget::Bind(PipelineContext& pipelineContext, const TargetId& colorRT, const RenderBufferAction& colorAction,
                        const RenderBufferAction& depthAction, std::string_view cmdName) {
    const auto cmd = CommandBuffer::Take(cmdName);
    WrapperTarget(*cmd, colorRT, colorAction, {}, depthAction);
    pipelineContext.context->Execute(*cmd);
}

void RenderTarget::SetRenderTarget(PipelineContext& pipelineContext, const TargetId& colorRT, RenderBufferAction colorAction) {
    colorAction.OptimizeAction(pipelineContext);
    Bind(pipelineContext, colorRT, colorAction, colorAction, colorAction.GetCmdName());
}

void RenderTarget::SetRenderTarget(PipelineContext& pipelineContext, const TargetId& colorRT, RenderBufferAction colorAction,
                                   RenderBufferAction depthAction) {
    colorAction.OptimizeAction(pipelineContext);
    depthAction.OptimizeAction(pipelineContext);
    Bind(pipelineContext, colorRT, colorAction, depthAction, colorAction.GetCmdName(depthAction));
}

void RenderTarget::RevertRenderTarget(PipelineContext& pipelineContext, RenderBufferAction colorAction,
                                      RenderBufferAction depthAction) {
    TargetId target = waitingForBlit.kind == TargetId::Kind::None ? TargetId::CameraTarget() : waitingForBlit;
    if (!stateStack.empty()) target = stateStack.back();
    SetRenderTarget(pipelineContext, target, colorAction, depthAction);
}

// The stack

void RenderTarget::PushColorRt(PipelineContext& pipelineContext, const TargetId& colorRt, RenderBufferAction colorAction) {
    stateStack.push_back(colorRt);
    SetRenderTarget(pipelineContext, colorRt, colorAction);
}

void RenderTarget::PushColorRt(PipelineContext& pipelineContext, const TargetId& colorRt, RenderBufferAction colorAction,
                               RenderBufferAction depthAction) {
    stateStack.push_back(colorRt);
    SetRenderTarget(pipelineContext, colorRt, colorAction, depthAction);
}

void RenderTarget::PushCameraState(PipelineContext& pipelineContext, const TargetId& colorRt, ClearFlags clearFlag) {
    PushColorRt(pipelineContext, colorRt,
                {RenderBufferType::Color, RenderBufferActionType::Load_Store, clearFlag, pipelineContext.camera->background});
}

void RenderTarget::PushCamera(PipelineContext& pipelineContext) {
    TryFinalBlit(pipelineContext);
    PushCameraState(pipelineContext, TargetId::CameraTarget(), WhatToClear(pipelineContext));
}

/// Cameras share a picture if they cover the same part of the screen. A picture of another part is copied to the screen first.
/// Returns true if this camera begins a new picture.
bool RenderTarget::BeginPicture(PipelineContext& pipelineContext) {
    const Rectangle area = pipelineContext.camera->GetPixelRectangle();
    if (area != pictureArea) TryFinalBlit(pipelineContext);
    pictureArea = area;
    return waitingForBlit.kind == TargetId::Kind::None;
}

/// Copies the camera's part of the screen, or of the texture that the cameras draw into, to the intermediate texture.
void RenderTarget::CopyFromScreen(PipelineContext& pipelineContext) {
    const Ref<RenderTexture> picture = GetIntermediateColorRT();
    const Vector2 scale = Vector2(picture->GetWidth(), picture->GetHeight()) / glm::max(pictureArea.Size(), Vector2(1.0f));
    const Texture& screen = *pipelineContext.context->Resolve(TargetId::CameraTarget());
    const auto cmd = CommandBuffer::Take("CopyFromScreen");
    cmd->SetTarget(picture);
    // Maps the whole screen to this viewport, so that the camera's part fills the texture. The rest is clipped.
    const Vector2 low = glm::round(-pictureArea.Position() * scale),
                  high = glm::round((Vector2(screen.GetWidth(), screen.GetHeight()) - pictureArea.Position()) * scale);
    cmd->SetViewport({low.x, low.y, high.x - low.x, high.y - low.y});
    cmd->Blit(TargetId::CameraTarget(), TargetId::Bound(),
              pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.blit));
    pipelineContext.context->Execute(*cmd);
}

void RenderTarget::PushIntermediate(PipelineContext& pipelineContext) {
    const int width = Cameras::s_cameraWidth, height = Cameras::s_cameraHeight;
    ClearFlags clearFlag = WhatToClear(pipelineContext);
    const bool keepsColors = !Has(clearFlag, ClearFlags::Color), isNew = BeginPicture(pipelineContext);
    if (intermediateRTIndex < 0) {
        intermediateRTIndex = 0;
        CreateIntermediate(pipelineContext, width, height);
    } else if (const Ref<RenderTexture> current = GetIntermediateColorRT();
               current->GetWidth() != width || current->GetHeight() != height) {
        // A camera that does not clear the colours draws over those of the previous cameras.
        MoveToNextIntermediate(pipelineContext, width, height, keepsColors && !isNew);
        clearFlag = clearFlag | ClearFlags::DepthStencil;    // the depth buffer is new, too
    }
    if (isNew && keepsColors) {
        CopyFromScreen(pipelineContext);
        clearFlag = clearFlag | ClearFlags::DepthStencil;
    }
    waitingForBlit = GetIntermediateColorRT();
    PushCameraState(pipelineContext, waitingForBlit, clearFlag);
}

void RenderTarget::PushOverrideIntermediate(PipelineContext& pipelineContext) {
    BeginPicture(pipelineContext);
    waitingForBlit = overrideintermediateColorRT;
    PushCameraState(pipelineContext, waitingForBlit, WhatToClear(pipelineContext));
}

void RenderTarget::Pop(PipelineContext& pipelineContext) {
    if (stateStack.empty()) return;
    // Features push and pop textures of their own while the stack is empty. Only the camera's picture is copied to the screen.
    const bool isLastCamera = pipelineContext.cameraRenderIndex == Cameras::activeCameraCount() - 1;
    if (isLastCamera && stateStack.size() == 1 && stateStack.back() == waitingForBlit) TryFinalBlit(pipelineContext);
    stateStack.pop_back();
    if (!stateStack.empty()) RevertRenderTarget(pipelineContext);
}

void RenderTarget::TryFinalBlit(PipelineContext& pipelineContext) {
    if (waitingForBlit.kind == TargetId::Kind::None || !finalBlit) return;
    // Only once for each picture, as a later camera may have drawn to the screen since.
    const TargetId picture = std::exchange(waitingForBlit, {});
    std::exchange(finalBlit, nullptr)->BlitToBackBuffer(pipelineContext, picture);
}

// The intermediate textures

Ref<RenderTexture> RenderTarget::GetIntermediateColorRT() const {
    return intermediateRTIndex < 0 ? nullptr : intermediateColorRTs[intermediateRTIndex];
}

bool RenderTarget::IsIntermediate(const TargetId& colorRT) const {
    return colorRT.kind == TargetId::Kind::Texture && colorRT.texture &&
           (colorRT.texture == intermediateColorRTs[0].Get() || colorRT.texture == intermediateColorRTs[1].Get());
}

void RenderTarget::CreateIntermediate(PipelineContext& pipelineContext, int width, int height) {
    const bool needsAlpha = static_cast<bool>(pipelineContext.camera->target);    // a portrait for a window may be transparent
    RenderTextureDescription description =
        RenderTextures::GetHDRColorRtDescriptor(pipelineContext, RtDimensionSize::Full, needsAlpha);
    description.width = width;
    description.height = height;
    RenderTextures::EnsureSize(intermediateColorRTs[intermediateRTIndex], description,
                               intermediateRTIndex == 0 ? "IntermediateColor1" : "IntermediateColor2");
    RenderTextures::EnsureSize(intermediateDepthRT, RenderTextures::GetDepthRtDescriptor(pipelineContext, width, height, 24),
                               "IntermediateDepth");
}

void RenderTarget::MoveToNextIntermediate(PipelineContext& pipelineContext, int width, int height, bool isBlitColor) {
    const Ref<RenderTexture> previous = GetIntermediateColorRT();
    intermediateRTIndex = (intermediateRTIndex + 1) % 2;
    CreateIntermediate(pipelineContext, width, height);
    if (!isBlitColor || !previous || (previous->GetWidth() == width && previous->GetHeight() == height)) return;
    const auto cmd = CommandBuffer::Take("BlitInDiffIntermediateColorRT");
    cmd->Blit(previous, GetIntermediateColorRT(),
              pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.blit));
    pipelineContext.context->Execute(*cmd);
}

Ref<RenderTexture> RenderTarget::NextIntermediateColorRT(PipelineContext& pipelineContext, RenderBufferAction colorAction) {
    const Ref<RenderTexture> current = GetIntermediateColorRT();
    // Replace the current texture on the stack, instead of pushing the next one on top.
    if (current && !stateStack.empty() && stateStack.back() == TargetId(current)) stateStack.pop_back();
    MoveToNextIntermediate(pipelineContext, current ? current->GetWidth() : Cameras::s_cameraWidth,
                           current ? current->GetHeight() : Cameras::s_cameraHeight, true);
    const Ref<RenderTexture> next = GetIntermediateColorRT();
    waitingForBlit = next;
    PushColorRt(pipelineContext, next, colorAction);
    return next;
}

void RenderTarget::Redraw(PipelineContext& pipelineContext, std::string_view cmdName, const Ref<Material>& material, int pass,
                          RenderBufferAction colorAction) {
    const Ref<RenderTexture> source = GetIntermediateColorRT();
    // The camera may draw into another texture, or may not have begun; then the intermediate texture holds the picture of an
    // earlier camera.
    if (!source || GetActiveColorRT() != TargetId(source)) return;
    const Ref<RenderTexture> destination = NextIntermediateColorRT(pipelineContext, colorAction);
    const auto cmd = CommandBuffer::Take(cmdName);
    cmd->Blit(source, destination, material, pass);
    pipelineContext.context->Execute(*cmd);
    RevertRenderTarget(pipelineContext);    // binds the depth buffer again for later draws
}

}    // namespace client
