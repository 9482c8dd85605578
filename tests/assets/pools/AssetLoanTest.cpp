/*
 * Checks that a loan gives back exactly the reference it took, however and whenever it ends. A
 * loan is made by `Borrow`, asks the pool through `TryGet` and ends by a return, a move or its
 * destruction. Leaks are found indirectly: memory is made short for a long time, and whatever the
 * pool still holds must be in use by somebody.
 */
#include "assets/pools/AssetLoan.h"

#include <optional>

#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

class AssetLoanTest : public PoolsFixture, protected WebGLAssetPools::IAssetPool {
protected:
    AssetLoanTest() { Start(); }

    void Start() { pools.Initialize(TypeOf<SceneObject>(), {.assetPool = this}); }
    // The hook is emptied before it is called, so it runs once even if it causes another load. An
    // empty `onLoad` afterwards proves that it ran.
    void OnLoadAsset(const std::string&, const std::string&, const Ref<AssetBundle>&, Object&) override {
        if (onLoad) std::exchange(onLoad, nullptr)();
    }
    AssetLoan<SceneObject> Borrow(const std::string& asset, LoadPriority priority = LoadPriority::Normal) {
        return AssetLoan<SceneObject>(std::make_shared<AssetLoanRequest>(pools, "room", asset, priority, MemoryTag::Defualt));
    }
    void Run(int passes, double seconds = 0.01) {
        while (passes-- > 0) {
            pools.Update();
            Pass(seconds);
        }
    }
    /// Whether the pool still holds assets after memory has been short for long enough.
    bool IsAnythingHeld() {
        // The 100 passes of 10 seconds give unused assets 1000 seconds to go. Usage is set back to
        // 0 so that later loads in the same test do not run under pressure.
        UseMemory(900);
        Run(100, 10);
        UseMemory(0);
        return pools.assetCount > 0;
    }

    WebGLAssetPools pools;
    std::function<void()> onLoad;
};

TEST_F(AssetLoanTest, ItReleasesItsAssetWhereverItEnds) {
    Publish("room", {{"chair"}, {"table"}, {"lamp"}});
    AssetLoan<SceneObject> table = Borrow("table");
    table.TryGet();
    Run(5);
    ASSERT_TRUE(table.TryGet());
    EXPECT_EQ(table.TryGet(), table.Get()) << "a loan takes only one reference";

    // The bundle is loaded, so an urgent asset is loaded inside the call, and the pool's callback runs inside it, too.
    std::optional<AssetLoan<SceneObject>> chair;
    AssetLoan<SceneObject> other;
    // Each entry ends or disturbs the loan while its own `TryGet` is still running. `chair` is an
    // optional so that one of them can destroy the loan there.
    const std::pair<const char*, std::function<void()>> ends[] = {{"returned", [&] { chair->Return(); }},
                                                                  {"destroyed", [&] { chair.reset(); }},
                                                                  {"moved", [&] { other = std::move(*chair); }},
                                                                  {"asked again", [&] { chair->TryGet(); }}};
    for (const auto& [name, end] : ends) {
        chair = Borrow("chair", LoadPriority::Sync);
        onLoad = end;
        chair->TryGet();
        EXPECT_FALSE(onLoad) << name;
        // Whichever loan still has the chair gives it back here. After "moved" that is `other`;
        // for the rest, its return has nothing to give.
        chair.reset();
        other.Return();
        EXPECT_TRUE(table.Get());
        // With the table returned as well, no loan is left, so a chair that is still held means a
        // lost reference.
        table.Return();
        EXPECT_FALSE(IsAnythingHeld()) << name;
        // The check has emptied the pool, so the table is loaded again to have the bundle ready
        // for the next case.
        table = Borrow("table");
        table.TryGet();
        Run(5);
        table.TryGet();
    }
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(AssetLoanTest, ALoanFromBeforeARestartTakesNothingFromOthers) {
    Publish("room", {{"chair"}});
    AssetLoan<SceneObject> held = Borrow("chair"), waiting = Borrow("chair");
    held.TryGet();
    Run(5);
    ASSERT_TRUE(held.TryGet());
    pools.Destroy();
    Start();
    waiting.TryGet();
    AssetLoan<SceneObject> current = Borrow("chair");
    Run(5);
    ASSERT_TRUE(current.TryGet());
    // This reference belongs to the pool before the restart. If it were taken from the new chair,
    // `current` would lose its asset under memory pressure.
    held.Return();
    EXPECT_TRUE(IsAnythingHeld());
    EXPECT_TRUE(waiting.TryGet()) << "it has requested the asset again";
    waiting.Return();
    current.Return();
    EXPECT_FALSE(IsAnythingHeld());
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(AssetLoanTest, AnEarlyReturnEndsTheLoadUnlessThePoolIsToKeepIt) {
    Publish("room", {{"chair"}});
    // The case without `KeepLoad` goes first, as the other one leaves the chair in the pool.
    for (const bool isKept : {false, true}) {
        AssetLoan<SceneObject> chair = Borrow("chair", LoadPriority::High);    // background loads are never cancelled
        if (isKept) chair.KeepLoad();
        EXPECT_FALSE(chair.TryGet());
        chair.Return();
        Run(5);
        EXPECT_EQ(pools.IsExistsAsset("room", "chair"), isKept);
    }
}

}    // namespace
}    // namespace client
