// The client's own readers must accept what the builder writes.

#include <gtest/gtest.h>

#include "GameBuilder.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/packs/WebGLLuaLzmaBundles.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/base/Clock.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/lua/State.h"
#include "engine/object/Scene.h"
#include "engine/ui/graphics/Image.h"
#include "render/settings/QualityConfig.h"
#include "script/DelegateFactory.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"

using namespace builder;
using namespace client;

/// The sample game as a client has it once the start packs have arrived.
class SampleTest : public testing::Test {
protected:
    SampleTest() {
        DescribeAll();
        GameBuilder(Path(SOURCE_DIR) / "sample").Build(out);
        WebGLSharedBuffers::Initialize();
        WebGLLzmaBundles::Initialize();
        WebGLBundleCache::Initialize();
        version = *engine::ReadFile(out / "server" / "version.txt");
        version.resize(version.find('_'));
        EXPECT_TRUE(
            WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", version, Download("lzmas/initcfg_brotli_" + version), ""));
        EXPECT_TRUE(WebGLLzmaBundles::ReadLzmaAndLoadAB("lzmas/initres_brotli", version,
                                                        Download("lzmas/initres_brotli_" + version), ""));
    }
    ~SampleTest() override {
        WebGLLzmaBundles::OnGameStop();
        WebGLBundleCache::OnGameStop();
        std::filesystem::remove_all(out);
    }
    SharedBufferRef Download(const std::string& name) const {
        const std::optional<std::string> file = engine::ReadFile(out / "server" / name);
        EXPECT_TRUE(file) << name;
        return WebGLSharedBuffers::Wrap(file.value_or(""), name);
    }

    const Path out = std::filesystem::temp_directory_path() / ("sample_test_" + std::to_string(getpid()));
    std::string version;
};

TEST_F(SampleTest, TheClientReadsTheStartBundlesOfTheBuiltSample) {
    for (const char* bundle : {"misc/bundle", "misc/material", "shaders"})
        EXPECT_TRUE(WebGLBundleCache::IsExistsBundle(bundle)) << bundle;
    const Ref<QualityConfig> quality =
        WebGLBundleCache::PeekAssetBundle("misc/bundle")->Load<QualityConfig>("qualityconfig.asset");
    ASSERT_TRUE(quality);
    EXPECT_EQ(quality->GetLevelCount(), 4);
    for (const QualityLevel& level : quality->levels)
        EXPECT_TRUE(level.appRenderPipeline->builtinResources->builtinShaders.finalBlit) << level.name;
    QualityConfig::ClearInstance();
    EXPECT_TRUE(WebGLLuaLzmaBundles::ReadLzma("lzmas/lua_login_brotli", version, Download("lzmas/lua_login_brotli_" + version),
                                              "", false, false));
    for (const auto& pack : WebGLAssetBundleManifest::luaAbList) {
        if (pack.name == "lzmas/lua_login_brotli") continue;
        EXPECT_TRUE(WebGLLuaLzmaBundles::ReadLzma(pack.name, pack.md5, Download(pack.name + "_" + pack.md5), "", true, false));
    }
    EXPECT_EQ(WebGLAssetBundleManifest::luaAbList.size(), 5u);

    // Every bundle is where the client looks for it, with the size that it expects.
    for (const auto& [bundle, item] : WebGLAssetBundleManifest::abMd5Dic)
        EXPECT_EQ(Download(bundle + "_" + StringPool::GetString(item.md5StrId))->length, item.size) << bundle;
    Download("lzmas/isle_main_" + WebGLLzmaBundles::GetLzmaMd5("lzmas/isle_main"));

    std::string bundle, asset;
    int emoji = 0;
    while (StringPool::GetString(emoji) != "misc/bundle/emoji.txt") ASSERT_LT(++emoji, 100000);
    EXPECT_TRUE(WebGLDatabase::GuidToPath(emoji, bundle, asset));
    EXPECT_EQ(bundle + "#" + asset, "misc/bundle#emoji.txt");
}

TEST_F(SampleTest, AVillagerHasItsBoundsBeforeItsMeshIsLoaded) {
    const std::string file =
        "actors/villager_" + StringPool::GetString(WebGLAssetBundleManifest::abMd5Dic["actors/villager"].md5StrId);
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(out / "server" / file);
    auto* body = bundle->Load<SceneObject>("baker.template")->Find("body")->GetComponent<SkinnedMeshRenderer>();
    ASSERT_FALSE(body->mesh);
    EXPECT_NEAR(body->GetBounds().Min().y, 0, 0.1f);
    EXPECT_NEAR(body->GetBounds().Max().y, 2.05f, 0.1f);
    bundle->Unload(true);
}

TEST_F(SampleTest, ScriptsCreateObjectsOfTheBuiltSample) {
    DeviceFacts::Get().dataPath = out / "server";    // as if all had been downloaded before
    WebGLLoadCache::Initialize();
    WebGLLoadUtility::Initialize("");
    AssetLoadPools::Initialize();
    TemplatePools::Instance().Initialize();
    SceneObjects::Initialize();
    lua::ScriptReader reader;
    lua::State state(reader);
    LuaBinder::Bind(state);
    DelegateFactory::Init();
    state.Run(R"(
        SceneObjects.Create("uis/screens", "tag.template", true, function(id, tag) tag.name = "Tag " .. id end, LoadPriority.High))",
              "test");
    for (int i = 0; i < 5; ++i) {
        Clock::BeginFrame();
        SceneObjects::Update();
        TemplatePools::Instance().Update();
        WebGLLoadUtility::Update();
    }
    const SceneObject* bubble = Scene::Find("Tag 1/Bubble");
    ASSERT_TRUE(bubble);
    EXPECT_TRUE(bubble->GetComponent<Image>()->GetSprite()) << "with its picture";

    AssetLoadPools::OnGameStop();
    SceneObjects::OnGameStop();
    TemplatePools::Instance().OnGameStop();
    WebGLLoadUtility::Clear();
    Scene::Clear();
}
