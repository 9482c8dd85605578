#pragma once

#include "engine/graphics/shading/Material.h"
#include "render/features/IFeature.h"

namespace client {

/// Draws the whole picture through a material, as seen under water. The material reads the picture from "_MainTex", and the depth
/// map.
class UnderWater final : public IFeature {
public:
    explicit UnderWater(const Ref<Material>& material) : material(material) {}

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap; }
    std::string_view GetFeatureType() const override { return "SrpEngine.UnderWater"; }

private:
    Ref<Material> material;
};

}    // namespace client
