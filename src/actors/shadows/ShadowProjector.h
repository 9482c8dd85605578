#pragma once

#include <memory>

#include "engine/graphics/components/Projector.h"
#include "engine/object/Transform.h"
#include "render/settings/PipelineTypes.h"

namespace client {

class JxShadowProject;

/// A cheap shadow for one figure, where there is no shadow map. The projector on the component's object stays above the figure,
/// towards the light. The figure's renderers are on the rendering layer `ShadowCaster`, and the objects that receive the shadow
/// on `ShadowReceive`.
///     shadow:SetTarget(hero.transform)
///     shadow:UpdateForward()    -- on each new map
/// With `isUIProjector` it works for figures in the UI: one renderer of the screen then shows the shadow with `shadowReceive`.
class ShadowProjector final : public Component {
public:
    static void Describe();
    ShadowProjector();
    ~ShadowProjector() override;

    Ref<Transform> target;
    float offset = 0;    // metres from the target along the light; negative values are on the side of the light
    // The materials with which casters and receivers are drawn. If the ids name materials of the material database, those replace
    // them when the object is first active.
    Ref<Material> shadowCaster, shadowReceive;
    int shadowCasterMaterialId = 0, shadowReceiveMatrialId = 0;
    bool isUIProjector = false;
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;

    /// Half the height of the projector's view, in metres.
    void SetProjectorSize(float size);
    void SetTarget(const Ref<Transform>& newTarget) { target = newTarget; }
    /// False: the casters are drawn with their own materials. Takes effect the next time this is enabled.
    void SetIsReplaceShadow(bool isNowReplaceShadow) { isReplaceShadow = isNowReplaceShadow; }
    /// Overrides the direction of the scene's light; zero restores that.
    void SetLightForward(Vector3 newOverrideLightForward);
    /// Reads the current direction of the scene's light.
    void UpdateForward();
    void UpdateCullingMask();

    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Vector3 overrideLightForward, lightForward;
    bool isReplaceShadow = true;
    std::unique_ptr<JxShadowProject> projection;
    std::vector<int> sharedMaterials;    // ids of the references to release
};

}    // namespace client
