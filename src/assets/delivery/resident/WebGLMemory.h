#pragma once

#include <cstdint>
#include <string>

#include "core/Client.h"
#include "engine/base/MemoryUse.h"
#include "engine/graphics/resources/RenderTexture.h"

namespace engine {
class Mesh;
}

namespace client {

/// Kinds of assets whose memory is counted separately.
enum class MemoryTag { Defualt, SceneTexture, SceneMesh, ActorTexture, ActorMesh, UIRawImage, UIIconSpriteAtlas, MaxCount };

/// How much memory the device has.
enum class MemoryCapacity { Big, Normal, Low };

/// How much of the device's memory is in use.
enum class MemoryState { Safe, Warm, Dangerous, Crash };

/// The memory state from which an unused asset may be unloaded, or a pooled object destroyed.
enum class AssetUnloadPolicy { Normal, UnloadInMemWarm, UnloadInMemDangerous, NotUnload };
enum class GoDestroyPolicy { Normal, DestroyInMemWarm, DestroyInMemDangerous, NotDestroy };

/// Measures the memory use once a second, and tells the pools how early to unload unused assets.
class WebGLMemory {
public:
    static void Describe();

    /// `memoryCapacity` must be set before.
    static void Initialize();
    static void Update();
    static void OnGameStop();

    /// Whether unused assets with this policy may be unloaded now: memory is short, or was within the last seconds.
    static bool IsNeedUnloadAsset(AssetUnloadPolicy unloadPolicy);
    static bool IsNeedDestroy(GoDestroyPolicy destroyPolicy);

    static void IncMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string& assetName = {});
    static void DecMemoryTagSize(MemoryTag memoryTag, std::int32_t size, const std::string& assetName = {});
    static std::int32_t GetMemoryTagSize(MemoryTag memoryTag);
    static bool IsMemoryTagWarming(MemoryTag memoryTag);

    // Estimates of the memory that an asset takes on a phone, in bytes.
    static std::int32_t CalcAssetMemSize(Object* asset);
    static std::int32_t CalcRTSize(const RenderTexture& texture);
    static std::int32_t CalcTextureSize(const Texture& texture);
    /// `blockSize` is the edge of a compressed block in pixels, or 0 for four bytes a pixel.
    static std::int32_t CalcTextureSize(int width, int height, int blockSize, bool hasMips);
    static std::int32_t CalcMeshSize(const Mesh& mesh);

    // Reset when the game ends.
    static std::int64_t& graphicMem;    // bytes of loaded assets, as counted by the pools
    static const MemoryState& memoryState;
    /// An unused asset may be unloaded once the remaining part of its lifetime is at most this.
    static const float& curKillLessHpPercent;

    // Kept across restarts.
    static MemoryCapacity& memoryCapacity;
    static const std::int64_t& reserveMem;    // bytes reserved by the process
    static std::int64_t& managedMem;          // the part of `reserveMem` in use
    static const std::int32_t& curMemMb;
    /// Measures the memory use; tests replace it.
    static MemoryUse (*&measure)();

private:
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;

    static void UpdateCrash(float now);
};

}    // namespace client
