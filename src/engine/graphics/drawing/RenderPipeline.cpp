/*
 * Holds the active asset and the pipeline created from it in one slot. The pipeline is created
 * when a frame first needs it and dropped when the asset changes. If that happens while it draws,
 * the disposal waits until its `Render` is over.
 */
#include "engine/graphics/drawing/RenderPipeline.h"

#include "engine/base/MainThread.h"
#include "engine/graphics/drawing/ActivePipeline.h"
#include "engine/graphics/drawing/PlainPipeline.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

struct PipelineSlot {
    Ref<RenderPipelineAsset> asset;
    std::unique_ptr<RenderPipeline> pipeline;
    bool isDrawing = false, isDisposeWaiting = false;
};

PipelineSlot& ActiveSlot() {
    static auto* const slot = new PipelineSlot;
    return *slot;
}

RenderPipeline& GetActivePipeline() {
    PipelineSlot& slot = ActiveSlot();
    if (!slot.pipeline) slot.pipeline = slot.asset ? slot.asset->CreatePipeline() : std::make_unique<PlainPipeline>();
    return *slot.pipeline;
}

}    // namespace

void RenderPipelineAsset::Describe() { Description<RenderPipelineAsset>("RenderPipelineAsset").Base<Object>(); }

const Ref<RenderPipelineAsset>& RenderPipelineAsset::GetActive() { return ActiveSlot().asset; }

void RenderPipelineAsset::SetActive(const Ref<RenderPipelineAsset>& asset) {
    // Compare ids: an asset that has been destroyed reads as null, but is not the same as none.
    if (asset.GetId() == ActiveSlot().asset.GetId()) return;
    ActiveSlot().asset = asset;
    DisposePipeline();
}

bool RenderWithActivePipeline(RenderContext& context, std::span<Camera* const> cameras) {
    PipelineSlot& slot = ActiveSlot();
    // An asset that was destroyed while active reads as null here but keeps its id, so this call
    // sees a change and drops its pipeline, and the plain one takes over. If there was no asset
    // anyway, the ids are equal and nothing happens.
    if (!slot.asset) RenderPipelineAsset::SetActive(nullptr);
    slot.isDrawing = true;
    const bool isDrawn = Guarded("Render", [&] { GetActivePipeline().Render(context, cameras); });
    slot.isDrawing = false;
    if (std::exchange(slot.isDisposeWaiting, false)) DisposePipeline();
    return isDrawn;
}

void DisposePipeline() {
    // The pipeline's own `Render` is still running, and freeing it now would leave that call in a
    // deleted object.
    if (ActiveSlot().isDrawing) {
        ActiveSlot().isDisposeWaiting = true;
        return;
    }
    // Empty the slot first, as `Dispose` may ask for the active pipeline.
    const std::unique_ptr<RenderPipeline> old = std::move(ActiveSlot().pipeline);
    // `old` is freed when this function ends, after its `Dispose`.
    if (old) Guarded("Pipeline dispose", [&] { old->Dispose(); });
}

}    // namespace engine
