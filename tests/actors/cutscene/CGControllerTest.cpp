#include "actors/cutscene/CGController.h"

#include <gmock/gmock.h>

#include <functional>
#include <limits>
#include <random>

#include "actors/animation/Constraints.h"
#include "actors/bones/BindBones.h"
#include "actors/cutscene/AttachTransform.h"
#include "actors/cutscene/CGAttachCamera.h"
#include "actors/cutscene/CGCameraFog.h"
#include "actors/cutscene/CGNext.h"
#include "actors/mounts/AttachObject.h"
#include "engine/animation/Animator.h"
#include "engine/animation/SignalReceiver.h"
#include "engine/base/Clock.h"
#include "engine/graphics/components/LodGroup.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/object/FrameCalls.h"
#include "script/DescribeAll.h"
#include "support/CapturedLog.h"
#include "support/Frames.h"
#include "support/Rounds.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A scene of two seconds: "MainRoleActTrack" moves the bone "arm" of its figure from x = 0 to x = 20, and a gull moves at the
/// same time.
class CGControllerTest : public testing::Test {
protected:
    static void SetUpTestSuite() { DescribeAll(); }
    CGControllerTest() {
        Clock::SetStep(0.25);
        director.playOnAwake = false;
        director.timeline = MakeTimeline(20);
        receiver.signals = {"bell", "gate"};
        director.Bind(Track("MainRoleActTrack"), &dummy);
        director.Bind(Track("gull"), &gull);
        scene.SetActive(true);
        control.SetPlayEndCallback([this](int state) { ends.push_back(state); });
    }
    ~CGControllerTest() override {
        for (const Ref<SceneObject>& object : objects) Destroy(object);
        FinishDestroys();
        Clock::SetStep(0);
    }

    static Ref<AnimationClip> MakeClip(float to) {
        Ref<AnimationClip> clip = MakeAsset<AnimationClip>();
        clip->length = 2;
        clip->AddPositions("arm", std::array{0.0f, 2.0f}, std::array{Vector3(), Vector3(to, 0, 0)});
        return clip;
    }
    static AnimationTrack::Slot MakeSlot(const Ref<AnimationClip>& clip) {
        AnimationTrack::Slot slot;
        slot.clip = clip;
        slot.duration = 2;
        return slot;
    }
    static Ref<Timeline> MakeTimeline(float to) {
        Ref<Timeline> timeline = MakeAsset<Timeline>();
        for (const char* name : {"MainRoleActTrack", "gull"}) timeline->AddTrack(name)->slots = {MakeSlot(MakeClip(to))};
        timeline->marks = {{1, "gate"}};
        timeline->OnLoaded();
        return timeline;
    }
    static SceneObject& MakeFigure(const char* name) {
        SceneObject& figure = SceneObject::Create(name);
        SceneObject::Create("arm", &figure);
        figure.AddComponent<Animator>();
        return figure;
    }
    std::shared_ptr<AnimationTrack> Track(const char* name) const { return director.timeline->FindTrack(name); }

    static float ArmOf(SceneObject& figure) { return figure.Find("arm")->GetTransform().GetLocalPosition().x; }
    static SceneObject& MakeScene() {
        SceneObject& object = SceneObject::Create("scene");
        object.SetActive(false);    // until it is complete, like a template
        return object;
    }

    SceneObject& scene = MakeScene();
    SignalReceiver& receiver = *scene.AddComponent<SignalReceiver>();
    CGController& control = *scene.AddComponent<CGController>();
    TimelineDirector& director = *SceneObject::Create("director", &scene).AddComponent<TimelineDirector>();
    SceneObject& stand = SceneObject::Create("stand");
    SceneObject &hero = MakeFigure("hero"), &dummy = MakeFigure("dummy"), &gull = MakeFigure("gull");
    const std::vector<Ref<SceneObject>> objects{&scene, &stand, &hero, &dummy, &gull};    // some tests destroy them
    std::vector<int> ends;
};

TEST_F(CGControllerTest, AnAddedFigureIsRestoredHoweverTheSceneEnds) {
    AttachTransform& place = *dummy.AddComponent<AttachTransform>();
    place.target = &stand.GetTransform();
    place.offset = {0, 1, 0};
    stand.GetTransform().SetPosition({5, 0, 5});
    AttachTransform& effect = *SceneObject::Create("sparks", &scene).AddComponent<AttachTransform>();
    effect.target = &dummy.Find("arm")->GetTransform();
    control.roleEffcts = {&effect, nullptr};
    LodGroup& details = *hero.AddComponent<LodGroup>();
    auto& coarse = *SceneObject::Create("body_LOD1", &hero).AddComponent<SkinnedMeshRenderer>();
    auto& fine = *SceneObject::Create("body", &hero).AddComponent<SkinnedMeshRenderer>();
    hero.GetTransform().SetLocalPosition({1, 2, 3});

    const std::pair<const char*, std::function<void()>> endings[] = {
        {"by itself", [&] { RunFrames(9); }},
        {"skipped", [&] { control.Skip(); }},
        {"stopped", [&] { control.Stop(); }},
        {"skipped in a pause", [&] { control.Pause(), RunFrames(2), control.Skip(); }},
        {"stopped in a pause", [&] { control.Pause(), RunFrames(2), control.Stop(); }},
        {"after a pause", [&] { control.Pause(), RunFrames(20), control.Resume(), RunFrames(9); }},
    };
    for (const auto& [name, end] : endings) {
        SCOPED_TRACE(name);
        ends.clear();
        dummy.SetActive(true);
        director.Bind(Track("MainRoleActTrack"), &dummy);
        control.SetPlayEndCallback([this](int state) { ends.push_back(state); });
        ASSERT_TRUE(control.AddActor(&hero, "MainRoleActTrack"));
        ASSERT_TRUE(control.AddActor(&hero, "MainRoleActTrack")) << "adding it twice makes no difference";
        EXPECT_FALSE(dummy.IsActive());
        EXPECT_FALSE(details.IsEnabled() || coarse.IsEnabled());
        EXPECT_TRUE(fine.IsEnabled());
        EXPECT_EQ(effect.target, &hero.Find("arm")->GetTransform());
        control.Play();
        RunFrames(4);
        EXPECT_EQ(hero.GetTransform().GetPosition(), Vector3(5, 1, 5));
        EXPECT_FLOAT_EQ(ArmOf(hero), 10);
        EXPECT_FLOAT_EQ(control.GetCurDirectorTime(), 1);

        end();
        const bool isReported = std::string_view(name).find("stopped") == std::string_view::npos;
        EXPECT_EQ(ends, isReported ? std::vector{0} : std::vector<int>());
        control.Stop();    // as scripts do when they put the scene away
        RunFrames(2);
        EXPECT_EQ(hero.GetTransform().GetLocalPosition(), Vector3(1, 2, 3));
        EXPECT_EQ(ArmOf(hero), 0);
        EXPECT_TRUE(hero.GetComponent<Animator>()->IsEnabled() && gull.GetComponent<Animator>()->IsEnabled());
        EXPECT_FALSE(hero.GetComponent<AttachTransform>());
        EXPECT_TRUE(details.IsEnabled() && coarse.IsEnabled());
    }
}

TEST_F(CGControllerTest, AFigureMayLeaveTheSceneEarly) {
    AttachTransform& effect = *SceneObject::Create("sparks", &scene).AddComponent<AttachTransform>();
    effect.target = &dummy.Find("arm")->GetTransform();
    control.roleEffcts = {&effect};
    SceneObject& face = MakeFigure("face");
    face.SetParent(&hero, false);
    const std::function<void()> endings[] = {[&] { RunFrames(9); }, [&] { control.Skip(); }, [&] { control.Stop(); }};
    for (std::size_t i = 0; i < std::size(endings); ++i) {
        SCOPED_TRACE(i);
        hero.GetTransform().SetLocalPosition({1, 2, 3});
        control.AddActor(&hero, "MainRoleActTrack");
        control.AddFaceAndHair(&face, nullptr, "MainRoleActTrack");
        control.SetActorOffset("MainRoleActTrack", {0, 0, 7});
        control.Play();
        RunFrames(2);
        if (i > 0) control.Pause();
        EXPECT_EQ(effect.target, &hero.Find("arm")->GetTransform());
        CGController::RemoveFromScenes(hero);
        EXPECT_FALSE(effect.target) << "it must not follow him into the pool";
        EXPECT_EQ(hero.GetTransform().GetLocalPosition(), Vector3(1, 2, 3));
        EXPECT_TRUE(hero.GetComponent<Animator>()->IsEnabled() && face.GetComponent<Animator>()->IsEnabled());
        control.Resume();
        hero.GetTransform().SetLocalPosition({4, 5, 6});
        hero.SetActive(false);
        RunFrames(2);
        EXPECT_FLOAT_EQ(ArmOf(gull), 10);
        endings[i]();
        RunFrames(1);
        control.Stop();
        EXPECT_EQ(hero.GetTransform().GetLocalPosition(), Vector3(4, 5, 6)) << "it belongs to somebody else now";
        EXPECT_EQ(ArmOf(hero) + ArmOf(face), 0);
        EXPECT_FALSE(hero.IsActive());
        hero.SetActive(true);
    }
}

TEST_F(CGControllerTest, ARiderWhoDismountsDuringTheSceneStandsOnTheGroundAfterwards) {
    ActorAttachment& seat = *hero.AddComponent<ActorAttachment>();
    stand.GetTransform().SetPosition({0, 1, 0});
    seat.AddMount(&stand);
    RunFrames(1);
    EXPECT_EQ(hero.GetTransform().GetLocalPosition(), Vector3(0, 1, 0));
    control.AddActor(&hero, "MainRoleActTrack");
    control.Play();
    RunFrames(2);
    seat.RemoveMount();
    RunFrames(9);
    EXPECT_THAT(ends, ElementsAre(0));
    EXPECT_EQ(hero.GetTransform().GetLocalPosition(), Vector3());
}

TEST_F(CGControllerTest, FaceAndHairMoveAsTheBodyDoes) {
    SceneObject &face = MakeFigure("face"), &hair = MakeFigure("hair");
    // If the track has child tracks, the last one that is not muted is used.
    const std::shared_ptr<AnimationTrack> body = Track("MainRoleActTrack");
    for (const float to : {40.0f, 60.0f}) {
        const auto child = std::make_shared<AnimationTrack>();
        child->slots = {MakeSlot(MakeClip(to))};
        child->isMuted = to == 60;
        body->tracks.push_back(child);
    }
    const Ref<AnimationClip> late = std::exchange(body->tracks[0]->slots[0].clip, {});
    control.AddActor(&hero, "MainRoleActTrack");
    control.AddFaceAndHair(&face, &hair, "MainRoleActTrack");
    control.Play();
    RunFrames(1);
    EXPECT_EQ(ArmOf(face), 0) << "the clip is still on its way";
    body->tracks[0]->slots[0].clip = late;
    director.Stop();    // as `TimelineAssetAttach` does when the clip is loaded
    director.Play();

    const auto expectStep = [&](int frames, float x) {
        for (; frames > 0; --frames) {
            RunFrames(1);
            EXPECT_EQ(ArmOf(face), ArmOf(hero));
            EXPECT_EQ(ArmOf(hair), ArmOf(hero));
        }
        EXPECT_FLOAT_EQ(ArmOf(hero), x);
    };
    expectStep(2, 10);
    control.Pause();
    expectStep(5, 10);
    control.Resume();
    expectStep(1, 15);
    director.SetTime(1.5);
    expectStep(1, 35);
    expectStep(5, 0);
    EXPECT_THAT(ends, ElementsAre(0));

    // Another face for the same track replaces the first one.
    SceneObject& mask = MakeFigure("mask");
    control.AddFaceAndHair(&mask, nullptr, "MainRoleActTrack");
    control.Play();
    RunFrames(4);
    EXPECT_FLOAT_EQ(ArmOf(mask), 20);
    EXPECT_EQ(ArmOf(face), 0);
    control.SwitchToTimeLine(-1, 0);
    RunFrames(1);
    EXPECT_FALSE(scene.Find("scene_face_hair"));
    for (SceneObject* object : {&face, &hair, &mask}) DestroyNow(object);
}

TEST_F(CGControllerTest, FaceAndHairKeepTheirPlaceAtTheBody) {
    SceneObject &face = MakeFigure("face"), &hair = MakeFigure("hair");
    face.SetParent(&hero, false);
    hair.AddComponent<AttachTransform>()->target = &hero.GetTransform();
    hair.SetActive(false);    // until its mesh is loaded
    control.AddActor(&hero, "MainRoleActTrack");
    control.SetActorOffset("MainRoleActTrack", {0, 0, 7});
    control.AddFaceAndHair(&face, &hair, "MainRoleActTrack");
    hair.SetActive(true);
    FrameCalls::RunAnimation();
    EXPECT_EQ(ArmOf(face), 0) << "the body does not move yet";
    control.Play();
    RunFrames(4);
    EXPECT_FLOAT_EQ(ArmOf(face), 10);
    for (const SceneObject* part : {&face, &hair}) EXPECT_EQ(part->GetTransform().GetPosition(), Vector3(0, 0, 7)) << part->name;
    RunFrames(6);
    EXPECT_THAT(ends, ElementsAre(0));
    EXPECT_EQ(ArmOf(face), 0);
    EXPECT_TRUE(hair.IsActive() && hair.GetComponent<AttachTransform>());
    DestroyNow(&hair);
}

TEST_F(CGControllerTest, ObjectsHeldByAFigureNeverLagBehind) {
    dummy.AddComponent<AttachTransform>()->target = &stand.GetTransform();
    AttachTransform& sparks = *SceneObject::Create("sparks", &scene).AddComponent<AttachTransform>();
    sparks.target = &hero.Find("arm")->GetTransform();
    hero.Find("arm")->AddComponent<AttachTransform>();    // has no target
    const Ref<SceneObject> sword = &SceneObject::Create("sword");
    sword->AddComponent<AttachObject>()->SetAttached(&hero.Find("arm")->GetTransform());
    SceneObject& shine = SceneObject::Create("shine", &scene);
    shine.AddComponent<FollowConstraint>()->target = &sword->GetTransform();
    control.AddActor(&hero, "MainRoleActTrack");    // last, so that the hero becomes a follower after all others
    control.Play();
    for (int i = 1; i < 4; ++i) {
        stand.GetTransform().SetPosition({0, 0, i});
        RunFrames(1);
        const Vector3 hand = hero.Find("arm")->GetTransform().GetPosition();
        EXPECT_EQ(hand, Vector3(2.5f * static_cast<float>(i), 0, i));
        for (SceneObject* held : {&sparks.owner, sword.Get(), &shine})
            EXPECT_EQ(held->GetTransform().GetPosition(), hand) << held->name;
    }
    Destroy(sword);
}

TEST_F(CGControllerTest, TracksCanBeMutedMovedAndUnbound) {
    const auto child = std::make_shared<AnimationTrack>();
    child->name = "gull";
    child->slots = {MakeSlot(MakeClip(60))};
    Track("MainRoleActTrack")->tracks = {child};
    control.AddActor(&hero, "MainRoleActTrack");
    control.SetActorOffset("MainRoleActTrack", {0, 0, 7});
    control.SetActorRotation("MainRoleActTrack", {0, 90, 0});
    control.SetTrackMute("gull", true);
    control.Play();
    RunFrames(4);
    EXPECT_FLOAT_EQ(ArmOf(hero), 10);
    EXPECT_EQ(ArmOf(gull), 0);
    EXPECT_EQ(hero.GetTransform().GetLocalPosition(), Vector3(0, 0, 7));
    EXPECT_NEAR(hero.GetTransform().GetEuler().y, 90, 1e-3f);
    control.SetTrackMute("gull", false);
    RunFrames(1);
    EXPECT_FLOAT_EQ(ArmOf(hero), 37.5f);
    EXPECT_FLOAT_EQ(ArmOf(gull), 12.5f);

    control.ClearGenericBinding("gull");
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_FALSE(director.GetBound(*Track("gull")));
    director.Stop();
    RunFrames(2);
    EXPECT_THAT(ends, IsEmpty()) << "the end of this run is not reported";
}

TEST_F(CGControllerTest, ASceneThatHoldsItsEndReportsItUntilTheTimelineChanges) {
    control.timelineAssets = {MakeTimeline(40)};
    control.SwitchToTimeLine(-1, 0);
    int rings = 0;
    control.AddSignalCallBack(1, [&] { rings += 100; });
    control.AddSignalCallBack(1, [&] { ++rings; });    // replaces the first one
    control.Play();
    RunFrames(8);
    EXPECT_THAT(ends, IsEmpty());
    RunFrames(3);
    EXPECT_THAT(ends, ElementsAre(1, 1, 1));
    EXPECT_EQ(rings, 1);

    control.SwitchToTimeLine(7, 0);    // does not exist
    EXPECT_EQ(director.GetTime(), 2);
    control.SwitchToTimeLine(0, 2);
    control.RemoveSignalCallBack(1);
    ends.clear();
    ASSERT_TRUE(control.AddActor(&hero, "MainRoleActTrack"));
    RunFrames(4);
    EXPECT_FLOAT_EQ(ArmOf(hero), 20);
    RunFrames(5);
    EXPECT_THAT(ends, ElementsAre(0));
    EXPECT_EQ(rings, 1);
}

TEST_F(CGControllerTest, ASkippedDirectorPlaysOnAndReportsNothingMore) {
    control.AddActor(&hero, "MainRoleActTrack");
    control.Play();
    RunFrames(2);
    control.Skip();
    EXPECT_THAT(ends, ElementsAre(0));
    EXPECT_TRUE(director.IsPlaying());
    RunFrames(10);
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_THAT(ends, ElementsAre(0));
}

TEST_F(CGControllerTest, AStoppedSceneDoesNotEndTheNextOneWhileItIsPrepared) {
    LodGroup& details = *hero.AddComponent<LodGroup>();
    const auto prepare = [&] {
        control.AddActor(&hero, "MainRoleActTrack");
        control.SetPlayEndCallback([this](int state) { ends.push_back(state); });
    };
    const std::pair<const char*, std::function<void()>> endings[] = {
        {"stopped", [&] { control.Stop(), prepare(); }},
        {"skipped", [&] { control.SetPlayEndCallback([&](int) { prepare(); }), control.Pause(), control.Skip(); }},
        {"stopped while it holds",
         [&] {
             control.SwitchToTimeLine(-1, 0);
             control.SetPlayEndCallback([&](int) { control.Stop(), prepare(); });
             RunFrames(9);
         }},
    };
    for (const auto& [name, end] : endings) {
        control.Play();
        RunFrames(2);
        end();
        RunFrames(3);
        EXPECT_THAT(ends, IsEmpty()) << name;
        EXPECT_FALSE(details.IsEnabled()) << name;
    }
}

TEST_F(CGControllerTest, ASceneThatIsPlayedAgainStartsAtThePositionsOfItsTemplate) {
    stand.GetTransform().SetPosition({5, 0, 5});
    dummy.AddComponent<AttachTransform>()->target = &stand.GetTransform();
    // A clip that moves the figure itself, and is loaded late.
    Ref<AnimationClip> lead = MakeAsset<AnimationClip>();
    lead->length = 2;
    lead->fields.push_back(
        {"", "Transform", "localPosition", {Curve::Line(0, 0, 1, 1), Curve::Line(0, 0, 1, 0), Curve::Line(0, 0, 1, 0)}});
    lead->OnLoaded();
    Track("MainRoleActTrack")->slots = {MakeSlot(lead)};
    AttachTransform& effect = *SceneObject::Create("sparks", &scene).AddComponent<AttachTransform>();
    effect.target = &dummy.Find("arm")->GetTransform();
    control.roleEffcts = {&effect};
    for (SceneObject* actor : {&hero, &gull, &hero}) {
        actor->GetTransform().SetPosition({1, 2, 3});
        control.AddActor(actor, "MainRoleActTrack");
        EXPECT_EQ(effect.target, &actor->Find("arm")->GetTransform());
        RunFrames(3);
        control.Play();
        RunFrames(4);
        EXPECT_EQ(actor->GetTransform().GetPosition(), Vector3(5, 0, 5));
        RunFrames(6);
        EXPECT_EQ(actor->GetTransform().GetPosition(), Vector3(1, 2, 3));
        EXPECT_TRUE(hero.IsActive()) << "a figure of an earlier run is not hidden";
        if (actor == &gull) DestroyNow(actor);
    }
}

TEST_F(CGControllerTest, TheEndCallbackMayStartTheNextSceneOrDestroyThisOne) {
    stand.GetTransform().SetPosition({5, 0, 5});
    dummy.AddComponent<AttachTransform>()->target = &stand.GetTransform();
    const auto enter = [&] {
        director.Bind(Track("MainRoleActTrack"), &dummy);
        return control.AddActor(&hero, "MainRoleActTrack");
    };
    enter();
    control.SetPlayEndCallback([&](int) {
        ends.push_back(1);
        EXPECT_TRUE(enter());
        control.SetPlayEndCallback([&](int) {
            ends.push_back(2);
            DestroyNow(&scene);
        });
        control.Play();
    });
    control.Play();
    RunFrames(9);
    EXPECT_THAT(ends, ElementsAre(1));
    EXPECT_EQ(hero.GetTransform().GetPosition(), Vector3(5, 0, 5));
    RunFrames(9);
    EXPECT_THAT(ends, ElementsAre(1, 2));
}

TEST_F(CGControllerTest, MissingObjectsDoNotAffectTheOthers) {
    EXPECT_FALSE(control.AddActor(nullptr, "gull"));
    EXPECT_FALSE(control.AddActor(&hero, "nobody"));
    control.AddFaceAndHair(&hero, nullptr, "nobody");
    control.SwitchToTimeLine(std::numeric_limits<int>::max(), -5);
    for (const int index : {-1, 2, std::numeric_limits<int>::max()}) {
        control.AddSignalCallBack(index, [] {});
        control.RemoveSignalCallBack(index);
    }
    control.SetCameraActive(true);
    const float none = std::numeric_limits<float>::quiet_NaN();
    control.SetActorOffset("MainRoleActTrack", {none, 0, 0});
    control.SetActorRotation("MainRoleActTrack", {none, 0, 0});
    EXPECT_NO_THROW(director.timeline->OnLoaded()) << "other scenes use this timeline, too";

    // First the figure is destroyed in the middle of the scene, then the director.
    control.AddActor(&hero, "MainRoleActTrack");
    control.Play();
    RunFrames(2);
    DestroyNow(&hero);
    RunFrames(2);
    EXPECT_FLOAT_EQ(ArmOf(gull), 10);
    control.Pause();
    DestroyNow(&director);
    control.Resume();
    control.Play();
    RunFrames(1);
    control.Skip();
    EXPECT_THAT(ends, ElementsAre(0));
    EXPECT_TRUE(gull.GetComponent<Animator>()->IsEnabled());
}

TEST_F(CGControllerTest, AfterAnyCourseOfEventsFiguresAreBackAtTheirPlaces) {
    std::mt19937 random(1);
    const auto below = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    std::vector<Ref<SceneObject>> figures(4);    // two bodies, two parts (faces or hair)
    const auto placeOf = [](std::size_t i) { return Vector3(i, 1, 2); };
    const auto body = [&] { return figures[random() % 2].Get(); };
    const auto part = [&] { return figures[2 + random() % 2].Get(); };
    const auto track = [&] { return below(2) == 0 ? "MainRoleActTrack" : "gull"; };
    control.timelineAssets = {MakeTimeline(40), nullptr};
    const Ref<Timeline> own = director.timeline;
    dummy.AddComponent<AttachTransform>()->target = &stand.GetTransform();
    const std::function<void()> events[] = {
        [&] { control.AddActor(body(), track()); },
        [&] { control.AddActor(body(), track()); },
        [&] { control.AddFaceAndHair(part(), part(), "MainRoleActTrack"); },
        [&] { control.SwitchToTimeLine(below(4) - 1, below(4)); },
        [&] { control.SetActorOffset(track(), Vector3(below(3), 0, 5)); },
        [&] { control.SetActorRotation(track(), Vector3(0, 90 * below(4), 0)); },
        [&] { control.SetTrackMute(track(), below(2) == 0); },
        [&] { control.ClearGenericBinding(track()); },
        [&] { control.Play(); },
        [&] { control.Play(); },
        [&] { control.Pause(); },
        [&] { control.Resume(); },
        [&] { director.SetTime(below(5) * 0.5); },
        [&] { DestroyNow(figures[random() % 4]); },
        [&] {
            if (SceneObject* figure = figures[random() % 4].Get()) CGController::RemoveFromScenes(*figure);
        },
        [&] { RunFrames(9); },
    };
    for (int round = 0; round < Rounds(300); ++round) {
        std::string course = "Events: ";
        control.SwitchToTimeLine(-1, below(3));    // removes the faces of the last round
        for (const Ref<Timeline>& timeline : {own, control.timelineAssets[0]}) {
            director.Bind(timeline->FindTrack("MainRoleActTrack"), &dummy);
            director.Bind(timeline->FindTrack("gull"), &gull);
        }
        for (std::size_t i = 0; i < figures.size(); ++i) {
            if (!figures[i]) figures[i] = &MakeFigure("figure");
            figures[i]->GetTransform().SetLocalPosition(placeOf(i));
        }
        bool isOver = false;    // ends the round, because a replay would need its figures added again
        control.SetPlayEndCallback([&](int state) { isOver |= state == 0; });
        for (int step = below(12); step >= 0 && !isOver; --step) {
            const int event = below(static_cast<int>(std::size(events))), frames = below(4);
            course += std::to_string(event) + ", " + std::to_string(frames) + " frames; ";
            events[event]();
            RunFrames(frames);
        }
        if (below(2) == 0) {
            control.Skip();
            RunFrames(below(4));    // the director may play on
        }
        control.Stop();
        RunFrames(1);
        for (std::size_t i = 0; i < figures.size(); ++i) {
            if (!figures[i]) continue;
            SCOPED_TRACE(course + "in round " + std::to_string(round));
            ASSERT_EQ(figures[i]->GetTransform().GetLocalPosition(), placeOf(i)) << i;
            ASSERT_TRUE(figures[i]->IsActive() && figures[i]->GetComponent<Animator>()->IsEnabled()) << i;
            ASSERT_FALSE(figures[i]->GetComponent<AttachTransform>()) << i;
        }
    }
    for (const Ref<SceneObject>& figure : figures) Destroy(figure);
}

TEST_F(CGControllerTest, OneDirectorFollowsAnother) {
    TimelineDirector& second = *SceneObject::Create("second", &scene).AddComponent<TimelineDirector>();
    second.Stop();
    second.timeline = MakeTimeline(40);
    CGNext& chain = *scene.AddComponent<CGNext>();
    chain.current = &director;
    chain.next = &second;
    director.wrapMode = DirectorWrapMode::Hold;
    director.Play();
    CapturedLog log;
    RunFrames(8);
    EXPECT_FALSE(second.IsPlaying());
    RunFrames(1);
    EXPECT_TRUE(second.IsPlaying());
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_THAT(log.Take(), ElementsAre("Play: second"));
    DestroyNow(&second.owner);
    director.Play();
    RunFrames(10);
    EXPECT_TRUE(director.IsPlaying()) << "there is no next timeline";
}

TEST_F(CGControllerTest, ACameraFollowsAnotherOneAndRestoresItsOwnView) {
    const Ref<Camera> game = stand.AddComponent<Camera>();
    game->fieldOfView = 35;
    stand.GetTransform().SetPosition({0, 0, 10});
    stand.GetTransform().SetEuler({0, 90, 0});
    SceneObject& object = SceneObject::Create("camera", &scene);
    const Ref<Camera> own = object.AddComponent<Camera>();
    own->fieldOfView = 50;
    CGAttachCamera& attach = *object.AddComponent<CGAttachCamera>();
    attach.SetTarget(&stand.GetTransform());
    attach.offset = {0, 0, 1};
    RunFrames(1);
    EXPECT_LT(glm::distance(object.GetTransform().GetPosition(), {1, 0, 10}), 1e-5f);
    EXPECT_EQ(own->fieldOfView, 35);
    attach.SetEnabled(false);
    EXPECT_EQ(own->fieldOfView, 50);
    EXPECT_FALSE(attach.GetTarget());

    // With only a focus, the camera keeps its position and turns smoothly.
    attach.SetEnabled(true);
    attach.offset = {};
    attach.SetFocus(&hero.GetTransform());
    hero.GetTransform().SetPosition({1, 0, 20});
    RunFrames(1);
    EXPECT_NEAR(object.GetTransform().GetEuler().y, 90 * (1 - 0.125f), 0.01f);
    hero.GetTransform().SetPosition(object.GetTransform().GetPosition());
    RunFrames(1);
    EXPECT_NEAR(object.GetTransform().GetEuler().y, 90 * (1 - 0.125f), 0.01f);
    // It also turns to a focus that is straight behind it.
    object.GetTransform().SetEuler({});
    hero.GetTransform().SetPosition(object.GetTransform().GetPosition() - Vector3(0, 0, 5));
    RunFrames(1);
    EXPECT_NEAR(object.GetTransform().GetEuler().y, 180 * 0.125f, 0.01f);
}

TEST_F(CGControllerTest, TheFogOfASceneEndsWithIt) {
    RenderSettings& settings = RenderSettings::Current();
    settings.fogMode = FogMode::Exponential;
    const RenderSettings before = settings;
    CGCameraFog& fog = *SceneObject::Create("camera", &scene).AddComponent<CGCameraFog>();
    fog.SetEnabled(false);
    fog.color = {1, 0, 0, 1};
    fog.end = 30;
    fog.SetEnabled(true);
    EXPECT_EQ(settings.fogColor, fog.color);
    EXPECT_EQ(settings.fogMode, FogMode::Linear);
    EXPECT_EQ(settings.fogEnd, 30);
    scene.SetActive(false);
    EXPECT_EQ(settings.fogColor, before.fogColor);
    EXPECT_EQ(settings.fogMode, FogMode::Exponential);
    EXPECT_EQ(settings.fogStart, before.fogStart);
    EXPECT_EQ(settings.fogEnd, before.fogEnd);
    settings.fogMode = FogMode::Linear;
    // Another map changes the fog meanwhile.
    scene.SetActive(true);
    settings.fogEnd = 77;
    scene.SetActive(false);
    EXPECT_EQ(settings.fogColor, before.fogColor);
    EXPECT_EQ(settings.fogEnd, 77);
    // The next map may have the same values as the cutscene.
    scene.SetActive(true);
    settings = {.fogColor = fog.color, .fogEnd = fog.end};
    scene.SetActive(false);
    EXPECT_EQ(settings.fogColor, fog.color);
    EXPECT_EQ(settings.fogEnd, 30);
    settings = before;
    settings.fogMode = FogMode::Linear;
    settings.fogEnd = 77;
    // The next scene's fog is enabled before this one's is disabled.
    scene.SetActive(true);
    SceneObject& next = SceneObject::Create("next");
    next.AddComponent<CGCameraFog>()->SetEnabled(false);
    next.GetComponent<CGCameraFog>()->end = 40;
    next.GetComponent<CGCameraFog>()->SetEnabled(true);
    scene.SetActive(false);
    EXPECT_EQ(settings.fogEnd, 40);
    DestroyNow(&next);
    EXPECT_EQ(settings.fogColor, before.fogColor);
    EXPECT_EQ(settings.fogEnd, 77);
    settings = before;
    settings.fogMode = FogMode::Linear;
}

}    // namespace
}    // namespace client
