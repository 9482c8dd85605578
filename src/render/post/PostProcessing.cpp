/*
 * Decides whether a camera gets effects and runs them in order: blend the volumes, let bloom fill
 * `uberData`, then let `uberPost` apply it. Features get their turn before and after, even if the
 * camera has no effects. The volume stack and `uberData` are shared by all cameras, so both are
 * prepared afresh for each one.
 */
#include "render/post/PostProcessing.h"

#include "render/features/Features.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

bool HasOwnVolume(const PipelineContext& pipelineContext) {
    // The edit mode camera borrows the volume of the main camera, so it shows effects only if that
    // one has them.
    const Camera* camera = pipelineContext.isEditModeCamera ? Cameras::mainCamera() : pipelineContext.camera.Get();
    const Volume* volume = camera ? camera->owner.GetComponent<Volume>() : nullptr;
    return volume && volume->IsActiveAndEnabled();
}

}    // namespace

bool PostProcessing::IsOpen(const PipelineContext& pipelineContext) {
    return pipelineContext.postProcessing.IsOpenPostProcessing(pipelineContext) && HasOwnVolume(pipelineContext);
}

void PostProcessing::BlendVolumes(const PipelineContext& pipelineContext) {
    const Camera& camera = *pipelineContext.camera;
    // The mask has a single bit for the camera's layer: layer 3 gives 1 << 3 = 8.
    volumes.Update(camera.GetTransform().GetPosition(), {1 << camera.owner.GetLayer()});
}

AttributeFlag PostProcessing::GetAttributeFlag(PipelineContext& pipelineContext) {
    if (!IsOpen(pipelineContext)) return AttributeFlag::None;
    // `IsOpening` reads its settings from the blended stack, so blending has to come first.
    BlendVolumes(pipelineContext);
    return bloomPost.IsOpening(pipelineContext) ? bloomPost.GetAttributeFlag(pipelineContext) : AttributeFlag::None;
}

void PostProcessing::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CamerRender) {
        bloomPost.Execute(processStep, pipelineContext);
        uberPost.Execute(processStep, pipelineContext);
        return;
    }
    Features::Instance().Execute(PassEvent::BeforeRenderingPostProcessing, pipelineContext);
    // Without this, the bloom of the previous camera would still count as active here.
    uberData.Clear();
    // A volume that was switched on in the middle of the frame has no picture to work on.
    const bool hasPicture = RenderTarget::Instance().GetActiveColorRT().kind == TargetId::Kind::Texture;
    if (hasPicture && IsOpen(pipelineContext)) {
        BlendVolumes(pipelineContext);
        if (bloomPost.IsOpening(pipelineContext)) bloomPost.Execute(processStep, pipelineContext);
        uberPost.Execute(processStep, pipelineContext);
    }
    // Only the main camera may free the glow. Another camera without bloom would otherwise destroy
    // a texture that the main camera can still reuse.
    if (pipelineContext.isMainCamera && !uberData.bloomIsActed) {
        bloomPost.ReleaseRT();
        volumes.Reset();
    }
    Features::Instance().Execute(PassEvent::AfterRenderingPostProcessing, pipelineContext);
}

}    // namespace client
