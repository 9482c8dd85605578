#pragma once

#include <string>

#include "engine/object/Scene.h"

namespace engine {

/// A scene as scripts see it.
struct SceneRecord {
    std::string name;
    friend bool operator==(const SceneRecord&, const SceneRecord&) = default;
};

/// An operation that scripts can wait for. It is always done before scripts get it.
struct AsyncOperation {
    bool isDone = true;
    float progress = 1;
};

/// Parameters of a callback type that scripts know. The physics never report contacts.
struct PhysicsScene {};
struct ContactPair {};

/// Describes the libraries that give scripts access to the program itself: its clock, log, screen, scene, memory and stored
/// settings.
void DescribeScriptLibraries();

}    // namespace engine
