#pragma once

#include <array>
#include <vector>

#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"
#include "render/targets/RenderBufferAction.h"

namespace client {

/// A temporary texture under the name of a shader property.
struct NamedTarget {
    PropertyId id;    // none: the camera's own target

    static NamedTarget CameraTarget() { return {}; }
    void Init(std::string_view shaderProperty) { id = shaderProperty; }
    TargetId Identifier() const { return id == PropertyId() ? TargetId::CameraTarget() : TargetId::Named(id); }
    friend bool operator==(const NamedTarget&, const NamedTarget&) = default;
};

/// A pass that can copy a finished picture to the screen.
class IBlit {
public:
    virtual ~IBlit() = default;
    virtual void BlitToBackBuffer(PipelineContext& pipelineContext, const TargetId& colorRT) = 0;
};

/// The colour target that everything draws into: the top of one stack.
///     RenderTarget& target = RenderTarget::Instance();
///     target.PushColorRt(context, texture, RenderBufferAction::ColorOnlyStoreClearAll());
///     ...
///     target.Pop(context);    // what was bound before is bound again
/// A camera that can't draw straight to the screen draws into one of two intermediate textures, which is copied there
/// once at the end. The two share one depth buffer, so that a step may move on to the other one in the middle of a scene.
class RenderTarget final : public IExecute {
public:
    RenderTarget();
    ~RenderTarget() override;
    /// That of the living pipeline.
    static RenderTarget& Instance();

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

    void PushCamera(PipelineContext& pipelineContext);
    void PushIntermediate(PipelineContext& pipelineContext);
    void PushOverrideIntermediate(PipelineContext& pipelineContext);
    void PushColorRt(PipelineContext& pipelineContext, const TargetId& colorRt, RenderBufferAction colorAction);
    void PushColorRt(PipelineContext& pipelineContext, const TargetId& colorRt, RenderBufferAction colorAction,
                     RenderBufferAction depthAction);
    void Pop(PipelineContext& pipelineContext);

    /// Binds the top of the stack again, after something else was bound. Before a camera has begun its picture, that is the
    /// one of the cameras before it.
    void RevertRenderTarget(PipelineContext& pipelineContext,
                            RenderBufferAction colorAction = RenderBufferAction::ColorLoadStore(),
                            RenderBufferAction depthAction = RenderBufferAction::DepthLoadStore());
    // These leave the stack alone.
    void SetRenderTarget(PipelineContext& pipelineContext, const TargetId& colorRT, RenderBufferAction colorAction);
    void SetRenderTarget(PipelineContext& pipelineContext, const TargetId& colorRT, RenderBufferAction colorAction,
                         RenderBufferAction depthAction);
    /// Writes the binding and its clear into the caller's buffer.
    static void WrapperTarget(CommandBuffer& cmd, const TargetId& colorRT, const RenderBufferAction& colorAction);
    static void WrapperTarget(CommandBuffer& cmd, const TargetId& colorRT, const RenderBufferAction& colorAction,
                              const TargetId& depthRT, const RenderBufferAction& depthAction);

    /// None while no camera of this frame has drawn into one.
    Ref<RenderTexture> GetIntermediateColorRT() const;
    /// The depth that was drawn with it.
    const Ref<RenderTexture>& GetIntermediateDepthRT() const { return intermediateDepthRT; }
    /// What is bound; none outside of a camera.
    TargetId GetActiveColorRT() const { return stateStack.empty() ? TargetId() : stateStack.back(); }
    /// Moves drawing to the other intermediate texture, for steps that read what has been drawn: take the old one first.
    Ref<RenderTexture> NextIntermediateColorRT(PipelineContext& pipelineContext, RenderBufferAction colorAction);

    const Ref<RenderTexture>& GetOverrideIntermediate() const { return overrideintermediateColorRT; }
    /// A texture of the caller that cameras with `AttributeFlag::OverrideIntermediate` draw into; none takes it back.
    void SetOverrideIntermediate(const Ref<RenderTexture>& texture) { overrideintermediateColorRT = texture; }

    /// Who copies the intermediate texture to the screen.
    void SetFinalBlit(IBlit* blit) { finalBlit = blit; }
    /// Copies it now when that is still to be done.
    void TryFinalBlit(PipelineContext& pipelineContext);
    /// The part of the screen that the copied picture belongs to. A later camera may cause the copy, and have another part.
    const Rectangle& GetPictureArea() const { return pictureArea; }

private:
    bool BeginPicture(PipelineContext& pipelineContext);
    void CopyFromScreen(PipelineContext& pipelineContext);
    void PushCameraState(PipelineContext& pipelineContext, const TargetId& colorRt, ClearFlags clearFlag);
    void Bind(PipelineContext& pipelineContext, const TargetId& colorRT, const RenderBufferAction& colorAction,
              const RenderBufferAction& depthAction, std::string_view cmdName);
    bool IsIntermediate(const TargetId& colorRT) const;
    void CreateIntermediate(PipelineContext& pipelineContext, int width, int height);
    void MoveToNextIntermediate(PipelineContext& pipelineContext, int width, int height, bool isBlitColor);
    void Reset();

    std::vector<TargetId> stateStack;
    IBlit* finalBlit = nullptr;
    TargetId waitingForBlit;    // the picture of one or more cameras that is not on the screen yet
    Rectangle pictureArea;      // their part of the screen, in pixels
    int intermediateRTIndex = -1;
    std::array<Ref<RenderTexture>, 2> intermediateColorRTs;
    Ref<RenderTexture> intermediateDepthRT;
    Ref<RenderTexture> overrideintermediateColorRT;
};

}    // namespace client
