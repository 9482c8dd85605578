#pragma once

#include "engine/object/Scene.h"
#include "engine/object/ValueType.h"

namespace engine {

/// The end of template names in bundles.
inline constexpr std::string_view templateSuffix = ".template";

/// Builds scene objects from their text form:
///     {"name": "Lamp", "layer": "Default", "active": true, "position": [0, 2, 0], "rotation": [0, 90, 0],
///      "components": [{"type": "Light", "range": 5, "switch": "Base/Knob"}],
///      "children": [{"name": "Base", ...}, {"template": "@props:tree", "position": [4, 0, 0]}]}
/// References to parts of the same tree are paths below its root ("." is the root itself); "@" names an asset. "template"
/// inserts a copy of another template. A wrong field throws a `ContentError` with its whole path.

/// Reads a template.
Ref<SceneObject> ReadTemplate(const Json& json, ReferenceResolver& assets);

/// A whole scene, `{"objects": [...]}`, that has been read. `Enter` puts it into place; otherwise it can simply be dropped.
struct SceneContent {
    std::vector<Ref<SceneObject>> objects;
    std::vector<std::function<void()>> settings;    // apply the other settings in the file

    /// With `Additive`, the current settings stay as they are.
    void Enter(SceneLoadMode mode = SceneLoadMode::Single) const;
};
SceneContent ReadScene(const Json& json, ReferenceResolver& assets);

/// Reads a setting and returns the function that applies it when the scene enters.
using SceneSettingReader = std::function<std::function<void()>(const Json&, ReferenceResolver&)>;
void AddSceneSetting(std::string name, SceneSettingReader read);

/// Lets scene files contain such a record under this name. `set` is called with it when the scene enters. References to parts
/// of the scene are paths from the root, such as "Main/Sun".
template <class T>
void DescribeSceneSetting(std::string name, void (*set)(const T&)) {
    AddSceneSetting(std::move(name), [set](const Json& json, ReferenceResolver& resolver) -> std::function<void()> {
        T record;
        ReadFields(&record, TypeOf<T>(), json, resolver);
        return [set, record] { set(record); };
    });
}

}    // namespace engine
