/*
 * Keeps the settings of the render pipeline, hands them to a `PipelineContext`, and starts and
 * stops the configured features. `GetSetting` fills missing settings, copies everything to the
 * context and restarts the features if the asset or a running feature is dirty. The dirty flag
 * links the methods: creating a pipeline, marking and disposal set it, and `GetSetting` clears it
 * once the features are handled. `lastRenderFeautes` records what was started, so that exactly
 * this is stopped later. The default materials and shaders are looked up in the game's resources
 * before the pipeline's own.
 */
#include "render/settings/QevRenderPipelineAsset.h"

#include "engine/object/Describe.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/QevRenderPipeline.h"

namespace client {
namespace {

template <class T>
void MakeMissing(Ref<T>& setting) {
    // A setting that is already there is kept, so repeated calls cost just the tests.
    if (!setting) setting = MakeAsset<T>();
}

/// The value from the game's resources, or else from the pipeline's own.
template <class T>
Ref<T> Offer(QevRenderPipelineAsset& asset, Ref<T> (BasePipelineResources::*which)()) {
    // The cast gives both list elements the same pointer type, without which the type of the list
    // couldn't be deduced. The order sets the priority: the first resources object whose method
    // returns something wins, and a null object or a null result moves on to the next.
    for (BasePipelineResources* resources :
         {asset.userResources.Get(), static_cast<BasePipelineResources*>(asset.builtinResources.Get())})
        if (resources)
            if (Ref<T> found = (resources->*which)()) return found;
    // Callers must be ready for null, since neither object has to offer anything.
    return nullptr;
}

}    // namespace

void QevRenderPipelineAsset::Describe() {
    using Asset = QevRenderPipelineAsset;
    Description<Asset>("QevRenderPipelineAsset")
        .Base<RenderPipelineAsset>()
        .Stored("builtinResources", &Asset::builtinResources)
        .Stored("userResources", &Asset::userResources)
        .Stored("srpFeaturesSetting", &Asset::srpFeaturesSetting)
        .Stored("featuresSetting", &Asset::featuresSetting)
        .Stored("terrainSetting", &Asset::terrainSetting)
        .Stored("clusterSetting", &Asset::clusterSetting)
        .Stored("cullingSetting", &Asset::cullingSetting)
        .Stored("modulesSetting", &Asset::modulesSetting)
        .Stored("lodSetting", &Asset::lodSetting)
        .Stored("optimizeSetting", &Asset::optimizeSetting)
        .Stored("gpuDrivenFlag", &Asset::gpuDrivenFlag)
        .Stored("useSRPBatch", &Asset::useSRPBatch)
        .Stored("depthmap", &Asset::depthmap)
        .Stored("shadow", &Asset::shadow)
        .Stored("postProcessing", &Asset::postProcessing)
        .Stored("quality", &Asset::quality)
        .Stored("analyzeSetting", &Asset::analyzeSetting)
        .Stored("renderFeatures", &Asset::renderFeatures)
        .Stored("enableLimitFrameRate", &Asset::enableLimitFrameRate)
        .Stored("resetFrameTime", &Asset::resetFrameTime);
}

std::unique_ptr<RenderPipeline> QevRenderPipelineAsset::CreatePipeline() {
    // Makes the next `GetSetting` start the features afresh for the new pipeline.
    MarkDirty();
    return std::make_unique<QevRenderPipeline>(this);
}

// `srpFeaturesSetting` and `userResources` aren't filled and may stay null.
void QevRenderPipelineAsset::FillGaps() {
    MakeMissing(builtinResources);
    MakeMissing(featuresSetting);
    MakeMissing(terrainSetting);
    MakeMissing(clusterSetting);
    MakeMissing(cullingSetting);
    MakeMissing(modulesSetting);
    MakeMissing(lodSetting);
    MakeMissing(optimizeSetting);
}

void QevRenderPipelineAsset::MarkDirty() {
    isDirty = true;
    // Must come before the calls below, which use these settings without testing for null.
    FillGaps();
    terrainSetting->MarkDirty();
    clusterSetting->MarkDirty();
    lodSetting->MarkDirty();
    modulesSetting->MarkDirty();
}

void QevRenderPipelineAsset::GetSetting(PipelineContext& context) {
    FillGaps();
    context.resources = builtinResources;
    context.srpFeaturesSettings = srpFeaturesSetting;
    context.featuresSetting = featuresSetting;
    context.terrainSetting = terrainSetting;
    context.clusterSetting = clusterSetting;
    context.cullingSetting = cullingSetting;
    context.modulesSetting = modulesSetting;
    context.lodSetting = lodSetting;
    context.optimize = optimizeSetting;
    context.quality = quality;
    context.postProcessing = postProcessing;
    context.analyzeSetting = analyzeSetting;
    context.depthMapOption = depthmap;
    context.gpuDrivenFlag = gpuDrivenFlag;
    // Must run before the flag is cleared, because it reads `isDirty` to decide on a restart. In
    // the opposite order, changes marked by `MarkDirty` would go unnoticed.
    TryAddConfigureFeatures();
    isDirty = false;
    // Update the copy only: it may limit the splits for fewer cascades, and the stored ones must survive that.
    context.shadowSetting = shadow;
    context.shadowSetting.Update();
}

// Restarts all features or none: if one of three running features is dirty, all three are stopped
// and started again. A feature newly put into `renderFeatures` isn't noticed by itself; the asset
// must be marked dirty.
void QevRenderPipelineAsset::TryAddConfigureFeatures() {
    for (const Ref<BaseConfiguredRender>& feature : lastRenderFeautes)
        if (feature && feature->isDirty) isDirty = true;
    if (!isDirty) return;
    RemoveConfiguredFeatures();
    for (const Ref<BaseConfiguredRender>& feature : renderFeatures) {
        if (!feature) continue;
        feature->Startup();
        // Null entries are skipped and not recorded. A feature listed twice is started twice and
        // also recorded twice, so its stops match its starts.
        lastRenderFeautes.push_back(feature);
    }
}

void QevRenderPipelineAsset::RemoveConfiguredFeatures() {
    // Goes through the recorded list, not `renderFeatures`, so a feature that was removed from the
    // settings meanwhile is still stopped.
    for (const Ref<BaseConfiguredRender>& feature : lastRenderFeautes)
        if (feature) feature->Stop();
    // With the list empty, a second call does nothing. Disposal followed by destruction therefore
    // stops each start just once.
    lastRenderFeautes.clear();
}

void QevRenderPipelineAsset::OnPipelineDispose() {
    RemoveConfiguredFeatures();
    // The features are stopped now, so the next `GetSetting` has to start them again.
    isDirty = true;
}

void QevRenderPipelineAsset::OnDestroyed() { RemoveConfiguredFeatures(); }

Ref<Material> QevRenderPipelineAsset::defaultMaterial() { return Offer(*this, &BasePipelineResources::defaultMaterial); }
Ref<Material> QevRenderPipelineAsset::defaultParticleMaterial() {
    return Offer(*this, &BasePipelineResources::defaultParticleMaterial);
}
Ref<Material> QevRenderPipelineAsset::defaultTerrainMaterial() {
    return Offer(*this, &BasePipelineResources::defaultTerrainMaterial);
}
Ref<Material> QevRenderPipelineAsset::defaultUIMaterial() { return Offer(*this, &BasePipelineResources::defaultUIMaterial); }
Ref<Shader> QevRenderPipelineAsset::defaultShader() { return Offer(*this, &BasePipelineResources::defaultShader); }
Ref<Shader> QevRenderPipelineAsset::terrainDetailGrassShader() {
    return Offer(*this, &BasePipelineResources::terrainDetailGrassShader);
}

const std::vector<std::string>& QevRenderPipelineAsset::renderingLayerMaskNames() {
    // One entry for each bit of a 32-bit mask. The vector is created once, shared by all assets
    // and not destroyed at exit. It isn't reset between calls, so entries that nobody overwrites
    // keep their earlier names, and a returned reference shows later changes.
    static auto& layerMaskNames = *new std::vector<std::string>(32);
    if (builtinResources) builtinResources->GetRenderingLayerMaskNames(layerMaskNames);
    // Runs second, so where both write the same entry, the game's name remains.
    if (userResources) userResources->GetRenderingLayerMaskNames(layerMaskNames);
    return layerMaskNames;
}

}    // namespace client
