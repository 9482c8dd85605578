#include "profiling/tools/ShowFPS.h"

#include <algorithm>
#include <cmath>

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/download/WebGLDiskCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneLoads.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/meshes/BakeMeshPools.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/SystemInfos.h"
#include "core/host/WebGLDevice.h"
#include "core/host/WebGLPlayerPrefs.h"
#include "core/page/WebGLJSUtility.h"
#include "core/schedule/SRPTime.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Describe.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Text.h"
#include "net/BaseNetClient.h"
#include "render/optimize/SRPEffect.h"
#include "render/pipeline/Cameras.h"
#include "render/targets/RenderTextures.h"
#include "root/GameRoot.h"
#include "ui/layout/SafeAreaAdpater.h"

namespace client {
namespace {

constexpr std::int64_t mebibyte = 1024 * 1024;

std::int64_t InMiB(std::int64_t bytes) { return bytes / mebibyte; }
float InMiBExactly(std::int64_t bytes) { return static_cast<float>(bytes) / mebibyte; }
template <class T>
T Follow(T& most, std::int64_t now) {
    return most = std::max(most, static_cast<T>(now));
}

}    // namespace

void ShowFPS::Describe() {
    Description<ShowFPS>("ShowFPS")
        .Base<Component>()
        .Field("text", &ShowFPS::text)
        .Stored("fpsMeasuringDelta", &ShowFPS::fpsMeasuringDelta)
        .Stored("isUseRecored", &ShowFPS::isUseRecored)
        .Static("SetSwich", &ShowFPS::SetSwich);
}

void ShowFPS::SetSwich(const std::string& on) {
    Log::Info("[ShowFPS] SetSwich {0}", on);
    isShowfps = on == "true";
    if (!isShowfps) return;
    constexpr const char* key = "QualityData.default_pixel_ratio";
    defaultPixelRatio =
        WebGLPlayerPrefs::HasKey(key) ? WebGLPlayerPrefs::GetFloat(key, 0) : WebGLJSUtility::WebJS_GetDevicePixelRatio();
}

void ShowFPS::OnEnabled() {
    canvas = owner.GetComponent<Canvas>();
    safeAreaAdpater = owner.GetComponentInChildren<SafeAreaAdpater>(true);
    Show(false);
    frameRate = {};
}

void ShowFPS::Show(bool isOn) {
    isProfiling = isOn;
    if (canvas) canvas->SetEnabled(isOn);
    if (safeAreaAdpater) safeAreaAdpater->SetEnabled(isOn);
}

void ShowFPS::OnFrame() {
    if (!WebGLDevice::IsInitialized()) return;
    if (isShowfps != isProfiling) Show(isShowfps);
    if (!isShowfps) return;
    frameRate.Add(Clock::MeasuredFrameTime());
    if (frameRate.GetSeconds() > fpsMeasuringDelta) fps = TruncateToInt(frameRate.Take());
    battery.Update(SystemInfos::s_batteryLevel, static_cast<int>(SRPTime::GetFrameTime()));
    if (text) text->SetText(MakeText());
}

void ShowFPS::Battery::Update(int level, int now) {
    if (lastCalcBatteryCostTimeStamp == 0 && level < maxBatteryLevel) {
        firstCalcBatteryCostTimeStamp = lastCalcBatteryCostTimeStamp = now;
        firstCaclBatteryCostLevel = lastCaclBatteryCostLevel = level;
    }
    maxBatteryLevel = std::max(maxBatteryLevel, level);
    if (lastCaclBatteryCostLevel < 1 || level >= lastCaclBatteryCostLevel) return;
    caclBatteryCostTime = (now - lastCalcBatteryCostTimeStamp) / (lastCaclBatteryCostLevel - level);
    avageBatteryCostTime = (now - firstCalcBatteryCostTimeStamp) / (firstCaclBatteryCostLevel - level);
    minCaclBatteryCostTime =
        minCaclBatteryCostTime >= 1 ? std::min(minCaclBatteryCostTime, caclBatteryCostTime) : caclBatteryCostTime;
    lastCalcBatteryCostTimeStamp = now;
    lastCaclBatteryCostLevel = level;
}

std::string ShowFPS::MakeText() {
    std::string out;
    out.reserve(1500);
    const auto add = [&](std::string_view label, std::string_view format, const auto&... values) {
        out += label;
        out += Format(format, values...);
    };

    const int seconds = static_cast<int>(SRPTime::GetFrameTime());
    add("", "[{0}.{1}] {2}", seconds / 60, seconds % 60, fps);
    add(", bl:", "{0}/{1}/{2}s/{3}s/{4}s", SystemInfos::s_batteryLevel, battery.maxBatteryLevel, battery.caclBatteryCostTime,
        battery.minCaclBatteryCostTime, battery.avageBatteryCostTime);
    out += ", dc:";
    if (isUseRecored) {
        const Graphics::FrameFigures& drawn = Graphics::GetFigures();
        const int triangles = drawn.triangles / 1000;
        add("", "{0}/{1}/{2}/{3}/{4}k/{5}k", drawn.programChanges, Follow(maxStateSwitch, drawn.programChanges), drawn.draws,
            Follow(maxDC, drawn.draws), triangles, Follow(maxTriangle, triangles));
    }
    add(", all:", "{0}/{1}/{2:0.0}", WebGLMemory::curMemMb, Follow(maxTotalMem, WebGLMemory::curMemMb),
        WebGLMemory::curKillLessHpPercent);

    const std::int64_t reserved = InMiB(WebGLMemory::reserveMem), graphic = InMiB(WebGLMemory::graphicMem);
    add(" \nreserve:", "{0}/{1}", reserved, Follow(maxTotalReserver, reserved));
    add(" graphic:", "{0}/{1}", graphic, Follow(maxGraphicMem, graphic));
    const std::int64_t heap = InMiB(WebGLMemory::managedMem);
    add(", heap:", "{0}/{1}", heap, Follow(maxHeap, heap));
    const Vector2 lua = GameRoot::Instance() ? GameRoot::Instance()->GetLuaMemoryInfo() : Vector2(0.0f);
    add(", lua:", "{0}/{1}", static_cast<std::int64_t>(lua.x / 1024), static_cast<std::int64_t>(lua.y / 1024));
    add(", buffer:", "{0}/{1}/{2}/{3}", InMiB(WebGLSharedBuffers::allocatedSize), InMiB(WebGLSharedBuffers::allocatedFixedSize),
        InMiB(WebGLSharedBuffers::totalBufferSize), InMiB(WebGLSharedBuffers::usingBufferSize));
    add(": net:", "{0:0.000}m", InMiBExactly(BaseNetClient::totalTransportSize));
    add(", download:", "{0}m/{1}m/{2}/{3}", InMiB(WebGLLoadUtility::downloadedAssetBundleSize),
        InMiB(WebGLLoadUtility::totalDownloadedAssetBundleSize), WebGLLoadUtility::downloadedAsstetBundleCount,
        WebGLLoadUtility::totaDownloadCount);
    const std::int64_t abSize = InMiB(WebGLBundleCache::totalABMemSize);
    add(", ab:", "{0}/{1}/{2}m/{3}m/{4}m", WebGLBundleCache::totalAbCount, Follow(maxABCount, WebGLBundleCache::totalAbCount),
        abSize, Follow(maxABSize, abSize), InMiB(WebGLBundleCache::totalDelayUnloadAbMemSize));
    const SpritePools& sprites = SpritePools::Instance();
    const TexturePools& textures = TexturePools::Instance();
    const SpriteAtlasPools& atlases = SpriteAtlasPools::Instance();
    const MeshPools& meshes = MeshPools::Instance();
    const BakeMeshPools& bakedMeshes = BakeMeshPools::Instance();
    add(", load:", "{0}m/{1}m/{2}m", InMiB(sprites.GetTotalLoadTextureSize()) + InMiB(textures.GetTotalLoadTextureSize()),
        InMiB(atlases.GetTotalLoadTextureSize()), InMiB(meshes.GetTotalLoadMeshSize()));

    const int clips = AnimationClipPools::Instance().GetClipCount();
    add("\nanim:", "{0}/{1}", clips, Follow(maxAnimClipCount, clips));
    const int skeletons = SkeletonDataAssetPools::Instance().GetSkeletonCount();
    add(", skeleton:", "{0}/{1}", skeletons, Follow(maxSkeletonCount, skeletons));
    add(", rt:", "{0}/{1}m", RenderTextures::GetTotalRtCount(), InMiB(RenderTextures::GetTotalRtSize()));
    const int textureCount = textures.GetTextureCount() + sprites.GetSpriteCount();
    const std::int64_t textureSize = InMiB(textures.GetTextureSize()) + InMiB(sprites.GetTextureSize());
    add(", atexture:", "{0}/{1}/{2}m/{3}m", textureCount, Follow(maxTextureCount, textureCount), textureSize,
        Follow(maxTextureSize, textureSize));
    const std::int64_t atlasSize = InMiB(atlases.GetSpriteAtlasMemSize());
    add(", atlas:", "{0}/{1}/{2}m/{3}m", atlases.GetSpriteAtlasCount(),
        Follow(maxSpriteAtlasCount, atlases.GetSpriteAtlasCount()), atlasSize, Follow(maxSpriteAtlasMemSize, atlasSize));
    add(", mat:", "{0}/{1}", MaterialDatas::GetUsingMaterialCount(), MaterialDatas::GetMaterialPoolCount());
    const int meshCount = meshes.GetMeshCount() + bakedMeshes.GetMeshCount();
    const std::int64_t meshSize = InMiB(meshes.GetMeshSize()) + InMiB(bakedMeshes.GetMeshSize());
    add(", amesh:", "{0}/{1}/{2}m/{3}m", meshCount, Follow(maxMeshCount, meshCount), meshSize, Follow(maxMeshSize, meshSize));
    const int templates = TemplatePools::Instance().GetTemplateCount();
    add(", template:", "{0}/{1}", templates, Follow(maxTemplateCount, templates));

    const int copies = SceneObjects::GetGoCount();
    add("\ngo:", "{0}/{1}/{2}", SceneObjects::GetGoCountInPool(), copies, Follow(maxGoCount, copies));
    Follow(maxAudioCount, WebGLWXAudio::totalAudioClipCount + WebGLWebAudio::totalAudioClipCount);
    Follow(maxAudioSize, std::int64_t{WebGLWXAudio::totalAudioClipSize} + WebGLWebAudio::totalAudioClipSize);
    // The total of all loaded audio files says more than the largest number at one time.
    if (WebGLWebAudio::totalDownloadAudioClipCount > 0) maxAudioCount = WebGLWebAudio::totalDownloadAudioClipCount;
    if (WebGLWebAudio::totalDownloadAudioClipSize > 0) maxAudioSize = WebGLWebAudio::totalDownloadAudioClipSize;
    add(",  audio:", "{0}/{1}/{2:0.0}m/{3:0.0}m", WebGLWXAudio::totalAudioClipCount + WebGLWebAudio::totalAudioClipCount,
        maxAudioCount, InMiBExactly(std::int64_t{WebGLWXAudio::totalAudioClipSize} + WebGLWebAudio::totalAudioClipSize),
        InMiBExactly(maxAudioSize));
    const int others = AssetLoadPools::GetAssetCount();
    add(", asset:", "{0}/{1}", others, Follow(maxOtherAssetCount, others));
    add(", wait:", "{0}/{1}/{2}/{3}", WebGLLoadUtility::downloadingCount, WebGLAssetPools::GetTotalPoolWaitDownloadCount(),
        WebGLAssetPools::GetTotalPoolWaitLoadCount(), SceneObjects::GetWaitCreatCount());
    add(", policy:", "{0}m/{1}/{2}", InMiB(WebGLBundleCache::totalABSizeInMemPolicy),
        WebGLAssetPools::GetTotalAssetMemPolicyCount(), SceneObjects::GetGoMemPolicyCountInPool());
    add(", steal:", "{0}/{1}/{2}m/{3}/{4}/{5}", WebGLStealDownload::GetStealDownloadIndex(),
        WebGLStealDownload::GetTargetDownloadIndex(), InMiB(WebGLStealDownload::stealDownloadSize),
        WebGLStealLoad::GetStealLoadIndex(), WebGLStealLoad::GetTargetLoadIndex(), WebGLDiskCache::totalWaitCount);
    add(", storge:", "{0}/{1:0.00}kb", WebGLPlayerPrefs::totalTimes, static_cast<float>(WebGLPlayerPrefs::totalSize) / 1024);
    add(", io:", "{0}/{1}m",
        WebGLAssetPools::totalPoolLoadAssetTimes + SceneLoads::totalLoadTimes + WebGLLoadUtility::totaDownloadCount,
        InMiB(WebGLAssetPools::totalPoolLoadAssetSize + SceneLoads::totalLoadMeshSize +
              WebGLLoadUtility::totalDownloadedAssetBundleSize));

    const int particles = SRPEffect::totalParticleSystemCount, activeParticles = SRPEffect::totalActParticleSystemCount;
    add("\nparticle:", "{0}/{1}/{2}/{3}", activeParticles, Follow(maxActTotalParticleCount, activeParticles), particles,
        Follow(maxTotalParticleCount, particles));
    add(", screen:", "{0}/{1}/{2}/{3}/{4}/{5}/{6}", Cameras::s_mainCameraPixelWidth, Cameras::s_mainCameraPixelHeight,
        Cameras::s_mainCameraWidth, Cameras::s_mainCameraHeight, Cameras::s_MainCameraScale, SystemInfos::s_devicePixelRatio,
        defaultPixelRatio);
    const auto tag = [](MemoryTag memoryTag) { return InMiB(WebGLMemory::GetMemoryTagSize(memoryTag)); };
    add(", memtag:", "{0}/{1}/{2}/{3}/{4}/{5}", tag(MemoryTag::SceneTexture), tag(MemoryTag::SceneMesh),
        tag(MemoryTag::ActorTexture), tag(MemoryTag::ActorMesh), tag(MemoryTag::UIRawImage), tag(MemoryTag::UIIconSpriteAtlas));
    add(", uiLodStr:", "{0}/{1}m", UILods::totalTextureCount, InMiB(UILods::totalTextureSize));
    return out;
}

}    // namespace client
