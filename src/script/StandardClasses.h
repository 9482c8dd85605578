#pragma once

#include <memory>
#include <vector>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// A list that scripts fill and hand to C++ code. Places count from 0.
template <class T>
struct ScriptList {
    std::vector<T> items;
};

/// One scene, as scripts speak of it.
struct SceneRecord {
    std::string name;
    friend bool operator==(const SceneRecord&, const SceneRecord&) = default;
};
enum class SceneLoadMode { Single, Additive };

/// Something that goes on over several frames.
struct AsyncOperation {
    bool isDone = true;
    float progress = 1;
};

/// What a callback hears when the physics of a scene find contacts.
struct PhysicsScene {};
struct ContactPair {};

/// Describes the small classes and libraries that scripts expect of any engine: logging, memory, lists, scenes.
void DescribeStandardClasses();

}    // namespace client
