#include "actors/bones/BonesIndex.h"

#include "engine/object/Describe.h"

namespace client {

void BonesIndex::Describe() {
    Description<BonesIndex>("BonesIndex")
        .Base<Object>()
        .Stored("m_Indexes", &BonesIndex::m_Indexes)
        .Stored("m_RootBone", &BonesIndex::m_RootBone);
}

}    // namespace client
