#pragma once

#include "core/Client.h"
#include "engine/base/Flags.h"

namespace client {

/// The kinds of effects and scene parts. The settings say for each bit how early such objects are culled.
enum class AssetMaskFlag {
    Default = 1,
    UI = 2,
    Scene = 4,
    SoftParticle = 8,    // fades where it touches the objects behind it
};
constexpr bool IsFlags(AssetMaskFlag) { return true; }

}    // namespace client
