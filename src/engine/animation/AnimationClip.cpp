#include "engine/animation/AnimationClip.h"

#include <algorithm>

#include "engine/animation/Skeleton.h"
#include "engine/base/ByteLists.h"
#include "engine/base/ListPool.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

constexpr std::uint32_t clipMark = 0x31504C43u;    // "CLP1"

const ScriptMember* FindMember(const TypeInfo& type, std::string_view name, ScriptMember::Kind kind) {
    for (const TypeInfo* owner = &type; owner; owner = owner->base)
        for (const ScriptMember& member : owner->members)
            if (member.kind == kind && member.numbers && member.name == name) return &member;
    return nullptr;
}

void FindField(AnimationClip::FieldTrack& track) {
    std::size_t numbers = 1;
    if (track.component.empty()) {
        if (track.field != "active") throw ContentError(".field: \"active\" expected, as there is no component");
    } else {
        track.type = &FindType(track.component);
        track.getter = FindMember(*track.type, track.field, ScriptMember::Kind::Getter);
        track.setter = FindMember(*track.type, track.field, ScriptMember::Kind::Setter);
        if (!track.type->Is(TypeOf<Component>()) || !track.getter || !track.setter)
            throw ContentError(".field: " + track.component + " has no number, vector, colour or switch \"" + track.field + "\"");
        numbers = track.setter->numbers->isRotation ? 3 : track.setter->numbers->count;
    }
    if (track.curves.size() != numbers) throw ContentError(".curves: " + std::to_string(numbers) + " expected");
    for (std::size_t i = 0; i < numbers; ++i)
        for (const Curve::Key& key : track.curves[i].keys)
            if (!std::isfinite(key.time + key.value) || std::isnan(key.in + key.out))
                throw ContentError(".curves[" + std::to_string(i) + "]: times and values must be finite");
}

/// A time between two keys.
struct Moment {
    std::uint32_t from, to;
    float part;
};

}    // namespace

void AnimationClip::FieldTrack::Describe() {
    Description<FieldTrack>("AnimationClip.FieldTrack")
        .Stored("path", &FieldTrack::path)
        .Stored("component", &FieldTrack::component)
        .Stored("field", &FieldTrack::field)
        .Stored("curves", &FieldTrack::curves);
}

void AnimationClip::Event::Describe() {
    Description<Event>("AnimationClip.Event")
        .Stored("time", &Event::time)
        .Stored("method", &Event::method)
        .Stored("number", &Event::number);
}

void AnimationClip::Describe() {
    FieldTrack::Describe();
    Event::Describe();
    Description<AnimationClip>("AnimationClip")
        .Base<Object>()
        .Field("length", &AnimationClip::length)
        .Field("isLooping", &AnimationClip::isLooping)
        .Stored("bones", &AnimationClip::bones)
        .Stored("fields", &AnimationClip::fields)
        .Stored("events", &AnimationClip::events);
}

int AnimationClip::AddTimeline(std::span<const float> keyTimes, bool isStepped) {
    const auto known = std::find_if(timelines.begin(), timelines.end(), [&](const Timeline& timeline) {
        return timeline.count == keyTimes.size() && (timeline.isStepped != 0) == isStepped &&
               std::equal(keyTimes.begin(), keyTimes.end(), times.begin() + timeline.first);
    });
    if (known != timelines.end()) return static_cast<int>(known - timelines.begin());
    timelines.push_back({static_cast<std::uint32_t>(times.size()), static_cast<std::uint32_t>(keyTimes.size()), isStepped});
    times.insert(times.end(), keyTimes.begin(), keyTimes.end());
    return static_cast<int>(timelines.size()) - 1;
}

template <class Value>
void AnimationClip::AddTrack(std::vector<Track>& tracks, std::vector<Value>& values, std::string_view path,
                             std::span<const float> keyTimes, std::span<const Value> keyValues, bool isStepped) {
    if (keyTimes.empty() || keyTimes.size() != keyValues.size()) throw std::invalid_argument("Each key has a time and a value");
    auto place = std::find(paths.begin(), paths.end(), path);
    if (place == paths.end()) place = paths.insert(paths.end(), std::string(path));
    const int timeline = AddTimeline(keyTimes, isStepped);
    if (paths.size() > 0xFFFF || timeline > 0xFFFF) throw std::length_error("A clip moves 65535 bones at most");
    tracks.push_back({static_cast<std::uint16_t>(place - paths.begin()), static_cast<std::uint16_t>(timeline),
                      static_cast<std::uint32_t>(values.size())});
    values.insert(values.end(), keyValues.begin(), keyValues.end());
}

void AnimationClip::AddPositions(std::string_view path, std::span<const float> keyTimes, std::span<const Vector3> positions,
                                 bool isStepped) {
    AddTrack(positionTracks, vectors, path, keyTimes, positions, isStepped);
}

void AnimationClip::AddScales(std::string_view path, std::span<const float> keyTimes, std::span<const Vector3> scales,
                              bool isStepped) {
    AddTrack(scaleTracks, vectors, path, keyTimes, scales, isStepped);
}

void AnimationClip::AddRotations(std::string_view path, std::span<const float> keyTimes, std::span<const Quaternion> turns,
                                 bool isStepped) {
    AddTrack(rotationTracks, rotations, path, keyTimes, turns, isStepped);
    // Give neighbouring keys the same sign. Plain interpolation then takes the shorter way without a check.
    for (std::size_t i = rotations.size() - turns.size() + 1; i < rotations.size(); ++i)
        if (glm::dot(rotations[i - 1], rotations[i]) < 0) rotations[i] = -rotations[i];
}

template <class Self, class Visit>
void AnimationClip::ForEachList(Self& self, Visit visit) {
    visit(self.times);
    visit(self.timelines);
    visit(self.positionTracks);
    visit(self.rotationTracks);
    visit(self.scaleTracks);
    visit(self.vectors);
    visit(self.rotations);
}

std::string AnimationClip::EncodeBones() const {
    std::string bytes;
    std::vector<char> names;
    for (const std::string& path : paths) names.insert(names.end(), path.c_str(), path.c_str() + path.size() + 1);
    AppendList(bytes, std::vector{clipMark});
    AppendList(bytes, names);
    ForEachList(*this, [&](const auto& list) { AppendList(bytes, list); });
    return bytes;
}

bool AnimationClip::DecodeBones(std::string_view bytes) {
    ByteReader reader(bytes);
    std::vector<std::uint32_t> mark;
    std::vector<char> names;
    ReadList(reader, mark);
    ReadList(reader, names);
    paths.clear();
    for (auto begin = names.begin(), end = begin; (end = std::find(begin, names.end(), '\0')) != names.end(); begin = end + 1)
        paths.emplace_back(begin, end);
    ForEachList(*this, [&](auto& list) { ReadList(reader, list); });
    if (reader.IsGood() && mark == std::vector{clipMark} && IsValid()) return true;
    paths.clear();
    ForEachList(*this, [](auto& list) { list.clear(); });
    return false;
}

/// Checks all indices, key times and values, so that playback needs no checks.
bool AnimationClip::IsValid() const {
    const auto isWithin = [](std::size_t first, std::size_t count, std::size_t size) {
        return first <= size && count <= size - first;
    };
    const auto areValid = [&](const std::vector<Track>& tracks, std::size_t values) {
        return std::all_of(tracks.begin(), tracks.end(), [&](const Track& track) {
            return track.path < paths.size() && track.timeline < timelines.size() &&
                   isWithin(track.first, timelines[track.timeline].count, values);
        });
    };
    return paths.size() <= 0xFFFF && std::all_of(times.begin(), times.end(), [](float time) { return std::isfinite(time); }) &&
           std::all_of(timelines.begin(), timelines.end(),
                       [&](const Timeline& timeline) {
                           const auto begin = times.begin() + timeline.first;
                           return timeline.count > 0 && isWithin(timeline.first, timeline.count, times.size()) &&
                                  std::is_sorted(begin, begin + timeline.count);
                       }) &&
           areValid(positionTracks, vectors.size()) && areValid(scaleTracks, vectors.size()) &&
           areValid(rotationTracks, rotations.size()) && std::all_of(vectors.begin(), vectors.end(), IsFinite) &&
           std::all_of(rotations.begin(), rotations.end(),
                       [](const Quaternion& rotation) { return std::abs(glm::dot(rotation, rotation) - 1) < 0.01f; }) &&
           std::all_of(rotationTracks.begin(), rotationTracks.end(), [&](const Track& track) {
               for (std::uint32_t i = track.first + 1; i < track.first + timelines[track.timeline].count; ++i)
                   if (glm::dot(rotations[i - 1], rotations[i]) < 0) return false;
               return true;
           });
}

void AnimationClip::OnLoaded() {
    const std::string bytes = std::exchange(bones.content, {});
    if (!bytes.empty() && !DecodeBones(bytes)) throw ContentError(".bones: damaged");
    if (!(length >= 0) || !std::isfinite(length)) throw ContentError(".length: seconds expected");
    for (std::size_t i = 0; i < fields.size(); ++i) {
        try {
            FindField(fields[i]);
        } catch (const std::runtime_error& error) {
            throw ContentError(".fields[" + std::to_string(i) + "]" + error.what());
        }
    }
    for (std::size_t i = 0; i < events.size(); ++i)
        if (!std::isfinite(events[i].time) || (i > 0 && events[i].time < events[i - 1].time))
            throw ContentError(".events[" + std::to_string(i) + "].time: the order of time expected");
}

float AnimationClip::TimeAt(double seconds, bool beginsAnew) const {
    if (beginsAnew && length > 0) seconds -= std::floor(seconds / length) * length;
    return std::clamp(static_cast<float>(seconds), 0.0f, length);
}

int AnimationClip::CountPasses(const Event& event, double from, double to) const {
    constexpr double most = 10;    // limit for very long frames
    const auto countBefore = [&](double seconds) -> double {
        if (isLooping && length > 0) return std::ceil((seconds - event.time) / length);
        // An event at the very end is passed as soon as playback arrives there, as playback may stop at that point.
        return seconds > event.time || (seconds == event.time && seconds == length && length > 0);
    };
    const double passes = countBefore(to) - countBefore(from);
    return passes > 0 ? static_cast<int>(std::min(passes, most)) : 0;    // also 0 if a time is NaN
}

void AnimationClip::Event::Raise(SceneObject& player) {
    const std::vector<Component*>& components = player.GetComponents();
    bool isHeard = false;
    for (std::size_t i = 0; i < components.size(); ++i) {
        Component& component = *components[i];
        const ScriptMember* member = FindMember(component.GetType(), method, ScriptMember::Kind::Method);
        if (!member || member->numbers->count > 1) continue;
        isHeard = true;
        float value = number;
        try {
            member->numbers->run(&component, *member, &value);
        } catch (const std::exception& exception) {
            Log::Exception(component.GetType().name + "." + method, exception);
        }
    }
    if (!isHeard && !std::exchange(isMissed, true))
        Log::Warning("A clip of {0} calls {1}, which none of its components has", player.name, method);
}

Vector4 AnimationClip::FieldTrack::At(float seconds) const {
    Vector4 numbers;
    for (std::size_t i = 0; i < curves.size(); ++i) numbers[static_cast<int>(i)] = curves[i].At(seconds);
    if (setter && setter->numbers->isRotation) ToNumbers(FromEuler(Vector3(numbers)), &numbers.x);
    return numbers;
}

const std::vector<std::int16_t>& AnimationClip::FindBones(const Avatar& avatar) const {
    constexpr std::size_t mostClips = 1000;    // clips that are loaded again get new ids, so old entries pile up
    if (avatar.bonesOfClips.size() > mostClips) avatar.bonesOfClips.clear();
    std::vector<std::int16_t>& found = avatar.bonesOfClips[GetId()];
    if (found.size() != paths.size()) {
        found.clear();
        for (const std::string& path : paths) found.push_back(static_cast<std::int16_t>(avatar.Find(path)));
    }
    return found;
}

void AnimationClip::AddMoved(const Avatar& avatar, std::vector<std::uint8_t>& moved) const {
    const std::vector<std::int16_t>& found = FindBones(avatar);
    const auto add = [&](const std::vector<Track>& tracks, Skeleton::Parts part) {
        for (const Track& track : tracks)
            if (found[track.path] >= 0) moved[found[track.path]] |= part;
    };
    add(positionTracks, Skeleton::Position);
    add(rotationTracks, Skeleton::Rotation);
    add(scaleTracks, Skeleton::Scale);
}

void AnimationClip::Sample(const Avatar& avatar, float seconds, std::vector<BonePose>& pose) const {
    if (paths.empty()) return;
    const std::int16_t* found = FindBones(avatar).data();
    auto moments = ListPool<Moment>::Get();
    for (const Timeline& timeline : timelines) {
        const float* const begin = &times[timeline.first];
        const float* const end = begin + timeline.count;
        const float* const next = std::upper_bound(begin, end, seconds);
        const auto to = static_cast<std::uint32_t>(next - begin);
        if (next == begin)
            moments.push_back({0, 0, 0});
        else if (next == end || timeline.isStepped)
            moments.push_back({to - 1, to - 1, 0});
        else
            moments.push_back({to - 1, to, (seconds - next[-1]) / (next[0] - next[-1])});
    }
    const auto move = [&](const std::vector<Track>& tracks, const auto& values, auto set) {
        for (const Track& track : tracks) {
            if (found[track.path] < 0) continue;
            const Moment& moment = moments[track.timeline];
            const auto* const first = &values[track.first];
            set(pose[found[track.path]], first[moment.from], first[moment.to], moment.part);
        }
    };
    const auto mix = [](const Vector3& from, const Vector3& to, float part) { return from + (to - from) * part; };
    move(positionTracks, vectors,
         [&](BonePose& bone, const Vector3& from, const Vector3& to, float part) { bone.position = mix(from, to, part); });
    move(rotationTracks, rotations, [](BonePose& bone, const Quaternion& from, const Quaternion& to, float part) {
        bone.rotation = glm::normalize(from * (1 - part) + to * part);
    });
    move(scaleTracks, vectors,
         [&](BonePose& bone, const Vector3& from, const Vector3& to, float part) { bone.scale = mix(from, to, part); });
}

}    // namespace engine
