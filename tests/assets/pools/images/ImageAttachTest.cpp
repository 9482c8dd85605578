#include "assets/pools/images/ImageAttach.h"

#include <random>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/images/ImageAttachs.h"
#include "assets/pools/images/RawImageAttach.h"
#include "assets/pools/images/SpriteAttach.h"
#include "engine/object/Scene.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/graphics/SpriteRenderer.h"
#include "support/PicturesFixture.h"
#include "support/Rounds.h"

namespace client {
namespace {

constexpr std::int32_t bytesOfPage = 96 * 96 * 4;

class ImageAttachTest : public PicturesFixture {
protected:
    static ImageAttach& AddImage(const std::string& bundle, const std::string& sprite) {
        return Add<ImageAttach, Image>({{"bundleName", bundle}, {"assetName", sprite}});
    }
    static RawImageAttach& AddRaw(const std::string& texture, const Json& more = Json::object()) {
        Json fields = {{"bundleName", "uis/raw"}, {"assetName", texture}};
        fields.update(more);
        return Add<RawImageAttach, RawImage>(fields);
    }
    /// Only the first half of a pass: the images request their sprites, but nothing is loaded.
    static void StepImages() { ImageAttachs::Update(); }
    /// Expects that all atlases are unloaded when memory is short.
    void ExpectUnloading() {
        UseMemory(1000);
        for (int i = 0; i < 600 && atlases.GetSpriteAtlasCount() > 0; ++i) {
            NextFrame(1);
            Pass();
        }
        EXPECT_EQ(atlases.GetSpriteAtlasCount(), 0);
    }
    Callback<void()> Note(const std::string& name) {
        return [this, name] { calls += name; };
    }

    std::string calls;
};

TEST_F(ImageAttachTest, AnImageIsHiddenUntilItsSpriteIsThere) {
    PublishAtlas("icons", {"sword", "shield"});
    ImageAttach &sword = AddImage("icons", "sword"), &shield = AddImage("icons", "shield"), &gone = AddImage("icons", "gone");
    EXPECT_EQ(Look(sword), "hidden");
    Pass(4);
    EXPECT_EQ(Look(sword), "sword");
    EXPECT_EQ(Look(shield), "shield");
    EXPECT_EQ(Look(gone), "hidden");
    AddImage("icnos", "sword");
    Pass(10);
    EXPECT_EQ(log.Count("不存在Sprite icons gone"), 1);
    EXPECT_EQ(log.Count("资源不在manifest中 icnos"), 1) << "the name is misspelt";
    EXPECT_EQ(atlases.GetSpriteAtlasCount(), 1);
    EXPECT_EQ(atlases.GetSpriteAtlasMemSize(), bytesOfPage);
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::UIIconSpriteAtlas), bytesOfPage);

    // A sprite from a loaded atlas is shown at once or in the next pass, and the last request counts.
    sword.LoadSprite("icons", "shield", Note("a"));
    EXPECT_EQ(Look(sword), "sword");
    Pass();
    EXPECT_EQ(Look(sword), "shield");
    EXPECT_EQ(calls, "a");
    sword.LoadSprite("icons", "gone", Note("b"));
    Pass(2);
    EXPECT_EQ(Look(sword), "hidden");
    sword.LoadSprite("icons", "sword", nullptr);
    EXPECT_EQ(Look(sword), "sword") << "at once, as the atlas is loaded";
    EXPECT_EQ(calls, "a") << "a later call replaces the callback";
    const auto size = [&] { return static_cast<RectTransform&>(sword.GetTransform()).GetSize(); };
    EXPECT_NE(size(), Vector2(8, 8));
    sword.LoadNativeSizeSpriteInId(StringPool::LuaStringToId("icons"), StringPool::LuaStringToId("shield"), nullptr);
    EXPECT_EQ(size(), Vector2(8, 8));
}

TEST_F(ImageAttachTest, ADisabledImageLoadsItsSpriteOnlyForACallback) {
    PublishAtlas("icons", {"sword", "shield"});
    ImageAttach& attach = AddImage("icons", "sword");
    Pass(4);
    attach.owner.SetActive(false);
    attach.LoadSprite("icons", "shield", Note("a"));
    Pass(2);
    EXPECT_EQ(calls, "a");
    EXPECT_EQ(Look(attach), "shield");
    // Without a callback, nothing is loaded now. But the old sprite must be released under its own name.
    attach.LoadSprite("icons", "sword", nullptr);
    Pass(2);
    attach.owner.SetActive(true);
    Pass();
    EXPECT_EQ(Look(attach), "sword");

    // A component that was never enabled holds what it has loaded, and releases it when it is destroyed.
    SceneObject& object = SceneObject::Create("sleeper");
    object.SetActive(false);
    object.AddComponent<Image>();
    object.AddComponent<ImageAttach>()->LoadSprite("icons", "shield", Note("b"));
    Pass(2);
    EXPECT_EQ(calls, "ab");
    EXPECT_EQ(Look(*object.GetComponent<Graphic>()), "shield");
    Destroy(&object);
    Destroy(&attach.owner);
    Pass();
    ExpectUnloading();
    EXPECT_EQ(atlases.GetSpriteAtlasMemSize(), 0);
    EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::UIIconSpriteAtlas), 0);
    Pass(3);
    EXPECT_EQ(Object::CountByType()["Sprite"], 0);
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

TEST_F(ImageAttachTest, ADisabledImageCancelsItsDownloadUnlessOthersWait) {
    PublishAtlas("icons", {"sword"});
    const int before = WebGLLoadUtility::totaDownloadCount;
    ImageAttach &first = AddImage("icons", "sword"), &second = AddImage("icons", "sword");
    StepImages();
    first.owner.SetActive(false);
    second.owner.SetActive(false);
    Pass(5);
    EXPECT_EQ(WebGLLoadUtility::totaDownloadCount, before);
    first.owner.SetActive(true);
    second.owner.SetActive(true);
    StepImages();
    first.owner.SetActive(false);
    Pass(5);
    EXPECT_EQ(Look(second), "sword");
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

TEST_F(ImageAttachTest, ASpriteUnloadedMeanwhileLeavesNoWhiteBox) {
    PublishAtlas("icons", {"sword"});
    PublishAtlas("others", {"axe"});
    ImageAttach& attach = AddImage("icons", "sword");
    Pass(4);
    UseMemory(1000);
    const auto waitWithoutAnswers = [&] {
        for (int i = 0; i < 600 && atlases.GetSpriteAtlasCount() > 0; ++i) {
            NextFrame(1);
            WebGLMemory::Update();
            StepImages();
            atlases.Update();
        }
        EXPECT_EQ(atlases.GetSpriteAtlasCount(), 0);
    };
    attach.LoadSprite("others", "axe", nullptr);
    EXPECT_EQ(Look(attach), "sword");
    waitWithoutAnswers();
    StepImages();
    EXPECT_EQ(Look(attach), "hidden");
    Pass(5);
    EXPECT_EQ(Look(attach), "axe");

    // Request an atlas again in the frame that has unloaded it, while other code holds its bundle.
    ASSERT_TRUE(WebGLBundleCache::GetAssetBundle("others"));
    attach.owner.SetActive(false);
    waitWithoutAnswers();
    attach.owner.SetActive(true);
    StepImages();
    atlases.Update();
    StepImages();
    EXPECT_EQ(Look(attach), "axe");
    Pass();
    EXPECT_TRUE(attach.owner.GetComponent<Image>()->GetSprite()->texture);
    WebGLBundleCache::ReleaseAssetBundle("others");
}

TEST_F(ImageAttachTest, AnAtlasIsUnloadedWhenNoImageWaitsForAMissingSprite) {
    PublishAtlas("icons", {"sword"});
    ImageAttach& attach = AddImage("icons", "sword");
    Pass(4);
    attach.LoadSprite("icons", "gone", Note("a"));
    Pass(2);
    attach.LoadSprite("", "", nullptr);
    ExpectUnloading();
}

TEST_F(ImageAttachTest, ASpriteWithoutItsAtlasTextureIsHiddenAndLogged) {
    PublishAtlas("icons", {"sword"});
    std::vector<Asset> broken = MakeAtlas({"axe"});
    broken.erase(broken.begin());
    Publish("broken", broken);
    ImageAttach& attach = AddImage("icons", "sword");
    Pass(4);
    attach.LoadSprite("broken", "axe", nullptr);
    Pass(5);
    EXPECT_EQ(Look(attach), "hidden");
    EXPECT_EQ(log.Count("不存在Sprite broken axe"), 1);
}

TEST_F(ImageAttachTest, CallbacksMayDoAnything) {
    PublishAtlas("icons", {"sword", "shield"});
    PublishAtlas("others", {"axe"});
    ImageAttach &attach = AddImage("icons", "sword"), &victim = AddImage("icons", "sword");
    attach.LoadSprite("icons", "sword", [&] {
        attach.LoadSprite("others", "axe", Note("a"));
        DestroyNow(&victim.owner);
        throw std::runtime_error("anything");
    });
    Pass(8);
    EXPECT_EQ(Look(attach), "axe");
    EXPECT_EQ(calls, "a");
    // Reuse list cells repeatedly while their pictures are being loaded.
    for (int i = 0; i < 50; ++i) {
        attach.LoadSprite(i % 2 ? "icons" : "others", i % 2 ? "shield" : "axe", i % 3 ? Note("") : nullptr);
        if (i % 5 == 0) Pass();
        if (i % 7 == 0) attach.owner.SetActive(false);
        if (i % 7 == 2) attach.owner.SetActive(true);
    }
    attach.owner.SetActive(true);
    Pass(8);
    EXPECT_EQ(Look(attach), "shield");
    EXPECT_EQ(log.Count("引用"), 0) << "all reference counts are correct";
}

TEST_F(ImageAttachTest, ARawImageShowsItsTextureAndMayCoverTheCanvas) {
    Publish("uis/raw",
            {{"sea.png", "Texture", {{"image", {{"block", 0}}}}, {PictureFile()}}, {"hill.png", "Texture", Json::object()}});
    SceneObject& screen = SceneObject::Create("screen");
    screen.AddComponent<Canvas>();
    screen.AddComponent<CanvasScaler>();
    RawImageAttach &sea = AddRaw("sea.png"), &gone = AddRaw("gone.png");
    sea.SetRenderingCallback([this](const std::string& key) { calls += key; }, "s");
    EXPECT_EQ(Look(sea), "hidden");
    Pass(5);
    EXPECT_EQ(Look(sea), "sea.png");
    EXPECT_EQ(Look(gone), "hidden");
    EXPECT_EQ(calls, "s");
    sea.owner.SetActive(false);
    sea.owner.SetActive(true);
    EXPECT_EQ(calls, "ss");
    sea.LoadTexture("uis/raw", "hill.png", Note("h"));
    Pass(3);
    EXPECT_EQ(Look(sea), "hill.png");
    EXPECT_EQ(calls, "sssh");

    const auto& canvas = static_cast<const RectTransform&>(screen.GetTransform());
    for (const auto& [anchorMin, anchorMax, pivot] : {std::tuple{Vector2(0.5f), Vector2(0.5f), Vector2(0.5f)},
                                                      {Vector2(0), Vector2(1), Vector2(0.5f)},
                                                      {Vector2(0.2f, 0), Vector2(1, 0), Vector2(1, 0)}}) {
        RawImageAttach& wide = AddRaw("sea.png", {{"isResolutionImageAdapter", true}, {"isLimitScale", true}});
        wide.owner.SetParent(&screen, false);
        auto& rect = static_cast<RectTransform&>(wide.owner.GetTransform());
        rect.SetAnchors(anchorMin, anchorMax);
        rect.SetPivot(pivot);
        rect.SetAnchoredPosition({30, -20});
        Pass(3);
        EXPECT_EQ(rect.GetSize(), Vector2(96, 96));
        EXPECT_FLOAT_EQ(rect.GetLocalScale().x, std::max(canvas.GetSize().x, canvas.GetSize().y) / 96 + 0.05f);
        for (int pictures = 0; pictures < 2; ++pictures) {
            const Vector3 middle = rect.TransformPoint(Vector3(rect.GetRect().Center(), 0));
            EXPECT_LT(glm::distance(middle, canvas.GetPosition()), 0.01f) << ToText(middle.x) << ", " << ToText(middle.y);
            wide.owner.SetActive(false);
            rect.SetLocalScale(Vector3(1));    // a tween has shown how it opens
            wide.owner.GetComponent<RawImage>()->SetTexture(Texture::Create(20, 90));
            wide.owner.SetActive(true);
        }
        EXPECT_EQ(rect.GetPivot(), pivot);
    }
}

TEST_F(ImageAttachTest, AClosedScreenDoesNotKeepItsTexturesFromGoing) {
    Publish("uis/raw", {{"sea.png", "Texture", {{"image", {{"block", 0}}}}, {PictureFile()}}});
    const int before = Object::CountByType()["Texture"];
    RawImageAttach &closed = AddRaw("sea.png"), &other = AddRaw("sea.png");
    Pass(5);
    closed.owner.SetActive(false);
    const auto waitForMemory = [&] {
        UseMemory(1000);
        for (int i = 0; i < 100; ++i) {
            NextFrame(5);
            Pass();
        }
        UseMemory(0);
    };
    waitForMemory();
    EXPECT_EQ(Look(other), "sea.png") << "a visible texture stays";
    other.owner.SetActive(false);
    waitForMemory();
    EXPECT_EQ(Object::CountByType()["Texture"], before);
    closed.owner.SetActive(true);
    EXPECT_EQ(Look(closed), "hidden");
    Pass(5);
    EXPECT_EQ(Look(closed), "sea.png");
}

/// Changes the pictures of images while their screens open and close and memory is short at times.
TEST_F(ImageAttachTest, ImagesShowAndReleaseTheRightPicturesAfterAnyCourseOfEvents) {
    const Json picture = {{"image", {{"block", 0}}}};
    for (const char* bundle : {"icons", "others"}) PublishAtlas(bundle, {"sword", "shield"});
    Publish("uis/raw", {{"sea.png", "Texture", picture, {PictureFile()}}, {"hill.png", "Texture", picture, {PictureFile()}}});
    Pass();
    const int aliveBefore = Object::CountAlive(), texturesBefore = Object::CountByType()["Texture"];
    std::mt19937 random(1);
    const auto pick = [&](std::size_t count) { return random() % count; };
    struct Shown {
        Ref<ImageAttach> image;    // null if `raw` is set
        Ref<RawImageAttach> raw;
        std::string name;
        SceneObject& Owner() const { return image ? image->owner : raw->owner; }
    };
    std::vector<Shown> all;
    const auto change = [&](Shown& shown) {
        const char* const names[][3] = {{"sword", "shield", "gone"}, {"sea.png", "hill.png", "gone"}};
        shown.name = names[shown.raw ? 1 : 0][pick(3)];
        const Callback<void()> callback = pick(2) && shown.name != "gone" ? Note("") : nullptr;
        if (shown.raw) return shown.raw->LoadTexture("uis/raw", shown.name, callback);
        shown.image->LoadSprite(pick(2) ? "icons" : "others", shown.name, callback);
    };
    const auto squeeze = [] {
        UseMemory(1000);
        for (int i = 0; i < 300; ++i) {
            NextFrame(5);
            Pass();
        }
    };
    for (int step = Rounds(3000); step > 0; --step) {
        if (all.size() < 12 && pick(4) == 0) {
            const bool isRaw = pick(2);
            change(all.emplace_back(Shown{isRaw ? nullptr : &AddImage("", ""), isRaw ? &AddRaw("") : nullptr, ""}));
        }
        if (all.empty()) continue;
        const auto shown = all.begin() + static_cast<std::ptrdiff_t>(pick(all.size()));
        const std::size_t what = pick(30);
        if (what < 10) {
            change(*shown);
        } else if (what < 20) {
            shown->Owner().SetActive(pick(2));
        } else if (what == 20) {
            Destroy(&shown->Owner());
            all.erase(shown);
        } else {
            UseMemory(pick(3) ? 0 : 1000);
            Pass();
        }
        if (step % 1000 == 0) squeeze();
        if (step % 50 != 0) continue;
        Pass(12);
        for (const Shown& each : all) {
            if (!each.Owner().IsActive()) continue;
            EXPECT_EQ(Look(*each.Owner().GetComponent<Graphic>()), each.name == "gone" ? "hidden" : each.name) << step;
        }
    }
    for (const Shown& each : all) each.Owner().SetActive(true);
    Pass(12);
    for (const Shown& each : all) each.Owner().SetActive(false);
    squeeze();
    EXPECT_EQ(Object::CountByType()["Texture"] + Object::CountByType()["Sprite"], texturesBefore) << "all screens are closed";
    for (const Shown& each : all) Destroy(&each.Owner());
    squeeze();
    EXPECT_EQ(Object::CountAlive(), aliveBefore);
    EXPECT_EQ(log.Count("BigBug") + log.Count("引用"), 0);
}

TEST_F(ImageAttachTest, SpritesOfScreensAreLoadedFirst) {
    const struct {
        const char* bundle;
        LoadPriority asked;
        bool isAtOnce;
        MemoryTag tag;
    } cases[] = {{"uis/images/parts", LoadPriority::UISprite, true, MemoryTag::Defualt},
                 {"uis/icons/aliasatlas/mainui_atlas", LoadPriority::UISprite, true, MemoryTag::Defualt},
                 {"uis/icons/food", LoadPriority::UISprite, false, MemoryTag::UIIconSpriteAtlas},
                 {"uis/images/late", LoadPriority::Low, false, MemoryTag::Defualt}};
    for (const auto& each : cases) {
        PublishAtlas(each.bundle, {"ok"}, 2);
        const auto get = [&] {
            return atlases.TryGetOrLoadSprite(each.bundle, "ok", WebGLAliasAtlas::AliasAtlasType::None, each.asked, false);
        };
        WebGLLoadUtility::DownloadAssetBundle(
            each.bundle, [](AssetBundle*, LoadResult) {}, LoadPriority::Sync);
        Pass(3);
        EXPECT_EQ(static_cast<bool>(get()), each.isAtOnce) << each.bundle;
        const int before = WebGLMemory::GetMemoryTagSize(MemoryTag::UIIconSpriteAtlas);
        for (int i = 0; i < 4 && !get(); ++i) Pass();
        EXPECT_EQ(WebGLMemory::GetMemoryTagSize(MemoryTag::UIIconSpriteAtlas) - before,
                  each.tag == MemoryTag::UIIconSpriteAtlas ? bytesOfPage : 0)
            << each.bundle;
    }
}

TEST_F(ImageAttachTest, ASpriteIsNamedByTheNumberOfItsAsset) {
    texts.Id("icons");    // gets 0, which names no asset
    const std::string record = texts.Id("icons/sword.png") + texts.Id("icons") + texts.Id("sword.png");
    PublishAtlas("icons", {"sword"});
    WebGLDatabase::ReadDataInBuffer(packs::Int32(1) + record);
    std::int32_t id = 0;
    std::memcpy(&id, record.data(), sizeof(id));
    auto& inWorld = Add<SpriteAttach, SpriteRenderer>({{"guidStrId", id}, {"useAtlas", true}});
    auto& onScreen = Add<SpriteAttach, Image>({{"guidStrId", id}, {"useAtlas", true}});
    auto* renderer = inWorld.owner.GetComponent<SpriteRenderer>();
    EXPECT_TRUE(renderer->isForcedOff);
    EXPECT_EQ(Look(onScreen), "hidden");
    for (int i = 0; i < 4; ++i) {
        Pass();
        inWorld.OnFrame();
        onScreen.OnFrame();
    }
    ASSERT_TRUE(renderer->sprite);
    EXPECT_FALSE(renderer->isForcedOff);
    EXPECT_EQ(Look(onScreen), "sword");
    EXPECT_EQ(renderer->GetBounds().extents, Vector3(0.04f, 0.04f, 0)) << "8 pixels at 100 pixels per unit";

    // Change to another sprite while the first is being loaded, while the component is disabled, and after that.
    Publish("single", {{"axe.sprite", "Sprite", Json::object()}});
    const auto load = [&](const char* bundle, const char* name, bool useAtlas) {
        onScreen.LoadSprite(StringPool::LuaStringToId(bundle), StringPool::LuaStringToId(name), useAtlas);
    };
    const auto settle = [&] {
        for (int i = 0; i < 5; ++i) {
            Pass();
            if (onScreen.IsActiveAndEnabled()) onScreen.OnFrame();
        }
    };
    load("single", "axe.sprite", false);
    load("icons", "sword", true);
    settle();
    EXPECT_EQ(Look(onScreen), "sword");
    onScreen.owner.SetActive(false);
    load("single", "axe.sprite", false);
    settle();
    onScreen.owner.SetActive(true);
    EXPECT_EQ(Look(onScreen), "hidden");
    settle();
    EXPECT_EQ(Look(onScreen), "axe.sprite");

    // Scripts may also give a sprite to a component without a number.
    auto& plain = Add<SpriteAttach, Image>({{"useAtlas", true}});
    plain.LoadSprite(StringPool::LuaStringToId("icons"), StringPool::LuaStringToId("sword"), true);
    EXPECT_EQ(Look(plain), "sword") << "at once, as the atlas is loaded";
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

}    // namespace
}    // namespace client
