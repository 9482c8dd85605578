// The cost of the material database: reading it compared with decompressing the same bytes, a loading pass with many textured
// materials in use, and many requests at once.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "Decompress.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/materials/MaterialPools.h"
#include "assets/pools/typed/TypedPools.h"
#include "builder/formats/ConfigurationPack.h"
#include "builder/formats/Packs.h"
#include "core/host/SystemInfos.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Json.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

// Generates a material database and measures it at three points. MakeTables builds the tables,
// which two benchmarks use alone: one decompresses the packed section and the other reads the
// plain one. Services writes the same tables into a configuration pack, starts the pools on top of
// it and keeps a reference to each shared material. With the texture bundle in the cache, it
// serves to measure an idle pass over loaded materials; without the bundle, it measures requests
// that can't be completed yet.
constexpr const char* textureBundle = "scenes/env_textures";
std::string TextureName(int number) { return Format("scenes/env_textures/wall_{0}.png", number); }

/// Realistic materials: each has different colours and textures, but there are only a few shaders and sets of keywords.
builder::ConfigurationPack MakeTables(int materialCount) {
    // The fixed seed gives the same materials in each run. The order of the random calls matters
    // too, as an additional call changes all materials after it.
    std::mt19937 random(1);
    // Gives one of 256 steps from 0 to 1, such as 51 / 255 = 0.2.
    const auto part = [&] { return static_cast<float>(random() % 256) / 255; };
    builder::ConfigurationPack tables;
    for (int shader = 0; shader < 20; ++shader)
        tables.materials.AddShader(Format("Scene/Lit{0}", shader), {.floats = {{"_Cutoff", 0.5f}, {"_ZWrite", 1}, {"_Cull", 2}},
                                                                    .vectors = {{"_Color", {1, 1, 1, 1}}, {"_Emission", {}}}});
    for (int i = 0; i < materialCount; ++i) {
        builder::MaterialTable::Material material{.shader = Format("Scene/Lit{0}", random() % 20), .renderQueue = 2000};
        // A third of the materials gets the first keyword and a quarter gets the second,
        // independently. This makes four sets: none, either one, or both, the last for about one
        // material in twelve.
        if (random() % 3 == 0) material.keywords = {"_ALPHATEST_ON"};
        if (random() % 4 == 0) material.keywords.push_back("_EMISSION");
        material.properties = {
            .floats = {{"_Cutoff", part()}, {"_ZWrite", 1}, {"_Cull", 2}, {"_Gloss", part()}, {"_Metal", part()}},
            .colors = {{"_Color", {part(), part(), part(), 1}}, {"_Emission", {part(), part(), part(), 1}}},
            .scalesAndOffsets = {{"_MainTex", {1, 1, 0, 0}}}};
        // Each material has its own texture, and the assets table says which bundle contains it.
        // Both entries must use the same name, otherwise the id leads to no asset.
        material.textures = {{"_MainTex", tables.strings.IdOf(TextureName(i)), -1}};
        tables.materials.Add(material);
        tables.assets.push_back({TextureName(i), textureBundle, TextureName(i)});
    }
    return tables;
}

constexpr int manyMaterials = 10000;

void DecompressMaterials(benchmark::State& bench) {
    // Packs the section that ReadMaterials reads, with the same number of materials, so the two
    // times can be set against each other.
    DecompressPack(bench, builder::WritePack(MakeTables(manyMaterials).materials.Write()));
}
BENCHMARK(DecompressMaterials)->Unit(benchmark::kMicrosecond);

void ReadMaterials(benchmark::State& bench) {
    // Built outside the loop, so that only the reading is timed.
    const std::string section = MakeTables(manyMaterials).materials.Write();
    for (auto _ : bench)
        if (!MaterialDatas::ReadDataInBuffer(section)) bench.SkipWithError("The table can't be read");
    bench.SetBytesProcessed(static_cast<std::int64_t>(bench.iterations() * section.size()));
}
BENCHMARK(ReadMaterials)->Unit(benchmark::kMicrosecond);

/// Starts the client's services with this number of materials. The bundle with their textures is loaded, or still being downloaded.
class Services {
public:
    // The order matters: the configuration is read first, then the bundle is put into the cache,
    // then the pools start, and the materials are requested last, when their tables and shaders
    // are available.
    Services(int count, bool isFileThere) : count(count) {
        DescribeAll();
        Log::SetErrorsOnly(true);
        WebGLSharedBuffers::Initialize();
        WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1",
                                         WebGLSharedBuffers::Wrap(builder::WritePack(MakeTables(count).Write()), "bench"),
                                         "none");
        // The bundle stays loaded until this many of its assets are loaded.
        WebGLAssetBundleManifest::abMd5Dic[textureBundle].assetCount = 1000000;
        BundleWriter textures(textureBundle), shaders("shaders");
        for (int i = 0; i < count; ++i) textures.Add(TextureName(i), "Texture", Json::object());
        shaders.Add("lit.shader", "Shader", {{"source", {{"block", 0}}}}, {"{\"name\": \"Lit\"}\n---\n"});
        // The names follow those of the shaders in MakeTables: "Scene/Lit7" there is
        // "scene_lit7.mat" here, so the 20 shaders have one file each.
        for (int i = 0; i < 20; ++i) shaders.Add(Format("scene_lit{0}.mat", i), "Material", {{"shader", "lit.shader"}});
        WebGLLoadUtility::Initialize("");
        WebGLBundleCache::Initialize();
        // Without this step the bundle is absent from the cache, and the requests for its textures
        // stay open.
        if (isFileThere) WebGLBundleCache::CacheAssetBundle(textureBundle, AssetBundle::LoadFromMemory(textures.Write()), 1);
        SystemInfos::s_isAssetBundle = true;
        AssetLoadPools::Initialize();
        TexturePools::Instance().Initialize();
        MaterialPools::Instance().Initialize();
        MaterialDatas::Initialize(AssetBundle::LoadFromMemory(shaders.Write()));
        // Ids start at 1, so materials[i] has the id i + 1. AskForTextures relies on this shift.
        for (int id = 1; id <= count; ++id) materials.push_back(MaterialDatas::GetSharedMaterial(id));
    }
    // Stops the materials and the pools before the bundle cache and the loader from which they get
    // their assets. The references in materials are dropped only after this body.
    ~Services() {
        MaterialDatas::OnGameStop();
        AssetLoadPools::OnGameStop();
        TexturePools::Instance().OnGameStop();
        MaterialPools::Instance().OnGameStop();
        WebGLBundleCache::OnGameStop();
        WebGLLoadUtility::Clear();
        FinishDestroys();
    }
    // Requests the textures of each material once. When the bundle is in the cache, they are there
    // on return, because PassWithMaterialsInUse counts them without running a frame in between.
    void AskForTextures() const {
        for (int i = 0; i < count; ++i)
            MaterialPools::Instance().TryGetMatAssets(materials[i], MaterialDatas::GetSharedMaterialAttachTextures(i + 1),
                                                      LoadPriority::Sync, false, MemoryTag::Defualt);
    }
    int CountTextured() const {
        return static_cast<int>(std::count_if(materials.begin(), materials.end(), [](const Ref<Material>& material) {
            // An empty reference counts as not textured, so a material that couldn't be created
            // makes the check in PassWithMaterialsInUse fail.
            return material && MaterialPools::Instance().IsMatAssetLoaded(material);
        }));
    }

    const int count;
    std::vector<Ref<Material>> materials;
};

void PassWithMaterialsInUse(benchmark::State& bench) {
    const Services services(static_cast<int>(bench.range(0)), true);
    services.AskForTextures();
    // Without this check, a failed setup would measure a pass over materials that are still
    // waiting, which is different work.
    if (services.CountTextured() != services.count) return bench.SkipWithError("Not loaded");
    // Nothing is requested or released here, so the loop shows what the materials cost merely by
    // being in use. If only changed materials cost time, 50 and 5,000 give similar results.
    for (auto _ : bench) {
        WebGLAssetPools::ClearInEveryFrame();
        MaterialDatas::Update();
        MaterialPools::Instance().Update();
        TexturePools::Instance().Update();
    }
}
BENCHMARK(PassWithMaterialsInUse)->Arg(50)->Arg(5000);

/// Requests all materials at once, as a map does when the player enters.
void AskForUrgentMaterials(benchmark::State& bench) {
    const Services services(static_cast<int>(bench.range(0)), false);
    for (auto _ : bench) {
        services.AskForTextures();
        // A texture that has arrived would mean that the requests no longer wait for the download,
        // and the time would describe another case.
        if (services.CountTextured() != 0) return bench.SkipWithError("Loaded");
        // Withdraws the requests, so that the next iteration starts from the same state instead of
        // asking again for what is already pending.
        for (const Ref<Material>& material : services.materials) MaterialPools::Instance().ReleaseMatAssets(material);
    }
}
// Four times as many materials should take about four times as long. A much larger factor shows
// that a request gets slower the more of them are waiting.
BENCHMARK(AskForUrgentMaterials)->Arg(100)->Arg(400)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
