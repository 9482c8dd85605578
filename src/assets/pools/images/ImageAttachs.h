#pragma once

#include "core/Client.h"

namespace client {

/// Gives UI images their sprites when those arrive.
class ImageAttachs {
public:
    static void Update() {}
    static void OnGameStop() {}
};

}    // namespace client
