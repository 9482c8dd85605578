#pragma once

#include <string>

#include "engine/object/Scene.h"

namespace engine {

/// One scene, as scripts speak of it.
struct SceneRecord {
    std::string name;
    friend bool operator==(const SceneRecord&, const SceneRecord&) = default;
};

/// Something that goes on over several frames.
struct AsyncOperation {
    bool isDone = true;
    float progress = 1;
};

/// What a callback hears when the physics of a scene find contacts.
struct PhysicsScene {};
struct ContactPair {};

/// Describes the libraries through which scripts know the program itself: its clock, log, screen, scene, memory and stored settings.
void DescribeScriptLibraries();

}    // namespace engine
