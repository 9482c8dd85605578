#pragma once

#include "assets/pools/images/PictureQueue.h"

namespace client {

/// Updates the raw images that wait for their textures.
class RawImageAttachs {
public:
    static void Update() { queue.Update(); }
    static void OnGameStop() { queue.Clear(); }

    static inline PictureQueue queue;
};

}    // namespace client
