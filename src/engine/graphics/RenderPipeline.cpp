#include "engine/graphics/RenderPipeline.h"

#include "engine/base/MainThread.h"
#include "engine/graphics/ActivePipeline.h"
#include "engine/graphics/PlainPipeline.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

struct PipelineSlot {
    Ref<RenderPipelineAsset> asset;
    std::unique_ptr<RenderPipeline> pipeline;
};

PipelineSlot& ActiveSlot() {
    static auto* const slot = new PipelineSlot;
    return *slot;
}

}    // namespace

void RenderPipelineAsset::Describe() { Description<RenderPipelineAsset>("RenderPipelineAsset").Base<Object>(); }

const Ref<RenderPipelineAsset>& RenderPipelineAsset::GetActive() { return ActiveSlot().asset; }

void RenderPipelineAsset::SetActive(const Ref<RenderPipelineAsset>& asset) {
    // By id: an asset that has been destroyed is another one than none.
    if (asset.GetId() == ActiveSlot().asset.GetId()) return;
    ActiveSlot().asset = asset;
    DisposePipeline();
}

RenderPipeline& GetActivePipeline() {
    PipelineSlot& slot = ActiveSlot();
    if (!slot.asset) RenderPipelineAsset::SetActive(nullptr);
    if (!slot.pipeline) slot.pipeline = slot.asset ? slot.asset->CreatePipeline() : std::make_unique<PlainPipeline>();
    return *slot.pipeline;
}

void DisposePipeline() {
    // It is out of the slot first: disposing may ask who is active.
    const std::unique_ptr<RenderPipeline> old = std::move(ActiveSlot().pipeline);
    if (old) Guarded("Pipeline dispose", [&] { old->Dispose(); });
}

}    // namespace engine
