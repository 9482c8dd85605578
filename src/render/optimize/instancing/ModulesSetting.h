/*
 * Holds the optimization settings as one object, with a nested struct of plain values for each
 * group. The initial values written here apply where nothing else has been set. Two groups also
 * carry an `isDirty` mark, which `MarkDirty` sets to tell their users that values have changed.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/object/Object.h"
#include "render/settings/PipelineTypes.h"

namespace client {

/// The settings of optimizations outside the pipeline: for effects, bounds culling and actors.
class ModulesSetting final : public Object {
public:
    // Must be kept in step with the fields below, as it lists them one by one.
    static void Describe();

    struct CullingItem {
        int assetMask = 1;
        float cullingNear = 30, screenSizeCulling = 0.1f;
    };
    struct QualityLodItem {
        int assetMask = 1;
        float distance = 0;
        // An item without a level of its own counts as `Perfect`.
        SRPQualityLevel QualityLevel = SRPQualityLevel::Perfect;
    };
    struct BoundsCullingSetting {
        bool useBoundsCpuCulling = true;
        int budgetPerFrame = 10000;
    };
    struct EffectSetting {
        // Not described, so it starts as false whatever the content says.
        bool isDirty = false;
        int budgetPerFrame = 10000;
        bool useOrder = false, useCulling = false, useQualityLod = false;
        // Both lists start empty, so turning on `useCulling` or `useQualityLod` alone brings no
        // items with it.
        std::vector<CullingItem> cullings;
        std::vector<QualityLodItem> qualityLods;
    };
    struct WebGLEffectSetting {
        int qualityLodBias = 0;
        int maxLoopParticleCount = 100, maxParticleCount = 1000;    // no effect
        bool useParticleAvageSizeCulling = false;
        int avageSizeCountLimit = 3;
        float avageSizeCalceSizeLimit = 20, avageSizePercent = 1;
        bool useDynaimcSimulationSpeed = false;
    };
    struct SceneObjBoundsCullingSetting {
        bool useBoundsCulling = true;
        int budgetPerFrame = 10000;
    };
    struct ActorSetting {
        enum class ActorLodFlag { Auto, Low };

        bool isDirty = false;
        bool useActorLod = true;
        float screenSizeFactor = 1, minDistance = 10;
        ActorLodFlag flag = ActorLodFlag::Auto;
        // A tenth of the budget in the other groups.
        int budgetPerFrame = 1000;
    };
    struct DynamicResoluctionSetting {
        bool useDynaimcResoluction = false, useAutoScaleInCameraMove = false;
        float autoScaleMin = 0.7f, autoScaleSpeed = 0.01f, autoResumeSpeed = 0.1f;
    };

    std::string desc = "放置各项目组的通用功能模块设置，这些模块一般不处理业务逻辑, 只对性能优化或资源检测负责";
    BoundsCullingSetting boundsCPUCulling;
    EffectSetting effect;
    WebGLEffectSetting webGLEffect;
    // Content and scripts may set these, but they have no effect.
    std::vector<std::string> assetMaskNames;
    SceneObjBoundsCullingSetting sceneObjBoundsCullingSetting;
    ActorSetting actorSetting;
    DynamicResoluctionSetting dynamicResoluction;

    // Sets the marks of both groups that have one. Code that changes `effect` or `actorSetting`
    // directly has to call this itself.
    void MarkDirty() { effect.isDirty = actorSetting.isDirty = true; }
};

}    // namespace client
