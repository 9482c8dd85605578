#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/graphics/resources/ConstantBuffer.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"

namespace engine {
class CommandBuffer;
}

namespace client {

/// Many copies of a mesh, drawn with one call. Each copy may have its own area of their common lightmap.
struct GPUInstancing {
    Ref<Mesh> mesh;    // only its first part is drawn
    Ref<Material> material;
    std::vector<Matrix4> matrices;
    int lightmapIndex = -1;                      // index in `RenderSettings::lightmaps`
    std::vector<Vector4> lightmapScaleOffset;    // one for each copy; copies without one use the whole lightmap
    bool oddNegativeScaling = false;             // all copies are mirrored

    /// Updates everything that stays the same between frames.
    void TryUpdate();
    void DrawForwardPass(CommandBuffer& cmd);
    void Clear();

private:
    void UpdateBuffer();
    void UpdateMaterialProperty();

    bool isDirty = true;
    PropertyBlock propertyBlock;
    std::vector<Ref<ConstantBuffer>> computeBuffers;    // lightmap areas, split into buffers that every GPU supports
};

}    // namespace client
