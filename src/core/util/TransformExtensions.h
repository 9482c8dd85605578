#pragma once

#include <initializer_list>
#include <string_view>

#include "core/Client.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Searches in the scene tree. Scripts call them as members of `Transform`.
struct TransformExtensions {
    static void Describe();

    /// "Panel/Button": for each part the first child of that name. An empty path finds the transform itself. Null if not found.
    static Transform* FindHard(Transform& transform, std::string_view path);
    /// The first object with any of the names: the transform itself, then its children depth first.
    static Transform* FindByName(Transform& transform, std::initializer_list<std::string_view> names);
    static Transform* FindByName(Transform& transform, std::string_view name) { return FindByName(transform, {name}); }
};

struct SceneObjectExtensions {
    static void Describe();

    static void SetLayerRecursively(SceneObject& object, int layer);
};

}    // namespace client
