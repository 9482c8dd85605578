#include "render/features/water/SRPSceneReflectionSetting.h"

#include "engine/object/Describe.h"

namespace client {

void SRPSceneReflectionSetting::Describe() {
    Description<SRPSceneReflectionSetting>("SRPSceneReflectionSetting")
        .Base<SrpFeaturesComponent>()
        .Stored("useReflectionTex", &SRPSceneReflectionSetting::useReflectionTex)
        .Stored("useRefractionTex", &SRPSceneReflectionSetting::useRefractionTex)
        .Stored("useDepthTex", &SRPSceneReflectionSetting::useDepthTex)
        .Stored("skyReflectionRtSize", &SRPSceneReflectionSetting::skyReflectionRtSize)
        .Stored("reflectionRtSize", &SRPSceneReflectionSetting::reflectionRtSize)
        .Stored("refractionRtSize", &SRPSceneReflectionSetting::refractionRtSize);
}

}    // namespace client
