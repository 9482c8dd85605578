#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/images/ImageAttach.h"
#include "assets/pools/images/SpriteAttach.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Text.h"
#include "support/PicturesFixture.h"
#include "support/Rounds.h"
#include "ui/binding/UIDataAttach.h"

namespace client {
namespace {

using Alias = WebGLAliasAtlas;
using Type = Alias::AliasAtlasType;
using Step = WebGLGameEngineEvent::LoginStepAction;

class AliasAtlasTest : public PicturesFixture {
protected:
    ~AliasAtlasTest() override {
        Alias::ReadDataInBuffer({});
        SystemInfos::s_DebugMode = false;
    }

    struct Atlas {
        std::string name, bundle;
        std::vector<std::string> keys;    // the copy of "a/b" has the name "NAME_a_b"
    };
    std::string Write(const std::vector<Atlas>& atlases) {
        std::string section;
        for (const Atlas& atlas : atlases) {
            section += texts.Id(atlas.name) + texts.Id(atlas.bundle) + packs::Int32(static_cast<std::int64_t>(atlas.keys.size()));
            for (const std::string& key : atlas.keys) section += texts.Id(key) + texts.Id(CopyOf(atlas, key));
        }
        StringPool::ReadDataInBuffer(texts.Section());
        return section;
    }
    static std::string CopyOf(const Atlas& atlas, const std::string& key) { return atlas.name + "_" + Replace(key, "/", "_"); }
    /// The name of the alias atlas in use, or "" for the sprite's own atlas.
    static std::string Find(const std::string& bundle, Type type = Type::None) {
        std::string aliasBundle, aliasSprite;
        if (!Alias::TryGetAliasName(bundle, "ok", type, aliasBundle, aliasSprite)) return aliasBundle + aliasSprite;
        EXPECT_TRUE(aliasSprite.ends_with(Replace(bundle, "/", "_") + "_ok"));
        return aliasSprite.substr(0, aliasSprite.find('_'));
    }

    const std::string images = "uis/images/common", items = "uis/uires/res/k7ui/item_food", mainUI = Alias::atlasABName_MainUI;
    const std::vector<std::string> all{images + "/ok", items + "/ok", mainUI + "/ok", "uis/shop/ok"};
    const std::vector<Atlas> six{{"Login", Alias::aliasAtlasAbName_Login, all},
                                 {"Xinshou0", Alias::aliasAtlasAbName_Xinshou0, all},
                                 {"MainUI", Alias::aliasAtlasAbName_MainUI, all},
                                 {"MainUITask", Alias::aliasAtlasAbName_MainUITask, all},
                                 {"ItemIcon", "uis/icons/aliasatlas/itemicon_atlas", all},
                                 {"Common", "uis/icons/aliasatlas/common_atlas", all}};
};

TEST_F(AliasAtlasTest, TheAtlasDependsOnLoginStepPlayerLevelAndUse) {
    EXPECT_EQ(Find(images), "") << "there are no alias atlases";
    ASSERT_TRUE(Alias::ReadDataInBuffer(Write(six)));
    const struct {
        Step step;
        int level;
        const char *image, *item, *main, *other, *task;
    } cases[] = {
        {Step::None, -1, "Login", "Login", "Login", "Login", "Login"},
        {Step::LoginStep_OpenLoginView, 20, "Login", "Login", "Login", "Login", "Login"},
        {Step::LoginStep_StartGame, 1, "Common", "ItemIcon", "MainUI", "", "MainUITask"},
        {Step::LoginStep_CloseLoginView, -1, "Xinshou0", "Xinshou0", "Xinshou0", "Xinshou0", "Xinshou0"},
        {Step::LoginStep_EnterGameScene, 10, "Xinshou0", "Xinshou0", "Xinshou0", "Xinshou0", "Xinshou0"},
        {Step::LoginStep_EnterGameScene, 11, "Common", "ItemIcon", "MainUI", "", "MainUITask"},
    };
    const auto check = [&](const auto& each) {
        WebGLGameEngineEvent::loginStepAction = each.step;
        WebGLGameEngineEvent::roleLevel = each.level;
        EXPECT_EQ(Find(images), each.image) << each.level;
        EXPECT_EQ(Find(items), each.item) << each.level;
        EXPECT_EQ(Find(mainUI), each.main) << each.level;
        EXPECT_EQ(Find("uis/shop"), each.other) << each.level;
        EXPECT_EQ(Find("uis/shop", Type::MainUITask), each.task) << each.level;
    };
    for (const auto& each : cases) check(each);
    // For new players, sprites of the main UI come from its own atlases once these are loaded.
    for (const Atlas& atlas : {six[2], six[3]}) {
        PublishAtlas(atlas.bundle, {CopyOf(atlas, "uis/shop/ok")});
        ASSERT_TRUE(Alias::ReadDataInBuffer(Write(six)));
        for (int i = 0; i < 4; ++i) {
            atlases.TryLoadSprite(atlas.bundle, CopyOf(atlas, "uis/shop/ok"), Type::None, LoadPriority::UISprite, false);
            Pass();
        }
    }
    check(decltype(cases[0]){Step::LoginStep_EnterGameScene, 5, "Xinshou0", "Xinshou0", "MainUI", "Xinshou0", "MainUITask"});
}

TEST_F(AliasAtlasTest, ImagesLeaveTheAtlasForNewPlayersAfterLevelTen) {
    const std::vector<Atlas> two{{"Xinshou0", Alias::aliasAtlasAbName_Xinshou0, {"uis/shop/ok"}}};
    PublishAtlas("uis/shop", {"ok", "more"});
    PublishAtlas(Alias::aliasAtlasAbName_Xinshou0, {"Xinshou0_uis_shop_ok"});
    ASSERT_TRUE(Alias::ReadDataInBuffer(Write(two)));
    WebGLGameEngineEvent::loginStepAction = Step::LoginStep_EnterGameScene;
    WebGLGameEngineEvent::roleLevel = 10;

    // A template with its UI data.
    SceneObject& object = SceneObject::Create("image");
    object.SetActive(false);
    const Json table = {{"stringBuffer", {{"block", 0}}}};
    object.AddComponent<UIDataAttach>();
    object.AddComponent<Image>();
    auto& attach = *object.AddComponent<ImageAttach>();
    attach.uiData = object.GetComponent<UIDataAttach>();
    object.SetActive(true);
    attach.LoadSprite("uis/shop", "ok", nullptr);
    Pass(4);
    EXPECT_EQ(Look(attach), "Xinshou0_uis_shop_ok");

    WebGLGameEngineEvent::roleLevel = 11;
    Pass(4);
    EXPECT_EQ(Look(attach), "Xinshou0_uis_shop_ok") << "until another picture is needed";
    auto& next = Add<ImageAttach, Image>({{"bundleName", "uis/shop"}, {"assetName", "more"}});
    Pass(5);
    EXPECT_EQ(Look(next), "more");
    EXPECT_EQ(Look(attach), "ok");
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

TEST_F(AliasAtlasTest, ASpriteNamedByItsIdLooksForItsAtlasCopyEachTimeItIsShown) {
    PublishAtlas("uis/shop", {"ok"});
    PublishAtlas(Alias::aliasAtlasAbName_Xinshou0, {"Xinshou0_uis_shop_ok"});
    const std::string record = texts.Id("uis/shop/ok") + texts.Id("uis/shop") + texts.Id("ok");
    ASSERT_TRUE(Alias::ReadDataInBuffer(Write({{"Xinshou0", Alias::aliasAtlasAbName_Xinshou0, {"uis/shop/ok"}}})));
    WebGLDatabase::ReadDataInBuffer(packs::Int32(1) + record);
    std::int32_t id = 0;
    std::memcpy(&id, record.data(), sizeof(id));
    WebGLGameEngineEvent::loginStepAction = Step::LoginStep_StartGame;
    auto& attach = Add<SpriteAttach, Image>({{"guidStrId", id}, {"useAtlas", true}});
    const auto show = [&] {
        attach.owner.SetActive(true);
        for (int i = 0; i < 5; ++i) {
            Pass();
            attach.OnFrame();
        }
        return Look(attach);
    };
    EXPECT_EQ(show(), "ok");
    attach.owner.SetActive(false);
    WebGLGameEngineEvent::loginStepAction = Step::LoginStep_EnterGameScene;
    EXPECT_EQ(show(), "Xinshou0_uis_shop_ok");
}

TEST_F(AliasAtlasTest, InDebugModeTheLogNamesSpritesWithoutAnAtlasCopy) {
    SystemInfos::s_DebugMode = true;
    ASSERT_TRUE(Alias::ReadDataInBuffer(Write(six)));
    Alias::TryCheckAliasAtlasWarm("uis/shop", "ok", Type::None);
    Alias::TryCheckAliasAtlasWarm("uis/shop", "ok", Type::None);
    EXPECT_EQ(log.Count("使用未收集的登陆资源, !! uis/shop ok"), 1);
    WebGLGameEngineEvent::loginStepAction = Step::LoginStep_EnterGameScene;
    WebGLGameEngineEvent::roleLevel = 4;
    Alias::TryCheckAliasAtlasWarm(six[5].bundle, "Common_uis_images_common_ok", Type::MainUI);
    EXPECT_EQ(log.Count("资源漏收集影响DC:  MainUI uis/images/common ok"), 1) << "the original sprite is named";
}

TEST_F(AliasAtlasTest, BrokenTablesOfCopiesAreReadOrRefused) {
    std::mt19937 random(1);
    const std::string section = Write(six);
    int good = 0;
    for (std::size_t size = 0; size < section.size(); ++size) good += Alias::ReadDataInBuffer(section.substr(0, size));
    EXPECT_EQ(good, 6) << "cuts between two atlases are valid";
    ASSERT_TRUE(Alias::ReadDataInBuffer(section + Write({six[0]})));
    EXPECT_EQ(log.Count("BigBug, aliasName重复 Login"), 1);
    Log::SetEnabled(false);
    const int count = Rounds(2000);
    good = 0;
    for (int i = 0; i < count; ++i) {
        good += Alias::ReadDataInBuffer(packs::Mutate(section, random));
        std::string bundle, sprite;
        for (const std::string& name : {images, items, mainUI}) Alias::TryGetAliasName(name, "ok", Type::MainUI, bundle, sprite);
    }
    Log::SetEnabled(true);
    EXPECT_GT(good, count / 10);
    EXPECT_LT(good, count);
}

}    // namespace
}    // namespace client
