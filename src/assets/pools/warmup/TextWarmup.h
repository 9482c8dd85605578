#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Draws the letters that the game needs while the player logs in, so that the frame that first shows them does not wait.
/// They are those of "textwarmup.asset", the shortest texts first, in the default font. Until that has arrived it waits.
class TextWarmup {
public:
    static void Initialize(const Ref<AssetBundle>& bundle);
    /// The first batch comes after `delay` seconds, each other one `interval` seconds after the last.
    static void StartWarmup(float delay = 0.03f, float interval = 0.3f);
    /// A later start goes on from here.
    static void StopWarmup();
    static void Update();
    static bool IsAllWamupComplete();
    static void Clear();

    /// Called once, when all is done.
    static Callback<void()>& warmupAllCallback;

private:
    struct Run;
    static Run run;
    static void InternalWarmup();
};

}    // namespace client
