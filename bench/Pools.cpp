// The cost of the pools: reusing an instance compared with cloning the template, an idle loading pass, and property values that
// instances share.
#include <benchmark/benchmark.h>

#include <thread>

#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

// Names as long as real ones, as short strings would need no allocation. There are a hundred templates, so that look-ups are
// realistic.
const std::string bundleName = "scenes/props/village";
std::string NameOf(int number) { return "market_stall_" + std::to_string(number) + ".template"; }
const std::string assetName = NameOf(0);
constexpr int usualCount = 100;

/// A template with a root and some children, like a piece of scenery or a screen.
Json Tree(std::initializer_list<const char*> componentTypes, int childCount = 12) {
    std::vector<Json> components;
    for (const char* type : componentTypes) components.push_back({{"type", type}});
    const Json child = {{"name", "Part"}, {"components", components}};
    return {{"components", components}, {"children", std::vector<Json>(childCount, child)}};
}
const Json scenery = Tree({"MeshFilter", "MeshRenderer"});
const Json screen = Tree({"RectTransform", "Image"});
const Json single = Tree({"MeshFilter", "MeshRenderer"}, 0);

/// Starts the pools with one bundle of templates, which are all loaded and in use.
class Services {
public:
    Services(int templateCount, const Json& content) {
        // Once a process has started a thread, reference counts and the heap become slower. The client has threads, too.
        std::thread([] {}).join();
        DescribeAll();
        Log::SetErrorsOnly(true);
        // The bundle stays loaded until this many of its assets are loaded.
        WebGLAssetBundleManifest::abMd5Dic[bundleName].assetCount = 1000000;
        BundleWriter writer(bundleName);
        for (int i = 0; i < templateCount; ++i) writer.Add(NameOf(i), "SceneObject", content);
        WebGLBundleCache::Initialize();
        WebGLBundleCache::CacheAssetBundle(bundleName, AssetBundle::LoadFromMemory(writer.Write()), 1);
        AssetLoadPools::Initialize();
        TexturePools::Instance().Initialize();
        TemplatePools::Instance().Initialize();
        SceneObjects::Initialize();
        for (int i = 0; i < templateCount; ++i)
            if (!TemplatePools::Instance().TryGetOrLoadTemplate(bundleName, NameOf(i), LoadPriority::Sync, false))
                throw std::logic_error("Not loaded");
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
    bench.SetItemsProcessed(bench.iterations() * batch);
}

void CloneATemplate(benchmark::State& bench, const Json& content) {
    const Services services(usualCount, content);
    const Ref<Object> source = TemplatePools::Instance().DetectionTemplate(bundleName, assetName);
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
BENCHMARK_CAPTURE(CloneATemplate, single, single);

/// The reference: taking an object out of a pool must at least enable its components.
void MoveFromAnInactiveParent(benchmark::State& bench, const Json& content) {
    const Services services(usualCount, content);
    const Ref<Object> source = TemplatePools::Instance().DetectionTemplate(bundleName, assetName);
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
BENCHMARK_CAPTURE(MoveFromAnInactiveParent, single, single);

/// The whole request with its callback, which is called before `Create` returns.
void TakeAnInstanceFromThePool(benchmark::State& bench, const Json& content) {
    const Services services(usualCount, content);
    std::vector<int> taken;
    const SceneObjects::CompleteCallback onDone = [&](int id, SceneObject*) { taken.push_back(id); };
    MeasureBatches(
        bench, [&](int) { SceneObjects::Create(bundleName, assetName, true, onDone, LoadPriority::Sync); },
        [&] {
            for (const int id : taken) SceneObjects::Release(id);
            taken.clear();
        });
}
BENCHMARK_CAPTURE(TakeAnInstanceFromThePool, scenery, scenery);
BENCHMARK_CAPTURE(TakeAnInstanceFromThePool, screen, screen);
BENCHMARK_CAPTURE(TakeAnInstanceFromThePool, single, single);

/// Less urgent requests: they wait in the queues, and one loading pass serves them all.
void TakeAnInstanceInThePass(benchmark::State& bench, const Json& content) {
    const Services services(usualCount, content);
    SceneObjects::isUseBudgetLimit = false;
    std::vector<int> taken;
    const SceneObjects::CompleteCallback onDone = [&](int id, SceneObject*) { taken.push_back(id); };
    MeasureBatches(
        bench,
        [&](int i) {
            SceneObjects::Create(bundleName, assetName, true, onDone, LoadPriority::Normal);
            if (i == batch - 1) SceneObjects::Update();
        },
        [&] {
            for (const int id : taken) SceneObjects::Release(id);
            taken.clear();
        });
    SceneObjects::isUseBudgetLimit = true;
}
BENCHMARK_CAPTURE(TakeAnInstanceInThePass, scenery, scenery);

void PassWithNothingToDo(benchmark::State& bench) {
    const int count = static_cast<int>(bench.range(0));
    const Services services(count, Json::object());
    for (int i = 1; i < count; i += 2) TemplatePools::Instance().ReleaseTemplate(bundleName, NameOf(i));    // keep one half
    for (auto _ : bench) {
        WebGLAssetPools::ClearInEveryFrame();
        AssetLoadPools::Update();
        SceneObjects::Update();
        TexturePools::Instance().Update();
        TemplatePools::Instance().Update();
    }
}
BENCHMARK(PassWithNothingToDo)->Arg(100)->Arg(10000);

constexpr int copyCount = 2000;
const PropertyId properties[] = {"_VertColor", "_UVAnimationSheet", "_UV0_ZW"};

/// Sets three property values on each copy of a looping effect, in every frame. The copies share them.
void SetSharedValues(benchmark::State& bench) {
    Json content = single;
    content["components"].push_back({{"type", "SRPEffect"}, {"cullingRendererList", {{{"renderer", "."}}}}});
    MaterialPropertyBlocks::isUseSharedProperytBlock = true;
    const Services services(1, content);
    std::vector<Renderer*> renderers;
    const SceneObjects::CompleteCallback add = [&](int, SceneObject* copy) {
        renderers.push_back(copy->GetComponent<MeshRenderer>());
    };
    for (int i = 0; i < copyCount; ++i) SceneObjects::Create(bundleName, assetName, true, add, LoadPriority::Sync);
    MaterialPropertyBlocks::Update();
    float value = 0;
    for (auto _ : bench) {
        for (Renderer* renderer : renderers)
            for (const PropertyId property : properties)
                MaterialPropertyBlocks::SetPropertyBlockVector(renderer, property, Vector4(++value), true);
        MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    }
    if (renderers.back()->GetPropertyBlock()->GetVector(properties[0]) !=
        renderers.front()->GetPropertyBlock()->GetVector(properties[0]))
        bench.SkipWithError("They differ");
    MaterialPropertyBlocks::OnGameStop();
}
BENCHMARK(SetSharedValues)->Unit(benchmark::kMicrosecond);

/// The reference: sets the values on each renderer separately.
void SetValuesByHand(benchmark::State& bench) {
    const Services services(1, single);
    std::vector<std::pair<Renderer*, PropertyBlock>> renderers;
    const SceneObjects::CompleteCallback add = [&](int, SceneObject* copy) {
        renderers.emplace_back(copy->GetComponent<MeshRenderer>(), PropertyBlock());
    };
    for (int i = 0; i < copyCount; ++i) SceneObjects::Create(bundleName, assetName, true, add, LoadPriority::Sync);
    float value = 0;
    for (auto _ : bench)
        for (auto& [renderer, block] : renderers) {
            for (const PropertyId property : properties) block.SetVector(property, Vector4(++value));
            renderer->SetPropertyBlock(&block);
        }
}
BENCHMARK(SetValuesByHand)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
