#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "core/Client.h"
#include "engine/base/MemoryUse.h"
#include "engine/graphics/resources/RenderTexture.h"

namespace engine {
class Mesh;
}

namespace client {

/// Kinds of assets whose memory is counted apart.
enum class MemoryTag { Defualt, SceneTexture, SceneMesh, ActorTexture, ActorMesh, UIRawImage, UIIconSpriteAtlas, MaxCount };

/// What the device can hold.
enum class MemoryCapacity { Big, Normal, Low };

/// How full it is.
enum class MemoryState { Safe, Warm, Dangerous, Crash };

/// From which state on an unused asset may be unloaded, or a pooled object destroyed.
enum class AssetUnloadPolicy { Normal, UnloadInMemWarm, UnloadInMemDangerous, NotUnload };
enum class GoDestroyPolicy { Normal, DestroyInMemWarm, DestroyInMemDangerous, NotDestroy };

/// The memory budget. It measures once a second, and tells the pools how early to let go of what nobody uses.
class WebGLMemory {
public:
    static void Describe();

    /// `memoryCapacity` must be final by now.
    static void Initialize();
    static void Update();
    static void OnGameStop();

    /// Whether unused assets with this policy may go now: memory is short, or was within the last seconds.
    static bool IsNeedUnloadAsset(AssetUnloadPolicy unloadPolicy);
    static bool IsNeedDestroy(GoDestroyPolicy destroyPolicy);

    static void IncMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string& assetName = {});
    static void DecMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string& assetName = {});
    static std::int32_t GetMemoryTagSize(MemoryTag memoryTag);
    static bool IsMemoryTagWarming(MemoryTag memoryTag);

    // Estimates in bytes: what the asset takes on a phone.
    static std::int32_t CalcAssetMemSize(Object* asset);
    static std::int32_t CalcRTSize(const RenderTexture& texture);
    static std::int32_t CalcTextureSize(const Texture& texture);
    /// `blockSize` is the edge of a compressed block; 0 for four bytes a pixel.
    static std::int32_t CalcTextureSize(int width, int height, int blockSize, bool hasMips);
    static std::int32_t CalcMeshSize(const Mesh& mesh);

    inline static MemoryCapacity memoryCapacity = MemoryCapacity::Low;
    inline static MemoryState memoryState = MemoryState::Safe;
    inline static std::int64_t reserveMem = 0;    // bytes that the process holds
    inline static std::int64_t managedMem = 0;    // the part of them that is in use
    inline static std::int64_t graphicMem = 0;    // bytes of loaded assets, as the pools count them
    inline static std::int32_t curMemMb = 0;
    /// An unused asset goes once the rest of its life is at most this part.
    inline static float curKillLessHpPercent = 0;

    /// Where the measurements come from.
    inline static MemoryUse (*measure)() = MemoryUse::Read;

private:
    using Thresholds = std::array<std::int32_t, 4>;
    using TagSizes = std::array<std::int64_t, static_cast<std::size_t>(MemoryTag::MaxCount)>;

    static void UpdateCrash(float now);

    inline static bool isInitialized = false;
    inline static float nextCheckMemTime = 0;
    inline static Thresholds memThresholds{};    // MB from which each state holds
    inline static bool isNeedUnloadAsset = false;
    inline static float unloadEndTime = 0;
    inline static float nextUnloadAllUnUseTime = 0;
    inline static std::int32_t unloadAllUnUseTimes = 0;
    inline static TagSizes memoryTagSizeBytes{};
    inline static TagSizes memoryTagWarmingSizeMbs{};
};

}    // namespace client
