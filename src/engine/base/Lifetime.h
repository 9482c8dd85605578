#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/TypeInfo.h"

namespace engine {

/// Tells whether an object is still there. It outlives its object for as long as anybody refers to it.
/// `Ref` and the script values hold it; nobody else needs to know it. Main thread only.
struct Life {
    void* object = nullptr;    // null once the object is gone
    const TypeInfo* type = nullptr;
    std::int32_t id = 0;    // from 1, never used twice in a process
    std::int32_t references = 0;
    std::int32_t ownReferences = 0;    // of a template: references from inside its own tree, which don't keep it alive
    std::int32_t copy = 0;             // while a tree is cloned: where its copy stands in the list, from 1
    bool diesUnreferenced = false;     // assets do, at the end of the frame
    bool isInDropList = false;

    static Life* Create(void* object, const TypeInfo* type);
    /// The object is gone: all references read as nothing from now on.
    void End();

    void AddReference() { ++references; }
    void DropReference() {
        if (--references <= ownReferences) Unreferenced();
    }

    /// Assets that nobody refers to any more; some may have found a new holder since.
    static std::vector<Life*> TakeDropList();

private:
    void Unreferenced();
    void Recycle();
};

}    // namespace engine
