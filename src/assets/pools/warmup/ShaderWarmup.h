#pragma once

#include <functional>

#include "core/Client.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Compiles the shaders of the game while the player logs in, so that the first look at it does not stutter. Until the
/// loader has brought the bundle "shaders" it does nothing.
class ShaderWarmup {
public:
    static void Initialize(const Ref<AssetBundle>& shaders);
    static void StartWarmup(float delay = 0.01f, float interval = 0.2f);    // in seconds
    static void StopWarmup();
    static void Update();
    static void Clear();
    /// Nothing is left to compile.
    static bool IsAllWamupComplete();

    /// For a host that wants to know: 1 when it starts, 2 when it stops.
    using SetShaderWarmupStateAction = std::function<void(int state)>;
    static SetShaderWarmupStateAction& setShaderWarmupStateAction;

private:
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;
};

}    // namespace client
