#include "assets/delivery/resident/WebGLMemory.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/Describe.h"
#include "engine/ui/graphics/Sprite.h"

namespace client {
namespace {

bool IsCounted(MemoryTag memoryTag) { return memoryTag > MemoryTag::Defualt && memoryTag < MemoryTag::MaxCount; }

}    // namespace

void WebGLMemory::Describe() {
    DescribeEnum<MemoryTag>("MemoryTag", {{"Defualt", MemoryTag::Defualt},
                                          {"SceneTexture", MemoryTag::SceneTexture},
                                          {"SceneMesh", MemoryTag::SceneMesh},
                                          {"ActorTexture", MemoryTag::ActorTexture},
                                          {"ActorMesh", MemoryTag::ActorMesh},
                                          {"UIRawImage", MemoryTag::UIRawImage},
                                          {"UIIconSpriteAtlas", MemoryTag::UIIconSpriteAtlas},
                                          {"MaxCount", MemoryTag::MaxCount}});
    Description<WebGLMemory>("WebGLMemory")
        .StaticOnly()
        .Static("Initialize", Initialize)
        .Static("Update", Update)
        .Static("OnGameStop", OnGameStop)
        .Static("IncMemoryTagSize", IncMemoryTagSize, std::string())
        .Static("DecMemoryTagSize", DecMemoryTagSize, std::string())
        .Static("GetMemoryTagSize", GetMemoryTagSize)
        .Static("IsMemoryTagWarming", IsMemoryTagWarming)
        .StaticVariable("managedMem", &managedMem);
}

void WebGLMemory::Initialize() {
    constexpr Thresholds thresholds[] = {{0, 600, 800, 1200}, {0, 300, 360, 450}, {0, 240, 300, 350}};
    constexpr TagSizes warmingSizes[] = {
        {999, 60, 80, 60, 40, 60, 100}, {999, 30, 40, 30, 30, 50, 60}, {999, 15, 20, 10, 10, 10, 25}};
    const auto capacity = static_cast<std::size_t>(memoryCapacity);
    memThresholds = thresholds[capacity];
    memoryTagWarmingSizeMbs = warmingSizes[capacity];
    memoryTagSizeBytes = {};
    isInitialized = true;
}

void WebGLMemory::Update() {
    // The part of its life at which an unused asset goes: at the beginning of each state, and at the very end.
    constexpr float killLessHpPercents[] = {0, 0, 0.3f, 0.8f, 0.95f};
    constexpr float growthMb = 30;          // over which the part grows to that of the next state
    constexpr float pressureSeconds = 5;    // for which unloading goes on after the last shortage

    const float now = Clock::RealTime();
    if (!isInitialized || now < nextCheckMemTime) return;
    nextCheckMemTime = now + 1;
    const MemoryUse use = measure();
    reserveMem = use.reserved;
    managedMem = use.inUse;
    curMemMb = static_cast<std::int32_t>((reserveMem + graphicMem) / (1024 * 1024));

    std::size_t state = memThresholds.size() - 1;
    while (state > 0 && curMemMb < memThresholds[state]) --state;
    memoryState = static_cast<MemoryState>(state);
    const float part = std::min(static_cast<float>(curMemMb - memThresholds[state]) / growthMb, 1.0f);
    curKillLessHpPercent = killLessHpPercents[state] + (killLessHpPercents[state + 1] - killLessHpPercents[state]) * part;

    if (memoryState > MemoryState::Safe) unloadEndTime = now + pressureSeconds;
    isNeedUnloadAsset = unloadEndTime > 0 && now < unloadEndTime;
    if (!isNeedUnloadAsset) unloadEndTime = 0;
    UpdateCrash(now);
}

void WebGLMemory::UpdateCrash(float now) {
    if (memoryState < MemoryState::Crash) {
        nextUnloadAllUnUseTime = 0;
    } else if (nextUnloadAllUnUseTime == 0) {
        nextUnloadAllUnUseTime = now + 5;
    } else if (now >= nextUnloadAllUnUseTime) {
        nextUnloadAllUnUseTime = now + 15;
        AssetBundle::DropUnusedAssets();
        ++unloadAllUnUseTimes;
        Log::Error("[WebGLMemory] UpdateCrash，达到崩溃值 {0}/{1}，UnloadUnusedAssets {2}次", curMemMb, memThresholds.back(),
                   unloadAllUnUseTimes);
    }
}

void WebGLMemory::OnGameStop() {
    isInitialized = false;
    nextCheckMemTime = 0;
    memoryState = MemoryState::Safe;
    curKillLessHpPercent = 0;
    isNeedUnloadAsset = false;
    unloadEndTime = nextUnloadAllUnUseTime = 0;
    unloadAllUnUseTimes = 0;
    graphicMem = 0;
}

bool WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy unloadPolicy) {
    // Both policies are in step with the states: `UnloadInMemWarm` opens with `Warm`, and so on.
    return isNeedUnloadAsset && unloadPolicy != AssetUnloadPolicy::NotUnload &&
           static_cast<int>(memoryState) >= static_cast<int>(unloadPolicy);
}

bool WebGLMemory::IsNeedDestroy(GoDestroyPolicy destroyPolicy) {
    return destroyPolicy != GoDestroyPolicy::NotDestroy && static_cast<int>(memoryState) >= static_cast<int>(destroyPolicy);
}

void WebGLMemory::IncMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string&) {
    if (IsCounted(memoryTag)) memoryTagSizeBytes[static_cast<std::size_t>(memoryTag)] += size;
}

void WebGLMemory::DecMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string&) {
    if (IsCounted(memoryTag)) memoryTagSizeBytes[static_cast<std::size_t>(memoryTag)] -= size;
}

std::int32_t WebGLMemory::GetMemoryTagSize(MemoryTag memoryTag) {
    if (!IsCounted(memoryTag)) return 0;
    using Limits = std::numeric_limits<std::int32_t>;
    return static_cast<std::int32_t>(
        std::clamp<std::int64_t>(memoryTagSizeBytes[static_cast<std::size_t>(memoryTag)], Limits::min(), Limits::max()));
}

bool WebGLMemory::IsMemoryTagWarming(MemoryTag memoryTag) {
    if (!IsCounted(memoryTag)) return false;
    return GetMemoryTagSize(memoryTag) >= memoryTagWarmingSizeMbs[static_cast<std::size_t>(memoryTag)] * 1024 * 1024;
}

namespace {

/// Scripts may ask for textures that no device holds.
std::int32_t BytesOf(double bits) {
    return static_cast<std::int32_t>(std::min(std::nearbyint(bits / 8), double{std::numeric_limits<std::int32_t>::max()}));
}

}    // namespace

std::int32_t WebGLMemory::CalcAssetMemSize(Object* asset) {
    if (const auto* target = As<RenderTexture>(asset)) return CalcRTSize(*target);
    if (const auto* texture = As<Texture>(asset)) return CalcTextureSize(*texture);
    if (const auto* sprite = As<Sprite>(asset)) return CalcAssetMemSize(sprite->texture.Get());
    if (const auto* mesh = As<Mesh>(asset)) return CalcMeshSize(*mesh);
    return 0;
}

std::int32_t WebGLMemory::CalcRTSize(const RenderTexture& texture) {
    return BytesOf(1.0 * texture.GetWidth() * texture.GetHeight() * BitsPerPixel(texture.GetFormat()));
}

std::int32_t WebGLMemory::CalcTextureSize(const Texture& texture) {
    // What is not stored with four bytes a pixel counts as compressed, with a usual block size.
    return CalcTextureSize(texture.GetWidth(), texture.GetHeight(), texture.GetFormat() == TextureFormat::Rgba8 ? 0 : 6,
                           texture.GetMipCount() > 1);
}

std::int32_t WebGLMemory::CalcTextureSize(int width, int height, int blockSize, bool hasMips) {
    const std::int64_t pixels = std::int64_t{width} * height;
    const std::int64_t bits = blockSize > 0 ? pixels / (blockSize * blockSize) * 128 : pixels * 32;
    return BytesOf(std::trunc(hasMips ? static_cast<double>(bits) * 1.35 : static_cast<double>(bits)));
}

std::int32_t WebGLMemory::CalcMeshSize(const Mesh& mesh) {
    return BytesOf(16.0 * mesh.GetIndexCount(0) + 128.0 * mesh.GetVertexCount() * mesh.GetAttributeCount());
}

}    // namespace client
