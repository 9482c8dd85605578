#include "render/optimize/culling/WebGLBoundsCullings.h"

#include <algorithm>

#include "render/kernel/Executers.h"
#include "render/optimize/culling/CPUCullingUtility.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

void WebGLBoundsCullings::OnInitialize() { Executers::Instance().AddExecuter(*this, true); }
void WebGLBoundsCullings::OnDispose() { Executers::Instance().RemoveExectuter(*this); }

int WebGLBoundsCullings::AddCullingBounds(Vector3 center, Vector3 extents, float cullingNear, float sizeCulling,
                                          IBoundsCullingObserver* observer, int observeParam) {
    int index = static_cast<int>(cullingInfos.size());
    if (freeSlotIndices.empty()) {
        cullingInfos.emplace_back();
    } else {
        index = freeSlotIndices.back();
        freeSlotIndices.pop_back();
    }
    WebGLCullingInfo& info = cullingInfos[index];
    info.cullingObserver = observer;
    info.observeParam = observeParam;
    info.slotState = WebGLSlotState::Using;
    UpdateCullingBounds(index, center, extents, cullingNear, sizeCulling);
    return index;
}

void WebGLBoundsCullings::UpdateCullingBounds(int index, Vector3 center, Vector3 extents, float cullingNear, float sizeCulling) {
    if (index < 0 || index >= static_cast<int>(cullingInfos.size())) return;
    WebGLCullingInfo& info = cullingInfos[index];
    info.center = center;
    info.extents = extents;
    info.cullingNear = cullingNear;
    info.sizeCulling = sizeCulling;
}

void WebGLBoundsCullings::RemoveCullingBounds(int index) {
    if (index < 0 || index >= static_cast<int>(cullingInfos.size())) return;
    // A slot that is listed twice would be given to two boxes.
    if (cullingInfos[index].slotState == WebGLSlotState::Free) return;
    cullingInfos[index] = {};
    freeSlotIndices.push_back(index);
}

void WebGLBoundsCullings::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CamerRenderEnd || !pipelineContext.isMainCamera) return;
    // Several cameras may have the tag of the main camera.
    if (pipelineContext.camera == Cameras::mainCamera()) CullingInWeb(pipelineContext);
}

void WebGLBoundsCullings::CullingInWeb(PipelineContext& context) {
    constexpr int mostSlots = 201, testsPerBudget = 50;
    const ModulesSetting::BoundsCullingSetting& setting = context.modulesSetting->boundsCPUCulling;
    if (!setting.useBoundsCpuCulling) return;
    const FrustumPlanes planes = Cameras::GetFrustumPlanes(context);
    const Vector3 position = Cameras::cameraCullingPosition();
    const float fov = context.camera->fieldOfView;

    const int end = std::min(calcCullingIndex + mostSlots, static_cast<int>(cullingInfos.size()));
    int budget = setting.budgetPerFrame;
    const int step = budget / testsPerBudget;
    while (calcCullingIndex < end) {
        WebGLCullingInfo& info = cullingInfos[calcCullingIndex++];
        if (info.slotState == WebGLSlotState::Free || (info.cullingObserver && !info.cullingObserver->IsActive())) continue;
        const Vector3 way = info.center - position;
        const bool isFar = glm::dot(way, way) > info.cullingNear * info.cullingNear;
        info.isActive =
            (!isFar || CPUCullingUtility::SizeTestInEvalute(position, fov, info.center, info.extents, info.sizeCulling)) &&
            CPUCullingUtility::TestPlanesAABB(planes, info.center, info.extents);
        TrySyncToObserver(info);
        budget -= step;
        if (budget < 1) break;
    }
    if (calcCullingIndex >= static_cast<int>(cullingInfos.size())) calcCullingIndex = 0;
}

/// After this call, `info` may be invalid or belong to another box.
void WebGLBoundsCullings::TrySyncToObserver(WebGLCullingInfo& info) {
    if (std::exchange(info.lastSyncActiveState, info.isActive) == info.isActive || !info.cullingObserver) return;
    info.cullingObserver->OnCullingInvoke(info.isActive, info.observeParam);
}

}    // namespace client
