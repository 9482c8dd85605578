#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"
#include "render/optimize/AssetMaskFlag.h"

namespace client {

/// Stands on the root of a scene and brings what is there in many copies, such as grass, as long as it is enabled.
class SRPScene final : public Component {
public:
    static void Describe();

    struct InstancingDrawItem {
        Ref<Mesh> mesh;
        Ref<Material> material;
        bool oddNegativeScaling = false;
        std::vector<Matrix4> matrices;    // in the world
        int lightmapIndex = -1;
        std::vector<Vector4> lightmapScaleOffsets;
    };

    AssetMaskFlag assetMask = AssetMaskFlag::Scene;
    Ref<SceneObject> instancingObjectsBake;    // what the copies were made from, for the tool that did it

    void SetInstances(std::vector<InstancingDrawItem> list);

    void OnEnabled() override { CreateInstancing(); }
    void OnDisabled() override { DelInstancing(); }

private:
    void CreateInstancing();
    void DelInstancing();

    std::vector<InstancingDrawItem> instances;
    std::vector<int> instatncingKeys;
};

}    // namespace client
