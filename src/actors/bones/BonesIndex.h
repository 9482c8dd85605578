#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// Which bones of a skeleton move a part that was made for it. The builder writes one for each part.
class BonesIndex final : public Object {
public:
    static void Describe();

    const std::vector<int>& Indexes() const {
        return m_Indexes;
    }    // for each bone of the part, its place in `BindBones::allBones`
    int RootBone() const { return m_RootBone; }

    std::vector<int> m_Indexes;
    int m_RootBone = 0;
};

}    // namespace client
