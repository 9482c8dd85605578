#include "render/features/water/MirrorReflection.h"

#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/features/water/ReflectionUtility.h"
#include "render/features/water/SRPScenePlanarReflections.h"
#include "render/targets/RenderTextures.h"

namespace client {

MirrorReflection::~MirrorReflection() {
    ShaderGlobals::Properties().SetTexture(rtHandle.id, nullptr);    // the pool may lend the texture again for other pictures
}

void MirrorReflection::SetPlane(const Ref<Transform>& newTransform, LayerMask reflectLayers) {
    transform = newTransform;
    cullingMask = reflectLayers;
}

void MirrorReflection::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (!transform) return;
    const Camera& camera = *pipelineContext.camera;
    Matrix4 view, projection;
    ReflectionUtility::GetMatrixs(camera, transform->GetUp(), transform->GetPosition(), clipPlaneOffset, view, projection);
    RenderTextureDescription description = RenderTextures::GetColorRtDescriptor(pipelineContext, rtSise, false);
    description.depthBits = 16;

    const auto into = CommandBuffer::Take("MirrorReflection");
    into->SetViewProjection(view, projection);
    into->SetInvertedWinding(true);
    into->TakeTemporary(rtHandle.id, description);
    // Another mirror that is visible in this one must not read the texture while it is drawn into.
    into->SetGlobalTexture(rtHandle.id, Texture::Black());
    pipelineContext.context->Execute(*into);
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(pipelineContext, rtHandle.Identifier(), RenderBufferAction::ColorOnlyStoreClearAll());
    // The water's textures and the depth map belong to the camera's own view.
    const bool wasWaterReflecting = SRPScenePlanarReflections::ShowReflections(false);
    Render(pipelineContext);
    SRPScenePlanarReflections::ShowReflections(wasWaterReflecting);
    target.Pop(pipelineContext);

    const auto back = CommandBuffer::Take("MirrorReflection");
    back->SetViewProjection(camera.GetView(), camera.GetProjection());
    back->SetInvertedWinding(false);
    back->SetGlobalTexture(rtHandle.id, rtHandle.Identifier());
    pipelineContext.context->Execute(*back);
}

/// The mirror is dark for other cameras, as the texture returns to the pool.
void MirrorReflection::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CamerRenderEnd) return;
    const auto cmd = CommandBuffer::Take("MirrorReflection");
    cmd->SetGlobalTexture(rtHandle.id, Texture::Black());
    pipelineContext.context->Execute(*cmd);
}

}    // namespace client
