/*
 * Keeps instanced batches under integer keys and records them into one command buffer for a main
 * or edit mode camera. A batch is taken from the pool and filled in `AddInstancing`, drawn in each
 * `Draw` while its key is in the map, and handed back in `RemoveInstancing`.
 */
#include "render/optimize/instancing/GPUInstances.h"

#include "core/host/SystemInfos.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

int GPUInstances::AddInstancing(const Ref<Mesh>& mesh, const Ref<Material>& material, const std::vector<Matrix4>& matrices,
                                bool oddNegativeScaling, int lightmapIndex, const std::vector<Vector4>& lightmapScaleOffsets) {
    std::unique_ptr<GPUInstancing> item = pool.Get();
    // `GPUInstancing::Clear` leaves the matrices, the lightmap index and the mirrored flag as they
    // were, so a reused item relies on their being assigned here.
    item->mesh = mesh;
    item->material = material;
    item->matrices = matrices;
    item->oddNegativeScaling = oddNegativeScaling;
    item->lightmapIndex = lightmapIndex;
    item->lightmapScaleOffset = lightmapScaleOffsets;
    instancingInfoDic[++incKey] = std::move(item);
    return incKey;
}

void GPUInstances::RemoveInstancing(int key) {
    const auto item = instancingInfoDic.find(key);
    if (item == instancingInfoDic.end()) return;
    // The item is moved out first, because erasing the entry invalidates the iterator.
    pool.Release(std::move(item->second));
    instancingInfoDic.erase(item);
}

void GPUInstances::Draw(PipelineContext& pipelineContext) {
    if (!SystemInfos::IsSupportsInstancing() || (!pipelineContext.isMainCamera && !pipelineContext.isEditModeCamera)) return;
    if (instancingInfoDic.empty()) return;
    const auto cmd = CommandBuffer::Take("GPUInstances");
    for (const auto& [key, item] : instancingInfoDic) {
        item->TryUpdate();
        item->DrawForwardPass(*cmd);
    }
    // The last batch may have left the keyword on.
    cmd->SetKeyword("LIGHTMAP_ON", false);
    pipelineContext.context->Execute(*cmd);
}

}    // namespace client
