#pragma once

#include "core/Client.h"

namespace client {

/// Gives texts their fonts when those arrive.
class FontAttachs {
public:
    static void OnGameStop() {}
};

}    // namespace client
