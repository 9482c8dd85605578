#pragma once

#include "engine/object/Scene.h"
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

/// A whole scene, `{"objects": [...]}`, which has been read. It enters when it is told to, or can be dropped.
struct SceneContent {
    std::vector<Ref<SceneObject>> objects;
    std::vector<std::function<void()>> settings;    // hand over what the file says besides them

    /// A scene that joins another one leaves the settings as they are.
    void Enter(SceneLoadMode mode = SceneLoadMode::Single) const;
};
SceneContent ReadScene(const Json& json, ReferenceResolver& assets);

/// Answers what to do with the record when the scene enters.
using SceneSettingReader = std::function<std::function<void()>(const Json&, ReferenceResolver&)>;
void AddSceneSetting(std::string name, SceneSettingReader read);

/// Lets scene files hold such a record: `set` gets it when the scene enters. Its references to parts of the scene are paths
/// from the root, "Main/Sun".
template <class T>
void DescribeSceneSetting(std::string name, void (*set)(const T&)) {
    AddSceneSetting(std::move(name), [set](const Json& json, ReferenceResolver& resolver) -> std::function<void()> {
        T record;
        ReadFields(&record, TypeOf<T>(), json, resolver);
        return [set, record] { set(record); };
    });
}

}    // namespace engine
