#pragma once

#include "assets/pools/images/PictureQueue.h"

namespace client {

/// Gives raw images their textures when those arrive.
class RawImageAttachs {
public:
    static void Update() { queue.Update(); }
    static void OnGameStop() { queue.Clear(); }

    static inline PictureQueue queue;
};

}    // namespace client
