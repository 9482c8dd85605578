#pragma once

#include "core/Client.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Draws the glyphs that the game needs before it needs them.
class TextWarmup {
public:
    static void Initialize(const Ref<AssetBundle>& /*bundle*/) {}
    static void StartWarmup(float /*delay*/, float /*interval*/) {}    // in seconds
    static void StopWarmup() {}
    static void Update() {}
    static void Clear() {}
};

}    // namespace client
