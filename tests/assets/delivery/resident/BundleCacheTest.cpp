/*
 * Checks how long a cached asset bundle stays loaded: by counted references, under a hold policy,
 * with delayed releases and after wrong calls. The tests put bundles made in memory into the
 * static WebGLBundleCache and watch the returned Ref, which turns false once its bundle is
 * unloaded. Totals and log lines show whether the bookkeeping agrees.
 */
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "engine/object/Scene.h"
#include "support/DeliveryFixture.h"

namespace client {
namespace {

class BundleCacheTest : public DeliveryFixture {
protected:
    // Takes no counted reference, so a test must still call GetAssetBundle. The returned Ref is a
    // probe and doesn't keep the bundle loaded.
    Ref<AssetBundle> Cache(const std::string& name) {
        const std::string bytes = MakeBundle(name);
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(bytes);
        WebGLBundleCache::CacheAssetBundle(name, bundle, static_cast<std::int32_t>(bytes.size()));
        return bundle;
    }
};

TEST_F(BundleCacheTest, ABundleLivesAsLongAsItsReferences) {
    const Ref<AssetBundle> bundle = Cache("a");
    const Ref<SceneObject> content = bundle->Load<SceneObject>("content");
    WebGLBundleCache::GetAssetBundle("a");
    WebGLBundleCache::GetAssetBundle("a");
    // A refused attempt leaves the count at 2. The releases below take it to 1, where the bundle
    // lives, and to 0, where its content goes too.
    EXPECT_FALSE(WebGLBundleCache::TryAssetBundleUnloadFalse("a")) << "it has another holder";
    WebGLBundleCache::ReleaseAssetBundle("a");
    EXPECT_TRUE(bundle);
    WebGLBundleCache::ReleaseAssetBundle("a");
    EXPECT_FALSE(bundle);
    EXPECT_FALSE(content);
    EXPECT_EQ(WebGLBundleCache::totalAbCount + WebGLBundleCache::totalABMemSize, 0);

    const Ref<AssetBundle> other = Cache("a");
    const Ref<SceneObject> kept = other->Load<SceneObject>("content");
    WebGLBundleCache::GetAssetBundle("a");
    EXPECT_TRUE(WebGLBundleCache::TryAssetBundleUnloadFalse("a"));
    EXPECT_FALSE(other);
    EXPECT_TRUE(kept) << "objects in use stay";
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(BundleCacheTest, BundlesThatThePolicyHoldsStayUntilTheGameStops) {
    const Ref<AssetBundle> early = Cache("kept early");
    const Ref<WebGLBaseResSetting> rules = MakeAsset<WebGLBaseResSetting>();
    rules->cacheAbNames = {"kept early", "kept late"};
    WebGLBaseRes::Initialize(rules.Get());
    // "kept early" was cached before the rules existed, so they must be applied to present entries
    // here; "kept late" meets them when it is cached.
    WebGLBundleCache::OnBaseResInitialize();
    const Ref<AssetBundle> late = Cache("kept late");
    for (const char* name : {"kept early", "kept late"}) {
        WebGLBundleCache::GetAssetBundle(name);
        EXPECT_FALSE(WebGLBundleCache::TryAssetBundleUnloadFalse(name));
        for (int i = 0; i < 3; ++i) WebGLBundleCache::ReleaseAssetBundle(name);
    }
    EXPECT_TRUE(early && late);
    EXPECT_EQ(WebGLBundleCache::totalABSizeInMemPolicy, WebGLBundleCache::totalABMemSize);
    EXPECT_EQ(log.Count("BigBug"), 0);
    // Stopping unloads even held bundles, and a bundle cached afterwards isn't kept.
    WebGLBundleCache::OnGameStop();
    EXPECT_FALSE(early || late);
    Cache("after the end");
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("after the end"));
}

TEST_F(BundleCacheTest, DelayedReleasesFreeABundleAfterTheirTime) {
    const Ref<AssetBundle> given = Cache("given"), tried = Cache("tried"), shared = Cache("shared");
    for (const char* name : {"given", "tried", "shared", "shared"}) WebGLBundleCache::GetAssetBundle(name);
    WebGLBundleCache::DelayReleaseAssetBundle("given", 60, false);
    WebGLBundleCache::DelayReleaseAssetBundle("tried", 300, true);
    // With two references, one delayed release can't free it, although its time is over at 59 + 2
    // + 300 = 361 seconds.
    WebGLBundleCache::DelayReleaseAssetBundle("shared", 300, true);
    NextFrame(59);
    WebGLBundleCache::Update();
    EXPECT_TRUE(given && tried && shared);
    NextFrame(2);
    WebGLBundleCache::Update();
    EXPECT_FALSE(given);
    EXPECT_TRUE(tried && shared);
    NextFrame(300);
    WebGLBundleCache::Update();
    EXPECT_FALSE(tried);
    EXPECT_TRUE(shared);
}

TEST_F(BundleCacheTest, BrokenReferencesAreReportedAndHealed) {
    const Ref<AssetBundle> bundle = Cache("a");
    const Ref<AssetBundle> second = Cache("a");
    EXPECT_EQ(log.Count("重复Cache, a"), 1);
    EXPECT_FALSE(second) << "it must be unloaded";
    WebGLBundleCache::ReleaseAssetBundle("a");
    EXPECT_EQ(log.Count("释放引用小于0， a, -1"), 1);
    WebGLBundleCache::ReleaseAssetBundle("b");
    EXPECT_EQ(log.Count("释放一个不存在的AB, b"), 1);

    // Unloads the bundle without telling the cache. The next Get reports this and returns an empty
    // Ref, after which the name can be cached again without counting as a duplicate.
    bundle->Unload(true);
    EXPECT_FALSE(WebGLBundleCache::GetAssetBundle("a"));
    EXPECT_EQ(log.Count("AssetBundle已被其他地方非法释放, a"), 1);
    const Ref<AssetBundle> anew = Cache("a");
    EXPECT_TRUE(anew);
    EXPECT_EQ(WebGLBundleCache::PeekAssetBundle("a"), anew);
}

}    // namespace
}    // namespace client
