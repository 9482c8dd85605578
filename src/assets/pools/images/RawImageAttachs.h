#pragma once

#include "core/Client.h"

namespace client {

/// Gives raw images their textures when those arrive.
class RawImageAttachs {
public:
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
