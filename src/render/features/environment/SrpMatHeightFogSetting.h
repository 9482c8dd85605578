#pragma once

#include "engine/object/Describe.h"
#include "render/features/SrpFeaturesProfile.h"

namespace client {

/// Lists the height fog of materials in a feature profile. It has no settings.
class SrpMatHeightFogSetting final : public SrpFeaturesComponent {
public:
    static void Describe() { Description<SrpMatHeightFogSetting>("SrpMatHeightFogSetting").Base<SrpFeaturesComponent>(); }
    const TypeInfo& GetRecordType() const override { return TypeOf<SrpMatHeightFogSetting>(); }
};

}    // namespace client
