#pragma once

#include "engine/graphics/components/MeshRenderer.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

/// Whether a renderer of a map is drawn: it has to be near, and its material ready.
class CullingRenderItem {
public:
    /// Whether it is near enough.
    void SetIsActive(bool isNowActive);
    void SetIsMaterialCanRendering(bool canRender);
    void UpdateRenderVisibility();

    Ref<MeshRenderer> renderer;
    int index = 0;    // of its record
    RSceneCullingUtility::CullingDisType cullingDisType = RSceneCullingUtility::CullingDisType::CullNone;
    bool isActive = true;
    bool isMaterialCanRendering = false;
    bool isCollider = false;    // then it does not wait for its material
    Vector3 postion;            // where its node stood when the map was built
};

}    // namespace client
