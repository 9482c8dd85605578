#pragma once

#include <span>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {

/// The bones of all skins that are drawn in this frame. They go to the GPU together; shaders find them through the prelude.
class FrameBones {
public:
    /// More bones than this can't move one mesh.
    static constexpr int mostBones = 256;

    /// Takes where each bone of a skin has moved what was made around it, and how many may pull at a vertex. The answer is
    /// good for this frame.
    static int Add(std::span<const Matrix4> moves, int pullingBones);
    /// Call it before drawing.
    static void Send();

private:
    static inline std::vector<Vector4> rows;
    static inline std::size_t sentCount = 0;
    static inline int frame = -1, device = 0;
};

}    // namespace engine
