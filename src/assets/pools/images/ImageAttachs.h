#pragma once

#include "assets/pools/images/PictureQueue.h"

namespace client {

/// Updates the UI images that wait for their sprites.
class ImageAttachs {
public:
    static void Update() { queue.Update(); }
    static void OnGameStop() { queue.Clear(); }

    static inline PictureQueue queue;
};

}    // namespace client
