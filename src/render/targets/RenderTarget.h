#pragma once

#include <array>
#include <vector>

#include "render/kernel/IExecute.h"
#include "render/settings/PipelineTypes.h"
#include "render/targets/RenderBufferAction.h"

namespace client {

/// A temporary texture that is known by the name of a shader property.
struct NamedTarget {
    PropertyId id;    // empty: the camera's own target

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

/// Manages the colour target that everything draws into, as a stack. The top is bound.
///     RenderTarget& target = RenderTarget::Instance();
///     target.PushColorRt(context, texture, RenderBufferAction::ColorOnlyStoreClearAll());
///     ...
///     target.Pop(context);    // binds the previous target again
/// A camera that can't draw directly to the screen draws into one of two intermediate textures, which is copied to the screen
/// once at the end. Both textures share one depth buffer, so a step can switch to the other one in the middle of a scene.
class RenderTarget final : public IExecute {
public:
    RenderTarget();
    ~RenderTarget() override;
    /// The render target of the running pipeline. Throws if there is none.
    static RenderTarget& Instance();

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

    void PushCamera(PipelineContext& pipelineContext);
    void PushIntermediate(PipelineContext& pipelineContext);
    void PushOverrideIntermediate(PipelineContext& pipelineContext);
    void PushColorRt(PipelineContext& pipelineContext, const TargetId& colorRt, RenderBufferAction colorAction);
    void PushColorRt(PipelineContext& pipelineContext, const TargetId& colorRt, RenderBufferAction colorAction,
                     RenderBufferAction depthAction);
    void Pop(PipelineContext& pipelineContext);

    /// Binds the top of the stack again after another target was bound. If the stack is empty, as before a camera has begun its
    /// picture, binds the picture of the previous cameras.
    void RevertRenderTarget(PipelineContext& pipelineContext,
                            RenderBufferAction colorAction = RenderBufferAction::ColorLoadStore(),
                            RenderBufferAction depthAction = RenderBufferAction::DepthLoadStore());
    // These don't change the stack.
    void SetRenderTarget(PipelineContext& pipelineContext, const TargetId& colorRT, RenderBufferAction colorAction);
    void SetRenderTarget(PipelineContext& pipelineContext, const TargetId& colorRT, RenderBufferAction colorAction,
                         RenderBufferAction depthAction);
    /// Adds the commands that bind and clear the target to the caller's buffer.
    static void WrapperTarget(CommandBuffer& cmd, const TargetId& colorRT, const RenderBufferAction& colorAction);
    static void WrapperTarget(CommandBuffer& cmd, const TargetId& colorRT, const RenderBufferAction& colorAction,
                              const TargetId& depthRT, const RenderBufferAction& depthAction);

    /// Null until a camera of this frame draws into an intermediate texture.
    Ref<RenderTexture> GetIntermediateColorRT() const;
    /// The depth buffer that belongs to it.
    const Ref<RenderTexture>& GetIntermediateDepthRT() const { return intermediateDepthRT; }
    /// The top of the stack. Empty outside of a camera.
    TargetId GetActiveColorRT() const { return stateStack.empty() ? TargetId() : stateStack.back(); }
    /// Switches to the other intermediate texture, for steps that read what has been drawn so far. Get the current one first.
    Ref<RenderTexture> NextIntermediateColorRT(PipelineContext& pipelineContext, RenderBufferAction colorAction);
    /// Draws the camera's picture once more, through a material that reads it from "_MainTex". Does nothing if the camera doesn't
    /// draw into an intermediate texture.
    void Redraw(PipelineContext& pipelineContext, std::string_view cmdName, const Ref<Material>& material, int pass = 0,
                RenderBufferAction colorAction = RenderBufferAction::ColorOnlyStore());

    const Ref<RenderTexture>& GetOverrideIntermediate() const { return overrideintermediateColorRT; }
    /// Sets a texture that cameras with `AttributeFlag::OverrideIntermediate` draw into. Null removes it.
    void SetOverrideIntermediate(const Ref<RenderTexture>& texture) { overrideintermediateColorRT = texture; }

    /// Sets the pass that copies the intermediate texture to the screen.
    void SetFinalBlit(IBlit* blit) { finalBlit = blit; }
    /// Copies the intermediate texture to the screen now, unless that is already done.
    void TryFinalBlit(PipelineContext& pipelineContext);
    /// The part of the screen that the copied picture covers. The copy may be triggered by a later camera with a different area.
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
    TargetId waitingForBlit;    // picture of one or more cameras that has not been copied to the screen yet
    Rectangle pictureArea;      // the part of the screen that it covers, in pixels
    int intermediateRTIndex = -1;
    std::array<Ref<RenderTexture>, 2> intermediateColorRTs;
    Ref<RenderTexture> intermediateDepthRT;
    Ref<RenderTexture> overrideintermediateColorRT;
};

}    // namespace client
