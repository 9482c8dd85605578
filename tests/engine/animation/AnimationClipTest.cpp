#include <gmock/gmock.h>

#include "AnimationFixture.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/graphics/components/Light.h"
#include "engine/object/Json.h"
#include "support/CapturedLog.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class AnimationClipTest : public AnimationFixture {
protected:
    static Ref<AnimationClip> Read(const char* text) {
        Ref<AnimationClip> clip = MakeAsset<AnimationClip>();
        ReadFields(clip.Get(), TypeOf<AnimationClip>(), ParseJson(text), NoReferences());
        clip->OnLoaded();
        return clip;
    }
    LegacyAnimation& PlayLegacy(const Ref<AnimationClip>& clip) {
        LegacyAnimation* player = figure.AddComponent<LegacyAnimation>();
        player->AddClip(clip, "clip");
        player->Play("clip");
        return *player;
    }
};

TEST_F(AnimationClipTest, BonesGoStraightFromKeyToKeyAndTurnTheShortWay) {
    Ref<AnimationClip> clip = MakeAsset<AnimationClip>();
    clip->AddPositions("hips", std::array{1.0f, 2.0f, 4.0f}, std::array{Vector3(0, 0, 0), Vector3(4, 0, 0), Vector3(8, 2, 0)});
    clip->AddRotations("hips/chest", std::array{0.0f, 1.0f}, std::array{FromEuler({0, 350, 0}), FromEuler({0, 10, 0})});
    clip->AddScales("hips/chest", std::array{0.0f, 1.0f}, std::array{Vector3(1), Vector3(2)}, true);
    clip->AddPositions("hips/tail", std::array{0.0f}, std::array{Vector3(9)});
    const Ref<AnimationClip> copy = MakeAsset<AnimationClip>();
    ASSERT_TRUE(copy->DecodeBones(clip->EncodeBones()));
    const Ref<Avatar> avatar = Avatar::Of(figure);
    const auto sample = [&](float seconds) {
        std::vector<BonePose> pose = avatar->GetRest();
        copy->Sample(*avatar, seconds, pose);
        return pose;
    };
    EXPECT_EQ(sample(0)[0].position, Vector3(0, 0, 0));
    EXPECT_EQ(sample(1.5f)[0].position, Vector3(2, 0, 0));
    EXPECT_EQ(sample(3)[0].position, Vector3(6, 1, 0));
    EXPECT_EQ(sample(9)[0].position, Vector3(8, 2, 0));
    EXPECT_NEAR(Angle(sample(0.5f)[1].rotation, noRotation), 0, 0.01f);
    EXPECT_EQ(sample(0.9f)[1].scale, Vector3(1)) << "in steps";
    EXPECT_EQ(sample(1)[1].scale, Vector3(2));
    for (std::size_t size = 0; size < clip->EncodeBones().size(); size += 3)
        EXPECT_FALSE(copy->DecodeBones(clip->EncodeBones().substr(0, size))) << size;
}

TEST_F(AnimationClipTest, FieldsOfComponentsMoveWithTheirSetters) {
    Light* light = arm.AddComponent<Light>();
    PlayLegacy(Read(R"({"length": 1, "fields": [
        {"path": "hips/chest/arm", "component": "Light", "field": "color", "curves": [1, [[0, 0, 1, 1], [1, 1, 1, 1]], 0, 1]},
        {"path": "hips/chest/arm", "component": "Light", "field": "enabled", "curves": [[[0, 1, 0, 0], [0.5, 0, 0, 0]]]},
        {"path": "hips", "component": "Transform", "field": "localRotation", "curves": [0, [[0, 0, 90, 90], [1, 90, 90, 90]], 0]},
        {"path": "hips/chest", "field": "active", "curves": [[[0.75, 1, 0, 0], [1, 0, 0, 0]]]},
        {"path": "tail", "field": "active", "curves": [1]}]})"));
    RunFrames(1);
    EXPECT_EQ(light->color, (Color{1, 0.25f, 0, 1}));
    EXPECT_TRUE(light->IsEnabled());
    EXPECT_NEAR(hips.GetTransform().GetEuler().y, 22.5f, 0.01f);
    RunFrames(2);
    EXPECT_FALSE(light->IsEnabled());
    EXPECT_TRUE(chest.IsActive());
    RunFrames(1);
    EXPECT_FALSE(chest.IsActive());
}

TEST_F(AnimationClipTest, AWrongFieldOfAClipIsReportedWithItsPlace) {
    const std::pair<const char*, const char*> wrong[] = {
        {R"({"fields": [{"component": "Lihgt", "field": "color", "curves": [1]}]})", "fields[0]"},
        {R"({"fields": [{"component": "Light", "field": "colour", "curves": [1]}]})", "colour"},
        {R"({"fields": [{"component": "Light", "field": "color", "curves": [1]}]})", "fields[0].curves: 4 expected"},
        {R"({"fields": [{"field": "layer", "curves": [1]}]})", "\"active\" expected"},
        {R"({"events": [{"time": 2, "method": "a"}, {"time": 1, "method": "b"}]})", "events[1].time"},
        {R"({"length": -1})", ".length"},
    };
    for (const auto& [text, place] : wrong) {
        try {
            Read(text);
            ADD_FAILURE() << text;
        } catch (const ContentError& error) {
            EXPECT_THAT(error.what(), HasSubstr(place));
        }
    }
}

/// Records the steps that a clip reports.
class Walker final : public Component {
public:
    static void Describe() { Description<Walker>("Walker").Base<Component>().Method("Step", &Walker::Step); }
    void Step(int foot) { steps.push_back(foot); }
    std::vector<int> steps;
};

TEST_F(AnimationClipTest, EventsCallDescribedMethodsOnceALoop) {
    Walker::Describe();
    Walker* walker = figure.AddComponent<Walker>();
    CapturedLog log;
    LegacyAnimation& player = PlayLegacy(Read(R"({"length": 1, "isLooping": true, "events": [
        {"time": 0, "method": "Step", "number": 1}, {"time": 0.3, "method": "Fly"}, {"time": 0.9, "method": "Step", "number": 2}]})"));
    RunFrames(1);
    EXPECT_THAT(walker->steps, ElementsAre(1));
    RunFrames(7);
    EXPECT_THAT(walker->steps, ElementsAre(1, 2, 1, 2));
    player.GetState("clip")->speed = 8;
    RunFrames(1);
    EXPECT_THAT(walker->steps, ElementsAre(1, 2, 1, 2, 1, 1, 2, 2)) << "two loops in one frame";
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("calls Fly")));
}

TEST_F(AnimationClipTest, AnEventAtTheEndOfAClipIsCalled) {
    Walker::Describe();
    const Walker* walker = figure.AddComponent<Walker>();
    const Ref<AnimationClip> clip = Read(R"({"length": 0.5, "events": [{"time": 0.5, "method": "Step", "number": 1}]})");
    PlayLegacy(clip);
    RunFrames(4);
    EXPECT_THAT(walker->steps, ElementsAre(1));

    const Ref<Controller> controller = MakeAsset<Controller>();
    Controller::Layer& layer = controller->layers.emplace_back();
    layer.states = {{"hit", clip}, {"stand"}};
    layer.states[0].transitions = {{"stand", 0, 1}};
    Play(controller);
    RunFrames(4);
    EXPECT_THAT(walker->steps, ElementsAre(1, 1));
}

TEST_F(AnimationClipTest, ALoopingClipKeepsItsSpeedAfterDays) {
    LegacyAnimation& player = PlayLegacy(MakeClip("hips", 0, 64));
    Clock::SetStep(1.0 / 64);
    player.GetState("clip")->time = 1e6;
    RunFrames(32);
    EXPECT_EQ(XOf("hips"), 32);
}

TEST_F(AnimationClipTest, ALegacyPlayerPlaysItsDefaultClipAndOthersByName) {
    LegacyAnimation* player = figure.AddComponent<LegacyAnimation>();
    player->clip = MakeClip("hips", 0, 4, false);
    player->AddClip(MakeClip("hips/chest", 8, 8), "open");
    EXPECT_FALSE(player->Play("close"));
    player->SetEnabled(false);
    player->SetEnabled(true);
    EXPECT_TRUE(player->IsPlaying());
    RunFrames(5);
    EXPECT_EQ(XOf("hips"), 4);
    EXPECT_FALSE(player->IsPlaying()) << "it is over";
    hips.GetTransform().SetLocalPosition({1, 0, 0});
    player->Play("open");
    RunFrames(1);
    EXPECT_EQ(XOf("hips/chest"), 8);
    EXPECT_EQ(XOf("hips"), 1) << "the other clip has nothing to say any more";
    player->Stop();
    EXPECT_EQ(player->GetStates().size(), 2u);
    player->AddClip(MakeClip("hips", 6, 6), player->clip->name);
    player->Play(player->clip->name);
    RunFrames(1);
    EXPECT_EQ(XOf("hips"), 6) << "it has taken the name of the default one";
}

}    // namespace
}    // namespace engine
