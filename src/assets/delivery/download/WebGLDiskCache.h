#pragma once

#include <cstdint>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Mini-game hosts keep downloaded files themselves. This tells them which kinds are worth it: early on everything, later
/// less, as the player's level shows what he will see again.
class WebGLDiskCache {
public:
    /// Named by what the host need not keep.
    enum class CacheMode {
        AllSave,
        AllDonotSave,
        DonotSave_AllUI_Actor_Effect,
        DonotSave_UIIcon_Actor_Effect,
        DonotSave_Actor_Effect,
        DonotSave_Effect
    };
    using SetDiskCacheMode =
        Callback<void(CacheMode mode, float cacheInterval, std::int32_t cacheCount, std::int32_t maxCountPerFrame)>;

    static void Initialize(bool mayUseInterval);
    static void Update() {}
    static void OnGameStop() {}

    static void SetInterval(float interval, std::int32_t cacheCount, std::int32_t maxCountPerFrame);
    static void OnRoleLevelChange() { UpdateCacheMode(); }
    static void OnEnterGameScene();

    /// The way to the host; the root sets it.
    static SetDiskCacheMode& setDiskCacheMode;
    static constexpr std::int32_t totalWaitCount = 0;    // the host does not tell

private:
    static void UpdateCacheMode();
    static CacheMode CaclCacheMode();
    static void Pass();

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
