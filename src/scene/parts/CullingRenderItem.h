#pragma once

#include "engine/graphics/components/Renderer.h"
#include "scene/parts/RSceneCullingUtility.h"

namespace client {

class RSceneMaterials;
class RSceneMeshs;

/// Whether a renderer of a map is drawn: it has to be near, and its material ready. Those that are not drawn lie on the layer
/// `Invisible`, but for what rays look for.
class CullingRenderItem {
public:
    /// It has come near, or is near no more. Its mesh and its material are asked for, by those that there are.
    void SetRendererActive(bool isNowActive, RSceneMeshs* sceneMeshs, RSceneMaterials* sceneMaterials);
    /// Whether it is near enough.
    void SetIsActive(bool isNowActive);
    void SetIsMaterialCanRendering(bool canRender);
    void UpdateRenderVisibility();

    Ref<Renderer> renderer;
    int index = 0;    // among those that have their mesh and material from the loaders; -1 for others
    RSceneCullingUtility::CullingDisType cullingDisType = RSceneCullingUtility::CullingDisType::CullNone;
    bool isActive = true;
    bool isMaterialCanRendering = false;
    bool isCollider = false;    // then it does not wait for its material
    Vector3 postion;            // where it stood when the map was built
};

}    // namespace client
