#pragma once

#include "assets/pools/images/PictureQueue.h"

namespace client {

/// Gives UI images their sprites when those arrive.
class ImageAttachs {
public:
    static void Update() { queue.Update(); }
    static void OnGameStop() { queue.Clear(); }

    static inline PictureQueue queue;
};

}    // namespace client
