#pragma once

#include <cstdint>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Hosts for mini games store downloaded files themselves. This class tells them which kinds of files are worth storing,
/// depending on the player's level.
class WebGLDiskCache {
public:
    /// Each mode is named after the files that the host need not store.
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

    /// Passes the mode to the host. Set by the root.
    static SetDiskCacheMode& setDiskCacheMode;
    static constexpr std::int32_t totalWaitCount = 0;    // unknown, as the host does not report it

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
