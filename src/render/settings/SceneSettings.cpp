/*
 * Registers the scene settings by name and keeps the two size tests of the cluster setting in
 * step. The registration goes from the small parts to the objects that contain them, in one
 * function for all types of the header. It covers stored values only: the `isDirty` flags are left
 * out, as they are state of the running program. `ClusterSetting::MarkDirty` is the one step with
 * logic, and it has to be called after an edit, since the fields are public and can change without
 * notice.
 */
#include "render/settings/SceneSettings.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace client {

// Besides raising the flag, this adapts the early-Z sizes to the culling sizes. Data flows one
// way, from `cullingSize` to `earlyZ`, and `cullingSize` itself is not changed. A second call
// without an edit in between gives the same values.
void ClusterSetting::MarkDirty() {
    isDirty = true;
    // Both size tests must be on, or there is nothing to align and the early-Z values stay as they
    // were entered. `useCluster` and `useEarlyZ` are not looked at, so the sizes are aligned even
    // while those features are off.
    if (!cullingSize.useSizeCulling || !earlyZ.useSizeCulling) return;
    // The `&` belongs to `from` alone; `old` is a copy of the early-Z values from before the
    // assignment.
    const SizeSetting &from = cullingSize.sizeSetting, old = earlyZ.sizeSetting;
    // The distances are taken over, because sizes can only be compared at the same distances; each
    // size is the larger of the two. With culling at 200, 25, 1000, 50 and early-Z at 100, 40,
    // 800, 30, early-Z becomes 200, 40, 1000, 50. The early-Z sizes can only grow here: lowering
    // the culling sizes afterwards does not bring them down again.
    earlyZ.sizeSetting = {from.nearDistance, std::max(from.nearSize, old.nearSize), from.farDistance,
                          std::max(from.farSize, old.farSize)};
}

// Each part is described before the type that stores it. When a field is added to the header, add
// it here as well, under a name that then stays fixed.
void DescribeSceneSettings() {
    Description<MinMaxFloat>("MinMaxFloat").Stored("min", &MinMaxFloat::min).Stored("max", &MinMaxFloat::max);
    Description<LuaMemorySetting>("LuaMemorySetting")
        .Stored("runCount", &LuaMemorySetting::runCount)
        .Stored("precisionRange", &LuaMemorySetting::precisionRange)
        .Stored("memoryRange", &LuaMemorySetting::memoryRange);
    // The name `profillingLevel` is part of the stored data, so keep its spelling here even if the
    // member is renamed.
    Description<PipelineAnalyzeSetting>("PipelineAnalyzeSetting")
        .Stored("profillingLevel", &PipelineAnalyzeSetting::profillingLevel)
        .Stored("luaMemorySetting", &PipelineAnalyzeSetting::luaMemorySetting);

    using Cluster = ClusterSetting;
    // Both `CullingSizeSetting` and `EarlyZSetting` store a value of this type, so a change of its
    // names affects the two of them.
    Description<Cluster::SizeSetting>("ClusterSetting.SizeSetting")
        .Stored("nearDistance", &Cluster::SizeSetting::nearDistance)
        .Stored("nearSize", &Cluster::SizeSetting::nearSize)
        .Stored("farDistance", &Cluster::SizeSetting::farDistance)
        .Stored("farSize", &Cluster::SizeSetting::farSize);
    Description<Cluster::CullingSizeSetting>("ClusterSetting.CullingSizeSetting")
        .Stored("useSizeCulling", &Cluster::CullingSizeSetting::useSizeCulling)
        .Stored("sizeSetting", &Cluster::CullingSizeSetting::sizeSetting);
    Description<Cluster::EarlyZSetting>("ClusterSetting.EarlyZSetting")
        .Stored("useEarlyZ", &Cluster::EarlyZSetting::useEarlyZ)
        .Stored("includeAlphaTest", &Cluster::EarlyZSetting::includeAlphaTest)
        .Stored("useSizeCulling", &Cluster::EarlyZSetting::useSizeCulling)
        .Stored("sizeSetting", &Cluster::EarlyZSetting::sizeSetting);
    // `isDirty` is not listed, so a loaded setting begins with the false from its declaration,
    // until `MarkDirty` is called.
    Description<Cluster>("ClusterSetting")
        .Base<Object>()
        .Stored("useCluster", &Cluster::useCluster)
        .Stored("cullingShader", &Cluster::cullingShader)
        .Stored("useTriangleCulling", &Cluster::useTriangleCulling)
        .Stored("triangleCullingShader", &Cluster::triangleCullingShader)
        .Stored("cullingSize", &Cluster::cullingSize)
        .Stored("earlyZ", &Cluster::earlyZ);

    using Lod = LodSetting;
    Description<Lod::LoadSetting>("LodSetting.LoadSetting")
        .Stored("loadMeshPerFrame", &Lod::LoadSetting::loadMeshPerFrame)
        .Stored("asyncLoadThreadCount", &Lod::LoadSetting::asyncLoadThreadCount)
        .Stored("cacheTime", &Lod::LoadSetting::cacheTime);
    Description<Lod::CpuCullingSetting>("LodSetting.CpuCullingSetting")
        .Stored("screenSizeMulFactor", &Lod::CpuCullingSetting::screenSizeMulFactor)
        .Stored("cullMulFactor", &Lod::CpuCullingSetting::cullMulFactor)
        .Stored("levelOffset", &Lod::CpuCullingSetting::levelOffset)
        .Stored("jobDelayFrame", &Lod::CpuCullingSetting::jobDelayFrame)
        .Stored("updateSceneObjPerFrame", &Lod::CpuCullingSetting::updateSceneObjPerFrame)
        .Stored("minDistance", &Lod::CpuCullingSetting::minDistance);
    // Several names also occur in `CpuCullingSetting`. They belong to separate values, and setting
    // one side does not change the other.
    Description<Lod::GpuCullingSetting>("LodSetting.GpuCullingSetting")
        .Stored("cullingShader", &Lod::GpuCullingSetting::cullingShader)
        .Stored("screenSizeMulFactor", &Lod::GpuCullingSetting::screenSizeMulFactor)
        .Stored("cullMulFactor", &Lod::GpuCullingSetting::cullMulFactor)
        .Stored("shaderMidLodDistance", &Lod::GpuCullingSetting::shaderMidLodDistance)
        .Stored("shaderMidLodScreenSizeMulFactor", &Lod::GpuCullingSetting::shaderMidLodScreenSizeMulFactor)
        .Stored("shadowCasterScreenSizeMulFactor", &Lod::GpuCullingSetting::shadowCasterScreenSizeMulFactor)
        .Stored("budgetPerFrame", &Lod::GpuCullingSetting::budgetPerFrame)
        .Stored("minDistance", &Lod::GpuCullingSetting::minDistance);
    Description<Lod::LodAnalyze>("LodSetting.LodAnalyze").Stored("off", &Lod::LodAnalyze::off);
    Description<Lod>("LodSetting")
        .Base<Object>()
        .Stored("loadSetting", &Lod::loadSetting)
        .Stored("cpuCullingSetting", &Lod::cpuCullingSetting)
        .Stored("gpuCullingSetting", &Lod::gpuCullingSetting)
        .Stored("analyze", &Lod::analyze)
        .Stored("useGPUDriven", &Lod::useGPUDriven);

    using Terrain = TerrainSetting;
    Description<Terrain::MeshLod>("TerrainSetting.MeshLod")
        .Stored("useMeshLod", &Terrain::MeshLod::useMeshLod)
        .Stored("cameraDistance", &Terrain::MeshLod::cameraDistance);
    Description<Terrain::ShaderLod>("TerrainSetting.ShaderLod")
        .Stored("useShaderLod", &Terrain::ShaderLod::useShaderLod)
        .Stored("cameraDistance", &Terrain::ShaderLod::cameraDistance);
    Description<Terrain::DetailLod>("TerrainSetting.DetailLod")
        .Stored("useLod", &Terrain::DetailLod::useLod)
        .Stored("cameraDistance", &Terrain::DetailLod::cameraDistance);
    // Stored twice in a terrain setting, once below `GpuSetting` and once below `CpuSetting`, each
    // with its own values.
    Description<Terrain::DetailDensityCulling>("TerrainSetting.DetailDensityCulling")
        .Stored("useDensityCulling", &Terrain::DetailDensityCulling::useDensityCulling)
        .Stored("distance", &Terrain::DetailDensityCulling::distance)
        .Stored("density", &Terrain::DetailDensityCulling::density)
        .Stored("mulDensity", &Terrain::DetailDensityCulling::mulDensity)
        .Stored("tileSize", &Terrain::DetailDensityCulling::tileSize);
    Description<Terrain::SizeCulling>("TerrainSetting.SizeCulling")
        .Stored("useSizeCulling", &Terrain::SizeCulling::useSizeCulling)
        .Stored("cullingNear", &Terrain::SizeCulling::cullingNear)
        .Stored("screenSizeCulling", &Terrain::SizeCulling::screenSizeCulling);
    // The type names carry the outer class as a prefix, which keeps this one and
    // `LodSetting.GpuCullingSetting` easy to tell apart.
    Description<Terrain::GpuSetting>("TerrainSetting.GpuSetting")
        .Stored("cullingShader", &Terrain::GpuSetting::cullingShader)
        .Stored("maxCount", &Terrain::GpuSetting::maxCount)
        .Stored("densityCulling", &Terrain::GpuSetting::densityCulling)
        .Stored("sizeCulling", &Terrain::GpuSetting::sizeCulling)
        .Stored("detailLod", &Terrain::GpuSetting::detailLod);
    // `isSync` is stored like the rest, but `QualityConfig::SetTerrainDetailsSync` can overwrite
    // the loaded value at run time.
    Description<Terrain::CpuSetting>("TerrainSetting.CpuSetting")
        .Stored("densityCulling", &Terrain::CpuSetting::densityCulling)
        .Stored("sizeCulling", &Terrain::CpuSetting::sizeCulling)
        .Stored("meshLod", &Terrain::CpuSetting::meshLod)
        .Stored("shaderLod", &Terrain::CpuSetting::shaderLod)
        .Stored("maxStrideCost", &Terrain::CpuSetting::maxStrideCost)
        .Stored("isSync", &Terrain::CpuSetting::isSync);
    Description<Terrain::PatchSetting>("TerrainSetting.PatchSetting")
        .Stored("shader", &Terrain::PatchSetting::shader)
        .Stored("cullingShader", &Terrain::PatchSetting::cullingShader)
        .Stored("useMeshLod", &Terrain::PatchSetting::useMeshLod)
        .Stored("useShaderLod", &Terrain::PatchSetting::useShaderLod)
        .Stored("useBakeInfoInMobile", &Terrain::PatchSetting::useBakeInfoInMobile)
        .Stored("useGPUDriven", &Terrain::PatchSetting::useGPUDriven)
        .Stored("usePreZPass", &Terrain::PatchSetting::usePreZPass);
    // `instaningThresoldCount` and `gpuDrivenThresholdCount` spell the same word differently; each
    // string has to match its stored name letter by letter.
    Description<Terrain::DetailSetting>("TerrainSetting.DetailSetting")
        .Stored("gpuSetting", &Terrain::DetailSetting::gpuSetting)
        .Stored("cpuSetting", &Terrain::DetailSetting::cpuSetting)
        .Stored("useGPUDriven", &Terrain::DetailSetting::useGPUDriven)
        .Stored("gpuDrivenThresholdCount", &Terrain::DetailSetting::gpuDrivenThresholdCount)
        .Stored("instaningThresoldCount", &Terrain::DetailSetting::instaningThresoldCount)
        .Stored("usePreZPass", &Terrain::DetailSetting::usePreZPass);
    Description<Terrain>("TerrainSetting").Base<Object>().Stored("patch", &Terrain::patch).Stored("detail", &Terrain::detail);
}

}    // namespace client
