/*
 * Registers the fog's fields for storage and scripts, and packs them into the values that the
 * HeightFog base asks for.
 */
#include "render/features/environment/SrpMatHeightFog.h"

#include "engine/object/Describe.h"

namespace client {

void SrpMatHeightFog::Describe() {
    Description<SrpMatHeightFog>("SrpEngine.Feature.SrpMatHeightFog")
        .Base<Component>()
        .Field("heightColor", &SrpMatHeightFog::heightColor)
        .Field("fogDensity", &SrpMatHeightFog::fogDensity)
        .Field("fogRate", &SrpMatHeightFog::fogRate)
        .Field("heightStart", &SrpMatHeightFog::heightStart)
        .Field("heightEnd", &SrpMatHeightFog::heightEnd)
        .Field("heightRate", &SrpMatHeightFog::heightRate)
        .Field("depthStart", &SrpMatHeightFog::depthStart)
        .Field("depthEnd", &SrpMatHeightFog::depthEnd)
        .Field("depthRate", &SrpMatHeightFog::depthRate)
        .Method("SetDirt", &SrpMatHeightFog::SetDirt);
}

HeightFog::Values SrpMatHeightFog::GetValues() const {
    // The order matters: density and exponents fill the first vector, height and depth limits the
    // second. All are floats, so a swapped pair would still compile and change the fog.
    return {heightColor, {fogDensity, fogRate, heightRate, depthRate}, {heightStart, heightEnd, depthStart, depthEnd}};
}

}    // namespace client
