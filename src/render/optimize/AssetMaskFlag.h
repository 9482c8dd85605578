#pragma once

#include "core/Client.h"
#include "engine/base/Flags.h"

namespace client {

/// What an effect or a part of the scene belongs to. The settings say for each bit how early it is left out.
enum class AssetMaskFlag {
    Default = 1,
    UI = 2,
    Scene = 4,
    SoftParticle = 8,    // melts into what lies behind it
};
constexpr bool IsFlags(AssetMaskFlag) { return true; }

}    // namespace client
