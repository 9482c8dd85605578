/*
 * Keeps one bundle on a loopback server that refuses requests at first, and checks that components
 * recover from the outage by themselves. The fixture publishes the bundle, keeps its bytes for the
 * server and deletes the local copy. Each test sets up its components while requests fail, counts
 * refusals to see that retries stay rare, then clears isRefusing and runs frames until everything
 * is loaded. The test and the server's handler share the bytes and two atomics.
 */
#include <atomic>

#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/pools/attach/ActorAnimControllerSetting.h"
#include "assets/pools/attach/ShapeMeshAttach.h"
#include "assets/pools/attach/SkeletonDataAttach.h"
#include "assets/pools/images/ImageAttach.h"
#include "assets/pools/images/ImageAttachs.h"
#include "assets/pools/images/RawImageAttach.h"
#include "assets/pools/images/RawImageAttachs.h"
#include "assets/pools/images/SpriteAttach.h"
#include "assets/pools/materials/MaterialPools.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "engine/base/Clock.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/web/Web.h"
#include "support/AttachFixture.h"
#include "support/LoopbackServer.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

/// Tests all components that load assets by themselves. Their assets are in one bundle, which is only on the server.
class OutageTest : public AttachFixture {
protected:
    OutageTest() {
        AnimationClipPools::Instance().Initialize();
        SkeletonDataAssetPools::Instance().Initialize();
        SpritePools::Instance().Initialize();
        SpriteAtlasPools::Instance().Initialize();
        MaterialPools::Instance().Initialize();
        WebGLUpdateUrl::Init(server.Url(""), "", nullptr);
        // The atlas places the sprite "sword" on page 0, which is sea.png, so showing "sword"
        // needs both assets.
        Publish("things", {{"rock", "Mesh", Json::object()},
                           {"sea.png", "Texture", Json::object()},
                           {"bow", "AnimationClip", {{"length", 3}}},
                           {"axe", "Sprite", Json::object()},
                           {"fire.template"},
                           {"images_atlas.atlas",
                            "SpriteAtlas",
                            {{"pages", {"@sea.png"}}, {"sprites", {{{"name", "sword"}, {"page", 0}, {"rect", {0, 0, 8, 8}}}}}}},
                           {"bird", "Skeletal.SkeletonData", Json::object()}});
        // The server exists already, but its handler reads these bytes only once isRefusing is
        // false, so they must not change after that.
        file = ReadFile(data / "things_m").value();
        std::filesystem::remove(data / "things_m");
    }
    ~OutageTest() override {
        ImageAttachs::OnGameStop();
        RawImageAttachs::OnGameStop();
        AnimationClipPools::Instance().OnGameStop();
        SkeletonDataAssetPools::Instance().OnGameStop();
        SpritePools::Instance().OnGameStop();
        SpriteAtlasPools::Instance().OnGameStop();
        MaterialPools::Instance().OnGameStop();
    }

    // Steps by hand what the constructor initializes; a pool added there needs a line here and in
    // the destructor too.
    static void Frame() {
        WebGLLoadCache::Update();
        ImageAttachs::Update();
        RawImageAttachs::Update();
        AnimationClipPools::Instance().Update();
        SkeletonDataAssetPools::Instance().Update();
        SpritePools::Instance().Update();
        SpriteAtlasPools::Instance().Update();
        MaterialPools::Instance().Update();
        // Smaller steps while a request is open let less time go by before its answer; idle
        // stretches take fewer frames.
        Wait(Web::CountOpen() > 0 ? 0.1 : 0.5);
    }
    template <class T>
    static T& Add() {
        return *SceneObject::Create("Thing").AddComponent<T>();
    }

    std::string file;
    std::atomic<bool> isRefusing = true;
    std::atomic<int> refusedCount = 0;
    // Declared last because the handler uses the three members above: they exist before the server
    // and outlive it.
    LoopbackServer server{[this](const Exchange& exchange) {
        if (isRefusing) ++refusedCount;
        isRefusing ? exchange.Answer(503, "not now") : exchange.Answer(200, file);
        return true;
    }};
};

TEST_F(OutageTest, AssetsStillNeededAreLoadedOnceTheServerAnswers) {
    const int rock = NumberOf("things", "rock"), sea = NumberOf("things", "sea.png"), axe = NumberOf("things", "axe");

    auto& renderer = Add<MeshRenderer>();
    auto& filter = *renderer.owner.AddComponent<MeshFilter>();
    // The attach is added and filled while its object is inactive, so that it comes on with its
    // list already set. The shape, the sprite and the copies in the second test follow the same
    // order.
    renderer.owner.SetActive(false);
    renderer.owner.AddComponent<MeshAttach>()->meshs = {{&renderer, rock}};
    renderer.owner.SetActive(true);

    auto& leaves = Add<ParticleSystem>();
    leaves.owner.SetActive(false);
    leaves.owner.AddComponent<ShapeMeshAttach>()->meshs = {{&leaves, rock}};
    leaves.owner.SetActive(true);

    auto& bird = Add<skeletal::SkeletonGraphic>();
    bird.owner.AddComponent<SkeletonDataAttach>()->SetAsset("things", "bird");

    auto& single = Add<Image>();
    single.owner.SetActive(false);
    auto* sprite = single.owner.AddComponent<SpriteAttach>();
    ReadFields(sprite, TypeOf<SpriteAttach>(), {{"guidStrId", axe}}, NoReferences());
    single.owner.SetActive(true);

    auto& image = Add<Image>();
    image.owner.AddComponent<ImageAttach>()->LoadSprite("things", "sword", nullptr);
    auto& raw = Add<RawImage>();
    raw.owner.AddComponent<RawImageAttach>()->LoadTexture("things", "sea.png", nullptr);

    const auto setting = MakeAsset<ActorAnimControllerSetting>();
    const auto placeholder = MakeAsset<AnimationClip>();
    setting->sourceController = MakeAsset<AnimatorOverrides>();
    setting->overrideClipItems = {{placeholder, "things", "bow", 3}};
    setting->IncRef();
    setting->TryActiveClip(placeholder);

    const Ref<Material> material = Material::Create(nullptr);
    const MaterialAttach::PropertyItem texture{NumberOf("_MainTex"), sea, 0};
    MaterialPools::Instance().TryGetMatAssets(material, std::make_shared<std::vector<MaterialAttach::PropertyItem>>(1, texture),
                                              LoadPriority::Normal, false, MemoryTag::Defualt);

    // Names what has not arrived yet: an empty string means success, and a failed wait prints the
    // components still without their asset.
    const auto missing = [&] {
        const std::pair<const char*, bool> all[] = {{"mesh", bool(filter.mesh)},
                                                    {"shape", bool(leaves.shape.mesh)},
                                                    {"figure", bool(bird.GetData())},
                                                    {"sprite", bool(single.GetSprite())},
                                                    {"image", bool(image.GetSprite())},
                                                    {"raw image", bool(raw.GetTexture())},
                                                    {"clip", setting->IsActiveClip(placeholder)},
                                                    {"material", MaterialPools::Instance().IsMatAssetLoaded(material)}};
        std::string names;
        for (const auto& [name, isThere] : all)
            if (!isThere) names += std::string(name) + " ";
        return names;
    };
    // Frame does not step the setting, so its check for the loaded clip is driven here.
    const auto frame = [&] {
        Frame();
        setting->TryUpdateCheckClipLoad();
    };
    constexpr int poolCount = 6;
    // Eight consumers wait, but the message comes once for each pool, so six are expected. With
    // the sixth, every pool has failed once before the counting starts.
    const auto countGivenUp = [&] { return log.Count("[WebGLAssetPools] UpdateDownloading 下载失败 things 30"); };
    ASSERT_TRUE(WaitUntil([&] { return countGivenUp() == poolCount; }, frame));

    // Requests continue, but each pool sends only one a minute, with 16 attempts.
    const std::size_t messageCount = log.Messages().size();
    const int before = refusedCount;
    constexpr int minutes = 10, attempts = 16;
    const float end = Clock::RealTime() + minutes * 60;
    ASSERT_TRUE(WaitUntil([&] { return Clock::RealTime() > end; }, frame));
    // At least 10 / 2 * 16 = 80 refusals show that retries go on. The upper limit uses whole
    // division: 10 * 5 / 4 = 12, plus 1 makes 13 rounds, times 16 attempts and 6 pools is 1248.
    EXPECT_GE(refusedCount - before, minutes / 2 * attempts);    // game time passes while an answer is on its way
    EXPECT_LE(refusedCount - before, (minutes * 5 / 4 + 1) * attempts * poolCount);
    EXPECT_EQ(log.Messages().size(), messageCount) << "further failures are not logged";

    // The test asks for nothing again, so what arrives now comes from retries.
    isRefusing = false;
    EXPECT_TRUE(WaitUntil([&] { return missing().empty(); }, frame)) << missing();
    setting->DecRef();
}

// Twenty effects are requested at once and forty meshes one after another, all during the outage.
// Copies must share their attempts: twenty effects trying separately would cause 20 * 16 = 320
// refusals in one round.
TEST_F(OutageTest, ManyCopiesOfAMissingEffectOrMeshRequestItTogether) {
    constexpr int copies = 20, attempts = 16, pools = 2;
    const int things = NumberOf("things"), fire = NumberOf("Fire"), rock = NumberOf("things", "rock");
    std::vector<SceneObjectAttach*> torches;
    for (int i = 0; i < copies; ++i) {
        SceneObject& torch = SceneObject::Create("Torch");
        torch.SetActive(false);
        torches.push_back(torch.AddComponent<SceneObjectAttach>());
        torches.back()->bundleNameStrId = things;
        torches.back()->assetNameStrId = fire;
        torch.SetActive(true);
    }
    std::vector<MeshAttach*> rocks;
    // ASSERT_TRUE needs a function that returns nothing, and its failure leaves only this lambda,
    // not the test.
    const auto run = [&](int seconds) {
        const float end = Clock::RealTime() + seconds;
        ASSERT_TRUE(WaitUntil([&] { return Clock::RealTime() > end; }, Frame));
    };
    // Spreads twenty new rocks over the time: one every 6 seconds for 120, one every 3 for 60. The
    // division is whole, so the seconds should be a multiple of copies.
    const auto runWhileRocksCome = [&](int seconds) {
        for (int i = 0; i < copies; ++i) {
            SceneObject& owner = SceneObject::Create("Rock");
            owner.SetActive(false);
            rocks.push_back(owner.AddComponent<MeshAttach>());
            rocks.back()->meshs = {{owner.AddComponent<MeshRenderer>(), rock}};
            owner.SetActive(true);
            run(seconds / copies);
        }
    };
    runWhileRocksCome(120);
    const int before = refusedCount;
    runWhileRocksCome(60);
    // The limit is 3 * 16 * 2 = 96, or three rounds for each of two pools. Twenty rocks arrive in
    // this minute, and if each began its own round they would exceed it.
    EXPECT_LE(refusedCount - before, 3 * attempts * pools) << "in the third minute";
    isRefusing = false;
    EXPECT_TRUE(WaitUntil([&] { return std::ranges::all_of(torches, &SceneObjectAttach::AttachIsLoaded); }, Frame));
    // This covers the rocks of both runs, so those that joined a request late must load too.
    EXPECT_TRUE(WaitUntil([&] { return std::ranges::all_of(rocks, &MeshAttach::IsCanRendering); }, Frame));
}

}    // namespace
}    // namespace client
