#pragma once

#include <functional>

#include "core/Client.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Compiles the shaders of the game while the player logs in, so that their first use does not cause a stutter. Does nothing
/// until the loader has loaded the bundle "shaders".
class ShaderWarmup {
public:
    static void Initialize(const Ref<AssetBundle>& shaders);
    static void StartWarmup(float delay = 0.01f, float interval = 0.2f);    // in seconds
    static void StopWarmup();
    static void Update();
    static void Clear();
    /// True when nothing is left to compile.
    static bool IsAllWamupComplete();

    /// Informs the host: 1 when the warm-up starts, 2 when it stops.
    using SetShaderWarmupStateAction = std::function<void(int state)>;
    static SetShaderWarmupStateAction& setShaderWarmupStateAction;

private:
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;
};

}    // namespace client
