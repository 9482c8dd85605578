/*
 * Reads 2D figures from JSON and plays clips on them. Figure::Read checks the texts and replaces
 * names by indices, which Lay then uses without a check; SkeletonData does this once and keeps the
 * result. Play, Queue and Stop change the tracks at once, but a new pose is made only in Advance:
 * MoveOn moves the time of each track, then Lay puts the tracks on top of the rest pose. What
 * happens on the way is collected in `news`, and InvokeCallbacks reports it afterwards.
 */
#include "engine/animation/Skeletal.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/ForEachIn.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace engine::skeletal {
namespace {

constexpr std::size_t mostItems = 1000;    // limit for bones and for pictures; a figure on a phone has some dozens
constexpr float largestNumber = 1e5f;
constexpr float shortestClip = 0.01f;

/// The positions of a figure's pictures in their texture, in pixels from the lower left corner.
struct PicturePlaces {
    Vector2 size{0.0f};    // size of the texture
    std::map<std::string, Rectangle> pictures;
};

void Check(float number, const char* field) {
    // Written as a negated comparison so that NaN is rejected too, as a comparison like this is
    // false for it.
    if (!(std::abs(number) <= largestNumber)) throw ContentError(std::string(".") + field + ": the number is too large");
}
void Check(const Place& place) {
    Check(place.position.x, "position");
    Check(place.position.y, "position");
    Check(place.angle, "angle");
    Check(place.scale.x, "scale");
    Check(place.scale.y, "scale");
}
void Check(const Curve& curve, const char* field) {
    for (const Curve::Key& key : curve.keys)
        for (const float number : {key.time, key.value, key.in, key.out}) Check(number, field);
}

template <class Item, class Call>
void ForEach(std::vector<Item>& items, const char* name, Call call) {
    if (items.size() > mostItems) throw ContentError(std::string(".") + name + ": at most 1000");
    ForEachIn(items, name, call);
}

template <class Record>
void ReadRecord(Record& record, std::string_view text) {
    try {
        ReadFields(&record, TypeOf<Record>(), ParseJson(text), NoReferences());
    } catch (const Json::exception& exception) {
        throw ContentError(std::string(": ") + exception.what());
    }
}

Place Mix(const Place& a, const Place& b, float part) {
    Place mixed{glm::mix(a.position, b.position, part), 0, glm::mix(a.scale, b.scale, part)};
    // From 350 to 10 degrees the remainder of -340 is 20, so half way gives 360, not 180. The
    // result may leave the range 0 to 360.
    mixed.angle = a.angle + std::remainder(b.angle - a.angle, 360.0f) * part;    // the shorter way
    return mixed;
}

void Set(float& number, const Curve& curve, float time) {
    // A curve without keys leaves the value of the rest pose or of a lower track.
    if (!curve.keys.empty()) number = curve.At(time);
}

}    // namespace

const Figure::Clip* Figure::FindClip(std::string_view name) const {
    const auto found = std::find_if(clips.begin(), clips.end(), [&](const Clip& clip) { return clip.name == name; });
    return found == clips.end() ? nullptr : &*found;
}

Figure Figure::Read(std::string_view skeleton, std::string_view placesText) {
    Figure figure;
    PicturePlaces places;
    ReadRecord(figure, skeleton);
    ReadRecord(places, placesText);
    if (!(places.size.x >= 1 && places.size.y >= 1 && places.size.x + places.size.y <= largestNumber))
        throw ContentError(".size: width and height of the picture expected");

    std::map<std::string, int> bones;
    // `bones` holds just the bones read so far, so a parent has a lower index than its children. A
    // single pass over the list can therefore handle parents first, and cycles are impossible.
    const auto findBone = [&](const std::string& name) {
        const auto bone = bones.find(name);
        if (bone == bones.end()) throw ContentError(": there is no bone \"" + name + "\" before it");
        return bone->second;
    };
    ForEach(figure.bones, "bones", [&](Bone& bone) {
        Check(bone.rest);
        if (!bone.parent.empty()) bone.parentIndex = findBone(bone.parent);
        // The size is evaluated before the insertion, so the index is the number of bones already
        // in the map: 0 for the first. The parent was looked up before that, so a bone can't be
        // its own parent.
        if (!bones.emplace(bone.name, static_cast<int>(bones.size())).second)
            throw ContentError(": there are two bones \"" + bone.name + "\"");
    });
    ForEach(figure.parts, "parts", [&](Part& part) {
        Check(part.place);
        part.boneIndex = findBone(part.bone);
        const auto picture = places.pictures.find(part.picture);
        if (picture == places.pictures.end()) throw ContentError(": there is no picture \"" + part.picture + "\"");
        const Rectangle& area = picture->second;
        if (!(area.x >= 0 && area.y >= 0 && area.width > 0 && area.height > 0 && area.Right() <= places.size.x &&
              area.Top() <= places.size.y))
            throw ContentError(": the picture \"" + part.picture + "\" reaches beyond its texture");
        part.size = area.Size();
        // In a texture of 200 by 100 pixels, a picture at (50, 25) of size 100 by 50 gets the uv
        // (0.25, 0.25, 0.5, 0.5).
        part.uv = {area.x / places.size.x, area.y / places.size.y, area.width / places.size.x, area.height / places.size.y};
    });
    ForEach(figure.clips, "clips", [&](Clip& clip) {
        if (!(clip.length >= shortestClip && clip.length <= largestNumber))
            throw ContentError(".length: at least 0.01 seconds expected");
        ForEach(clip.moves, "moves", [&](Move& move) {
            move.boneIndex = findBone(move.bone);
            Check(move.x, "x");
            Check(move.y, "y");
            Check(move.angle, "angle");
            Check(move.scaleX, "scaleX");
            Check(move.scaleY, "scaleY");
        });
        ForEach(clip.events, "events", [&](AnimationEvent& event) {
            if (!(event.time >= 0 && event.time <= clip.length)) throw ContentError(".time: it is outside of the clip");
        });
        // PassEvents reports events in list order. The stable sort keeps those with equal times in
        // the order of the file.
        std::stable_sort(clip.events.begin(), clip.events.end(),
                         [](const AnimationEvent& a, const AnimationEvent& b) { return a.time < b.time; });
    });
    return figure;
}

const Figure* SkeletonData::GetFigure() {
    // The flag is set before reading, so a failure is remembered too: later calls return null
    // without reading or logging again.
    if (std::exchange(isRead, true)) return figure.get();
    try {
        if (!skeleton || atlases.size() != 1 || !atlases[0] || !atlases[0]->places)
            throw ContentError(": a skeleton and one atlas expected");
        figure = std::make_unique<Figure>(Figure::Read(skeleton->GetText(), atlases[0]->places->GetText()));
    } catch (const ContentError& error) {
        Log::Error("Figure {0}{1}", name, error.what());
    }
    return figure.get();
}

Ref<Texture> SkeletonData::GetTexture() const {
    if (atlases.empty() || !atlases[0] || atlases[0]->pages.empty() || !atlases[0]->pages[0]) return nullptr;
    return atlases[0]->pages[0]->GetTexture("_MainTex");
}

// What plays

AnimationState::Track& AnimationState::TrackAt(int track) {
    if (track < 0 || track >= mostTracks) throw std::out_of_range("A figure has the tracks 0 to 31");
    // Creates the lower tracks as well: track 3 in an empty list makes four. Growing moves the
    // tracks, so a reference from an earlier call may no longer be valid.
    if (tracks.size() <= static_cast<std::size_t>(track)) tracks.resize(track + 1);
    return tracks[track];
}

std::shared_ptr<TrackEntry> AnimationState::GetCurrent(int track) const {
    return track >= 0 && track < static_cast<int>(tracks.size()) ? tracks[track].current : nullptr;
}

std::shared_ptr<TrackEntry> AnimationState::Play(int number, std::string animation, bool isLooping) {
    Track& track = TrackAt(number);
    track.queue.clear();
    Begin(track, std::make_shared<TrackEntry>(TrackEntry{number, std::move(animation), isLooping}));
    return track.current;
}

std::shared_ptr<TrackEntry> AnimationState::Queue(int number, std::string animation, bool isLooping, float delay) {
    Track& track = TrackAt(number);
    // There is nothing to wait for, so the clip starts at once and `delay` is not used.
    if (!track.current) return Play(number, std::move(animation), isLooping);
    track.queue.push_back({std::make_shared<TrackEntry>(TrackEntry{number, std::move(animation), isLooping}), delay});
    return track.queue.back().entry;
}

void AnimationState::Stop(int number) {
    Track& track = TrackAt(number);
    track.queue.clear();
    // Begin without an entry lets the bones fade back to the lower tracks or to rest.
    if (track.current) Begin(track, nullptr);
}

void AnimationState::StopAll() {
    for (int i = 0; i < static_cast<int>(tracks.size()); ++i) Stop(i);
}

void AnimationState::End(Track& track) {
    // A clip that does not loop ends here when it is over; `hasEnded` keeps its replacement from
    // reporting that a second time.
    if (track.current && !std::exchange(track.hasEnded, true)) news.push_back({News::Kind::End, track.current, {}});
}

void AnimationState::Begin(Track& track, std::shared_ptr<TrackEntry> entry) {
    // Must come first, while `current` is still the old entry. It also puts the end before the new
    // start in `news`.
    End(track);
    track.current = std::move(entry);
    track.hasEnded = false;
    track.wait = -1;
    if (track.current) news.push_back({News::Kind::Start, track.current, {}});
    // Fade from the current pose, whatever has caused it.
    track.from = track.shown.empty() ? pose : track.shown;
    // Bones of the old clip take part in the fade even if the new clip leaves them alone;
    // otherwise they would jump.
    track.movedBefore = track.moved;
    track.fade = 0;
    track.fadeLength = mix > 0 && !track.from.empty() ? mix : 0;
    // Advance must rebuild the pose even if no track moves, for example after Stop with a `mix` of
    // 0.
    hasChanged = true;
}

/// Reports each event at most once in a step, even if a short clip loops several times.
void AnimationState::PassEvents(const Track& track, const Figure::Clip& clip, float from, float seconds) {
    const float to = from + seconds;
    for (const AnimationEvent& event : clip.events) {
        // An event exactly at the end of a step is left to the next step, so that it is not
        // reported twice. At the end of the clip it counts now, as no later step would reach it.
        const bool isPassed = event.time >= from && (event.time < to || (to >= clip.length && event.time <= to));
        // With length 1, a step of 0.5 from 0.75 reaches 1.25: an event at 0.9 is passed before
        // the end, one at 0.1 in the new round, as 0.1 < 0.25.
        const bool isPassedAgain = track.current->isLooping && event.time < to - clip.length;
        if (isPassed || isPassedAgain) news.push_back({News::Kind::Event, track.current, event});
    }
}

bool AnimationState::MoveOn(Track& track, const Figure& figure, float seconds) {
    // Taken before the time is added, so the step that completes a fade still counts as movement
    // and Lay can show the final pose.
    const bool isFading = track.fade < track.fadeLength;
    track.fade += seconds;
    bool isMoving = isFading;
    while (track.current) {
        TrackEntry& entry = *track.current;
        const Figure::Clip* clip = figure.FindClip(entry.animation);
        // A missing clip acts as one of length 0: it ends at once, is logged once for its entry,
        // and lets the queue go on.
        const float length = clip ? clip->length : 0;
        if (!clip && !track.hasEnded) Log::Error("A figure has no clip {0}", entry.animation);
        // Scripts may have set any time.
        if (!(entry.time >= 0 && entry.time <= length)) entry.time = entry.time > length ? length : 0;
        // Found once for the first queued clip and then counted down. With length 2, time 0.5 and
        // delay 1 it is 2.5 seconds.
        if (!track.queue.empty() && track.wait < 0) track.wait = length - entry.time + std::max(track.queue.front().delay, 0.0f);
        // A step can pass through several clips. With 0.5 seconds to go and a wait of 0.2, this
        // entry gets 0.2 and the next one the other 0.3.
        const bool isLast = track.queue.empty() || track.wait > seconds;
        const float part = isLast ? seconds : track.wait;
        const bool wasOver = track.hasEnded;
        if (clip && !wasOver) PassEvents(track, *clip, entry.time, part);
        entry.time += part;
        if (entry.time >= length) {
            entry.time = entry.isLooping && length > 0 ? std::fmod(entry.time, length) : length;
            if (!entry.isLooping || !clip) End(track);
        }
        // A clip that was over before this step no longer moves, which lets Advance skip the work
        // for a figure at rest.
        isMoving |= !wasOver;
        if (isLast) {
            track.wait = track.queue.empty() ? -1 : track.wait - seconds;
            break;
        }
        seconds -= part;
        std::shared_ptr<TrackEntry> next = std::move(track.queue.front().entry);
        track.queue.erase(track.queue.begin());
        Begin(track, std::move(next));
        // Begin has set the fade to 0, but the new clip already runs for the rest of this step.
        track.fade = seconds;
    }
    return isMoving;
}

/// Applies the pose of this track on top of the lower tracks.
void AnimationState::Lay(Track& track, const Figure& figure) {
    track.moved.assign(pose.size(), false);
    if (const Figure::Clip* clip = track.current ? figure.FindClip(track.current->animation) : nullptr)
        for (const Figure::Move& move : clip->moves) {
            Place& place = pose[move.boneIndex];
            track.moved[move.boneIndex] = true;
            Set(place.position.x, move.x, track.current->time);
            Set(place.position.y, move.y, track.current->time);
            Set(place.angle, move.angle, track.current->time);
            Set(place.scale.x, move.scaleX, track.current->time);
            Set(place.scale.y, move.scaleY, track.current->time);
        }
    if (track.fade < track.fadeLength && track.from.size() == pose.size()) {
        track.movedBefore.resize(pose.size());
        for (std::size_t i = 0; i < pose.size(); ++i) {
            // Bones that neither the old nor the new clip moves keep following the lower tracks.
            if (!track.moved[i] && !track.movedBefore[i]) continue;
            // After 0.05 of 0.2 seconds the part is 0.25, so three quarters of the old pose
            // remain.
            pose[i] = Mix(track.from[i], pose[i], track.fade / track.fadeLength);
            track.moved[i] = true;    // until the fade is over
        }
    }
    // Saved after the fade, so a clip that interrupts it starts from what was shown. Higher tracks
    // are not included yet.
    track.shown = pose;
}

bool AnimationState::Advance(const Figure& figure, float seconds) {
    constexpr float longestStep = 1000;
    seconds *= timeScale;
    // NaN and negative times count as 0, and an infinite time as the longest step.
    seconds = seconds > 0 ? std::min(seconds, longestStep) : 0;    // playing backwards is not supported
    bool isMoving = std::exchange(hasChanged, false) || pose.size() != figure.bones.size();
    // `|=` calls MoveOn for each track even if one is already moving; `||` would skip the rest.
    for (Track& track : tracks) isMoving |= MoveOn(track, figure, seconds);
    if (!isMoving) return false;
    pose.clear();
    // Each pose is built from rest, as Lay writes only what its clip moves or fades. Going from
    // track 0 up lets the highest one win.
    for (const Figure::Bone& bone : figure.bones) pose.push_back(bone.rest);
    for (Track& track : tracks) Lay(track, figure);
    return true;
}

void AnimationState::ForgetPose() {
    // The empty pose makes the next Advance build a new one. Entries and queues stay, but running
    // fades are finished, as they started from a pose of the old figure.
    pose.clear();
    for (Track& track : tracks) {
        track.shown.clear();
        track.fade = track.fadeLength;
    }
}

void AnimationState::InvokeCallbacks() {
    if (news.empty()) return;
    std::vector<News> told;
    told.swap(news);    // callbacks may play other clips, which adds news
    // Within a track, the end of a clip is told before the start of its replacement. Each News
    // holds its entry, which may have left its track by now.
    for (const News& each : told)
        Guarded("Figure", [&] {
            if (each.kind == News::Kind::Event)
                onEvent(each.entry, each.event);
            else
                (each.kind == News::Kind::Start ? onStart : onEnd)(each.entry);
        });
    told.clear();
    if (news.empty()) news.swap(told);    // reuse the memory
}

// For content and scripts

void SkeletonAtlas::Describe() {
    Description<SkeletonAtlas>("Skeletal.SkeletonAtlas")
        .Base<Object>()
        .Field("places", &SkeletonAtlas::places)
        .Field("pages", &SkeletonAtlas::pages);
}

void SkeletonData::Describe() {
    Description<SkeletonData>("Skeletal.SkeletonData")
        .Base<Object>()
        .Stored("skeleton", &SkeletonData::skeleton)
        .Stored("atlases", &SkeletonData::atlases);
}

void Describe() {
    Description<Place>("Skeletal.Place")
        .Stored("position", &Place::position)
        .Stored("angle", &Place::angle)
        .Stored("scale", &Place::scale);
    Description<AnimationEvent>("Skeletal.AnimationEvent")
        .Field("name", &AnimationEvent::name)
        .Field("text", &AnimationEvent::text)
        .Field("number", &AnimationEvent::number)
        .Field("time", &AnimationEvent::time);
    Description<Figure::Bone>("Skeletal.Bone")
        .Stored("name", &Figure::Bone::name)
        .Stored("parent", &Figure::Bone::parent)
        .Stored("rest", &Figure::Bone::rest);
    Description<Figure::Part>("Skeletal.Part")
        .Stored("picture", &Figure::Part::picture)
        .Stored("bone", &Figure::Part::bone)
        .Stored("place", &Figure::Part::place);
    Description<Figure::Move>("Skeletal.Move")
        .Stored("bone", &Figure::Move::bone)
        .Stored("x", &Figure::Move::x)
        .Stored("y", &Figure::Move::y)
        .Stored("angle", &Figure::Move::angle)
        .Stored("scaleX", &Figure::Move::scaleX)
        .Stored("scaleY", &Figure::Move::scaleY);
    Description<Figure::Clip>("Skeletal.Clip")
        .Stored("name", &Figure::Clip::name)
        .Stored("length", &Figure::Clip::length)
        .Stored("moves", &Figure::Clip::moves)
        .Stored("events", &Figure::Clip::events);
    Description<Figure>("Skeletal.Figure")
        .Stored("bones", &Figure::bones)
        .Stored("parts", &Figure::parts)
        .Stored("clips", &Figure::clips);
    Description<PicturePlaces>("Skeletal.PicturePlaces")
        .Stored("size", &PicturePlaces::size)
        .Stored("pictures", &PicturePlaces::pictures);
    Description<TrackEntry>("Skeletal.TrackEntry")
        .Variable("track", &TrackEntry::track)
        .Variable("animation", &TrackEntry::animation)
        .Variable("isLooping", &TrackEntry::isLooping)
        .Variable("time", &TrackEntry::time);
    // Member pointers carry no default arguments, so the values after Play and Queue repeat those
    // in the header and must change with them.
    Description<AnimationState>("Skeletal.AnimationState")
        .Variable("timeScale", &AnimationState::timeScale)
        .Variable("mix", &AnimationState::mix)
        .Variable("onStart", &AnimationState::onStart)
        .Variable("onEnd", &AnimationState::onEnd)
        .Variable("onEvent", &AnimationState::onEvent)
        .Method("Play", &AnimationState::Play, false)
        .Method("Queue", &AnimationState::Queue, false, 0.0f)
        .Method("Stop", &AnimationState::Stop)
        .Method("StopAll", &AnimationState::StopAll)
        .Method("GetCurrent", &AnimationState::GetCurrent);
    SkeletonAtlas::Describe();
    SkeletonData::Describe();
    lua::DescribeCallback<TrackEntryCallback>("Skeletal.AnimationState.TrackEntryCallback");
    lua::DescribeCallback<TrackEntryEventCallback>("Skeletal.AnimationState.TrackEntryEventCallback");
}

}    // namespace engine::skeletal
