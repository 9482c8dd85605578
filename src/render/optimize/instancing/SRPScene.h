#pragma once

#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"
#include "render/optimize/AssetMaskFlag.h"

namespace client {

/// Sits on the root of a scene. While enabled, it draws objects that exist in many copies, such as grass.
class SRPScene final : public Component {
public:
    static void Describe();

    struct InstancingDrawItem {
        Ref<Mesh> mesh;
        Ref<Material> material;
        bool oddNegativeScaling = false;
        std::vector<Matrix4> matrices;    // in world space
        int lightmapIndex = -1;
        std::vector<Vector4> lightmapScaleOffsets;
    };

    AssetMaskFlag assetMask = AssetMaskFlag::Scene;
    Ref<SceneObject> instancingObjectsBake;    // the objects that the copies were made from; used by tools only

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
