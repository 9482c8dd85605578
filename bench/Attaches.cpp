// The cost of components that load assets, once their assets are loaded.
#include <benchmark/benchmark.h>

#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/attach/MeshAttach.h"
#include "assets/pools/images/ImageAttach.h"
#include "assets/pools/images/ImageAttachs.h"
#include "assets/pools/images/RawImageAttachs.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "builder/formats/ConfigurationPack.h"
#include "builder/formats/Packs.h"
#include "core/host/SystemInfos.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

constexpr int count = 2000;
// The string `number` is the key in the configuration's string table, where its id becomes the
// guid, and also the first field of the asset record that names the bundle and the asset.
const std::string bundleName = "actors/villager_meshes", assetName = "villager_body.mesh", number = "number of the body";

// OnFrame is empty, so what the benchmark with this component measures is the cost of the call
// itself.
class Idle final : public Component {
public:
    static void Describe() { Description<Idle>("Idle").Base<Component>(); }
    void OnFrame() override {}
};

void TwoThousandFrameCalls(benchmark::State& bench) {
    DescribeAll();
    Idle::Describe();
    for (int i = 0; i < count; ++i) SceneObject::Create("Idle").AddComponent<Idle>();
    // One frame runs before the timing, so that work which new components need once does not
    // count.
    FrameCalls::RunFrame();
    for (auto _ : bench) FrameCalls::RunFrame();
    Scene::Clear();
}
BENCHMARK(TwoThousandFrameCalls);

void FrameOfMeshAttaches(benchmark::State& bench) {
    DescribeAll();
    Log::SetErrorsOnly(true);
    builder::ConfigurationPack tables;
    tables.strings.IdOf("");    // takes the id 0, which means "none"
    // The empty string is already in the table, so this id is not 0 and counts as a real asset.
    const int guid = tables.strings.IdOf(number);
    tables.assets.push_back({number, bundleName, assetName});
    WebGLSharedBuffers::Initialize();
    WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1",
                                     WebGLSharedBuffers::Wrap(builder::WritePack(tables.Write()), "bench"), "none");
    // The bundle stays loaded until this many of its assets are loaded.
    WebGLAssetBundleManifest::abMd5Dic[bundleName].assetCount = 1000000;
    BundleWriter meshes(bundleName);
    meshes.Add(assetName, "Mesh", Json::object());
    WebGLBundleCache::Initialize();
    WebGLBundleCache::CacheAssetBundle(bundleName, AssetBundle::LoadFromMemory(meshes.Write()), 1);
    SystemInfos::s_isAssetBundle = true;
    AssetLoadPools::Initialize();
    MeshPools::Instance().Initialize();
    for (int i = 0; i < count; ++i) {
        SceneObject& figure = SceneObject::Create("Figure");
        figure.AddComponent<MeshFilter>();
        auto* renderer = figure.AddComponent<MeshRenderer>();
        // The figure is inactive while the attach is set up. Activated earlier, it would start
        // without its priority and its list of meshes.
        figure.SetActive(false);
        auto* attach = figure.AddComponent<MeshAttach>();
        // With Sync the mesh has to be there as soon as the figure is activated. The check below
        // relies on this, as no frame runs in between.
        attach->SetLoadPriority(LoadPriority::Sync);
        attach->meshs = {{renderer, guid}};
        figure.SetActive(true);
        if (!attach->IsCanRendering()) return bench.SkipWithError("Not loaded");
    }
    FrameCalls::RunFrame();
    for (auto _ : bench) FrameCalls::RunFrame();
    // The figures go first, then the pools that serve them, and then the cache that holds the
    // bundle. FinishDestroys comes last to complete what these steps leave to be destroyed.
    Scene::Clear();
    AssetLoadPools::OnGameStop();
    MeshPools::Instance().OnGameStop();
    WebGLBundleCache::OnGameStop();
    FinishDestroys();
}
BENCHMARK(FrameOfMeshAttaches);

void PassWithShownPictures(benchmark::State& bench) {
    DescribeAll();
    Log::SetErrorsOnly(true);
    const std::string icons = "uis/icons", atlas = "images_atlas.atlas", page = "page";
    WebGLAssetBundleManifest::abMd5Dic[icons].assetCount = 1000000;
    BundleWriter bundle(icons);
    bundle.Add(page, "Texture", Json::object());
    // The atlas refers to its page by name with a leading @, here "@page". Its one sprite is the
    // one that the icons below ask for.
    bundle.Add(atlas, "SpriteAtlas", {{"pages", {"@" + page}}, {"sprites", {{{"name", "sword"}}}}});
    WebGLBundleCache::Initialize();
    WebGLBundleCache::CacheAssetBundle(icons, AssetBundle::LoadFromMemory(bundle.Write()), 1);
    AssetLoadPools::Initialize();
    SpriteAtlasPools& atlases = SpriteAtlasPools::Instance();
    atlases.Initialize();
    // A pass calls the pools and updates directly, without FrameCalls, so the frame calls of
    // components are not part of the time.
    const auto pass = [&] {
        WebGLAssetPools::ClearInEveryFrame();
        ImageAttachs::Update();
        RawImageAttachs::Update();
        atlases.Update();
        UILods::Update();
    };
    std::vector<Image*> images;
    for (int i = 0; i < bench.range(0); ++i) {
        SceneObject& object = SceneObject::Create("Icon");
        images.push_back(object.AddComponent<Image>());
        object.AddComponent<ImageAttach>()->LoadSprite(icons, "sword", nullptr);
    }
    // The sprites arrive during passes rather than at the request. After ten of them each image
    // must have its sprite, or the benchmark ends with an error.
    for (int i = 0; i < 10; ++i) pass();
    for (const Image* image : images)
        if (!image->GetSprite()) return bench.SkipWithError("Not loaded");
    for (auto _ : bench) pass();
    Scene::Clear();
    ImageAttachs::OnGameStop();
    AssetLoadPools::OnGameStop();
    atlases.OnGameStop();
    WebGLBundleCache::OnGameStop();
    FinishDestroys();
}
BENCHMARK(PassWithShownPictures)->Arg(10)->Arg(1000);

}    // namespace
}    // namespace client
