#include "assets/pools/images/UILods.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/images/ImageAttach.h"
#include "assets/pools/images/ImageAttachs.h"
#include "assets/pools/images/RawImageAttach.h"
#include "assets/pools/images/RawImageAttachs.h"
#include "assets/pools/images/UIMinLods.h"
#include "engine/content/BundleWriter.h"
#include "support/PicturesFixture.h"
#include "support/Rounds.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

class UILodsTest : public PicturesFixture {
protected:
    UILodsTest() { WebGLUpdateUrl::SetCurUpdateUrl("http://127.0.0.1:1"); }
    ~UILodsTest() override { UIMinLods::OnGameStop(); }

    /// Publishes a pack with one bundle: a small atlas for "uis/NAME", and the texture "NAME.png". Without `isThere`, the pack is
    /// only listed and can't be loaded.
    void PublishPack(const std::string& name, bool isThere = true) {
        const std::string bundle = "uis/lods/" + name;
        if (isThere) {
            BundleWriter writer(bundle);
            std::vector<Asset> assets = MakeAtlas({"ok"});
            assets.push_back({name + ".png", "Texture", {{"image", {{"block", 0}}}}, {PictureFile()}});
            for (const Asset& asset : assets) writer.Add(asset.name, asset.type, asset.record, asset.blocks);
            WriteFile(data / (PackName(name) + "_m"), packs::Compressed(packs::BundlePackBody({{bundle, writer.Write()}})));
        }
        packTable +=
            packs::Text16(PackName(name)) + packs::Text16("m") + packs::Int32(100) + packs::Int32(1) + packs::Text16(bundle);
        WebGLLzmaBundles::ReadUILodLzmaInfoInBuffer(packs::Int32(++packCount) + packTable);
    }
    static std::string PackName(const std::string& name) { return "lzmas/" + name + "_brotli"; }

    std::int32_t IdOf(const std::string& text) {
        std::int32_t id = 0;
        std::memcpy(&id, texts.Id(text).data(), sizeof(id));
        StringPool::ReadDataInBuffer(texts.Section());
        return id;
    }
    /// Lists packs that the template must wait for.
    void Need(const std::string& name, const std::vector<std::string>& packs) {
        UILodsSetting::TemplateItem item{IdOf("uis/screens"), IdOf(name), {}};
        for (const std::string& pack : packs) item.packageStrIdList.push_back(IdOf(PackName(pack)));
        setting->templates.push_back(item);
    }
    static bool AskFor(const std::string& name, LoadPriority priority = LoadPriority::High) {
        return static_cast<bool>(TemplatePools::Instance().TryGetOrLoadTemplate("uis/screens", name, priority, false));
    }
    static bool PassUntil(const std::function<bool()>& isTrue) {
        return static_cast<bool>(WaitUntil(isTrue, [] { Pass(); }));
    }

    Ref<UILodsSetting> setting = MakeAsset<UILodsSetting>();
    std::string packTable;
    int packCount = 0;
};

TEST_F(UILodsTest, AScreenWaitsForItsSmallPicturesAndShowsThemFirst) {
    PublishPack("shop");
    PublishPack("gone", false);
    Publish("uis/screens", {{"shop"}, {"again"}, {"gone"}, {"plain"}});
    Need("shop", {"shop"});
    Need("again", {"shop"});
    Need("gone", {"gone"});
    setting->isUse = true;
    UILods::Initialize(setting);

    EXPECT_FALSE(AskFor("shop"));
    EXPECT_TRUE(UILods::IsNeedLoadTemplateLod("uis/screens", "shop"));
    EXPECT_FALSE(UILods::IsNeedLoadTemplateLod("uis/screens", "plain"));
    EXPECT_FALSE(UILods::IsTemplateLodLoadComplete("uis/screens", "shop"));
    ASSERT_TRUE(PassUntil([] { return AskFor("shop"); }));
    EXPECT_TRUE(UILods::IsTemplateLodLoadComplete("uis/screens", "shop"));
    ASSERT_TRUE(PassUntil([] { return AskFor("again"); }));
    ASSERT_TRUE(PassUntil([] { return AskFor("gone"); })) << "it opens without them, as they can't be loaded";
    EXPECT_EQ(log.Count("RequestGetLzma Fail"), 1);

    // The full atlas and texture are still being loaded.
    auto& image = Add<ImageAttach, Image>({{"bundleName", "uis/shop"}, {"assetName", "ok"}});
    auto& lacking = Add<ImageAttach, Image>({{"bundleName", "uis/shop"}, {"assetName", "more"}});
    auto& raw = Add<RawImageAttach, RawImage>({{"bundleName", "uis/raw"}, {"assetName", "shop.png"}});
    EXPECT_EQ(Look(image), "hidden");
    PublishAtlas("uis/shop", {"ok", "more"});
    Publish("uis/raw", {{"shop.png", "Texture", Json::object()}});
    ImageAttachs::Update();
    RawImageAttachs::Update();
    const Ref<Sprite> coarse = image.owner.GetComponent<Image>()->GetSprite();
    ASSERT_TRUE(coarse);
    EXPECT_EQ(coarse, UILods::TryGetLodSprite("uis/shop", "ok"));
    EXPECT_EQ(Look(image), "ok");
    EXPECT_EQ(Look(lacking), "hidden");
    EXPECT_EQ(Look(raw), "shop.png");
    EXPECT_EQ(UILods::totalTextureCount, 2) << "the atlas texture is counted once, with its first sprite";
    ASSERT_TRUE(PassUntil([&] { return image.owner.GetComponent<Image>()->GetSprite() != coarse; }));
    EXPECT_EQ(Look(image), "ok");
    EXPECT_EQ(Look(lacking), "more");
    EXPECT_EQ(raw.owner.GetComponent<RawImage>()->GetTexture()->GetWidth(), 0) << "the full texture";

    UILods::OnGameStop();
    EXPECT_EQ(UILods::totalTextureSize, 0);
    EXPECT_FALSE(UILods::TryGetLodSprite("uis/shop", "ok"));
}

TEST_F(UILodsTest, BackgroundPacksComeOneAtATimeAndMemoryIsLimited) {
    for (const char* name : {"a", "b", "c"}) PublishPack(name);
    Publish("uis/screens", {{"c"}});
    Need("c", {"c"});
    setting->isUse = true;
    setting->bigMemSizeLimit = 0;
    setting->stealLoadPackage = {PackName("a"), PackName("b")};
    UILods::Initialize(setting);
    EXPECT_FALSE(UILods::IsNeedLoadTemplateLod("uis/screens", "c")) << "the memory limit is 0";
    ASSERT_TRUE(PassUntil([] { return AskFor("c"); }));
    EXPECT_FALSE(UILods::TryGetLodTexture("a.png")) << "background loading has not started";
    UILods::StartSteal();
    ASSERT_TRUE(PassUntil([] { return UILods::totalTextureCount == 1; }));
    ASSERT_TRUE(PassUntil([] { return UILods::totalTextureCount == 2; }));
    EXPECT_TRUE(UILods::TryGetLodTexture("a.png") && UILods::TryGetLodTexture("b.png")) << "in the order of the list";
    ASSERT_TRUE(PassUntil([] { return static_cast<bool>(UILods::TryGetLodSprite("uis/b", "ok")); }));
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

TEST_F(UILodsTest, ABundleStaysLoadedWhileABackgroundDownloadUsesIt) {
    PublishPack("shop");
    BundleWriter writer("uis/lods/shop");
    writer.Add("shop.png", "Texture", {{"image", {{"block", 0}}}}, {PictureFile()});
    WebGLBundleCache::CacheAssetBundle("uis/lods/shop", AssetBundle::LoadFromMemory(writer.Write()), 100);
    WebGLBundleCache::GetAssetBundle("uis/lods/shop");
    WebGLBundleCache::DelayReleaseAssetBundle("uis/lods/shop", 1, false);
    setting->isUse = true;
    setting->stealLoadPackage = {PackName("shop")};
    UILods::Initialize(setting);
    UILods::StartSteal();
    ASSERT_TRUE(PassUntil([] { return static_cast<bool>(UILods::TryGetLodTexture("shop.png")); }));
    PoolsFixture::Pass(400);
    PoolsFixture::Pass();
    EXPECT_TRUE(UILods::TryGetLodTexture("shop.png"));
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(UILodsTest, RequestsMadeWhileTheGameStopsStartNoDownload) {
    for (const char* name : {"late", "next"}) PublishPack(name);
    Need("shop", {"late"});
    setting->isUse = true;
    UILods::Initialize(setting);
    WebGLLoadUtility::Clear();
    UILods::TryLoadTemplateLod("uis/screens", "shop", LoadPriority::High);
    UILods::OnGameStop();

    WebGLLoadUtility::Initialize("");
    setting->stealLoadPackage = {PackName("next")};
    UILods::Initialize(setting);
    UILods::StartSteal();
    ASSERT_TRUE(PassUntil([] { return static_cast<bool>(UILods::TryGetLodTexture("next.png")); }));
    EXPECT_FALSE(UILods::TryGetLodTexture("late.png"));
}

class UIMinLodsTest : public UILodsTest {
protected:
    UIMinLodsTest() {
        const Ref<UIMinLodsSetting> use = MakeAsset<UIMinLodsSetting>();
        use->isUse = true;
        UIMinLods::Initialize(use);
        WebGLLzmaBundles::ReadUILodLzmaInfoInBuffer(packs::Int32(1) + packs::Text16("lzmas/minlods") + packs::Text16("m") +
                                                    packs::Int32(100) + packs::Int32(0));
    }
    using Result = UIMinLods::LoadState;
    Result Read(const std::string& pack) {
        UIMinLods::OnGameStop();
        const Ref<UIMinLodsSetting> use = MakeAsset<UIMinLodsSetting>();
        use->isUse = true;
        UIMinLods::Initialize(use);
        WriteFile(data / "lzmas/minlods_m", pack);
        UIMinLods::StartLoadLzmas();
        EXPECT_TRUE(PassUntil([] { return UIMinLods::loadState != Result::Loading; }));
        return UIMinLods::loadState;
    }
};

TEST_F(UIMinLodsTest, ThePackIsIndexedAndBrokenTablesAreRefused) {
    const std::string body = packs::Int32(2) + texts.Id("uis\\minlods\\shop") + packs::Int32(0) + packs::Int32(3) +
                             texts.Id("uis/minlods/bag") + packs::Int32(3) + packs::Int32(4) + "abcdefg";
    StringPool::ReadDataInBuffer(texts.Section());
    ASSERT_EQ(Read(packs::Plain(body)), Result::LoadSucc);
    EXPECT_EQ(UIMinLods::headers.size(), 2u);
    EXPECT_EQ(UIMinLods::abHeaderDic.at("uis/shop"), 0);
    EXPECT_EQ(UIMinLods::abHeaderDic.at("uis/bag"), 1);
    const std::string broken[] = {packs::Int32(-1), packs::Int32(100) + body, body.substr(0, 20),
                                  packs::Int32(1) + packs::Int32(0) + packs::Int32(5) + packs::Int32(1 << 30)};
    for (const std::string& each : broken) {
        EXPECT_EQ(Read(packs::Plain(each)), Result::LoadError);
        EXPECT_TRUE(UIMinLods::headers.empty());
    }
    EXPECT_EQ(Read("no pack"), Result::LoadFail);
    std::mt19937 random(1);
    const int count = Rounds(2000);
    int good = 0;
    for (int i = 0; i < count; ++i) {
        good += UIMinLods::UnSerialize(packs::Mutate(packs::Plain(body), random));
        UIMinLods::OnGameStop();
    }
    EXPECT_GT(good, count / 10);
    EXPECT_LT(good, count);
}

}    // namespace
}    // namespace client
