/*
 * Registers the switch and marker components of a scene by name, with their stored fields, and
 * implements the two that change something. `MipmapControl` writes a bias into its textures, and
 * `SceneLightSwitch` writes one of two sets of light values into the current `RenderSettings`.
 * Both overwrite shared state without keeping the former values, so the last call decides. The
 * other components only carry data or serve as marks.
 */
#include "engine/object/Describe.h"
#include "scene/switches/CameraCullObjMgr.h"
#include "scene/switches/MipmapControl.h"
#include "scene/switches/SceneLightSwitch.h"
#include "scene/switches/SceneNotes.h"

namespace client {

void CameraCullObj::Describe() { Description<CameraCullObj>("CameraCullObj").Base<Component>(); }

void MipmapControl::Describe() {
    Description<MipmapControl>("MipmapControl")
        .Base<Component>()
        .Stored("mipMapBias", &MipmapControl::mipMapBias)
        .Stored("textures", &MipmapControl::textures);
}

// The bias is set on the texture itself, not on one user of it. Disabling passes 0, which replaces
// whatever bias the texture had before it was enabled. Empty entries of the list are skipped.
void MipmapControl::Apply(float bias) const {
    for (const Ref<Texture>& texture : textures)
        if (texture) texture->SetMipBias(bias);
}

void StaticBatchStatistics::Describe() {
    Description<StaticBatchStatistics>("StaticBatchStatistics")
        .Base<Component>()
        .Stored("triangleCount", &StaticBatchStatistics::triangleCount)
        .Stored("oldRendererCount", &StaticBatchStatistics::oldRendererCount)
        .Stored("batchRendererCount", &StaticBatchStatistics::batchRendererCount)
        .Stored("pbrTriangleCount", &StaticBatchStatistics::pbrTriangleCount)
        .Stored("pbrOldRendererCount", &StaticBatchStatistics::pbrOldRendererCount)
        .Stored("pbrBatchRendererCount", &StaticBatchStatistics::pbrBatchRendererCount);
}

void RsceneUtiltiy::Describe() { Description<RsceneUtiltiy>("RsceneUtiltiy").Base<Component>(); }

void LimitSceneEffects::Describe() {
    Description<LimitSceneEffects>("LimitSceneEffects").Base<Component>().Stored("effects", &LimitSceneEffects::effects);
}

void SceneLightSwitch::Describe() {
    Description<LightData>("SceneLightSwitch.LightData")
        .Stored("ambientMode", &LightData::ambientMode)
        .Stored("ambientIntensity", &LightData::ambientIntensity)
        .Stored("ambientLight", &LightData::ambientLight)
        .Stored("ambientSkyColor", &LightData::ambientSkyColor)
        .Stored("ambientEquatorColor", &LightData::ambientEquatorColor)
        .Stored("ambientGroundColor", &LightData::ambientGroundColor)
        .Stored("customReflection", &LightData::customReflection)
        .Stored("fog", &LightData::fog)
        .Stored("lightGroup", &LightData::lightGroup);
    Description<SceneLightSwitch>("SceneLightSwitch")
        .Base<Component>()
        .Stored("warm", &SceneLightSwitch::warm)
        .Stored("cool", &SceneLightSwitch::cool)
        .Method("ActiveWarm", &SceneLightSwitch::ActiveWarm)
        .Method("ActiveCool", &SceneLightSwitch::ActiveCool);
}

void SceneLightSwitch::ActiveWarm() const {
    // Off before on: if both sets name the same `lightGroup`, it ends up active.
    cool.Deactive();
    warm.Active();
}

void SceneLightSwitch::ActiveCool() const {
    warm.Deactive();
    cool.Active();
}

void SceneLightSwitch::LightData::Active() const {
    RenderSettings& settings = RenderSettings::Current();
    settings.ambientMode = ambientMode;
    settings.ambientIntensity = ambientIntensity;
    // One setting serves two purposes: it takes the single colour in `Flat` mode and the sky
    // colour in every other mode.
    settings.ambient = ambientMode == AmbientMode::Flat ? ambientLight : ambientSkyColor;
    settings.ambientEquator = ambientEquatorColor;
    settings.ambientGround = ambientGroundColor;
    // Written even when null, so that the reflection of the other set does not remain.
    settings.reflection = customReflection;
    settings.hasFog = fog;
    if (lightGroup) lightGroup->SetActive(true);
}

void SceneLightSwitch::LightData::Deactive() const {
    if (lightGroup) lightGroup->SetActive(false);
}

}    // namespace client
