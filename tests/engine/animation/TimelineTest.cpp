#include "AnimationFixture.h"
#include "engine/animation/SignalReceiver.h"
#include "engine/animation/TimelineDirector.h"
#include "engine/object/Json.h"

namespace engine {
namespace {

using Slot = AnimationTrack::Slot;

/// A second lasts four frames.
class TimelineTest : public AnimationTest {
protected:
    AnimationTrack& AddTrack(const char* name, SceneObject& moved) {
        const std::shared_ptr<AnimationTrack> track = timeline->AddTrack(name);
        director.Bind(track, &moved);
        return *track;
    }
    /// A director starts with the next frame: that one shows a quarter of a second.
    void Play() {
        timeline->OnLoaded();
        director.Play();
    }
    void Hear(const std::string& signal, const std::function<void()>& work) {
        receiver.signals.push_back(signal);
        receiver.GetReaction(static_cast<int>(receiver.signals.size()) - 1)->AddListener(work);
    }
    std::vector<float> XsOf(const char* path, int frames) {
        std::vector<float> all;
        for (; frames > 0; --frames) {
            RunFrames(1);
            all.push_back(std::round(XOf(path) * 100) / 100);
        }
        return all;
    }

    Ref<Timeline> timeline = MakeAsset<Timeline>();
    SceneObject& scene = SceneObject::Create("scene");
    SignalReceiver& receiver = *scene.AddComponent<SignalReceiver>();
    TimelineDirector& director = Make();
    ~TimelineTest() override { Destroy(&scene); }

private:
    TimelineDirector& Make() {
        TimelineDirector& made = *SceneObject::Create("director", &scene).AddComponent<TimelineDirector>();
        made.timeline = timeline;
        made.Stop();
        return made;
    }
};

TEST_F(TimelineTest, ATrackPlaysItsSlotsAndHoldsBetweenThem) {
    Slot walk{.clip = MakeClip("hips", 0, 4), .start = 0.5, .duration = 1};
    Slot back{.clip = MakeClip("hips", 8, 4), .start = 2, .duration = 0.5, .clipIn = 0.25f, .timeScale = 0.5f};
    AddTrack("hero", figure).slots = {walk, back};
    Play();
    EXPECT_EQ(XsOf("hips", 10), (std::vector<float>{0, 0, 1, 2, 3, 4, 4, 7, 6.5, 6}));
}

}    // namespace
}    // namespace engine
