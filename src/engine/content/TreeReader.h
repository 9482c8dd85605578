#pragma once

#include "engine/object/SceneObject.h"
#include "engine/object/ValueType.h"

namespace engine {

/// How the names of templates end in bundles.
inline constexpr std::string_view templateSuffix = ".template";

/// Builds scene objects from their text form:
///     {"name": "Lamp", "layer": "Default", "active": true, "position": [0, 2, 0], "rotation": [0, 90, 0],
///      "components": [{"type": "Light", "range": 5, "switch": "Base/Knob"}],
///      "children": [{"name": "Base", ...}, {"template": "@props:tree", "position": [4, 0, 0]}]}
/// References to parts of the same tree are paths below its root ("." is the root itself); "@" names an asset.
/// "template" puts a copy of another template there. A wrong field throws a `ContentError` with its whole path.

/// A template from its record.
Ref<SceneObject> ReadTemplate(const Json& json, ReferenceResolver& assets);

/// The objects of a scene, `{"objects": [...]}`: they enter the scene together once all are built.
void ReadScene(const Json& json, ReferenceResolver& assets);

}    // namespace engine
