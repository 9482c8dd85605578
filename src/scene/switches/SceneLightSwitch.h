#pragma once

#include "core/Client.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Switches a scene between two kinds of lighting.
///     sceneObject:GetComponent("SceneLightSwitch"):ActiveCool()
class SceneLightSwitch final : public Component {
public:
    static void Describe();

    /// The ambient light, and an object with lamps.
    struct LightData {
        AmbientMode ambientMode = AmbientMode::Flat;
        float ambientIntensity = 1;
        Color ambientLight, ambientSkyColor, ambientEquatorColor, ambientGroundColor;
        Ref<CubeMap> customReflection;
        bool fog = false;
        Ref<SceneObject> lightGroup;

        void Active() const;
        /// Turns only the lamps off.
        void Deactive() const;
    };
    LightData warm, cool;

    void ActiveWarm() const;
    void ActiveCool() const;
};

}    // namespace client
