#pragma once

#include "render/features/SrpFeaturesProfile.h"
#include "render/post/VolumeComponents.h"

namespace client {

/// How good the reflections of a quality level are, in its feature profile:
///     {"type": "SRPSceneReflectionSetting", "typeFeatureFullName": "SrpEngine.Feature.SRPScenePlanarReflections",
///      "useReflectionTex": true, "reflectionRtSize": "Percent50"}
class SRPSceneReflectionSetting final : public SrpFeaturesComponent {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const override { return TypeOf<SRPSceneReflectionSetting>(); }

    BoolParameter useReflectionTex;    // things are mirrored, not only the sky
    BoolParameter useRefractionTex;    // the water can show what lies below it
    BoolParameter useDepthTex;         // and how deep that is
    RtDimensionSizeParameter skyReflectionRtSize{RtDimensionSize::Percent50};
    RtDimensionSizeParameter reflectionRtSize{RtDimensionSize::Percent50};
    RtDimensionSizeParameter refractionRtSize{RtDimensionSize::Percent50};
};

}    // namespace client
