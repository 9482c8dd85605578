/*
 * Declares the values for analysis, clusters, level of detail and terrain, with the defaults that
 * a new object starts from. The three classes derived from `Object` are shared by reference from
 * the pipeline asset, so an edit is seen by everyone who holds the same object. The nested structs
 * are plain values inside them, and `PipelineAnalyzeSetting` is a plain value inside the asset.
 * Edits go straight to the public fields, followed by `MarkDirty`.
 */
#pragma once

#include "engine/graphics/shading/Shader.h"
#include "render/settings/PipelineTypes.h"

// Settings that the content stores for tools and scripts. The pipeline itself does not read them.
namespace client {

// Nothing checks that `min` is not above `max`, so whoever fills it must keep the order. The
// braces in this header fill it by position, minimum first.
struct MinMaxFloat {
    float min = 0, max = 0;
};

struct LuaMemorySetting {
    int runCount = 100;
    MinMaxFloat precisionRange{1000, 100000};
    MinMaxFloat memoryRange{8, 512};
};

struct PipelineAnalyzeSetting {
    int profillingLevel = 0;
    LuaMemorySetting luaMemorySetting;
};

class ClusterSetting final : public Object {
public:
    // Pairs a size with a near and a far distance. `ClusterSetting::MarkDirty` fills it by
    // position, so reordering these four floats would mix up distances and sizes without an error.
    struct SizeSetting {
        float nearDistance = 200, nearSize = 25, farDistance = 1000, farSize = 50;
    };
    struct CullingSizeSetting {
        bool useSizeCulling = false;
        SizeSetting sizeSetting;
    };
    // `useSizeCulling` is a switch of its own, separate from the one in `CullingSizeSetting`; only
    // when both are on does `MarkDirty` adjust the sizes here.
    struct EarlyZSetting {
        bool useEarlyZ = false, includeAlphaTest = false, useSizeCulling = false;
        SizeSetting sizeSetting;
    };

    bool useCluster = false;
    Ref<Shader> cullingShader;
    bool useTriangleCulling = false;
    Ref<Shader> triangleCullingShader;
    CullingSizeSetting cullingSize;
    EarlyZSetting earlyZ;
    bool isDirty = false;

    void MarkDirty();
};

class LodSetting final : public Object {
public:
    struct LoadSetting {
        int loadMeshPerFrame = 5, asyncLoadThreadCount = 5;
        float cacheTime = 120;
    };
    struct CpuCullingSetting {
        float screenSizeMulFactor = 1, cullMulFactor = 1;
        int levelOffset = 0, jobDelayFrame = 0, updateSceneObjPerFrame = 50;
        float minDistance = 25;
    };
    // The factors and the minimum distance start equal to those for the CPU, but are tuned
    // separately.
    struct GpuCullingSetting {
        Ref<Shader> cullingShader;
        float screenSizeMulFactor = 1, cullMulFactor = 1;
        float shaderMidLodDistance = 100, shaderMidLodScreenSizeMulFactor = 1, shadowCasterScreenSizeMulFactor = 1;
        int budgetPerFrame = 10000;
        float minDistance = 25;
    };
    struct LodAnalyze {
        bool off = false;
    };

    LoadSetting loadSetting;
    CpuCullingSetting cpuCullingSetting;
    GpuCullingSetting gpuCullingSetting;
    LodAnalyze analyze;
    bool useGPUDriven = true;
    bool isDirty = false;

    void MarkDirty() { isDirty = true; }
};

class TerrainSetting final : public Object {
public:
    struct MeshLod {
        bool useMeshLod = false;
        MinMaxFloat cameraDistance{200, 300};
    };
    struct ShaderLod {
        bool useShaderLod = false;
        MinMaxFloat cameraDistance{200, 300};
    };
    struct DetailLod {
        bool useLod = false;
        MinMaxFloat cameraDistance{200, 300};
    };
    struct DetailDensityCulling {
        bool useDensityCulling = false;
        MinMaxFloat distance{32, 256}, density{0.2f, 1};
        float mulDensity = 1;
        int tileSize = 4;
    };
    struct SizeCulling {
        bool useSizeCulling = false;
        float cullingNear = 100, screenSizeCulling = 0.01f;
    };
    struct GpuSetting {
        Ref<Shader> cullingShader;
        int maxCount = 65535;
        DetailDensityCulling densityCulling;
        SizeCulling sizeCulling;
        DetailLod detailLod;
    };
    struct CpuSetting {
        DetailDensityCulling densityCulling;
        SizeCulling sizeCulling;
        MeshLod meshLod;
        ShaderLod shaderLod;
        int maxStrideCost = 0;
        bool isSync = false;    // set by `QualityConfig::SetTerrainDetailsSync`
    };
    // The two LOD switches are plain flags here, without the camera distances that `MeshLod` and
    // `ShaderLod` carry for details.
    struct PatchSetting {
        Ref<Shader> shader, cullingShader;
        bool useMeshLod = false, useShaderLod = false, useBakeInfoInMobile = false, useGPUDriven = true, usePreZPass = false;
    };
    // Holds the GPU and the CPU values side by side, so changing `useGPUDriven` loses neither.
    struct DetailSetting {
        GpuSetting gpuSetting;
        CpuSetting cpuSetting;
        bool useGPUDriven = true;
        int gpuDrivenThresholdCount = 0, instaningThresoldCount = 32;
        bool usePreZPass = false;
    };

    PatchSetting patch;
    DetailSetting detail;
    bool isDirty = false;

    void MarkDirty() { isDirty = true; }
};

void DescribeSceneSettings();

}    // namespace client
