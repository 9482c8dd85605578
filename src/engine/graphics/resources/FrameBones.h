#pragma once

#include <span>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {

/// The bones of all skinned meshes of this frame. They are uploaded together; shaders read them through the prelude.
class FrameBones {
public:
    /// Further bones of a mesh are ignored.
    static constexpr int mostBones = 256;

    /// Adds the skinning matrices of a mesh. `pullingBones` is how many of them may influence a vertex. The result is the first
    /// row of these bones, and valid for this frame.
    static int Add(std::span<const Matrix4> moves, int pullingBones);
    /// Uploads what is new. Call it before drawing.
    static void Send();

private:
    static inline std::vector<Vector4> rows;
    static inline std::size_t sentCount = 0;
    static inline int frame = -1, device = 0;
};

}    // namespace engine
