#include "render/features/water/PlanarReflectionCullings.h"

#include <algorithm>

#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/SceneObject.h"
#include "render/optimize/culling/CPUCullingUtility.h"
#include "render/pipeline/Cameras.h"

namespace client {

void PlanarReflectionCullings::AddPlanar(const Ref<Transform>& transform, Vector3 /*normalDir*/, float /*clipPlaneOffset*/) {
    MeshRenderer* const renderer = transform ? transform->owner.GetComponent<MeshRenderer>() : nullptr;
    if (!renderer) return;
    RemovePlanar(transform);
    const Bounds& bounds = renderer->GetBounds();
    planarReflectionInfos.push_back({planarReflectionId++, transform, bounds.center, bounds.extents});
}

void PlanarReflectionCullings::RemovePlanar(const Ref<Transform>& transform) {
    std::erase_if(planarReflectionInfos, [&](const PlanarReflectionInfo& info) { return info.transform == transform; });
}

void PlanarReflectionCullings::FrustumCulling(PipelineContext& pipelineContext) {
    std::erase_if(planarReflectionInfos, [](const PlanarReflectionInfo& info) { return !info.transform; });
    const FrustumPlanes& planes = Cameras::GetFrustumPlanes(pipelineContext);
    for (PlanarReflectionInfo& info : planarReflectionInfos)
        info.active = info.transform->owner.IsActive() && CPUCullingUtility::TestPlanesAABB(planes, info.center, info.extents);
}

bool PlanarReflectionCullings::IsEnableReflection(const Ref<Transform>& transform) const {
    return std::any_of(planarReflectionInfos.begin(), planarReflectionInfos.end(), [&](const PlanarReflectionInfo& info) {
        return info.transform && info.transform == transform && info.active;
    });
}

}    // namespace client
