#include "assets/delivery/resident/AttachAssets.h"
#include "assets/pools/attach/AnimationAttach.h"
#include "assets/pools/attach/AvatarAttach.h"
#include "assets/pools/attach/ReflectionProbeAttach.h"
#include "assets/pools/attach/TimelineAssetAttach.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/resources/Texture.h"
#include "support/AttachFixture.h"

namespace client {
namespace {

/// Tests components that need all of their assets at the same time.
class TogetherTest : public AttachFixture {
protected:
    TogetherTest() { AnimationClipPools::Instance().Initialize(); }
    ~TogetherTest() override { AnimationClipPools::Instance().OnGameStop(); }

    /// Runs frames of a tenth of a second.
    static void Pass(int count) {
        while (count-- > 0) {
            AnimationClipPools::Instance().Update();
            Wait(0.1);
        }
    }
    /// The number of assets left in a pool after memory has been short for long enough.
    template <class Pool>
    static int CountHeld(const Pool& pool) {
        UseMemory(10000);
        for (int i = 0; i < 200; ++i) {
            AnimationClipPools::Instance().Update();
            Wait(5);
        }
        UseMemory(0);
        return pool.assetCount;
    }
};

TEST_F(TogetherTest, ADoorIsHiddenUntilAllItsClipsAreThere) {
    const int open = NumberOf("clips", "open"), close = NumberOf("late", "close");
    Publish("clips", {{"open", "AnimationClip", {{"length", 1}}}});
    SceneObject& door = SceneObject::Create("Door");
    door.SetActive(false);
    auto& animation = *door.AddComponent<LegacyAnimation>();
    auto& renderer = *door.AddComponent<MeshRenderer>();
    auto& attach = *door.AddComponent<AnimationAttach>();
    attach.animations = {{.animation = &animation,
                          .defaultNameId = NumberOf("opens"),
                          .clips = {{open, NumberOf("opens")}, {close, NumberOf("closes")}, {0, 0}},
                          .renderers = {&renderer}},
                         {}};
    attach.PlayClip(animation, "closes");
    door.SetActive(true);
    EXPECT_EQ(log.Count("[AnimationAttach] Animation missing Door"), 1);
    Pass(20);
    EXPECT_TRUE(renderer.isForcedOff);
    EXPECT_FALSE(animation.IsPlaying());

    Publish("late", {{"close", "AnimationClip", {{"length", 20}}}});
    Pass(5);
    AnimationClipPools::Instance().TryCancleLoadAsset("late", "close");    // as another holder would
    Pass(20);
    EXPECT_FALSE(renderer.isForcedOff);
    EXPECT_TRUE(animation.IsPlaying());
    EXPECT_TRUE(animation.GetState("closes")->isEnabled) << "it was requested before the clips were loaded";
    attach.PlayClip(animation, "opens");
    EXPECT_TRUE(animation.GetState("opens")->isEnabled);

    DestroyNow(&door);
    EXPECT_EQ(CountHeld(AnimationClipPools::Instance().pools), 0);
}

TEST_F(TogetherTest, ProbesGetTheirCubeMapsInOneFrame) {
    SceneObject& hall = SceneObject::Create("Hall");
    hall.SetActive(false);
    auto& attach = *hall.AddComponent<ReflectionProbeAttach>();
    std::vector<ReflectionProbe*> probes;
    for (const char* bundle : {"near", "far"}) {
        probes.push_back(SceneObject::Create("Probe", &hall).AddComponent<ReflectionProbe>());
        attach.probes.push_back({probes.back(), NumberOf(bundle, "cube")});
    }
    hall.SetActive(true);
    Publish("near", {{"cube", "Texture", Json::object()}});
    Pass(20);
    EXPECT_TRUE(TexturePools::Instance().IsExistsTexture("near", "cube"));
    EXPECT_FALSE(probes[0]->cubeMap);
    Publish("far", {{"cube", "Texture", Json::object()}});
    Pass(20);
    EXPECT_TRUE(probes[0]->cubeMap && probes[1]->cubeMap);
    DestroyNow(&hall);
    EXPECT_EQ(CountHeld(TexturePools::Instance().pools), 0);
}

TEST_F(TogetherTest, ATimelineGetsAllItsClipsAndStartsAgain) {
    const int bow = NumberOf("clips", "bow"), wave = NumberOf("late", "wave");
    const Ref<Timeline> timeline = MakeAsset<Timeline>();
    const auto hero = timeline->AddTrack("hero"), upper = std::make_shared<AnimationTrack>();
    hero->slots = {{.duration = 50}, {.start = 50, .duration = 50}};
    upper->name = "upper";
    upper->slots = {{.duration = 100}};
    hero->tracks = {upper};
    const auto makeScene = [&](bool playOnAwake) -> TimelineDirector& {
        SceneObject& scene = SceneObject::Create("Arrival");
        scene.SetActive(false);
        auto& director = *SceneObject::Create("Director", &scene).AddComponent<TimelineDirector>();
        director.timeline = timeline;
        director.playOnAwake = playOnAwake;
        scene.AddComponent<TimelineAssetAttach>()->tracks = {{.trackObj = "hero", .clipAssetItems = {{bow, 1}, {wave, 0}}},
                                                             {.trackObj = "upper", .clipAssetItems = {{wave, 0}}},
                                                             {.trackObj = "hero", .clipAssetItems = {{0, 0}}},
                                                             {.trackObj = "pony", .clipAssetItems = {{bow, 0}}}};
        scene.SetActive(true);
        return director;
    };
    const auto attachOf = [](TimelineDirector& director) {
        return director.owner.GetParent()->GetComponent<TimelineAssetAttach>();
    };
    TimelineDirector &awake = makeScene(true), &asked = makeScene(false), &paused = makeScene(true);
    TimelineDirector &stopped = makeScene(false), &over = makeScene(true);
    attachOf(asked)->TryPlay();
    attachOf(stopped)->TryPlay();
    for (TimelineDirector* director : {&stopped, &over}) {
        director->Stop();
        attachOf(*director)->Withdraw();
    }
    EXPECT_FALSE(asked.IsPlaying());
    EXPECT_TRUE(asked.playOnAwake);
    paused.SetTime(20);
    paused.Pause();
    awake.SetTime(20);

    Publish("clips", {{"bow", "AnimationClip", {{"length", 1}}}});
    Pass(20);
    EXPECT_FALSE(hero->slots[1].clip) << "the other clip is missing";
    Publish("late", {{"wave", "AnimationClip", {{"length", 2}}}});
    Pass(20);
    EXPECT_EQ(hero->slots[1].clip->length, 1);
    EXPECT_EQ(hero->slots[0].clip->length, 2);
    EXPECT_EQ(upper->slots[0].clip, hero->slots[0].clip);
    EXPECT_TRUE(awake.IsPlaying() && awake.GetTime() < 20);
    EXPECT_TRUE(asked.IsPlaying());
    EXPECT_FALSE(asked.playOnAwake) << "a reused copy must not play by itself";
    EXPECT_FALSE(stopped.IsPlaying() || over.IsPlaying());
    EXPECT_TRUE(paused.IsPaused() && paused.GetTime() == 20) << "a paused director stays paused";
    attachOf(stopped)->TryPlay();
    EXPECT_TRUE(stopped.IsPlaying()) << "all clips are loaded";
    EXPECT_EQ(log.Count("[TrimelineAssetAttach] 1 ApplyAllAssets，clipAsset is null，请重新收集资源, Arrival  index:0"), 1);
    EXPECT_EQ(log.Count("[TrimelineAssetAttach] 2 ApplyAllAssets"), 1);
    std::string clips;
    for (const AttachAsset& asset : FindAttachAssets(*awake.owner.GetParent())) clips += asset.assetName + " ";
    EXPECT_EQ(clips, "bow wave ") << "preloading includes the clips";

    for (TimelineDirector* director : {&awake, &asked, &paused, &stopped, &over}) DestroyNow(director->owner.GetParent());
    EXPECT_EQ(CountHeld(AnimationClipPools::Instance().pools), 0);
}

TEST_F(TogetherTest, ASharedSkeletonGoesWithItsLastTemplate) {
    const Ref<Avatar> avatar = MakeAsset<Avatar>();
    const auto make = [&] {
        const Ref<SceneObject> figure = SceneObject::CreateTemplate("Figure");
        auto* animator = figure->AddComponent<Animator>();
        figure->AddComponent<AvatarAttach>()->avatars = {{animator, avatar}, {nullptr, nullptr}};
        figure->GetComponent<AvatarAttach>()->OnLoadTemplate();
        EXPECT_EQ(animator->avatar, avatar);
        return figure;
    };
    const Ref<SceneObject> one = make(), other = make();
    one->GetComponent<AvatarAttach>()->OnUnloadTemplate();
    EXPECT_TRUE(avatar);
    other->GetComponent<AvatarAttach>()->OnUnloadTemplate();
    EXPECT_FALSE(avatar);
    EXPECT_EQ(AvatarAttachs::GetAvatarCount(), 0);
    const Ref<Avatar> unknown = MakeAsset<Avatar>();
    AvatarAttachs::ReleaseAvatar(unknown);
    EXPECT_EQ(log.Count("BigBug!!!! avatar不存在0"), 1);

    const Ref<SceneObject> last = make();
    TemplatePools::Instance().OnGameStop();
    EXPECT_EQ(AvatarAttachs::GetAvatarCount(), 0);
}

}    // namespace
}    // namespace client
