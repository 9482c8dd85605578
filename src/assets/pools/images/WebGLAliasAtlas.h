#pragma once

#include "core/Client.h"

namespace client {

/// Atlases that hold copies of the pictures that a screen needs first.
class WebGLAliasAtlas {
public:
    /// Which of them an image may use.
    enum class AliasAtlasType { None, MainUI, MainUITask };
};

}    // namespace client
