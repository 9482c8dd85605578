/*
 * Copies a map's ambient light and fog from its scene data into the current render settings. The
 * data is kept after Initialize, so InitializeFog can write the same values again later; without
 * data it leaves the settings alone.
 */
#include "scene/light/RSceneEnvironment.h"

#include "engine/graphics/RenderSettings.h"

namespace client {

void RSceneEnvironment::Initialize(const Ref<RSceneData>& newSceneData) {
    sceneData = newSceneData;
    InitializeFog();
}

void RSceneEnvironment::InitializeFog() {
    if (!sceneData) return;
    const RSceneData::Environment& air = sceneData->environment;
    RenderSettings& settings = RenderSettings::Current();
    // Has to come before the ambient colour, which is chosen by this mode.
    settings.ambientMode = RSceneData::Known(air.ambientMode, AmbientMode::Flat);
    settings.subtractiveShadow = sceneData->GetColor(air.subtractiveShadowColorId);
    settings.ambient =
        sceneData->GetColor(settings.ambientMode == AmbientMode::Flat ? air.ambientLightId : air.ambientSkyColorId);
    settings.ambientGround = sceneData->GetColor(air.ambientGroundColorId);
    settings.ambientEquator = sceneData->GetColor(air.ambientEquatorColorId);
    settings.ambientIntensity = air.ambientIntensity;
    // A flag stored as a number: 1 turns the fog on, and other values turn it off.
    settings.hasFog = air.isEnableFog == 1;
    settings.fogMode = RSceneData::Known(air.fogMode, FogMode::Linear);
    settings.fogColor = sceneData->GetColor(air.fogColorId);
    settings.fogDensity = air.fogDensity;
    settings.fogStart = air.fogStartDistance;
    settings.fogEnd = air.fogEndDistance;
    settings.isFogTemporary = false;
}

}    // namespace client
