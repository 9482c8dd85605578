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

    // These end with the game.
    static std::int64_t& graphicMem;    // bytes of loaded assets, as the pools count them
    static const MemoryState& memoryState;
    /// An unused asset goes once the rest of its life is at most this part.
    static const float& curKillLessHpPercent;

    // These outlive a restart.
    static MemoryCapacity& memoryCapacity;
    static const std::int64_t& reserveMem;    // bytes that the process holds
    static std::int64_t& managedMem;          // the part of them that is in use
    static const std::int32_t& curMemMb;
    /// Where the measurements come from.
    static MemoryUse (*&measure)();

private:
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;

    static void UpdateCrash(float now);
};

}    // namespace client
