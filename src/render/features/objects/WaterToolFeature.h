#pragma once

#include "engine/object/Component.h"
#include "engine/object/Describe.h"
#include "render/features/IFeature.h"
#include "render/features/SrpFeaturesProfile.h"

namespace client {

/// Draws nothing, but requests a depth map for the cameras that it is added for.
class WaterToolFeature final : public Component, public IFeature {
public:
    static void Describe() { Description<WaterToolFeature>("SrpEngine.Feature.WaterToolFeature").Base<Component>(); }

    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override {
        return AttributeFlag::DepthMap | AttributeFlag::SingleInPassEvent;
    }
    std::string_view GetFeatureType() const override { return GetType().name; }
};

/// The entry of `WaterToolFeature` in a feature profile. It has no settings.
class WaterToolSetting final : public SrpFeaturesComponent {
public:
    static void Describe() { Description<WaterToolSetting>("WaterToolSetting").Base<SrpFeaturesComponent>(); }
    const TypeInfo& GetRecordType() const override { return TypeOf<WaterToolSetting>(); }
};

}    // namespace client
