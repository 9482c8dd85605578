#pragma once

#include <vector>

#include "engine/base/Maths.h"
#include "render/kernel/IExecute.h"
#include "render/kernel/RenderService.h"

namespace client {

/// Hears whether the main camera sees its boxes.
class IBoundsCullingObserver {
public:
    virtual ~IBoundsCullingObserver() = default;
    /// The answer for a box has changed. `param` is what came with the box; the result is what the call cost.
    virtual int OnCullingInvoke(bool active, int param) = 0;
    /// Boxes of an inactive observer rest.
    virtual bool IsActive() const = 0;
};

/// Tells owners of boxes whether the main camera sees them, and whether they are large enough to matter:
///     int slot = cullings.AddCullingBounds(center, extents, 30, 0.1f, this, 7);    // beyond 30 metres it must fill a tenth
///     cullings.UpdateCullingBounds(slot, newCenter, extents, 30, 0.1f);
///     cullings.RemoveCullingBounds(slot);
/// A box counts as seen until a test says otherwise. Each frame tests some of them, in turn. An observer may add and remove
/// boxes in its call, and must remove its own before it goes.
class WebGLBoundsCullings final : public RenderService<WebGLBoundsCullings>, public IExecute {
public:
    int AddCullingBounds(Vector3 center, Vector3 extents, float cullingNear, float sizeCulling, IBoundsCullingObserver* observer,
                         int observeParam);
    /// Harmless for a slot that does not exist, as is removing one twice.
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
        bool isActive = true, lastSyncActiveState = true;    // the latest answer, and the last one that was told
    };
    void OnInitialize() override;
    void OnDispose() override;
    void CullingInWeb(PipelineContext& context);
    void TrySyncToObserver(WebGLCullingInfo& info);

    std::vector<WebGLCullingInfo> cullingInfos;
    std::vector<int> freeSlotIndices;
    int calcCullingIndex = 0;    // where the next frame goes on
};

}    // namespace client
