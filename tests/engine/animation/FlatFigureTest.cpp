#include <gmock/gmock.h>

#include <random>

#include "AnimationFixture.h"
#include "engine/animation/Skeletal.h"
#include "engine/base/Format.h"
#include "engine/object/ValueType.h"
#include "support/Rounds.h"

namespace engine::skeletal {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

const std::string skeleton = R"({
    "bones": [{"name": "body"}, {"name": "wing", "parent": "body", "rest": {"position": [10, 5], "angle": 10}}],
    "parts": [{"bone": "wing", "picture": "wing"}, {"bone": "body", "picture": "body"}],
    "clips": [
        {"name": "fly", "length": 1, "moves": [{"bone": "wing", "angle": [[0, 0, 90, 90], [1, 90, 90, 90]]}],
         "events": [{"time": 0.5, "name": "flap", "number": 3}]},
        {"name": "hop", "length": 0.5, "moves": [{"bone": "body", "y": [[0, 0, 40, 40], [0.5, 20, 40, 40]]}]}]})";
const std::string places = R"({"size": [64, 32], "pictures": {"body": [0, 0, 32, 32], "wing": [32, 0, 16, 16]}})";

class FlatFigureTest : public testing::Test, AnimationClasses {
protected:
    FlatFigureTest() {
        state.mix = 0;
        state.onStart = [&](const std::shared_ptr<TrackEntry>& entry) { heard.push_back("start " + entry->animation); };
        state.onEnd = [&](const std::shared_ptr<TrackEntry>& entry) { heard.push_back("end " + entry->animation); };
        state.onEvent = [&](const std::shared_ptr<TrackEntry>& entry, const AnimationEvent& event) {
            heard.push_back(Format("{0} {1} {2}", entry->animation, event.name, event.number));
        };
    }
    std::vector<std::string> Step(float seconds) {
        heard.clear();
        state.Advance(figure, seconds);
        state.InvokeCallbacks();
        return heard;
    }
    float Wing() const { return state.GetPose()[1].angle; }
    float Height() const { return state.GetPose()[0].position.y; }

    Figure figure = Figure::Read(skeleton, places);
    AnimationState state;
    std::vector<std::string> heard;
};

TEST_F(FlatFigureTest, AClipReportsItsEventsAndRestsAtItsEnd) {
    Step(0);
    EXPECT_EQ(Wing(), 10) << "at rest";
    state.Play(0, "fly");
    EXPECT_THAT(Step(0.25f), ElementsAre("start fly"));
    EXPECT_NEAR(Wing(), 22.5f, 0.1f);
    EXPECT_THAT(Step(0.25f), ElementsAre());
    EXPECT_THAT(Step(0.25f), ElementsAre("fly flap 3"));
    EXPECT_THAT(Step(1), ElementsAre("end fly"));
    EXPECT_NEAR(Wing(), 90, 0.1f);
    EXPECT_FALSE(state.Advance(figure, 1)) << "nothing moves any more";
    state.Stop(0);
    EXPECT_THAT(Step(0.1f), ElementsAre()) << "it has ended before";
    EXPECT_EQ(Wing(), 10);
}

TEST_F(FlatFigureTest, AQueuedClipStartsAtTheEndOfTheLoop) {
    state.Play(0, "fly", true);
    Step(1.25f);
    EXPECT_NEAR(Wing(), 22.5f, 0.1f);
    state.Queue(0, "hop", false, 0.1f);
    state.Queue(0, "fly");
    EXPECT_THAT(Step(0.75f), ElementsAre("fly flap 3"));
    EXPECT_THAT(Step(0.2f), ElementsAre("end fly", "start hop"));
    EXPECT_NEAR(Height(), 4, 0.1f) << "0.1 s of it";
    EXPECT_EQ(Wing(), 10);
    // One long frame reports all events in order.
    EXPECT_THAT(Step(5), ElementsAre("end hop", "start fly", "fly flap 3", "end fly"));
}

TEST_F(FlatFigureTest, ANewClipFadesInAndHigherTracksLieOverLowerOnes) {
    state.Play(0, "fly");
    Step(1);
    state.mix = 0.4f;
    state.Play(0, "hop", true);
    Step(0.1f);
    EXPECT_NEAR(Wing(), 70, 0.1f) << "a quarter of the way from 90 to 10";
    EXPECT_NEAR(Height(), 1, 0.1f);
    Step(0.3f);
    EXPECT_NEAR(Wing(), 10, 0.1f);
    state.Play(1, "fly");
    Step(0.2f);
    EXPECT_NEAR(Wing(), 14, 0.1f) << "half-way from 10 to 18";
    EXPECT_NEAR(Height(), 4, 0.1f) << "the lower track continues";
    state.Stop(1);
    Step(0.4f);
    EXPECT_NEAR(Wing(), 10, 0.1f);
}

TEST_F(FlatFigureTest, AListenerMayPlayAnotherClip) {
    state.onEnd = [&](const std::shared_ptr<TrackEntry>& entry) {
        if (entry->animation == "fly") state.Play(0, "hop");
    };
    state.Play(0, "fly");
    Step(1);
    EXPECT_EQ(state.GetCurrent(0)->animation, "hop");
    EXPECT_THAT(Step(0.1f), ElementsAre("start hop"));
    state.Play(3, "nothing like it", true);
    EXPECT_THAT(Step(0.1f), ElementsAre("start nothing like it"));
    EXPECT_EQ(state.GetCurrent(7), nullptr);
    EXPECT_THROW(state.Play(32, "fly"), std::out_of_range);
    EXPECT_THROW(state.Play(-1, "fly"), std::out_of_range);
}

TEST_F(FlatFigureTest, AListenerThatFailsKeepsNothingFromTheOthers) {
    state.onEvent = [](const std::shared_ptr<TrackEntry>&, const AnimationEvent&) { throw std::runtime_error("a bug"); };
    state.Play(0, "fly");
    EXPECT_THAT(Step(1), ElementsAre("start fly", "end fly"));
}

TEST_F(FlatFigureTest, WrongFilesSayWhatIsWrong) {
    const auto complaint = [&](const std::string& text, const std::string& other) -> std::string {
        try {
            Figure::Read(text, other);
        } catch (const ContentError& error) {
            return error.what();
        }
        return "";
    };
    const auto change = [](std::string text, const std::string& from, const std::string& to) {
        return text.replace(text.find(from), from.size(), to);
    };
    EXPECT_EQ(complaint(skeleton, places), "");
    EXPECT_THAT(complaint(change(skeleton, "\"parent\": \"body\"", "\"parent\": \"wing\""), places), HasSubstr("bones[1]"));
    EXPECT_THAT(complaint(change(skeleton, "\"name\": \"wing\"", "\"name\": \"body\""), places), HasSubstr("two bones"));
    EXPECT_THAT(complaint(change(skeleton, "\"picture\": \"wing\"", "\"picture\": \"tail\""), places), HasSubstr("tail"));
    EXPECT_THAT(complaint(change(skeleton, "\"length\": 1,", "\"length\": 0,"), places), HasSubstr("clips[0].length"));
    EXPECT_THAT(complaint(change(skeleton, "\"time\": 0.5", "\"time\": 2"), places), HasSubstr("events[0]"));
    EXPECT_THAT(complaint(change(skeleton, "[1, 90", "[1, 1e9"), places), HasSubstr("moves[0].angle"));
    EXPECT_THAT(complaint(skeleton, change(places, "[32, 0", "[52, 0")), HasSubstr("texture"));
    EXPECT_THAT(complaint("{", places), HasSubstr("parse"));
}

TEST_F(FlatFigureTest, DamagedFilesAreRefusedOrPlayed) {
    std::minstd_rand dice(11);
    const std::string letters = "0123456789-+.eE[]{}\",: \\nbody\x80";
    int played = 0;
    for (int round = Rounds(3000); round > 0; --round) {
        std::string texts[] = {skeleton, places};
        for (int i = 0; i < 3; ++i) {
            std::string& text = texts[dice() % 5 == 0];
            const std::size_t at = dice() % text.size();
            switch (dice() % 3) {
                case 0:
                    text[at] = letters[dice() % letters.size()];
                    break;
                case 1:
                    text.erase(at, 1 + dice() % 4);
                    break;
                default:
                    text.insert(at, 1 + dice() % 3, letters[dice() % letters.size()]);
            }
            if (text.empty()) text = " ";
        }
        try {
            const Figure damaged = Figure::Read(texts[0], texts[1]);
            AnimationState playing;
            for (const Figure::Clip& clip : damaged.clips) playing.Queue(static_cast<int>(dice() % 3), clip.name, dice() % 2);
            for (const float seconds : {0.0f, 0.3f, 0.9f, 100.0f}) {
                playing.Advance(damaged, seconds);
                playing.InvokeCallbacks();
                for (const Place& place : playing.GetPose()) ASSERT_FALSE(std::isnan(place.position.x + place.angle)) << texts[0];
            }
            ++played;
        } catch (const ContentError&) {
        }
    }
    EXPECT_GT(played, 0);
}

}    // namespace
}    // namespace engine::skeletal
