#include "assets/delivery/resident/WebGLMemory.h"

#include <algorithm>
#include <array>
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

using TagSizes = std::array<std::int64_t, static_cast<std::size_t>(MemoryTag::MaxCount)>;

bool IsCounted(MemoryTag memoryTag) { return memoryTag > MemoryTag::Defualt && memoryTag < MemoryTag::MaxCount; }

}    // namespace

/// State that ends with the game.
struct WebGLMemory::Run {
    bool isInitialized = false;
    std::int64_t graphicMem = 0;
    TagSizes memoryTagSizeBytes{};
    float nextCheckMemTime = 0;
    MemoryState memoryState = MemoryState::Safe;
    float curKillLessHpPercent = 0;
    bool isNeedUnloadAsset = false;
    float unloadEndTime = 0;
    float nextUnloadAllUnUseTime = 0;
    std::int32_t unloadAllUnUseTimes = 0;
};

/// State that outlives a restart: the limits of the device, and the last measurement of the process.
struct WebGLMemory::Lasting {
    using Thresholds = std::array<std::int32_t, 4>;

    MemoryCapacity memoryCapacity = MemoryCapacity::Low;
    Thresholds memThresholds{};    // MB from which each state applies
    TagSizes memoryTagWarmingSizeMbs{};
    MemoryUse (*measure)() = MemoryUse::Read;
    std::int64_t reserveMem = 0, managedMem = 0;
    std::int32_t curMemMb = 0;
};

WebGLMemory::Run WebGLMemory::run;
std::int64_t& WebGLMemory::graphicMem = run.graphicMem;
const MemoryState& WebGLMemory::memoryState = run.memoryState;
const float& WebGLMemory::curKillLessHpPercent = run.curKillLessHpPercent;

WebGLMemory::Lasting WebGLMemory::lasting;
MemoryCapacity& WebGLMemory::memoryCapacity = lasting.memoryCapacity;
const std::int64_t& WebGLMemory::reserveMem = lasting.reserveMem;
std::int64_t& WebGLMemory::managedMem = lasting.managedMem;
const std::int32_t& WebGLMemory::curMemMb = lasting.curMemMb;
MemoryUse (*&WebGLMemory::measure)() = lasting.measure;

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
    constexpr Lasting::Thresholds thresholds[] = {{0, 600, 800, 1200}, {0, 300, 360, 450}, {0, 240, 300, 350}};
    constexpr TagSizes warmingSizes[] = {
        {999, 60, 80, 60, 40, 60, 100}, {999, 30, 40, 30, 30, 50, 60}, {999, 15, 20, 10, 10, 10, 25}};
    const auto capacity = static_cast<std::size_t>(lasting.memoryCapacity);
    lasting.memThresholds = thresholds[capacity];
    lasting.memoryTagWarmingSizeMbs = warmingSizes[capacity];
    run.memoryTagSizeBytes = {};
    run.isInitialized = true;
}

void WebGLMemory::Update() {
    // Values of `curKillLessHpPercent` at the beginning of each state. The last one is reached within the last state.
    constexpr float killLessHpPercents[] = {0, 0, 0.3f, 0.8f, 0.95f};
    constexpr float growthMb = 30;          // further MB after which the value of the next state is reached
    constexpr float pressureSeconds = 5;    // unloading continues for so long after the last shortage

    const float now = Clock::RealTime();
    if (!run.isInitialized || now < run.nextCheckMemTime) return;
    run.nextCheckMemTime = now + 1;
    const MemoryUse use = lasting.measure();
    lasting.reserveMem = use.reserved;
    lasting.managedMem = use.inUse;
    lasting.curMemMb = static_cast<std::int32_t>((lasting.reserveMem + run.graphicMem) / (1024 * 1024));

    std::size_t state = lasting.memThresholds.size() - 1;
    while (state > 0 && lasting.curMemMb < lasting.memThresholds[state]) --state;
    run.memoryState = static_cast<MemoryState>(state);
    const float part = std::min(static_cast<float>(lasting.curMemMb - lasting.memThresholds[state]) / growthMb, 1.0f);
    run.curKillLessHpPercent = killLessHpPercents[state] + (killLessHpPercents[state + 1] - killLessHpPercents[state]) * part;

    if (run.memoryState > MemoryState::Safe) run.unloadEndTime = now + pressureSeconds;
    run.isNeedUnloadAsset = run.unloadEndTime > 0 && now < run.unloadEndTime;
    if (!run.isNeedUnloadAsset) run.unloadEndTime = 0;
    UpdateCrash(now);
}

void WebGLMemory::UpdateCrash(float now) {
    if (run.memoryState < MemoryState::Crash) {
        run.nextUnloadAllUnUseTime = 0;
    } else if (run.nextUnloadAllUnUseTime == 0) {
        run.nextUnloadAllUnUseTime = now + 5;
    } else if (now >= run.nextUnloadAllUnUseTime) {
        run.nextUnloadAllUnUseTime = now + 15;
        AssetBundle::DropUnusedAssets();
        ++run.unloadAllUnUseTimes;
        Log::Error("[WebGLMemory] UpdateCrash，达到崩溃值 {0}/{1}，UnloadUnusedAssets {2}次", lasting.curMemMb,
                   lasting.memThresholds.back(), run.unloadAllUnUseTimes);
    }
}

void WebGLMemory::OnGameStop() { run = {}; }

bool WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy unloadPolicy) {
    // The values of both policies correspond to `MemoryState`: `UnloadInMemWarm` allows unloading from `Warm` on.
    return run.isNeedUnloadAsset && unloadPolicy != AssetUnloadPolicy::NotUnload &&
           static_cast<int>(run.memoryState) >= static_cast<int>(unloadPolicy);
}

bool WebGLMemory::IsNeedDestroy(GoDestroyPolicy destroyPolicy) {
    return destroyPolicy != GoDestroyPolicy::NotDestroy && static_cast<int>(run.memoryState) >= static_cast<int>(destroyPolicy);
}

void WebGLMemory::IncMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string&) {
    if (IsCounted(memoryTag)) run.memoryTagSizeBytes[static_cast<std::size_t>(memoryTag)] += size;
}

void WebGLMemory::DecMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string&) {
    if (IsCounted(memoryTag)) run.memoryTagSizeBytes[static_cast<std::size_t>(memoryTag)] -= size;
}

std::int32_t WebGLMemory::GetMemoryTagSize(MemoryTag memoryTag) {
    if (!IsCounted(memoryTag)) return 0;
    using Limits = std::numeric_limits<std::int32_t>;
    return static_cast<std::int32_t>(
        std::clamp<std::int64_t>(run.memoryTagSizeBytes[static_cast<std::size_t>(memoryTag)], Limits::min(), Limits::max()));
}

bool WebGLMemory::IsMemoryTagWarming(MemoryTag memoryTag) {
    if (!IsCounted(memoryTag)) return false;
    return GetMemoryTagSize(memoryTag) >= lasting.memoryTagWarmingSizeMbs[static_cast<std::size_t>(memoryTag)] * 1024 * 1024;
}

namespace {

/// Clamps the result, since scripts may ask for the size of textures that no device could hold.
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
    // Formats without four bytes a pixel are counted as compressed, with a usual block size.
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
