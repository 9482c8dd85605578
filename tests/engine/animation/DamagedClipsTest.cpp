#include "AnimationFixture.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/animation/SignalReceiver.h"
#include "engine/animation/TimelineDirector.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/object/Json.h"
#include "support/Rounds.h"

namespace engine {
namespace {

constexpr const char* clipText = R"({"length": 2, "isLooping": true, "bones": {"block": 0}, "fields": [
    {"path": "hips/chest", "component": "Transform", "field": "localScale", "curves": [1, [[0, 1, 0, 0], [1, 2, 0, 0]], 1]},
    {"path": "hips", "field": "active", "curves": [1]}], "events": [{"time": 0.5, "method": "Stop", "number": 1}]})";
constexpr const char* controllerText = R"({"parameters": [{"name": "speed", "type": "Float", "value": 1},
    {"name": "hit", "type": "Trigger"}], "layers": [{"name": "Base", "entry": "stand", "states": [
        {"name": "stand", "clip": "@clip", "speedParameter": "speed", "behaviours": [{"type": "StateBehaviour"}],
         "transitions": [{"to": "walk", "seconds": 0.5, "exitTime": 0.2, "when": [{"parameter": "speed", "is": "Greater"}]}]},
        {"name": "walk", "clip": "@clip", "speed": -2, "transitions": [{"to": "stand", "when": [{"parameter": "hit"}]}]}],
        "fromAnyState": [{"to": "walk", "when": [{"parameter": "hit"}]}]},
    {"name": "Upper", "weight": 0.5, "mask": ["hips/chest"], "states": [{"name": "wave", "clip": "@clip"}]}]})";
constexpr const char* avatarText = R"({"bones": [{"name": "hips"}, {"name": "chest", "parent": 0}, {"name": "arm", "parent": 1}],
    "rest": [{"position": [0, 1, 0]}, {"position": [0, 1, 0], "rotation": [0, 90, 0]}, {"scale": [1, 2, 1]}]})";

constexpr const char* timelineText = R"({"length": 3, "marks": [{"time": 0, "signal": "bell"}, {"time": 1.5, "signal": "bell"}],
    "tracks": [{"type": "AnimationTrack", "name": "hips", "position": [0, 0, 1], "rotation": [0, 90, 0], "after": "PingPong",
        "slots": [{"clip": "@clip", "start": 0, "duration": 1, "clipIn": 0.5, "timeScale": 2, "easeIn": 0.5},
                  {"clip": "@clip", "start": 0.5, "duration": 1, "blendIn": 0.2, "mixIn": [[0, 0, 1, 1], [1, 1, 1, 1]]},
                  {"clip": "@clip", "start": 1.5, "duration": 1, "loop": "On", "position": [0, 1, 0], "easeOut": 0.5}],
        "tracks": [{"type": "AnimationTrack", "isMuted": false, "mask": ["hips/chest"],
                    "slots": [{"clip": "@clip", "duration": 2, "mixOut": 0.5}]}]},
        {"type": "AnimationTrack", "name": "walk", "before": "Continue", "slots": [{"clip": "@clip", "duration": 1}]}]})";

/// Changes one value somewhere inside, or removes it.
void Damage(Json& value) {
    if (value.is_structured() && !value.empty() && Random::Below(10) > 0) {
        auto part = value.begin();
        std::advance(part, Random::Below(static_cast<int>(value.size())));
        if (Random::Below(20) == 0)
            value.erase(part);
        else if (value.is_array() && Random::Below(20) == 0)
            value.push_back(Json(*part));
        else
            Damage(*part);
        return;
    }
    const Json others[] = {0,
                           1,
                           -1,
                           2,
                           0.5,
                           1e38,
                           -1e38,
                           2147483647,
                           1e300,
                           true,
                           "hips",
                           "hit",
                           "walk",
                           "speed",
                           "@clip",
                           "hips/chest",
                           "hips/chest/arm",
                           "Component",
                           Json::array(),
                           nullptr};
    value = others[Random::Below(std::size(others))];
}

class DamagedClips : public AnimationFixture, protected ReferenceResolver {
protected:
    Object* FindAsset(const std::string&, const TypeInfo& type) override {
        return type.Is(TypeOf<AnimationClip>()) ? clip.Get() : nullptr;
    }
    std::string_view FindBytes(const Json&) override { return bytes; }
    void FindInTree(const std::string&, const TypeInfo&, std::function<void(Object*)>) override { throw ContentError("none"); }

    template <class T>
    Ref<T> Read(const char* text, bool isDamaged) {
        Json json = ParseJson(text);
        for (int i = isDamaged ? 1 + Random::Below(3) : 0; i > 0; --i) Damage(json);
        Ref<T> asset = MakeAsset<T>();
        ReadFields(asset.Get(), TypeOf<T>(), json, *this);
        asset->OnLoaded();
        return asset;
    }

    Ref<AnimationClip> clip;
    std::string bytes;
};

TEST_F(DamagedClips, AreRefusedOrPlayed) {
    const int count = Rounds(1000);
    const Ref<AnimationClip> sound = MakeClip("hips", 0, 4);
    sound->AddRotations("hips/chest/arm", std::array{0.0f, 0.5f, 2.0f},
                        std::array{noRotation, FromEuler({80, 0, 0}), FromEuler({0, 170, 0})});
    const std::string soundBytes = sound->EncodeBones();
    Log::SetEnabled(false);
    int played = 0;
    for (int i = 0; i < count; ++i) {
        Random::SetSeed(static_cast<unsigned>(i));
        const int damaged = i % 4;
        bytes = soundBytes;
        if (damaged == 3)
            for (int k = 1 + Random::Below(3); k > 0; --k)
                bytes[Random::Below(static_cast<int>(bytes.size()))] = static_cast<char>(Random::Below(256));
        SceneObject& copy = Clone(figure);
        try {
            clip = Read<AnimationClip>(clipText, damaged == 0);
            const Ref<Controller> controller = Read<Controller>(controllerText, damaged == 1);
            const Ref<Avatar> avatar = Read<Avatar>(avatarText, damaged == 2);
            Animator* animator = copy.AddComponent<Animator>();
            animator->controller = controller;
            animator->avatar = avatar;
            RunFrames(2);
            animator->SetTrigger("hit");
            RunFrames(3);
            LegacyAnimation* legacy = copy.AddComponent<LegacyAnimation>();
            legacy->AddClip(clip, "clip");
            legacy->Play("clip");
            animator->GetSkeleton().Optimize({});
            RunFrames(2);
            animator->GetSkeleton().Restore();
            RunFrames(1);
            ++played;
        } catch (const std::runtime_error&) {
        }
        DestroyNow(&copy);
        FinishDestroys();
    }
    Log::SetEnabled(true);
    EXPECT_GT(played, count / 10);
    EXPECT_LT(played, count);
}

using DamagedTimelines = DamagedClips;

TEST_F(DamagedTimelines, AreRefusedOrPlayed) {
    const int count = Rounds(1000);
    clip = MakeClip("hips", 0, 4);
    Log::SetEnabled(false);
    int played = 0;
    for (int i = 0; i < count; ++i) {
        Random::SetSeed(static_cast<unsigned>(i));
        SceneObject& scene = SceneObject::Create("scene");
        SceneObject& copy = Clone(figure, &scene);
        if (i % 2 == 0) copy.AddComponent<Animator>();
        scene.AddComponent<SignalReceiver>()->signals = {"bell"};
        try {
            const Ref<Timeline> timeline = Read<Timeline>(timelineText, true);
            TimelineDirector& director = *scene.AddComponent<TimelineDirector>();
            director.timeline = timeline;
            director.wrapMode = static_cast<DirectorWrapMode>(i % 3);
            for (const auto& track : timeline->tracks) director.Bind(track, &copy);
            RunFrames(3);
            director.SetTime(Random::Below(30) * 0.1);
            RunFrames(2);
            director.SetTime(1e5);
            RunFrames(2);
            ++played;
        } catch (const std::runtime_error&) {
        }
        DestroyNow(&scene);
        FinishDestroys();
    }
    Log::SetEnabled(true);
    EXPECT_GT(played, count / 10);
    EXPECT_LT(played, count);
}

}    // namespace
}    // namespace engine
