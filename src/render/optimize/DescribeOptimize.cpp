/*
 * Registers the enum and the classes of this folder by calling their describing functions one
 * after another. There is no automatic discovery, so a new class with a description needs its own
 * call in this list.
 */
#include "render/optimize/DescribeOptimize.h"

#include "engine/base/EnumInfo.h"
#include "render/optimize/MainCameraCullUI.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "render/optimize/SRPEffect.h"
#include "render/optimize/culling/SceneLODsData.h"
#include "render/optimize/instancing/SRPScene.h"
#include "render/optimize/particles/GPUParticle.h"
#include "render/optimize/particles/MeshParticleRenderer.h"
#include "render/optimize/particles/TimelineEffectPlayer.h"

namespace client {

void DescribeOptimize() {
    // The names are written out by hand next to the values. A value added to AssetMaskFlag needs a
    // pair here as well, or it has no name in the description.
    DescribeEnum<AssetMaskFlag>("SrpEngine.Modules.AssetMaskFlag", {{"Default", AssetMaskFlag::Default},
                                                                    {"UI", AssetMaskFlag::UI},
                                                                    {"Scene", AssetMaskFlag::Scene},
                                                                    {"SoftParticle", AssetMaskFlag::SoftParticle}});
    MainCameraCullUI::Describe();
    OptimizeShaderKeywordAsset::Describe();
    SRPEffect::Describe();
    SceneLODsData::Describe();
    SRPScene::Describe();
    DescribeParticleModules();
    GPUParticle::Describe();
    MeshParticleRenderer::Describe();
    TimelineEffectPlayer::Describe();
}

}    // namespace client
