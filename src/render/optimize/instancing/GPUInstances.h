#pragma once

#include <map>

#include "core/util/ObjectPool.h"
#include "render/kernel/RenderService.h"
#include "render/optimize/instancing/GPUInstancing.h"

namespace client {

class PipelineContext;

/// Draws many copies of a mesh with one call, for the main camera.
///     const int meadow = GPUInstances::Instance().AddInstancing(tuft, green, places, false, -1, {});
///     ...
///     GPUInstances::Instance().RemoveInstancing(meadow);
/// The copies cost the game next to nothing, but they are not culled and cast no shadows.
class GPUInstances final : public RenderService<GPUInstances> {
public:
    /// Returns a key above 0, which is never reused. See `GPUInstancing` for the lightmap parameters.
    int AddInstancing(const Ref<Mesh>& mesh, const Ref<Material>& material, const std::vector<Matrix4>& matrices,
                      bool oddNegativeScaling, int lightmapIndex, const std::vector<Vector4>& lightmapScaleOffsets);
    void RemoveInstancing(int key);    // does nothing if the key was already removed
    void Draw(PipelineContext& pipelineContext);
    int CountBatches() const { return static_cast<int>(instancingInfoDic.size()); }

private:
    ObjectPool<GPUInstancing> pool{[](GPUInstancing& item) { item.Clear(); }};
    std::map<int, std::unique_ptr<GPUInstancing>> instancingInfoDic;
    int incKey = 0;
};

}    // namespace client
