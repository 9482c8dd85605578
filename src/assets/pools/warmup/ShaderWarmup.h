#pragma once

#include <functional>
#include <memory>

#include "assets/pools/warmup/ShaderWarmupItem.h"

namespace client {

/// Compiles the shaders of the game while the player logs in, so that the first look at it does not stutter. Until the
/// loader has brought the bundle "shaders" it does nothing.
class ShaderWarmup {
public:
    static void Initialize(const Ref<AssetBundle>& shaders) {
        allWarmItem = std::make_unique<ShaderWarmupItem>(*shaders, "allvariants.variants", "shaderwarmup.asset", 0.3f);
    }
    static void StartWarmup(float delay = 0.01f, float interval = 0.2f) {    // in seconds
        if (!allWarmItem) return;
        allWarmItem->StartWarmup(delay, interval);
        if (setShaderWarmupStateAction) setShaderWarmupStateAction(1);
    }
    static void StopWarmup() {
        if (!allWarmItem) return;
        allWarmItem->StopWarmup();
        if (setShaderWarmupStateAction) setShaderWarmupStateAction(2);
    }
    static void Update() {
        if (allWarmItem) allWarmItem->Update();
    }
    static void Clear() { allWarmItem.reset(); }
    /// Nothing is left to compile.
    static bool IsAllWamupComplete() { return !allWarmItem || allWarmItem->IsAllWamupComplete(); }

    /// For a host that wants to know: 1 when it starts, 2 when it stops.
    using SetShaderWarmupStateAction = std::function<void(int state)>;
    static inline SetShaderWarmupStateAction setShaderWarmupStateAction;

private:
    inline static std::unique_ptr<ShaderWarmupItem> allWarmItem;
};

}    // namespace client
