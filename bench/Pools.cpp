// What the pools cost: an instance used again next to a new copy, and a pass of the loading loop with nothing to do.
#include <benchmark/benchmark.h>

#include "assets/delivery/WebGLAssetBundleManifest.h"
#include "assets/delivery/WebGLBundleCache.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/TypedPools.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

const std::string bundleName = "bench";

/// A root and twelve children: a piece of scenery, or a screen.
Json Tree(std::initializer_list<const char*> componentTypes) {
    std::vector<Json> components;
    for (const char* type : componentTypes) components.push_back({{"type", type}});
    const Json child = {{"name", "Part"}, {"components", components}};
    return {{"components", components}, {"children", std::vector<Json>(12, child)}};
}
const Json scenery = Tree({"MeshFilter", "MeshRenderer"});
const Json screen = Tree({"RectTransform", "Image"});

/// The pools with one bundle of templates, which is there already.
class Services {
public:
    Services(int templateCount, const Json& content) {
        DescribeAll();
        Log::SetErrorsOnly(true);
        WebGLAssetBundleManifest::abMd5Dic[bundleName].assetCount = 1000000;    // the file stays
        BundleWriter writer(bundleName);
        for (int i = 0; i < templateCount; ++i) writer.Add(std::to_string(i), "SceneObject", content);
        WebGLBundleCache::Initialize();
        WebGLBundleCache::CacheAssetBundle(bundleName, AssetBundle::LoadFromMemory(writer.Write()), 1);
        AssetLoadPools::Initialize();
        TexturePools::Instance().Initialize();
        TemplatePools::Instance().Initialize();
        SceneObjects::Initialize();
    }
    ~Services() {
        AssetLoadPools::OnGameStop();
        SceneObjects::OnGameStop();
        TemplatePools::Instance().OnGameStop();
        TexturePools::Instance().OnGameStop();
        WebGLBundleCache::OnGameStop();
        Scene::Clear();
        FinishDestroys();
    }
};

constexpr int batch = 50;

template <class Make, class Drop>
void MeasureBatches(benchmark::State& bench, Make make, Drop drop) {
    for (auto _ : bench) {
        for (int i = 0; i < batch; ++i) make(i);
        bench.PauseTiming();
        drop();
        bench.ResumeTiming();
    }
    bench.counters["each"] =
        benchmark::Counter(batch, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void CloneATemplate(benchmark::State& bench, const Json& content) {
    const Services services(1, content);
    const Ref<Object> source = TemplatePools::Instance().TryGetOrLoadTemplate(bundleName, "0", LoadPriority::Sync, false);
    std::vector<SceneObject*> instances(batch);
    MeasureBatches(
        bench, [&](int i) { instances[i] = &Clone(static_cast<SceneObject&>(*source)); },
        [&] {
            for (SceneObject* instance : instances) DestroyNow(instance);
            FinishDestroys();
        });
}
BENCHMARK_CAPTURE(CloneATemplate, scenery, scenery);
BENCHMARK_CAPTURE(CloneATemplate, screen, screen);

/// The least that taking an object out of a pool can cost: its components are enabled.
void MoveFromAnInactiveParent(benchmark::State& bench, const Json& content) {
    const Services services(1, content);
    const Ref<Object> source = TemplatePools::Instance().TryGetOrLoadTemplate(bundleName, "0", LoadPriority::Sync, false);
    SceneObject& hidden = SceneObject::Create("Hidden");
    hidden.SetActive(false);
    std::vector<SceneObject*> instances(batch);
    for (SceneObject*& instance : instances) instance = &Clone(static_cast<SceneObject&>(*source), &hidden);
    MeasureBatches(
        bench, [&](int i) { instances[i]->SetParent(nullptr, false); },
        [&] {
            for (SceneObject* instance : instances) instance->SetParent(&hidden, false);
        });
}
BENCHMARK_CAPTURE(MoveFromAnInactiveParent, scenery, scenery);
BENCHMARK_CAPTURE(MoveFromAnInactiveParent, screen, screen);

/// The whole request with its callback.
void TakeAnInstanceFromThePool(benchmark::State& bench, const Json& content) {
    const Services services(1, content);
    std::vector<int> taken;
    const SceneObjects::CompleteCallback onDone = [&](int id, SceneObject*) { taken.push_back(id); };
    MeasureBatches(
        bench, [&](int) { SceneObjects::Create(bundleName, "0", true, onDone, LoadPriority::Sync); },
        [&] {
            for (const int id : taken) SceneObjects::Release(id);
            taken.clear();
        });
}
BENCHMARK_CAPTURE(TakeAnInstanceFromThePool, scenery, scenery);
BENCHMARK_CAPTURE(TakeAnInstanceFromThePool, screen, screen);

void PassWithNothingToDo(benchmark::State& bench) {
    const int count = static_cast<int>(bench.range(0));
    const Services services(count, Json::object());
    for (int i = 0; i < count; ++i) {
        const std::string name = std::to_string(i);
        if (!TemplatePools::Instance().TryGetOrLoadTemplate(bundleName, name, LoadPriority::Sync, false))
            bench.SkipWithError("Not loaded");
        if (i % 2) TemplatePools::Instance().ReleaseTemplate(bundleName, name);    // one half is in use
    }
    for (auto _ : bench) {
        WebGLAssetPools::ClearInEveryFrame();
        AssetLoadPools::Update();
        SceneObjects::Update();
        TexturePools::Instance().Update();
        TemplatePools::Instance().Update();
    }
}
BENCHMARK(PassWithNothingToDo)->Arg(100)->Arg(10000);

}    // namespace
}    // namespace client
