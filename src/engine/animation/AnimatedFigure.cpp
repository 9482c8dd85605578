#include "engine/animation/AnimatedFigure.h"

#include <algorithm>

#include "engine/base/ListPool.h"
#include "engine/object/SceneObject.h"

namespace engine {

void AnimatedFigure::Bind(SceneObject& newObject, const Ref<Avatar>& newAvatar) {
    edition = ++latestEdition;
    object = &newObject;
    avatar = newAvatar;
    skeleton.Release();
    moved.clear();
    fields.clear();
    restOfFields.clear();
    clips.clear();
}

// Keeps all entries of `fields`. After `Skeleton::Optimize` has removed bone objects, they could not be found again.
void AnimatedFigure::KeepOnly(const Mask& mask) {
    edition = ++latestEdition;
    for (std::size_t i = 0; i < moved.size(); ++i) moved[i] &= i < mask.bones.size() ? mask.bones[i] : 0;
    for (std::size_t i = 0; i < fields.size(); ++i) fields[i].isMoved &= i < mask.fields.size() && mask.fields[i];
    std::erase_if(clips, [&](const IncludedClip& clip) {
        return std::any_of(clip.fields.begin(), clip.fields.end(),
                           [&](int place) { return place >= 0 && !fields[place].isMoved; });
    });
}

Skeleton& AnimatedFigure::GetSkeleton() {
    if (object && !skeleton.GetAvatar()) {
        if (!avatar) avatar = Avatar::Of(*object);
        skeleton.Bind(*object, avatar);
        moved.assign(avatar->GetRest().size(), 0);
    }
    return skeleton;
}

int AnimatedFigure::FindField(const AnimationClip::FieldTrack& track) {
    const auto known = std::find_if(fields.begin(), fields.end(),
                                    [&](const Field& field) { return field.path == track.path && field.setter == track.setter; });
    const std::size_t index = static_cast<std::size_t>(known - fields.begin());
    if (known == fields.end()) {
        SceneObject* place = track.path.empty() ? object.Get() : object->Find(track.path);
        Object* owner = place && track.type ? static_cast<Object*>(place->GetComponentByType(*track.type)) : place;
        if (!owner) return -1;
        fields.push_back({track.path, owner, track.setter, false});
        restOfFields.emplace_back();
    }
    Field& field = fields[index];
    Object* const owner = field.owner.Get();
    if (owner && !std::exchange(field.isMoved, true)) {
        if (track.getter)
            track.getter->numbers->run(owner, *track.getter, &restOfFields[index].x);
        else
            restOfFields[index].x = static_cast<SceneObject*>(owner)->IsActiveSelf();
    }
    return static_cast<int>(index);
}

void AnimatedFigure::Include(AnimationClip& clip) {
    if (!object) return;
    if (clip.HasBones()) {
        GetSkeleton();
        clip.AddMoved(*avatar, moved);
    }
    if (clip.fields.empty() || !FindFields(clip).empty()) return;
    IncludedClip& included = clips.emplace_back(IncludedClip{clip.GetId(), {}});
    for (const AnimationClip::FieldTrack& track : clip.fields) included.fields.push_back(FindField(track));
}

void AnimatedFigure::Sample(AnimationClip& clip, float seconds, Pose& target) const {
    if (clip.HasBones() && avatar) clip.Sample(*avatar, seconds, target.bones);
    if (clip.fields.empty()) return;
    const std::vector<int>& places = FindFields(clip);
    for (std::size_t i = 0; i < places.size(); ++i)
        if (places[i] >= 0) target.fields[places[i]] = clip.fields[i].At(seconds);
}

const std::vector<int>& AnimatedFigure::FindFields(const AnimationClip& clip) const {
    static const std::vector<int> none;
    for (const IncludedClip& known : clips)
        if (known.id == clip.GetId()) return known.fields;
    return none;
}

void AnimatedFigure::AddMoved(AnimationClip& clip, Mask& mask) const {
    mask.bones.resize(moved.size());
    mask.fields.resize(fields.size());
    if (clip.HasBones() && avatar) clip.AddMoved(*avatar, mask.bones);
    for (const int place : FindFields(clip))
        if (place >= 0) mask.fields[place] = true;
}

void AnimatedFigure::Mix(Pose& target, const Pose& other, float part, const Mask* mask) const {
    // Older poses and masks may be shorter, as clips may have been added since.
    for (std::size_t i = 0; i < std::min(moved.size(), other.bones.size()); ++i) {
        if (moved[i] == 0 || (mask && (i >= mask->bones.size() || !mask->bones[i]))) continue;
        BonePose& bone = target.bones[i];
        const BonePose& to = other.bones[i];
        bone.position += (to.position - bone.position) * part;
        bone.scale += (to.scale - bone.scale) * part;
        const float side = glm::dot(bone.rotation, to.rotation) < 0 ? -part : part;    // the shorter way
        bone.rotation = glm::normalize(bone.rotation * (1 - part) + to.rotation * side);
    }
    for (std::size_t i = 0; i < std::min(fields.size(), other.fields.size()); ++i) {
        if (mask && (i >= mask->fields.size() || !mask->fields[i])) continue;
        const bool isRotation = fields[i].setter && fields[i].setter->numbers->isRotation;
        const float side = isRotation && glm::dot(target.fields[i], other.fields[i]) < 0 ? -part : part;
        target.fields[i] = target.fields[i] * (1 - part) + other.fields[i] * side;
    }
}

void AnimatedFigure::SetToRest(Pose& target) const {
    if (!moved.empty()) target.bones = avatar->GetRest();
    target.fields = restOfFields;
}

void AnimatedFigure::Apply(const Pose& pose) {
    if (!moved.empty()) skeleton.Apply(pose.bones, moved);
    if (fields.empty()) return;
    // Setters may call code that changes this list, or that moves another figure with the same pose object.
    auto values = ListPool<Vector4>::CopyOf(pose.fields);
    for (std::size_t i = 0; i < fields.size() && i < values.size(); ++i) {
        Object* owner = fields[i].owner.Get();
        if (!owner || !fields[i].isMoved) continue;
        if (const ScriptMember* setter = fields[i].setter)
            setter->numbers->run(owner, *setter, &values[i].x);
        else
            static_cast<SceneObject*>(owner)->SetActive(values[i].x >= 0.5f);
    }
}

AnimatedFigure::Mask AnimatedFigure::MakeMask(const std::vector<std::string>& paths) const {
    Mask mask;
    mask.bones.assign(moved.size(), paths.empty());
    mask.fields.assign(fields.size(), paths.empty());
    if (paths.empty()) return mask;
    for (const std::string& path : paths) {
        const int bone = mask.bones.empty() ? -1 : avatar->Find(path);
        if (bone >= 0) mask.bones[bone] = true;
        for (std::size_t i = 0; i < fields.size(); ++i)
            mask.fields[i] |= fields[i].path == path || fields[i].path.starts_with(path + "/");
    }
    for (std::size_t i = 0; i < mask.bones.size(); ++i)
        if (const int parent = avatar->GetBones()[i].parent; parent >= 0) mask.bones[i] |= mask.bones[parent];
    return mask;
}

}    // namespace engine
