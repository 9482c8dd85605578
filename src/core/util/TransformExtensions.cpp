#include "core/util/TransformExtensions.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace client {

void TransformExtensions::Describe() {
    using Name = std::string_view;
    Extension<Transform>("TransformExtensions")
        .Method("SetPosition",
                [](Transform& self, float x, float y, float z) {
                    self.SetPosition({x, y, z});
                })
        .Method("SetLocalPosition",
                [](Transform& self, float x, float y, float z) {
                    self.SetLocalPosition({x, y, z});
                })
        .Method("SetLocalScale",
                [](Transform& self, float x, float y, float z) {
                    self.SetLocalScale({x, y, z});
                })
        .Method("FindHard", &FindHard)
        .Method("FindByName", [](Transform& self, Name a) { return FindByName(self, {a}); })
        .Method("FindByName",
                [](Transform& self, Name a, Name b) {
                    return FindByName(self, {a, b});
                })
        .Method("FindByName", [](Transform& self, Name a, Name b, Name c) {
            return FindByName(self, {a, b, c});
        });
}

Transform* TransformExtensions::FindHard(Transform& transform, std::string_view path) {
    SceneObject* object = &transform.owner;
    for (bool isLast = path.empty(); !isLast;) {
        const std::size_t end = path.find('/');
        isLast = end == std::string_view::npos;
        const auto& children = object->GetChildren();
        const auto child = std::find_if(children.begin(), children.end(),
                                        [name = path.substr(0, end)](const SceneObject* other) { return other->name == name; });
        if (child == children.end()) return nullptr;
        object = *child;
        path.remove_prefix(isLast ? path.size() : end + 1);
    }
    return &object->GetTransform();
}

Transform* TransformExtensions::FindByName(Transform& transform, std::initializer_list<std::string_view> names) {
    Transform* found = nullptr;
    transform.owner.ForEachObject(true, [&](SceneObject& object) {
        if (std::find(names.begin(), names.end(), object.name) != names.end()) found = &object.GetTransform();
        return !found;
    });
    return found;
}

void SceneObjectExtensions::Describe() {
    Extension<SceneObject>("SceneObjectExtensions").Method("SetLayerRecursively", &SetLayerRecursively);
}

void SceneObjectExtensions::SetLayerRecursively(SceneObject& object, int layer) {
    object.ForEachObject(true, [&](SceneObject& each) {
        each.SetLayer(layer);
        return true;
    });
}

}    // namespace client
