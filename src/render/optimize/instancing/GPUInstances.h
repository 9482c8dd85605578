#pragma once

#include <map>

#include "core/util/ObjectPool.h"
#include "render/kernel/RenderService.h"
#include "render/optimize/instancing/GPUInstancing.h"

namespace client {

class PipelineContext;

/// Draws many copies of a mesh at once, for the main camera.
///     const int meadow = GPUInstances::Instance().AddInstancing(tuft, green, places, false, -1, {});
///     ...
///     GPUInstances::Instance().RemoveInstancing(meadow);
/// The copies cost next to nothing to the game, but nobody looks whether they are seen, and they throw no shadows.
class GPUInstances final : public RenderService<GPUInstances> {
public:
    /// A key above 0 that is never given again. The places in the lightmap are those of `GPUInstancing`.
    int AddInstancing(const Ref<Mesh>& mesh, const Ref<Material>& material, const std::vector<Matrix4>& matrices,
                      bool oddNegativeScaling, int lightmapIndex, const std::vector<Vector4>& lightmapScaleOffsets);
    void RemoveInstancing(int key);    // harmless for one that is gone
    void Draw(PipelineContext& pipelineContext);
    int CountBatches() const { return static_cast<int>(instancingInfoDic.size()); }

private:
    ObjectPool<GPUInstancing> pool{[](GPUInstancing& item) { item.Clear(); }};
    std::map<int, std::unique_ptr<GPUInstancing>> instancingInfoDic;
    int incKey = 0;
};

}    // namespace client
