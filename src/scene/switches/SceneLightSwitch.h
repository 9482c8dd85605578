#pragma once

#include "core/Client.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Two ways to light a scene, of which one is on.
///     sceneObject:GetComponent("SceneLightSwitch"):ActiveCool()
class SceneLightSwitch final : public Component {
public:
    static void Describe();

    /// The light that is everywhere, and an object with lamps.
    struct LightData {
        AmbientMode ambientMode = AmbientMode::Flat;
        float ambientIntensity = 1;
        Color ambientLight, ambientSkyColor, ambientEquatorColor, ambientGroundColor;
        Ref<CubeMap> customReflection;
        bool fog = false;
        Ref<SceneObject> lightGroup;

        void Active() const;
        /// Only the lamps go out.
        void Deactive() const;
    };
    LightData warm, cool;

    void ActiveWarm() const;
    void ActiveCool() const;
};

}    // namespace client
