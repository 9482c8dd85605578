// Content that is loaded ahead of need, and content that stays in memory.

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/AttachAssets.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/object/Describe.h"
#include "support/DeliveryFixture.h"
#include "support/PackWriter.h"

namespace client {
namespace {

using packs::Int32;
using testing::ElementsAre;
using testing::IsEmpty;

class AheadTest : public DeliveryFixture {
protected:
    AheadTest() { SystemInfos::s_isAssetBundle = true; }
    ~AheadTest() override {
        WebGLStealDownload::Clear();
        SystemInfos::s_isAssetBundle = false;
    }
};

// The bundles are unknown, so each is skipped at once, and only the order of the list is tested.
TEST_F(AheadTest, DownloadsStayAFewLevelsAheadOfThePlayer) {
    const auto section = [](const std::vector<int>& normal, const std::vector<int>& lowMemory) {
        std::string bytes = Int32(static_cast<int>(normal.size())) + Int32(static_cast<int>(lowMemory.size()));
        for (const auto* levels : {&normal, &lowMemory})
            for (const int level : *levels) bytes += Int32(level) + Int32(level);    // the string id of the name equals the level
        return bytes;
    };
    struct Case {
        const char* what;
        MemoryCapacity memory;
        int level;
        std::vector<int> levels;
        int next;    // the index where it pauses
        int levelUp, nextThen;
    };
    const Case cases[] = {
        {"four levels ahead", MemoryCapacity::Big, 10, {5, 8, 12, 14, 15, 30}, 4, 11, 5},
        {"one on a small device", MemoryCapacity::Low, 50, {50, 51, 52, 53}, 2, 51, 3},
        {"not for this player", MemoryCapacity::Big, 31, {5, 30}, 0, 32, 0},
        {"the first entry comes in any case", MemoryCapacity::Big, 1, {30, 31}, 1, 2, 1},
    };
    for (const Case& test : cases) {
        WebGLMemory::memoryCapacity = test.memory;
        WebGLGameEngineEvent::roleLevel = test.level;
        const bool isLow = test.memory == MemoryCapacity::Low;
        ASSERT_TRUE(WebGLStealDownload::ReadDataInBuffer(isLow ? section({1, 2}, test.levels) : section(test.levels, {1, 2}), 0));
        WebGLStealDownload::StartStealXinshou();
        WebGLStealDownload::Update();
        EXPECT_EQ(WebGLStealDownload::GetStealDownloadIndex(), test.next) << test.what;
        EXPECT_EQ(WebGLStealDownload::IsInWaitStealDownload(test.levels.back()), test.level <= test.levels.back()) << test.what;
        WebGLGameEngineEvent::roleLevel = test.levelUp;
        WebGLStealDownload::OnRoleLevelChange();
        NextFrame(0.1);
        WebGLStealDownload::Update();
        EXPECT_EQ(WebGLStealDownload::GetStealDownloadIndex(), test.nextThen) << test.what;
        WebGLStealDownload::Clear();
    }
    for (const std::string& broken : {std::string(), Int32(2) + Int32(0) + Int32(1), Int32(-1) + Int32(1) + Int32(1) + Int32(1)})
        EXPECT_FALSE(WebGLStealDownload::ReadDataInBuffer(broken, 0));
}

/// Refers to two meshes, one of them twice, and a texture.
class ShowsThings final : public Component, public IAssetAttach {
public:
    void ListAssets(std::vector<AssetToFetch>& assets) const override {
        for (const int guid : {0, 1, 1}) assets.push_back({guid, &TypeOf<Mesh>()});
        assets.push_back({2, &TypeOf<Texture>()});
        assets.push_back({77, &TypeOf<Texture>()});    // unknown
    }
};

TEST_F(AheadTest, TheSettingDecidesWhichAssetsStayLoaded) {
    const Ref<WebGLBaseResSetting> rules = MakeAsset<WebGLBaseResSetting>();
    rules->unloadInMemWarmNames = {"both", "bundle"};
    rules->notUnloadNames = {"both", "asset"};
    rules->notDestoryNames = {"asset"};
    rules->notDestoryTemplateAndAttach = {"hero"};
    rules->enterBornScenePreloadAsset = {"b,all", "1_0,b,his", "2_0,b,other", "1,b,broken", "alone"};
    WebGLBaseRes::Initialize(rules.Get());
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("x", "both"), AssetUnloadPolicy::UnloadInMemWarm) << "the first list counts";
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("bundle", "asset"), AssetUnloadPolicy::UnloadInMemWarm)
        << "the bundle takes precedence";
    EXPECT_EQ(WebGLBaseRes::GetGoDestroyPolicy("bundle", "asset"), GoDestroyPolicy::NotDestroy);
    EXPECT_EQ(WebGLBaseRes::GetGoDestroyPolicy("bundle", "hero"), GoDestroyPolicy::Normal);

    std::vector<std::string> changes;
    WebGLBaseRes::SetAssetPolicyChangeAction([&](const std::string& bundle, const std::string& asset, AssetUnloadPolicy policy) {
        EXPECT_EQ(policy, AssetUnloadPolicy::NotUnload);
        changes.push_back(bundle + "/" + asset);
    });
    packs::Texts texts;
    std::string database = Int32(3);
    for (const char* guid : {"0", "1", "2"}) texts.Id(guid);
    for (const char* guid : {"0", "1", "2"})
        database += texts.Id(guid) + texts.Id("things") + texts.Id(std::string("thing") + guid);
    StringPool::ReadDataInBuffer(texts.Section());
    ASSERT_TRUE(WebGLDatabase::ReadDataInBuffer(database));
    Description<ShowsThings>("ShowsThings").Base<Component>();
    SceneObject& hero = SceneObject::Create("hero");
    hero.AddComponent<ShowsThings>();
    WebGLBaseRes::TryChangeDestroyPolicy("somebody", hero);
    EXPECT_THAT(changes, IsEmpty());
    WebGLBaseRes::TryChangeDestroyPolicy("hero", hero);
    WebGLBaseRes::TryChangeDestroyPolicy("hero", hero);
    EXPECT_THAT(changes, ElementsAre("things/thing2", "things/thing0", "things/thing1")) << "each asset once, textures first";
    EXPECT_EQ(WebGLBaseRes::GetGoDestroyPolicy("bundle", "hero"), GoDestroyPolicy::NotDestroy);
    changes.clear();
    WebGLBaseRes::SetDonotDestroyGoAndAttach("people", "smith");
    WebGLBaseRes::SetDonotDestroyGoAndAttach("people", "smith");
    EXPECT_THAT(changes, ElementsAre("people/smith"));

    WebGLBaseRes::TryAddBornScenePreloadAsset(1, 0);
    WebGLBaseRes::TryAddBornScenePreloadAsset(2, 0);
    std::vector<std::string> names;
    for (const auto& item : WebGLBaseRes::enterScenePreloadAssets) names.push_back(item.assetName + std::to_string(item.prof));
    EXPECT_THAT(names, ElementsAre("all-1", "his1"));

    WebGLBaseRes::Dispose();
    EXPECT_EQ(WebGLBaseRes::GetAssetUnloadPolicy("bundle", "asset"), AssetUnloadPolicy::Normal);
    DestroyNow(&hero);
}

}    // namespace
}    // namespace client
