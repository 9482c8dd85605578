#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Renders the glyphs that the game needs while the player logs in, so that the first frame that shows them is not slow. The
/// texts are in "textwarmup.asset"; the shortest are rendered first. They use the default font, so nothing happens until it is
/// loaded.
class TextWarmup {
public:
    static void Initialize(const Ref<AssetBundle>& bundle);
    /// Starts the first batch after `delay` seconds, and each further one `interval` seconds after the last.
    static void StartWarmup(float delay = 0.03f, float interval = 0.3f);
    /// `StartWarmup` continues where it stopped.
    static void StopWarmup();
    static void Update();
    static bool IsAllWamupComplete();
    static void Clear();

    /// Called once, when all texts have been rendered.
    static Callback<void()>& warmupAllCallback;

private:
    struct Run;
    static Run run;
    static void InternalWarmup();
};

}    // namespace client
