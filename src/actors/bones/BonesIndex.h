#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// Tells which bones of a skeleton move a part. The builder writes one for each part.
class BonesIndex final : public Object {
public:
    static void Describe();

    /// For each bone of the part, its index in `BindBones::allBones`.
    const std::vector<int>& Indexes() const { return m_Indexes; }
    int RootBone() const { return m_RootBone; }

    std::vector<int> m_Indexes;
    int m_RootBone = 0;
};

}    // namespace client
