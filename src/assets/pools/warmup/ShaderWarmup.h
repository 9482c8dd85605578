#pragma once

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
        if (allWarmItem) allWarmItem->StartWarmup(delay, interval);
    }
    static void StopWarmup() {
        if (allWarmItem) allWarmItem->StopWarmup();
    }
    static void Update() {
        if (allWarmItem) allWarmItem->Update();
    }
    static void Clear() { allWarmItem.reset(); }

private:
    inline static std::unique_ptr<ShaderWarmupItem> allWarmItem;
};

}    // namespace client
