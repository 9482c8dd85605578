#pragma once

#include "engine/graphics/components/Renderer.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

class RSceneMaterials;
class RSceneMeshs;

/// Decides whether a renderer of a map is drawn: it has to be near, and its material loaded. Renderers that are not drawn are
/// moved to the layer `Invisible`, except for those that rays look for.
class CullingRenderItem {
public:
    /// Sets whether the renderer is near, and requests or cancels its mesh and material. The loaders may be null.
    void SetRendererActive(bool isNowActive, RSceneMeshs* sceneMeshs, RSceneMaterials* sceneMaterials);
    /// Sets only whether the renderer is near.
    void SetIsActive(bool isNowActive);
    void SetIsMaterialCanRendering(bool canRender);
    void UpdateRenderVisibility();

    Ref<Renderer> renderer;
    int index = 0;    // in the loaders' lists; -1 if it has its own mesh and material
    RSceneCullingUtility::CullingDisType cullingDisType = RSceneCullingUtility::CullingDisType::CullNone;
    bool isActive = true;
    bool isMaterialCanRendering = false;
    bool isCollider = false;    // colliders don't wait for a material
    Vector3 postion;            // its position when the map was built
};

}    // namespace client
