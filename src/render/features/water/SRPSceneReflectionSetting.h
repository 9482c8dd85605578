#pragma once

#include "render/features/SrpFeaturesProfile.h"
#include "render/post/VolumeComponents.h"

namespace client {

/// The quality of reflections at a quality level. Stored in its feature profile:
///     {"type": "SRPSceneReflectionSetting", "typeFeatureFullName": "SrpEngine.Feature.SRPScenePlanarReflections",
///      "useReflectionTex": true, "reflectionRtSize": "Percent50"}
class SRPSceneReflectionSetting final : public SrpFeaturesComponent {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<SRPSceneReflectionSetting>(); }

    BoolParameter useReflectionTex;    // reflect objects, not just the sky
    BoolParameter useRefractionTex;    // the water can show what is below its surface
    BoolParameter useDepthTex;         // the water can read the depth below its surface
    RtDimensionSizeParameter skyReflectionRtSize{RtDimensionSize::Percent50};
    RtDimensionSizeParameter reflectionRtSize{RtDimensionSize::Percent50};
    RtDimensionSizeParameter refractionRtSize{RtDimensionSize::Percent50};
};

}    // namespace client
