/*
 * Stores a figure's hierarchy as two parallel lists, bones and their rest poses, in which a
 * parent's index is lower than those of its children. Of builds them from live objects and
 * OnLoaded checks loaded ones; Find and PathOf rely on that order to translate between paths and
 * indices.
 */
#include "engine/animation/Avatar.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

void BonePose::Describe() {
    Description<BonePose>("BonePose")
        .Stored("position", &BonePose::position)
        .Stored("rotation", &BonePose::rotation)
        .Stored("scale", &BonePose::scale);
}

void Avatar::Bone::Describe() { Description<Bone>("Avatar.Bone").Stored("name", &Bone::name).Stored("parent", &Bone::parent); }

void Avatar::Describe() {
    BonePose::Describe();
    Bone::Describe();
    Description<Avatar>("Avatar").Base<Object>().Stored("bones", &Avatar::bones).Stored("rest", &Avatar::rest);
}

// Descends one name per round: "hips/spine" first finds "hips" below -1, the figure, then "spine"
// below that bone. An empty path gives -1.
int Avatar::Find(std::string_view path) const {
    int found = -1;
    while (!path.empty()) {
        const std::string_view step = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(step.size() + 1, path.size()));
        const int above = found;
        found = -1;
        // Children are stored after their parent, so the search can start right behind it.
        for (std::size_t i = static_cast<std::size_t>(above + 1); i < bones.size() && found < 0; ++i)
            if (bones[i].parent == above && bones[i].name == step) found = static_cast<int>(i);
        if (found < 0) return -1;
    }
    return found;
}

// An index outside the list, including -1, makes at() throw.
std::string Avatar::PathOf(int bone) const {
    std::string path = bones.at(bone).name;
    for (int above = bones[bone].parent; above >= 0; above = bones[above].parent) path = bones[above].name + "/" + path;
    return path;
}

Ref<Avatar> Avatar::Of(const SceneObject& figure) {
    Ref<Avatar> avatar = MakeAsset<Avatar>();
    avatar->name = figure.name;
    const auto add = [&avatar](const auto& self, const SceneObject& object, int parent) -> void {
        for (const SceneObject* child : object.GetChildren()) {
            const Transform& place = child->GetTransform();
            avatar->bones.push_back({child->name, parent});
            avatar->rest.push_back({place.GetLocalPosition(), place.GetLocalRotation(), place.GetLocalScale()});
            // The child was just appended, so its index is size - 1. It is taken before the
            // recursion appends more bones.
            self(self, *child, static_cast<int>(avatar->bones.size()) - 1);
        }
    };
    add(add, figure, -1);
    return avatar;
}

void Avatar::OnLoaded() {
    if (rest.size() != bones.size()) throw ContentError(".rest: a pose for each bone expected");
    for (std::size_t i = 0; i < bones.size(); ++i) {
        // Requiring an earlier parent also rules out cycles, so walking upwards ends.
        if (bones[i].parent < -1 || bones[i].parent >= static_cast<int>(i))
            throw ContentError(".bones[" + std::to_string(i) + "].parent: an earlier bone or -1 expected");
        const float length = glm::length(rest[i].rotation);
        // Scales the quaternion to length 1; one of length 0, infinity or NaN can't be scaled and
        // becomes no rotation.
        rest[i].rotation = length > 0 && std::isfinite(length) ? rest[i].rotation / length : noRotation;
    }
}

}    // namespace engine
