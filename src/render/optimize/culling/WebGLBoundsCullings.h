#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "render/kernel/IExecute.h"
#include "render/kernel/RenderService.h"

namespace client {

/// Is notified when a box becomes visible to the main camera or is no longer visible.
class IBoundsCullingObserver {
public:
    virtual ~IBoundsCullingObserver() = default;
    /// Called when the visibility of a box has changed. `param` is the value that was passed when the box was added. Returns the
    /// cost of the call.
    virtual int OnCullingInvoke(bool active, int param) = 0;
    /// Boxes of inactive observers are not tested.
    virtual bool IsActive() const = 0;
};

/// Tells observers whether the main camera sees their boxes, and whether these are large enough to matter:
///     int slot = cullings.AddCullingBounds(center, extents, 30, 0.1f, this, 7);    // beyond 30 m it must fill a tenth
///     cullings.UpdateCullingBounds(slot, newCenter, extents, 30, 0.1f);
///     cullings.RemoveCullingBounds(slot);
/// A box counts as visible until it is tested. Each frame tests some of the boxes in turn. During `OnCullingInvoke`, observers
/// may add and remove boxes. They must remove their boxes before they are destroyed.
class WebGLBoundsCullings final : public RenderService<WebGLBoundsCullings>, public IExecute {
public:
    int AddCullingBounds(Vector3 center, Vector3 extents, float cullingNear, float sizeCulling, IBoundsCullingObserver* observer,
                         int observeParam);
    /// Does nothing for a slot that does not exist. A slot may be removed twice.
    void UpdateCullingBounds(int index, Vector3 center, Vector3 extents, float cullingNear, float sizeCulling);
    void RemoveCullingBounds(int index);

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    int GetUsedSlotCount() const { return static_cast<int>(cullingInfos.size() - freeSlotIndices.size()); }

private:
    enum class WebGLSlotState { Free, Using };
    struct WebGLCullingInfo {
        Vector3 center, extents;
        float cullingNear = 0, sizeCulling = 0;
        IBoundsCullingObserver* cullingObserver = nullptr;
        int observeParam = 0;
        WebGLSlotState slotState = WebGLSlotState::Free;
        bool isActive = true, lastSyncActiveState = true;    // the latest result, and the last one reported
    };
    void OnInitialize() override;
    void OnDispose() override;
    void CullingInWeb(PipelineContext& context);
    void TrySyncToObserver(WebGLCullingInfo& info);

    std::vector<WebGLCullingInfo> cullingInfos;
    std::vector<int> freeSlotIndices;
    int calcCullingIndex = 0;    // slot where the next frame continues
};

}    // namespace client
