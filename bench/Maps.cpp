// The cost of streamed maps: a change of the map compared with creating as many bare objects, and frames on a small and on a large
// map.
#include <benchmark/benchmark.h>

#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/meshes/SceneMeshPools.h"
#include "builder/formats/ConfigurationPack.h"
#include "builder/formats/Packs.h"
#include "core/host/SystemInfos.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "scene/RScene.h"
#include "scene/optimize/SceneOptimize.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

// Fills a World with generated map data and measures how RScene shows, releases and updates it.
// World prepares the material tables, the shader bundle and the mesh pool, so that Show can start
// a map without downloads. ChangeMap repeats Show and Release, and WalkAmong shows the map once
// and then moves the focus. BareObjects and PlaceByHand do comparable work directly on engine
// objects, and WalkInWholeScene hands the same things to SceneOptimize.
constexpr int materialCount = 30, meshCount = 200;

/// A map with this number of things on a square of 900 metres. All meshes are loaded. With colliders, each thing has a separate
/// mesh.
class World {
public:
    // The steps build on each other: the configuration is read before MaterialDatas starts, and
    // the meshes go into the pool after that has been initialised. The number of things must fit
    // into 16 signed bits, because their index is stored as position and link id.
    World(int thingCount, bool hasColliders) {
        Log::SetEnabled(false);
        WebGLSharedBuffers::Initialize();
        builder::ConfigurationPack tables;
        tables.materials.AddShader("Scene/Lit", {.floats = {{"_Gloss", 0}}});
        // The different _Gloss values, 0 to 29, make 30 distinct materials of one shader.
        for (int i = 0; i < materialCount; ++i)
            tables.materials.Add({.shader = "Scene/Lit", .properties = {.floats = {{"_Gloss", static_cast<float>(i)}}}});
        WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1",
                                         WebGLSharedBuffers::Wrap(builder::WritePack(tables.Write()), "bench"), "none");
        BundleWriter shaders("shaders");
        shaders.Add("lit.shader", "Shader", {{"source", {{"block", 0}}}}, {"{\"name\": \"Lit\"}\n---\n"});
        shaders.Add("scene_lit.mat", "Material", {{"shader", "lit.shader"}});
        MaterialDatas::Initialize(AssetBundle::LoadFromMemory(shaders.Write()));
        SceneMeshPools::Instance().Initialize();

        data->sceneName = "bench_main";
        // One more than the whole root gives enough columns for all things. For 4,000 things, the
        // root is 63.2 and side is 64, so neighbours are 900 / 64 = 14 metres apart. Thing 130
        // then stands in column 2 of row 2.
        const int side = static_cast<int>(std::sqrt(thingCount)) + 1, meshes = hasColliders ? thingCount : meshCount;
        for (int i = 0; i < thingCount; ++i) {
            data->float3Pool.emplace_back(900.0f * static_cast<float>(i % side) / side, 0,
                                          900.0f * static_cast<float>(i / side) / side);
            RSceneData::RendererItem& thing = data->renderers.emplace_back();
            thing.transform.positionId = thing.transform.linkId = static_cast<std::int16_t>(i);
            // Spreads the things evenly over the types 0 to 4, so neighbours in a row differ in
            // their culling distance.
            thing.cullingDisType = static_cast<std::uint8_t>(i % 5);
            thing.meshId = static_cast<std::int16_t>(i % meshes);
            // Material ids start at 1, so the 30 materials have the ids 1 to 30.
            thing.materialId = static_cast<std::int16_t>(1 + i % materialCount);
            thing.renderingLayerMask = 1;
            thing.useCollider = hasColliders;
        }
        const std::string bundle = "scenes/map/bench/scenemeshs/base";
        // All meshes are decoded from the bytes of one cube. They are separate objects with the
        // same small shape, so their number changes the cost but their content doesn't.
        const std::string cube = Mesh::Cube()->Encode();
        for (int i = 0; i < meshes; ++i) {
            const Ref<Mesh> mesh = MakeAsset<Mesh>();
            mesh->Decode(cube);
            // The number in the name is the meshId of the things above. With 200 meshes, things 5
            // and 205 share "0_5.asset".
            SceneMeshPools::Instance().OnLoadMesh(bundle, Format("0_{0}.asset", i), mesh.Get());
            SceneMeshPools::Instance().ReleaseMesh(bundle, Format("0_{0}.asset", i), mesh);
        }
    }
    // The map is released while the pools that own its meshes and materials still work. This also
    // runs after ChangeMap, which has already released its map.
    ~World() {
        slot->Release();
        SceneMeshPools::Instance().OnGameStop();
        MaterialDatas::OnGameStop();
        Scene::Clear();
        FinishDestroys();
    }

    void Show() {
        slot->Initialize(root, data, "bench_main");
        slot->SetFocusTransform(focus);
        slot->StartLoadBaseAssets({});
    }
    /// Removes all nodes that the next map could reuse, as at the start of the game.
    void ForgetNodes() {
        slot = std::make_unique<RScene>();
        DestroyNow(root);
        root = &SceneObject::Create("Main");
        FinishDestroys();
    }

    const bool isDescribed = (DescribeAll(), true);    // must be the first member: objects need the descriptions
    const Ref<RSceneData> data = MakeAsset<RSceneData>();
    Ref<SceneObject> root = &SceneObject::Create("Main");
    const Ref<SceneObject> focus = &SceneObject::Create("Focus");
    std::unique_ptr<RScene> slot = std::make_unique<RScene>();
};

// Times only the creation of the objects with their two components. Destroying them is paused,
// because it isn't part of putting up a map.
void BareObjects(benchmark::State& bench) {
    DescribeAll();
    for (auto _ : bench) {
        SceneObject& root = SceneObject::Create("Main");
        for (int i = 0; i < bench.range(0); ++i) {
            SceneObject& object = SceneObject::Create("Thing", &root);
            object.AddComponent<MeshFilter>();
            object.AddComponent<MeshRenderer>();
        }
        bench.PauseTiming();
        DestroyNow(&root);
        FinishDestroys();
        bench.ResumeTiming();
    }
}
BENCHMARK(BareObjects)->Arg(4000)->Unit(benchmark::kMicrosecond);

/// The reference for a change of the map: places and shows existing objects, then hides them. Their colliders have no meshes,
/// because the client loads those only for things that are near.
void PlaceByHand(benchmark::State& bench, bool hasColliders) {
    DescribeAll();
    std::vector<Ref<Mesh>> meshes(meshCount);
    for (Ref<Mesh>& mesh : meshes) mesh = MakeAsset<Mesh>();
    const Ref<Material> material = MakeAsset<Material>();
    SceneObject& root = SceneObject::Create("Main");
    std::vector<SceneObject*> objects(bench.range(0));
    for (SceneObject*& object : objects) {
        object = &SceneObject::Create("Thing", &root);
        object->AddComponent<MeshFilter>();
        object->AddComponent<MeshRenderer>();
        if (hasColliders) object->AddComponent<MeshCollider>();
        // Starts the objects in the state in which the end of each iteration leaves them, so the
        // first iteration does the same work as the later ones.
        object->SetActive(false);
    }
    for (auto _ : bench) {
        for (std::size_t i = 0; i < objects.size(); ++i) {
            // Places 100 things in a row, 9 metres apart: thing 250 comes to x = 450 and z = 18.
            objects[i]->GetTransform().SetLocalPosition({i % 100 * 9, 0, i / 100 * 9});
            objects[i]->SetActive(true);
            objects[i]->GetComponent<MeshFilter>()->mesh = meshes[i % meshes.size()];
            objects[i]->GetComponent<MeshRenderer>()->SetMaterial(material);
        }
        // ChangeMap casts the same ray, so both times contain what the first physics query after
        // the change costs.
        if (hasColliders) Physics::Raycast({{1, 50, 1}, {0, -1, 0}});
        for (SceneObject* object : objects) {
            object->SetActive(false);
            object->GetComponent<MeshFilter>()->mesh = nullptr;
            object->GetComponent<MeshRenderer>()->materials.clear();
        }
    }
    DestroyNow(&root);
    FinishDestroys();
}
BENCHMARK_CAPTURE(PlaceByHand, plain, false)->Arg(2000)->Arg(8000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PlaceByHand, solid, true)->Arg(2000)->Arg(8000)->Unit(benchmark::kMicrosecond);

void ChangeMap(benchmark::State& bench, bool hasColliders, bool hasNodes) {
    World world(static_cast<int>(bench.range(0)), hasColliders);
    // Shows and releases the map once before the measurement. The variants with nodes can then
    // reuse those from the first iteration on, while the other variant discards them in the pause.
    world.Show();
    world.slot->Release();
    for (auto _ : bench) {
        bench.PauseTiming();
        if (!hasNodes) world.ForgetNodes();
        bench.ResumeTiming();
        world.Show();
        if (hasColliders) Physics::Raycast({{1, 50, 1}, {0, -1, 0}});    // as characters on the ground do in their first frame
        world.slot->Release();
    }
}
BENCHMARK_CAPTURE(ChangeMap, first, false, false)->Arg(4000)->Unit(benchmark::kMicrosecond);
// 4,000 things compare with the first change and with BareObjects, 2,000 and 8,000 with
// PlaceByHand.
BENCHMARK_CAPTURE(ChangeMap, again, false, true)->Arg(4000)->Arg(2000)->Arg(8000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ChangeMap, solid, true, true)->Arg(2000)->Arg(8000)->Unit(benchmark::kMicrosecond);

void WalkAmong(benchmark::State& bench) {
    World world(static_cast<int>(bench.range(0)), false);
    world.Show();
    float way = 0;
    for (auto _ : bench) {
        // The focus walks along the diagonal of the map in steps of 0.1. It needs about 8,000
        // frames to reach 800, which is still inside the 900 metres, and then jumps back to the
        // start.
        way = way < 800 ? way + 0.1f : 0;    // moves fast, so that things come near all the time
        world.focus->GetTransform().SetPosition({way, 0, way});
        world.slot->Update();
    }
}
BENCHMARK(WalkAmong)->Arg(500)->Arg(8000);

/// The same things in a scene that is loaded whole.
void WalkInWholeScene(benchmark::State& bench) {
    World world(static_cast<int>(bench.range(0)), false);
    SystemInfos::s_isAssetBundle = true;
    SceneObject& root = *world.root;
    // Inactive while it is filled, so the components start only after all lists are complete.
    root.SetActive(false);
    root.AddComponent<MaterialAttach>();
    auto& scene = *root.AddComponent<SceneOptimize>();
    SceneObject& models = SceneObject::Create("Models", &root);
    for (const RSceneData::RendererItem& thing : world.data->renderers) {
        SceneObject& object = SceneObject::Create("Thing", &models);
        object.GetTransform().SetPosition(world.data->GetVector(thing.transform.positionId));
        object.AddComponent<MeshFilter>();
        object.AddComponent<MeshRenderer>();
        // Each thing gets two equal entries here but only one in the other lists. Thing 7 has type
        // 7 % 5 = 2 at the places 14 and 15. The lists must keep the order in which the objects
        // are created under Models.
        scene.cullingDisTypes.insert(scene.cullingDisTypes.end(), 2,
                                     static_cast<SceneOptimize::CameraCullingDisType>(thing.cullingDisType));
        scene.meshSizeTypes.push_back(0);
        scene.meshIds.push_back(thing.meshId);
        scene.materialIds.push_back(thing.materialId);
    }
    root.SetActive(true);
    scene.SetCenterPoint(&world.focus->GetTransform());
    scene.StartLoadEngineAssets("scenes/map/bench_main", {});
    float way = 0;
    for (auto _ : bench) {
        way = way < 800 ? way + 0.1f : 0;
        world.focus->GetTransform().SetPosition({way, 0, way});
        scene.OnFrame();
    }
    // Destroys the scene while the pools still work, since World stops them only at the end of the
    // function.
    DestroyNow(&root);
    // The flag is static and would otherwise stay set for the benchmarks that run later in this
    // process.
    SystemInfos::s_isAssetBundle = false;
}
BENCHMARK(WalkInWholeScene)->Arg(500)->Arg(8000);

}    // namespace
}    // namespace client
