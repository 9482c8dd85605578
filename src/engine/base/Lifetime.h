#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/TypeInfo.h"

namespace engine {

/// The reference count of an object. It outlives the object until the last reference is released. Only `Ref` and script values
/// use it. Main thread only.
struct Life {
    void* object = nullptr;    // null once the object is destroyed
    const TypeInfo* type = nullptr;
    std::int32_t id = 0;    // from 1, never reused in a process
    std::int32_t references = 0;
    std::int32_t ownReferences = 0;    // for a template: references from inside its own tree, which don't keep it alive
    std::int32_t copy = 0;             // while a tree is cloned: index of the copy in the list, from 1
    bool diesUnreferenced = false;     // true for assets: destroyed at the end of the frame without references
    bool isInDropList = false;

    static Life* Create(void* object, const TypeInfo* type);
    /// To be called when the object is destroyed: all references read as null afterwards.
    void End();

    void AddReference() { ++references; }
    void DropReference() {
        if (--references <= ownReferences) Unreferenced();
    }

    /// Returns assets whose last reference was released. Some may be referenced again.
    static std::vector<Life*> TakeDropList();

private:
    void Unreferenced();
    void Recycle();
};

}    // namespace engine
