/*
 * Gathers the Describe calls of the feature settings, render features, environment objects,
 * pipeline resources, terrain data and water into one function, so that a caller needs a single
 * call for this group. It keeps no state and passes nothing between the calls.
 */
#include "render/features/DescribeFeatures.h"

#include "render/features/FeaturesSettings.h"
#include "render/features/JxFeaturesSettings.h"
#include "render/features/JxPipelineResources.h"
#include "render/features/SrpFeaturesProfile.h"
#include "render/features/environment/BackgroundDome.h"
#include "render/features/environment/LensFareCom.h"
#include "render/features/environment/Sky.h"
#include "render/features/environment/SrpMatHeightFog.h"
#include "render/features/environment/SrpMatHeightFogSetting.h"
#include "render/features/objects/ConfiguredRenderFeature.h"
#include "render/features/objects/ConfiguredRenderObjects.h"
#include "render/features/objects/SSAO.h"
#include "render/features/objects/WaterToolFeature.h"
#include "render/features/terrain/TerrainData.h"
#include "render/features/water/DescribeWater.h"

namespace client {

// The calls run in the order written. A further type with its own Describe joins the group only
// once it is called here.
void DescribeFeatures() {
    BaseFeatureSetting::Describe();
    FeaturesSettings::Describe();
    SrpFeaturesComponent::Describe();
    SrpMatHeightFogSetting::Describe();
    SrpFeaturesProfile::Describe();
    ConfiguredRenderFeature::Describe();
    ConfiguredRenderObjects::Describe();
    SSAO::Describe();
    WaterToolFeature::Describe();
    WaterToolSetting::Describe();
    BackgroundDome::Describe();
    LensFareCom::Describe();
    Sky::Describe();
    SrpMatHeightFog::Describe();
    JxFeaturesSettings::Describe();
    JxPipelineResources::Describe();
    // Terrain and water go through free functions, so their types are not named here.
    DescribeTerrainData();
    DescribeWater();
}

}    // namespace client
