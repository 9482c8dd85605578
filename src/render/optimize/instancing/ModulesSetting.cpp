/*
 * Describes the optimization settings to the object system: for each group of settings, the stored
 * names and the members that hold their values. The groups come first and `ModulesSetting`, which
 * contains them, comes last. The stored names are plain strings, so renaming a C++ member does not
 * change them, and a new member is not stored until it gets a line here.
 */
#include "render/optimize/instancing/ModulesSetting.h"

#include "engine/object/Describe.h"

namespace client {

void ModulesSetting::Describe() {
    using ActorLodFlag = ActorSetting::ActorLodFlag;
    // `ActorSetting::flag` has this type. A new enumerator needs an entry here too, or it has no
    // name in the description.
    DescribeEnum<ActorLodFlag>("ModulesSetting.ActorSetting.ActorLodFlag",
                               {{"Auto", ActorLodFlag::Auto}, {"Low", ActorLodFlag::Low}});
    // An element of `EffectSetting::cullings`.
    Description<CullingItem>("ModulesSetting.CullingItem")
        .Stored("assetMask", &CullingItem::assetMask)
        .Stored("cullingNear", &CullingItem::cullingNear)
        .Stored("screenSizeCulling", &CullingItem::screenSizeCulling);
    // An element of `EffectSetting::qualityLods`. The name of the level starts with a capital
    // letter, unlike the others, and must be spelled the same way wherever the stored value is
    // written.
    Description<QualityLodItem>("ModulesSetting.QualityLodItem")
        .Stored("assetMask", &QualityLodItem::assetMask)
        .Stored("distance", &QualityLodItem::distance)
        .Stored("QualityLevel", &QualityLodItem::QualityLevel);
    // Differs from the group for scene objects in the name of its switch: `useBoundsCpuCulling`
    // here, `useBoundsCulling` there.
    Description<BoundsCullingSetting>("ModulesSetting.BoundsCullingSetting")
        .Stored("useBoundsCpuCulling", &BoundsCullingSetting::useBoundsCpuCulling)
        .Stored("budgetPerFrame", &BoundsCullingSetting::budgetPerFrame);
    // `isDirty` is left out, as it is a mark for running code and not a setting. The two lists
    // hold the item types described above.
    Description<EffectSetting>("ModulesSetting.EffectSetting")
        .Stored("budgetPerFrame", &EffectSetting::budgetPerFrame)
        .Stored("useOrder", &EffectSetting::useOrder)
        .Stored("useCulling", &EffectSetting::useCulling)
        .Stored("useQualityLod", &EffectSetting::useQualityLod)
        .Stored("cullings", &EffectSetting::cullings)
        .Stored("qualityLods", &EffectSetting::qualityLods);
    // The unusual spellings are part of the stored names. Correcting one here would make it differ
    // from content that uses the present spelling.
    Description<WebGLEffectSetting>("ModulesSetting.WebGLEffectSetting")
        .Stored("qualityLodBias", &WebGLEffectSetting::qualityLodBias)
        .Stored("maxLoopParticleCount", &WebGLEffectSetting::maxLoopParticleCount)
        .Stored("maxParticleCount", &WebGLEffectSetting::maxParticleCount)
        .Stored("useParticleAvageSizeCulling", &WebGLEffectSetting::useParticleAvageSizeCulling)
        .Stored("avageSizeCountLimit", &WebGLEffectSetting::avageSizeCountLimit)
        .Stored("avageSizeCalceSizeLimit", &WebGLEffectSetting::avageSizeCalceSizeLimit)
        .Stored("avageSizePercent", &WebGLEffectSetting::avageSizePercent)
        .Stored("useDynaimcSimulationSpeed", &WebGLEffectSetting::useDynaimcSimulationSpeed);
    Description<SceneObjBoundsCullingSetting>("ModulesSetting.SceneObjBoundsCullingSetting")
        .Stored("useBoundsCulling", &SceneObjBoundsCullingSetting::useBoundsCulling)
        .Stored("budgetPerFrame", &SceneObjBoundsCullingSetting::budgetPerFrame);
    // As with the effects, `isDirty` is not stored.
    Description<ActorSetting>("ModulesSetting.ActorSetting")
        .Stored("useActorLod", &ActorSetting::useActorLod)
        .Stored("screenSizeFactor", &ActorSetting::screenSizeFactor)
        .Stored("minDistance", &ActorSetting::minDistance)
        .Stored("flag", &ActorSetting::flag)
        .Stored("budgetPerFrame", &ActorSetting::budgetPerFrame);
    Description<DynamicResoluctionSetting>("ModulesSetting.DynamicResoluctionSetting")
        .Stored("useDynaimcResoluction", &DynamicResoluctionSetting::useDynaimcResoluction)
        .Stored("useAutoScaleInCameraMove", &DynamicResoluctionSetting::useAutoScaleInCameraMove)
        .Stored("autoScaleMin", &DynamicResoluctionSetting::autoScaleMin)
        .Stored("autoScaleSpeed", &DynamicResoluctionSetting::autoScaleSpeed)
        .Stored("autoResumeSpeed", &DynamicResoluctionSetting::autoResumeSpeed);
    // The names of the groups are those of the members, not of their types: `effect` holds an
    // `EffectSetting`.
    Description<ModulesSetting>("ModulesSetting")
        .Base<Object>()
        .Stored("desc", &ModulesSetting::desc)
        .Stored("assetMaskNames", &ModulesSetting::assetMaskNames)
        .Stored("boundsCPUCulling", &ModulesSetting::boundsCPUCulling)
        .Stored("effect", &ModulesSetting::effect)
        .Stored("webGLEffect", &ModulesSetting::webGLEffect)
        .Stored("sceneObjBoundsCullingSetting", &ModulesSetting::sceneObjBoundsCullingSetting)
        .Stored("actorSetting", &ModulesSetting::actorSetting)
        .Stored("dynamicResoluction", &ModulesSetting::dynamicResoluction);
}

}    // namespace client
