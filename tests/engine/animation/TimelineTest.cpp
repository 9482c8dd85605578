#include <gmock/gmock.h>

#include "AnimationFixture.h"
#include "engine/animation/SignalReceiver.h"
#include "engine/animation/TimelineDirector.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/TreeReader.h"
#include "engine/object/Json.h"
#include "support/AllocationCounter.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Slot = AnimationTrack::Slot;

/// A director in a scene, whose tracks move the figure. One second has four frames.
class TimelineTest : public AnimationFixture {
protected:
    TimelineTest() {
        director.timeline = timeline;
        director.Stop();
    }
    ~TimelineTest() override {
        Clock::SetScale(1);
        Destroy(held);    // a test may have destroyed it already
    }

    std::shared_ptr<AnimationTrack> AddTrack(const char* name, const std::vector<Slot>& slots) {
        const std::shared_ptr<AnimationTrack> track = timeline->AddTrack(name);
        track->slots = slots;
        director.Bind(track, &figure);
        return track;
    }
    /// Starts with the next frame, which shows the first quarter of a second.
    void Play() {
        timeline->OnLoaded();
        director.Play();
    }
    /// The position of a bone in each frame.
    std::vector<float> Watch(const char* path, int frames) {
        std::vector<float> all;
        for (; frames > 0; --frames) {
            RunFrames(1);
            all.push_back(std::round(XOf(path) * 100) / 100);
        }
        return all;
    }
    void AddMark(double time, const std::string& signal, const std::function<void()>& work = {}) {
        timeline->marks.push_back({time, signal});
        receiver.signals.push_back(signal);
        receiver.GetReaction(static_cast<int>(receiver.signals.size()) - 1)->AddListener([this, signal, work] {
            heard += signal;
            if (work) work();
        });
    }

    static Ref<AnimationClip> MakeWalk(float from, float to) { return MakeClip("hips", from, to, false); }

    Ref<Timeline> timeline = MakeAsset<Timeline>();
    SceneObject& scene = SceneObject::Create("scene");
    const Ref<SceneObject> held = &scene;
    SignalReceiver& receiver = *scene.AddComponent<SignalReceiver>();
    TimelineDirector& director = *SceneObject::Create("director", &scene).AddComponent<TimelineDirector>();
    std::string heard;
};

TEST_F(TimelineTest, ATrackPlaysItsSlotsAndFillsTheGapsBetweenThem) {
    const auto track =
        AddTrack("hero", {{.clip = MakeWalk(0, 4), .start = 0.5, .duration = 1},
                          {.clip = MakeClip("hips", 8, 4), .start = 2, .duration = 0.5, .clipIn = 0.25f, .timeScale = 0.5f}});
    hips.GetTransform().SetLocalPosition({-1, 0, 0});
    struct {
        TrackGap before, after;
        std::vector<float> frames;    // until 2.75 s
    } const cases[] = {
        {TrackGap::Hold, TrackGap::Hold, {0, 0, 1, 2, 3, 4, 4, 7, 6.5, 6, 6}},
        {TrackGap::Rest, TrackGap::Rest, {-1, 0, 1, 2, 3, 4, -1, 7, 6.5, 6, -1}},
        {TrackGap::Loop, TrackGap::Loop, {3, 0, 1, 2, 3, 4, 1, 7, 6.5, 6, 6.5}},
        {TrackGap::PingPong, TrackGap::PingPong, {1, 0, 1, 2, 3, 4, 3, 7, 6.5, 6, 6.5}},
        {TrackGap::Continue, TrackGap::Continue, {0, 0, 1, 2, 3, 4, 4, 7, 6.5, 6, 5.5}},
    };
    timeline->length = 100;
    for (const auto& one : cases) {
        track->before = one.before;
        track->after = one.after;
        Play();
        EXPECT_EQ(Watch("hips", 11), one.frames) << static_cast<int>(one.before);
        director.Stop();
    }
}

TEST_F(TimelineTest, SlotsBlendWhereTheyOverlapOrHaveAFade) {
    const Ref<AnimationClip> low = MakeWalk(0, 0), high = MakeWalk(8, 8);
    const auto track = AddTrack("hero", {{.clip = low, .duration = 2}, {.clip = high, .start = 1, .duration = 2}});
    Play();
    EXPECT_THAT(Watch("hips", 9), ElementsAre(0, 0, 0, 0, 1.25, 4, 6.75, 8, 8));
    director.Stop();
    track->slots[1].mixIn = Curve::Line(0, 0, 1, 1);
    track->slots[0].mixOut = Curve::Line(0, 1, 1, 0);
    Play();
    EXPECT_THAT(Watch("hips", 8), ElementsAre(0, 0, 0, 0, 2, 4, 6, 8));
    director.Stop();
    // Without an overlap, the clip blends in over the last pose of the slot before, and blends out to the pose at rest.
    track->slots = {{.clip = high, .duration = 0.5},
                    {.clip = MakeWalk(4, 4), .start = 1, .duration = 2, .easeIn = 1, .easeOut = 0.5}};
    Play();
    EXPECT_THAT(Watch("hips", 12), ElementsAre(8, 8, 8, 8, 7.38, 6, 4.63, 4, 4, 4, 2, 0));
}

TEST_F(TimelineTest, ChildTracksOverrideTheirParentUnlessTheyAreMuted) {
    const auto body = AddTrack(
        "hero", {{.clip = MakeWalk(1, 1), .duration = 1}, {.clip = MakeClip("hips/chest", 1, 1), .start = 1, .duration = 9}});
    const auto over = std::make_shared<AnimationTrack>();
    const Ref<AnimationClip> both = MakeClip("hips", 5, 5);
    both->AddPositions("hips/chest", std::array{0.0f}, std::array{Vector3(5, 0, 0)});
    over->slots = {{.clip = both, .duration = 10}};
    over->mask = {"hips/chest"};
    body->tracks = {over};
    const auto look = [&] {
        RunFrames(1);
        return std::vector{XOf("hips"), XOf("hips/chest")};
    };
    Play();
    EXPECT_THAT(look(), ElementsAre(1, 5));
    over->isMuted = true;
    EXPECT_THAT(look(), ElementsAre(1, 0));
    over->isMuted = false;
    body->isMuted = true;
    EXPECT_THAT(look(), ElementsAre(0, 0));
}

TEST_F(TimelineTest, AnyMomentLooksTheSameWhetherItIsPlayedOrSet) {
    Ref<AnimationClip> turn = MakeAsset<AnimationClip>();
    turn->length = 0.7f;
    turn->fields.push_back(
        {"", "Transform", "localPosition", {Curve::Line(0, 1, 1, 5), Curve::Line(0, 0, 1, 0), Curve::Line(0, 0, 1, 0)}});
    turn->AddRotations("hips/chest/arm", std::array{0.0f, 0.7f}, std::array{noRotation, FromEuler({0, 170, 0})});
    turn->OnLoaded();
    const auto track =
        AddTrack("hero", {{.clip = MakeWalk(0, 4), .start = 0.3, .duration = 1.5, .easeIn = 0.3f},
                          {.clip = turn, .start = 1.4, .duration = 0.6, .position = {0, 0, 3}, .rotation = FromEuler({0, 90, 0})},
                          {.clip = MakeClip("hips", 2, 6), .start = 3, .duration = 1, .easeIn = 0.5f, .loop = SlotLoop::On}});
    track->after = TrackGap::PingPong;
    timeline->length = 5;
    figure.GetTransform().SetLocalPosition({7, 0, 0});
    const auto look = [&] {
        std::vector<float> all;
        for (const SceneObject* part : {&figure, &hips, &arm}) {
            const Vector3 position = part->GetTransform().GetLocalPosition(), angles = part->GetTransform().GetLocalEuler();
            for (int i = 0; i < 3; ++i) all.insert(all.end(), {position[i], angles[i]});
        }
        return all;
    };
    Play();
    std::vector<std::vector<float>> played;
    for (int i = 0; i < 19; ++i) {
        RunFrames(1);
        played.push_back(look());
    }
    director.Pause();
    for (int i = 18; i >= 0; i = (i + 12) % 19 == 18 ? -1 : (i + 12) % 19) {
        director.SetTime((i + 1) * 0.25);
        RunFrames(1);
        EXPECT_THAT(look(), testing::Pointwise(testing::FloatNear(1e-4f), played[i])) << i;
    }
}

TEST_F(TimelineTest, ATrackPlacesItsFigureOnlyIfItHasAnOffset) {
    Transform& place = figure.GetTransform();
    place.SetLocalPosition({7, 0, 0});
    Ref<AnimationClip> ahead = MakeAsset<AnimationClip>();
    ahead->fields.push_back(
        {"", "Transform", "localPosition", {Curve::Line(0, 0, 1, 0), Curve::Line(0, 0, 1, 0), Curve::Line(0, 1, 1, 1)}});
    ahead->OnLoaded();
    const auto track = AddTrack("hero", {{.clip = MakeWalk(0, 4), .duration = 1}, {.clip = ahead, .start = 1, .duration = 1}});
    Play();
    RunFrames(1);
    EXPECT_EQ(place.GetLocalPosition(), Vector3(7, 0, 0));
    track->position = {2, 0, 0};
    track->rotation = FromEuler({0, 90, 0});
    track->slots[0].position = {0, 0, 3};
    RunFrames(1);
    EXPECT_NEAR(glm::distance(place.GetLocalPosition(), Vector3(5, 0, 0)), 0, 1e-5)
        << "three ahead of the track's place, which looks along x";
    EXPECT_NEAR(place.GetLocalEuler().y, 90, 1e-3);
    RunFrames(3);
    EXPECT_NEAR(glm::distance(place.GetLocalPosition(), Vector3(3, 0, 0)), 0, 1e-5) << "as far ahead as the clip says";
    track->position = {};
    track->rotation = noRotation;
    RunFrames(1);
    EXPECT_EQ(place.GetLocalPosition(), Vector3(0, 0, 1)) << "now the clip alone";
    director.SetTime(0.5);
    track->slots[0].position = {};
    RunFrames(1);
    EXPECT_EQ(place.GetLocalPosition(), Vector3(7, 0, 0));
    RunFrames(3);
    EXPECT_EQ(place.GetLocalPosition(), Vector3(0, 0, 1));
    scene.SetActive(false);
    EXPECT_EQ(place.GetLocalPosition(), Vector3(7, 0, 0)) << "a scene that is hidden in the middle puts its figures back";
}

TEST_F(TimelineTest, AClipMayDisableTheDirectorThatPlaysIt) {
    SceneObject& other = SceneObject::Create("other", &scene);
    const Transform &place = figure.GetTransform(), &otherHips = SceneObject::Create("hips", &other).GetTransform();
    figure.GetTransform().SetLocalPosition({7, 0, 0});
    director.owner.SetParent(&figure);
    const Ref<AnimationClip> end = MakeWalk(0, 4);
    end->fields.push_back({"director", "", "active", {Curve::Line(0, 1, 1, 0)}});
    end->OnLoaded();
    AddTrack("hero", {{.clip = end, .duration = 1}})->position = {2, 0, 0};
    director.Bind(AddTrack("other", {{.clip = MakeWalk(0, 4), .duration = 1}}), &other);
    Play();
    RunFrames(2);
    EXPECT_EQ(place.GetLocalPosition().x, 2);
    EXPECT_EQ(otherHips.GetLocalPosition().x, 2);
    RunFrames(1);
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_EQ(place.GetLocalPosition().x, 7) << "the figure is back at its place";
    EXPECT_EQ(otherHips.GetLocalPosition().x, 2) << "those behind it are left alone";
}

TEST_F(TimelineTest, EachMarkIsReportedOnceEvenInALongFrame) {
    AddMark(0, "a");
    AddMark(0.25, "b");
    AddMark(0.5, "c", [&] { EXPECT_EQ(director.GetTime(), 0.5); });
    AddMark(3, "d");
    Play();
    RunFrames(1);
    EXPECT_EQ(heard, "ab");
    RunFrames(2);
    EXPECT_EQ(heard, "abc");
    Clock::SetStep(60);
    RunFrames(1);
    EXPECT_EQ(heard, "abcd") << "the last mark is at the very end";
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_EQ(director.GetTime(), 0);

    heard.clear();
    Clock::SetStep(0.25);
    director.SetTime(2);
    director.Play();
    RunFrames(2);
    director.SetTime(1);
    RunFrames(1);
    EXPECT_EQ(heard, "") << "setting the time passes none";
    director.SetTime(0);
    director.wrapMode = DirectorWrapMode::Loop;
    Clock::SetStep(7);
    RunFrames(1);
    EXPECT_EQ(heard, "abcdabcdabc") << "two rounds and a second";
    EXPECT_EQ(director.GetTime(), 1);
}

TEST_F(TimelineTest, AMarkMayPauseMoveOrStopTheTimeline) {
    const auto next = [&](int frames) {
        heard.clear();
        RunFrames(frames);
        return heard + " " + std::to_string(director.GetTime()).substr(0, 4);
    };
    std::function<void()> work;
    AddMark(0.5, "a", [&] { work(); });
    AddMark(0.6, "b");
    timeline->length = 10;
    Clock::SetStep(1);
    Play();
    work = [&] { director.Pause(); };
    EXPECT_EQ(next(3), "a 0.50");
    director.Resume();
    EXPECT_EQ(next(1), "b 1.50") << "what lay behind the pause is not lost";
    work = [&] { director.SetTime(5); };
    director.SetTime(0);
    EXPECT_EQ(next(1), "a 5.00");
    work = [&] { director.Stop(); };
    director.SetTime(0.1);
    EXPECT_EQ(next(2), "a 0.00");
    work = [&] { director.timeline = nullptr; };
    director.Play();
    EXPECT_EQ(next(1), "a 0.50");
    director.timeline = timeline;
    work = [&] { DestroyNow(&scene); };
    director.Stop();
    director.Play();
    heard.clear();
    RunFrames(1);
    EXPECT_EQ(heard, "a");
}

TEST_F(TimelineTest, ItEndsAsItsWrapModeSays) {
    AddTrack("hero", {{.clip = MakeWalk(0, 4), .duration = 1}});
    Play();
    EXPECT_THAT(Watch("hips", 5), ElementsAre(1, 2, 3, 4, 4)) << "it stops with the last moment";
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_EQ(director.GetTime(), 0);
    director.wrapMode = DirectorWrapMode::Hold;
    director.initialTime = 0.5;
    Play();
    EXPECT_THAT(Watch("hips", 4), ElementsAre(3, 4, 4, 4));
    EXPECT_TRUE(director.IsPlaying());
    EXPECT_EQ(director.GetTime(), director.GetDuration());
    director.Stop();
    director.wrapMode = DirectorWrapMode::Loop;
    director.initialTime = 0;
    Play();
    EXPECT_THAT(Watch("hips", 6), ElementsAre(1, 2, 3, 0, 1, 2));
    director.Pause();
    EXPECT_THAT(Watch("hips", 2), ElementsAre(2, 2));
    director.Resume();
    Clock::SetScale(0);
    EXPECT_THAT(Watch("hips", 2), ElementsAre(2, 2));
    director.timeUpdateMode = DirectorTime::Unscaled;
    EXPECT_THAT(Watch("hips", 1), ElementsAre(3));
    director.timeUpdateMode = DirectorTime::Manual;
    director.SetTime(0.25);
    EXPECT_THAT(Watch("hips", 2), ElementsAre(1, 1));

    director.SetTime(std::numeric_limits<double>::quiet_NaN());
    EXPECT_EQ(director.GetTime(), 0.25);
    director.owner.SetActive(false);
    EXPECT_FALSE(director.IsPlaying());
    director.playOnAwake = false;
    director.owner.SetActive(true);
    EXPECT_FALSE(director.IsPlaying());
    director.Resume();
    EXPECT_FALSE(director.IsPlaying()) << "it has been stopped, not paused";
}

TEST_F(TimelineTest, TheStatesOfAnAnimatorRestWhileATrackMovesItsFigure) {
    Ref<Controller> controller = MakeAsset<Controller>();
    controller->layers.emplace_back().states = {{"walk", MakeClip("hips", 10, 14)}};
    Animator& animator = AnimationFixture::Play(controller);
    EXPECT_THAT(Watch("hips", 2), ElementsAre(11, 12));
    AddTrack("hero", {{.clip = MakeClip("hips/chest", 5, 5), .duration = 1}});
    Play();
    EXPECT_THAT(Watch("hips", 2), ElementsAre(0, 0)) << "what only the states move is at rest";
    EXPECT_EQ(XOf("hips/chest"), 5);
    animator.GetSkeleton().Optimize(std::array<std::string, 1>{"chest"});
    animator.Rebind();
    figure.Find("chest")->GetTransform().SetLocalPosition({});
    EXPECT_THAT(Watch("chest", 1), ElementsAre(5)) << "it knows bones that have no objects";
    animator.GetSkeleton().Restore();
    RunFrames(1);
    EXPECT_THAT(Watch("hips", 2), ElementsAre(11, 12)) << "they go on from where they were";
    EXPECT_EQ(XOf("hips/chest"), 0);

    // A track that is bound to another figure leaves the first one alone.
    SceneObject& other = Clone(figure);
    director.Bind(timeline->tracks[0], &other);
    Play();
    EXPECT_THAT(Watch("hips", 1), ElementsAre(13));
    EXPECT_EQ(other.Find("hips/chest")->GetTransform().GetLocalPosition().x, 5);
    director.Bind(timeline->tracks[0], nullptr);
    RunFrames(1);
    EXPECT_EQ(other.Find("hips/chest")->GetTransform().GetLocalPosition().x, 0);
    Destroy(&other);
}

TEST_F(TimelineTest, AFigureMayMoveFreelyWhenItsTrackHasEnded) {
    Ref<Controller> controller = MakeAsset<Controller>();
    controller->layers.emplace_back().states = {{"walk", MakeClip("hips", 10, 14)}};
    Animator& animator = AnimationFixture::Play(controller);
    Ref<AnimationClip> lead = MakeClip("hips/chest", 5, 5);
    lead->fields.push_back(
        {"", "Transform", "localPosition", {Curve::Line(0, 0, 1, 5), Curve::Line(0, 0, 1, 0), Curve::Line(0, 0, 1, 0)}});
    lead->OnLoaded();
    AddTrack("hero", {{.clip = lead, .duration = 10}});
    for (const bool isOptimized : {false, true}) {
        if (isOptimized) animator.GetSkeleton().Optimize(std::array<std::string, 1>{"hips"});
        for (const bool isRebound : {false, true}) {
            Transform& place = figure.GetTransform();
            place.SetLocalPosition({1, 0, 0});
            Play();
            RunFrames(2);
            EXPECT_NE(place.GetLocalPosition(), Vector3(1, 0, 0));
            director.Stop();
            if (isRebound) animator.Rebind();
            RunFrames(1);
            EXPECT_EQ(place.GetLocalPosition(), Vector3(1, 0, 0));
            place.SetLocalPosition({9, 0, 0});
            RunFrames(3);
            EXPECT_EQ(place.GetLocalPosition(), Vector3(9, 0, 0)) << isOptimized << isRebound;
            EXPECT_GE(XOf("hips"), 10);
        }
    }
}

TEST_F(TimelineTest, ASteadyFrameAllocatesNothing) {
    const auto track = AddTrack(
        "hero", {{.clip = MakeWalk(0, 4), .duration = 100}, {.clip = MakeClip("hips/chest", 0, 4), .start = 1, .duration = 101}});
    track->tracks = {std::make_shared<AnimationTrack>(*track)};
    track->tracks[0]->mask = {"hips"};
    track->position = {1, 2, 3};
    Play();
    RunFrames(10);
    const int before = CountAllocations();
    RunFrames(10);
    EXPECT_EQ(CountAllocations(), before);
}

/// Reads timelines from content, which may be wrong.
class TimelineSource : public TimelineTest, protected ReferenceResolver {
protected:
    Ref<Timeline> Read(const std::string& text) {
        Ref<Timeline> read = MakeAsset<Timeline>();
        ReadFields(read.Get(), TypeOf<Timeline>(), ParseJson(text), *this);
        read->OnLoaded();
        return read;
    }

private:
    Object* FindAsset(const std::string&, const TypeInfo&) override { return nullptr; }
    std::string_view FindBytes(const Json&) override { return {}; }
    void FindInTree(const std::string&, const TypeInfo&, std::function<void(Object*)>) override {}
};

TEST_F(TimelineSource, IsRefusedWhenItsTimesMakeNoSense) {
    const auto complain = [&](const std::string& text) -> std::string {
        try {
            Read(text);
        } catch (const ContentError& error) {
            return error.what();
        }
        return "";
    };
    const auto slots = [](const std::string& text) {
        return R"({"tracks": [{"type": "AnimationTrack", "slots": [)" + text + "]}]}";
    };
    EXPECT_EQ(complain(slots(R"({"duration": 2}, {"start": 1, "duration": 2}, {"start": 2, "duration": 2})")), "");
    const std::pair<std::string, const char*> cases[] = {
        {slots("{}"), ".tracks[0].slots[0].duration: seconds expected"},
        {slots(R"({"start": -1, "duration": 2})"), ".tracks[0].slots[0].start: seconds expected"},
        {slots(R"({"duration": 2, "position": [0, 1e300, 0]})"), ".tracks[0].slots[0].position: it must be finite"},
        {slots(R"({"start": 2, "duration": 2}, {"duration": 5})"), ".tracks[0].slots[1].start: the order of time"},
        {slots(R"({"duration": 9}, {"start": 1, "duration": 5})"), ".tracks[0].slots[1]: it ends before"},
        {slots(R"({"duration": 2}, {"start": 1, "duration": 2}, {"start": 1.5, "duration": 2})"),
         "slots[2].start: three slots overlap"},
        {R"({"tracks": [null]})", ".tracks[0]: a track expected"},
        {R"({"marks": [{"time": 1, "signal": "a"}, {"time": 0}]})", ".marks[1].time: the order of time"},
        {R"({"length": -1})", ".length: seconds expected"},
    };
    for (const auto& [text, expected] : cases) EXPECT_THAT(complain(text), HasSubstr(expected)) << text;
}

TEST_F(TimelineSource, ATemplateNamesTheFiguresOfItsTracks) {
    DescribeContent();
    const Ref<SceneObject> pattern = ReadTemplate(ParseJson(R"({"children": [{"name": "Hero"}, {"name": "Pony"}], "components": [
        {"type": "TimelineDirector", "bindings": [{"track": "hero", "figure": "Hero"}, {"track": "pony", "figure": "Pony"}]}]})"),
                                                  *this);
    SceneObject& copy = Clone(*pattern);
    const auto& made = *copy.GetComponent<TimelineDirector>();
    const std::shared_ptr<AnimationTrack> hero = timeline->AddTrack("hero"), pony = timeline->AddTrack("pony");
    EXPECT_EQ(made.GetBound(*hero), copy.Find("Hero"));
    copy.GetComponent<TimelineDirector>()->Bind(pony, nullptr);
    EXPECT_EQ(made.GetBound(*pony), nullptr) << "what is said later comes first";
    Destroy(&copy);
}

}    // namespace
}    // namespace engine
