#pragma once

#include <memory>

#include "engine/graphics/components/Projector.h"
#include "engine/object/Transform.h"
#include "render/settings/PipelineTypes.h"

namespace client {

class JxShadowProject;

/// The cheap shadow of one figure, where there is no shadow map: the projector on its object stays above the figure, towards the
/// light. The figure's renderers are on the rendering layer `ShadowCaster`, and what its shadow falls on is on `ShadowReceive`.
///     shadow:SetTarget(hero.transform)
///     shadow:UpdateForward()    -- on each new map
/// The other form is for figures on screens: then one renderer of the screen shows the shadow with `shadowReceive`.
class ShadowProjector final : public Component {
public:
    static void Describe();
    ShadowProjector();
    ~ShadowProjector() override;

    Ref<Transform> target;
    float offset = 0;    // metres from the target along the light; negative ones lie before it, towards the light
    // What throws the shadow is drawn with the first, and what it falls on with the second. Those of the material database count
    // before them; they are looked up when the object is first active.
    Ref<Material> shadowCaster, shadowReceive;
    int shadowCasterMaterialId = 0, shadowReceiveMatrialId = 0;
    bool isUIProjector = false;
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;

    /// Half the height that it covers, in metres.
    void SetProjectorSize(float size);
    void SetTarget(const Ref<Transform>& newTarget) { target = newTarget; }
    /// False: what throws the shadow keeps its own materials. It counts when this is next switched on.
    void SetIsReplaceShadow(bool isNowReplaceShadow) { isReplaceShadow = isNowReplaceShadow; }
    /// Another light than the scene's; zero goes back to that.
    void SetLightForward(Vector3 newOverrideLightForward);
    /// Takes over how the scene's light shines now.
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
    std::vector<int> sharedMaterials;    // to be given back
};

}    // namespace client
