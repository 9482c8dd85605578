#pragma once

#include <vector>

#include "engine/graphics/resources/ConstantBuffer.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"

namespace engine {
class CommandBuffer;
}

namespace client {

/// Many copies of a mesh, drawn at once. Each may have a place of its own in their lightmap.
struct GPUInstancing {
    Ref<Mesh> mesh;    // its first part is drawn
    Ref<Material> material;
    std::vector<Matrix4> matrices;
    int lightmapIndex = -1;                      // in `RenderSettings::lightmaps`
    std::vector<Vector4> lightmapScaleOffset;    // one for each copy; what is missing shows the whole lightmap
    bool oddNegativeScaling = false;             // all of them are mirrored

    /// Everything that stays the same from frame to frame.
    void TryUpdate();
    void DrawForwardPass(CommandBuffer& cmd);
    void Clear();

private:
    void UpdateBuffer();
    void UpdateMaterialProperty();

    bool isDirty = true;
    PropertyBlock propertyBlock;
    std::vector<Ref<ConstantBuffer>> computeBuffers;    // the places in the lightmap, in pieces that every GPU takes
};

}    // namespace client
