// The cost of reporting an event to the profiles, when they have few and when they have many records.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Scene.h"
#include "profiling/assets/WebGLABProfile.h"
#include "profiling/assets/WebGLAssetProfile.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "profiling/assets/WebGLEffectProfile.h"
#include "profiling/assets/WebGLGoProfile.h"
#include "profiling/assets/WebGLLoadProfile.h"
#include "profiling/assets/WebGLParticleSystemProfile.h"
#include "profiling/assets/WebGLSkinProfile.h"
#include "render/optimize/SRPEffect.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

// Declared first in the benchmarks, so it is destroyed last: the profiles are gone before the
// scene is cleared and the graphics shut down.
class SilentGame {
public:
    SilentGame() {
        DescribeAll();
        Graphics::Initialize({.width = 64, .height = 64, .isHeadless = true, .isSilent = true});
    }
    ~SilentGame() {
        Scene::Clear();
        Graphics::ShutDown();
    }
};

/// Reports each record once, then measures further reports of the last 500 in random order. These stand for what is around the
/// player.
template <class Record, class Feed>
void Run(benchmark::State& bench, std::vector<Record> records, Feed feed) {
    // There must be at least this many records, or the range below would start before the first
    // one. The benchmarks pass 500 and 50,000.
    constexpr int inUse = 500;
    // Fills the profiles outside the timing. The number of records they then hold is what the two
    // arguments vary.
    for (Record& record : records) feed(record);
    // The new vector is complete before it replaces the old one, so it may be copied from it. Of
    // 50,000 records, 49,500 to 49,999 remain.
    records = std::vector<Record>(records.end() - inUse, records.end());
    std::shuffle(records.begin(), records.end(), std::minstd_rand(1));
    std::size_t next = 0;
    for (auto _ : bench) {
        feed(records[next]);
        if (++next == records.size()) next = 0;
    }
}

/// A bundle and its asset are downloaded, loaded and unloaded. All profiles of content are told of each step.
void Content(benchmark::State& bench) {
    const SilentGame game;
    WebGLABProfile bundles;
    WebGLAssetProfile assets;
    WebGLDownloadProfile downloads;
    WebGLLoadProfile loads;
    WebGLGoProfile copies;
    for (WebGLBaseProfile* profile : std::initializer_list<WebGLBaseProfile*>{&bundles, &assets, &downloads, &loads, &copies})
        profile->Start();
    // One object stands for each loaded asset and each copy, so that creating objects does not
    // count.
    SceneObject& copy = SceneObject::Create("Copy");
    struct Record {
        std::string bundle, asset;
    };
    std::vector<Record> records;
    // Five records share a bundle: asset thing_7 is in the bundle that ends in thing_1. So 50,000
    // records make 10,000 bundles.
    for (int i = 0; i < bench.range(0); ++i)
        records.push_back({Format("scenes/map/valley/thing_{0}", i / 5), Format("thing_{0}.template", i)});
    // The order follows the life of an asset, and the unloading at the end lets the next report of
    // the same record start from the beginning.
    Run(bench, std::move(records), [&](const Record& record) {
        loads.OnLoadStart(record.bundle, record.asset, LoadPriority::Normal, true);
        downloads.OnDownloadStart(record.bundle, 1, LoadPriority::Normal);
        downloads.OnDownloadComplete(record.bundle, 1000);
        bundles.OnCacheAssetBundle(record.bundle, 1000);
        bundles.OnUseBundle(record.bundle);
        assets.OnLoadAsset(record.bundle, record.asset, &copy, 1000);
        loads.OnLoadComplete(record.bundle, record.asset, 1, 1);
        assets.OnUseAsset(record.bundle, record.asset);
        copies.OnCreateSceneObject(record.bundle, record.asset, copy, LoadPriority::Normal);
        assets.OnUnloadAsset(record.bundle, record.asset);
        bundles.OnUnloadAssetBundle(record.bundle);
    });
}
BENCHMARK(Content)->Arg(500)->Arg(50000);

/// An effect is disabled and enabled again.
void Effects(benchmark::State& bench) {
    const SilentGame game;
    WebGLParticleSystemProfile particles;
    WebGLSkinProfile skins;
    WebGLEffectProfile effects;
    for (WebGLBaseProfile* profile : std::initializer_list<WebGLBaseProfile*>{&particles, &skins, &effects}) profile->Start();
    std::vector<SRPEffect*> all;
    for (int i = 0; i < bench.range(0); ++i) all.push_back(SceneObject::Create("Effect").AddComponent<SRPEffect>());
    // Disabling comes first, so that each report leaves the effect enabled and the number of
    // enabled effects is the same before each measured one.
    Run(bench, std::move(all), [&](SRPEffect* effect) {
        particles.OnEffectDisable(*effect);
        skins.OnEffectDisable(*effect);
        effects.OnEffectDisable(*effect);
        particles.OnEffectEnable(*effect);
        skins.OnEffectEnable(*effect);
        effects.OnEffectEnable(*effect);
        // The updates run after each effect rather than once for many, so their whole cost is in
        // each iteration.
        effects.Update();
        skins.Update();
    });
}
BENCHMARK(Effects)->Arg(500)->Arg(50000);

}    // namespace
}    // namespace client
