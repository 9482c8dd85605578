#include "render/features/water/ProjectorEx.h"

#include "engine/object/Transform.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {

ProjectorEx::ProjectorEx(const Ref<Projector>& projector) : projector(projector) {
    if (!projector) return;
    const float height = projector->orthographicSize, width = height * projector->aspect;
    box = Orthographic(-width, width, -height, height, projector->nearPlane, projector->farPlane);
}

void ProjectorEx::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (!projector || !projector->material) return;
    const Transform& place = projector->GetTransform();
    CullingParameters parameters = CullingParameters::Of(*pipelineContext.camera);
    parameters.planes = PlanesOf(box * ViewMatrix(place.GetPosition(), place.GetRotation()));
    cullingResults.Find(parameters);

    static const std::array tags{PassTags::Forward, PassTags::DefaultUnlit};
    DrawSettings settings = RenderPipelineUtil::CreateDrawRules(pipelineContext, tags, Sorting::Opaque);
    settings.overrideMaterial = projector->material;
    settings.usesLightmaps = settings.usesLightIndices = false;
    settings.isEveryFrame = true;
    pipelineContext.context->DrawRenderers(
        cullingResults, settings,
        RenderPipelineUtil::CreateFilterRules(pipelineContext, opaqueQueues, {~projector->ignoredLayers.value},
                                              RenderingLayerMask::All));
}

}    // namespace client
