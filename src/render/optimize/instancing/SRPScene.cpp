/*
 * Connects the stored list of instanced objects with `GPUInstances`. Enabling the component adds
 * one batch for each item and remembers its key; disabling it removes the batches by these keys.
 * The list itself stays, so the component can be enabled again.
 */
#include "render/optimize/instancing/SRPScene.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/optimize/instancing/GPUInstances.h"

namespace client {

void SRPScene::Describe() {
    Description<InstancingDrawItem>("SRPScene.InstancingDrawItem")
        .Stored("mesh", &InstancingDrawItem::mesh)
        .Stored("material", &InstancingDrawItem::material)
        .Stored("oddNegativeScaling", &InstancingDrawItem::oddNegativeScaling)
        .Stored("matrices", &InstancingDrawItem::matrices)
        .Stored("lightmapIndex", &InstancingDrawItem::lightmapIndex)
        .Stored("lightmapScaleOffsets", &InstancingDrawItem::lightmapScaleOffsets);
    Description<SRPScene>("SRPScene")
        .Base<Component>()
        .Stored("assetMask", &SRPScene::assetMask)
        .Stored("instancingObjectsBake", &SRPScene::instancingObjectsBake)
        .Stored("instances", &SRPScene::instances);
}

// The old batches go first, as their keys belong to the old list. On a disabled component the new
// list is just kept, and `OnEnabled` adds it later.
void SRPScene::SetInstances(std::vector<InstancingDrawItem> list) {
    DelInstancing();
    instances = std::move(list);
    if (IsActiveAndEnabled()) CreateInstancing();
}

// Appends keys, so it has to follow `DelInstancing` if batches exist already; otherwise everything
// would be drawn twice.
void SRPScene::CreateInstancing() {
    // `oddNegativeScaling` is not passed on, because mirrored copies have materials that draw the other side.
    for (const InstancingDrawItem& item : instances)
        instatncingKeys.push_back(GPUInstances::Instance().AddInstancing(item.mesh, item.material, item.matrices, false,
                                                                         item.lightmapIndex, item.lightmapScaleOffsets));
}

void SRPScene::DelInstancing() {
    for (const int key : instatncingKeys) GPUInstances::Instance().RemoveInstancing(key);
    // Without this, the list would grow with outdated keys each time the component is enabled.
    instatncingKeys.clear();
}

}    // namespace client
