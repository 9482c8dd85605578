/*
 * Projects a material onto the objects inside a projector's frustum by drawing them again with
 * that material. `SetProjector` reads the lens values once, so a change of them needs another
 * call, while position and rotation are read at each drawing. `Execute` then finds the objects,
 * builds the matrix from world space to the projected picture and draws. The steps after `Execute`
 * expect a projector with a material.
 */
#include "render/features/environment/Projection.h"

#include "engine/object/Transform.h"

namespace client {

void Projection::SetProjector(const Ref<Projector>& newProjector) {
    projector = newProjector;
    if (!projector) return;
    const float near = projector->nearPlane, far = projector->farPlane, angle = projector->fieldOfView;
    const float height = projector->orthographicSize, width = height * projector->aspect;
    const bool isOpen = projector->isOrthographic ? height > 0 : angle > 0 && angle < 180;
    // Written as a negated condition so that NaN, which fails every comparison, is rejected too.
    // Equal planes would divide by zero below.
    if (!(far > near && std::isfinite(far - near) && projector->aspect > 0 && isOpen)) {
        projector = nullptr;    // such a projector shows nothing
        return;
    }
    frustum = projector->isOrthographic ? Orthographic(-width, width, -height, height, near, far)
                                        : Perspective(angle, projector->aspect, near, far);
    // The view space of a camera looks along -z, so w grows with -z.
    const float side = projector->isOrthographic ? 1 : -1;
    // Moves x and y from -1..1 to 0..1, as 0.5 * -1 + 0.5 = 0. The zero scale clears the z row for
    // the next two lines.
    projectionMatrix = Pose({0.5f, 0.5f, 0}, noRotation, {0.5f, 0.5f, 0}) * frustum * Pose({}, noRotation, {side, side, 1});
    // Makes z the linear depth before any division by w: with planes at 1 and 11, a point 6 ahead
    // gets 0.1 * 6 - 0.1 = 0.5.
    projectionMatrix[2].z = 1 / (far - near);
    projectionMatrix[3].z = -near / (far - near);
}

void Projection::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (!projector || !projector->material) return;
    cullingResults.Find(GetCullingParameters(pipelineContext));
    RenderInCullingResults(pipelineContext, cullingResults);
}

CullingParameters Projection::GetCullingParameters(PipelineContext& pipelineContext) const {
    CullingParameters parameters = CullingParameters::Of(*pipelineContext.camera);
    // Only the planes are the projector's; the other parameters remain those of the camera.
    parameters.planes = PlanesOf(frustum * GetView());
    return parameters;
}

Matrix4 Projection::GetView() const {
    const Transform& place = projector->GetTransform();
    return ViewMatrix(place.GetPosition(), place.GetRotation());
}

void Projection::RenderInCullingResults(PipelineContext& pipelineContext, const CullingResults& results) {
    const Transform& place = projector->GetTransform();
    // Unlike `GetView`, it keeps +z as forward, as `projectionMatrix` expects, and it leaves out
    // the object's scale.
    const Matrix4 toProjector = glm::inverse(Pose(place.GetPosition(), place.GetRotation(), Vector3(1)));
    DrawReceivers(pipelineContext, results, projectionMatrix * toProjector, {~projector->ignoredLayers.value}, anyLod);
}

void Projection::DrawReceivers(PipelineContext& pipelineContext, const CullingResults& results, const Matrix4& matrix,
                               LayerMask layers, RenderingLayerMask renderingLayers) {
    // The material gets the matrix even if `isDraw` is false and nothing is drawn here.
    projector->material->properties.SetMatrix("_ProjectionMatrix", matrix);
    if (!isDraw) return;
    DrawSettings settings =
        RenderPipelineUtil::CreateDrawRules(pipelineContext, passTagList, isTransparent ? Sorting::Transparent : Sorting::Opaque);
    settings.usesLightmaps = settings.usesLightIndices = false;
    settings.overrideMaterial = projector->material;
    settings.isEveryFrame = !pipelineContext.camera->target;
    pipelineContext.context->DrawRenderers(
        results, settings,
        RenderPipelineUtil::CreateFilterRules(pipelineContext, isTransparent ? transparentQueues : opaqueQueues, layers,
                                              renderingLayers));
}

}    // namespace client
