// The visible objects of a complete scene, according to its lists or, without these, to the objects' sizes.

#include "core/host/SystemInfos.h"
#include "engine/object/Scene.h"
#include "scene/optimize/CullingClasses.h"
#include "scene/optimize/SceneOptimizeMgr.h"
#include "scene/optimize/WholeSceneFixture.h"

namespace client {
namespace {

// Enters whole scenes described in JSON and compares the names of the drawn objects with what the
// culling should leave. `Root` builds the main object with its `SceneOptimize` settings, `Go`
// moves the player along z and lets some frames pass, and `Shown` collects the result. In the
// tests with lists, a scene is entered and loaded first, and `FinishLoads` must run before the
// names are compared. The last test turns bundles off, so that the types are worked out from sizes
// and layers instead.
class SceneCullingTest : public WholeSceneFixture {
protected:
    // The entries of `optimize` are merged into the component itself, so each key there sets a
    // field of `SceneOptimize`.
    static Json Root(const Json& optimize, const std::vector<Json>& children) {
        Json component = {{"type", "SceneOptimize"}};
        component.update(optimize);
        return {{"name", "Main"}, {"components", {component}}, {"children", children}};
    }
    void Go(float z, int frames = 4) {
        player.GetTransform().SetPosition({0, 0, z});
        for (int i = 0; i < frames; ++i) Step();
    }
    /// The names of all renderers that are drawn.
    static std::string Shown() {
        // Names come group by group, each followed by a space, and a missing group is skipped.
        // Objects that are not active are not found at all. A renderer counts as hidden if it is
        // disabled or if it is forced off.
        std::string names;
        for (const char* group : {"Models", "Waters", "Colliders"})
            if (SceneObject* root = Scene::Find(std::string("Main/") + group))
                for (const auto* renderer : root->GetComponentsInChildren<MeshRenderer>())
                    if (renderer->IsEnabled() && !renderer->isForcedOff) names += renderer->owner.name + " ";
        return names;
    }
};

TEST_F(SceneCullingTest, ObjectsAndRenderersGetTheTypesOfTheListInOrder) {
    // The list holds one type for each active object below a group, followed by one for each of
    // its enabled renderers. `Hidden` and the disabled `Roof` therefore have no entry; if either
    // took one, all later types would shift.
    Json hidden = Thing("Hidden", {}), house = Thing("Wall", {}), batch = Thing("Batch", {});
    hidden["active"] = false;
    house["children"] = {Thing("Lamp", {}), Thing("Roof", {}, {{"enabled", false}}), Thing("Door", {})};
    // The batch stands at the origin, but its distance is measured from this centre. It is hidden
    // at z = 1 and seen at z = 480, only 20 away from 500.
    batch["components"].push_back({{"type", "SceneBatchRenderer"}, {"lightmapIndex", 3}, {"centerPosition", {0, 0, 500}}});
    ISceneOptimize& scene = Enter(Root({{"cullingDisTypes",
                                         {"Cull300", "Cull300", "Cull30", "Cull220",    // the house, its wall, lamp and door
                                          "Cull30", "Cull30",                           // the batch
                                          "Cull90", "Cull30",                           // the lake has its own type
                                          "CullNone", "Cull30"}}},
                                       {Group("Models", {hidden, house, batch}), Group("Waters", {Thing("Lake", {})}),
                                        Group("Colliders", {Thing("Rampart", {})})}));
    EXPECT_EQ(log.Count("裁剪数量配置不一致"), 0);
    EXPECT_EQ(At("Models/Batch").GetComponent<MeshRenderer>()->lightmap, 3);
    Load(scene);
    FinishLoads();
    // The lamp and the lake are gone at 120. The door has a shorter type than the house, yet it
    // stays until the house itself goes, between 295 and 310. `CullNone` keeps the rampart at
    // every distance.
    const struct {
        float z;
        const char* shown;
    } places[] = {
        {1, "Wall Lamp Door Lake Rampart "},
        {95, "Wall Lamp Door Lake Rampart "},    // within 100 m, no part of a large object is hidden
        {120, "Wall Door Rampart "},
        {295, "Wall Door Rampart "},    // the door's type is close to that of the house
        {310, "Rampart "},
        {480, "Batch Rampart "},
    };
    for (const auto& place : places) {
        Go(place.z);
        EXPECT_EQ(Shown(), place.shown) << place.z;
    }

    auto& optimize = *At("Models").GetComponentInParents<SceneOptimize>();
    // Everything returns at once, without a frame in between. `Roof` is still missing, because it
    // was disabled by the scene and not by the culling.
    optimize.SetCullEnable(false, true);
    EXPECT_EQ(Shown(), "Wall Lamp Door Batch Lake Rampart ");
    Go(600);
    EXPECT_EQ(Shown(), "Wall Lamp Door Batch Lake Rampart ");
    optimize.SetCullEnable(true, true);
    // The batch is now 101 away from its centre and is hidden again.
    Go(601);
    EXPECT_EQ(Shown(), "Rampart ");
    // A factor of 0 does not shrink the distances to nothing; it makes all objects visible.
    optimize.SetCullingDistanceFactor(0);
    Go(602);
    EXPECT_EQ(Shown(), "Wall Lamp Door Batch Lake Rampart ");
}

/// Wrong lists must cause an error in the log, and the load must still end.
TEST_F(SceneCullingTest, ListsOfTheWrongLengthDoNotBlockTheLoad) {
    // Lists that suit a scene with one rock and one fire: two types for the rock, as object and as
    // renderer, and one entry in each of the others. Each case then spoils a single list.
    const Json fitting = {{"cullingDisTypes", {"Cull30", "Cull30"}},
                          {"meshSizeTypes", {0}},
                          {"meshIds", {1}},
                          {"materialIds", {0}},
                          {"effectCullingDisTypes", {"Cull30"}}};
    const struct {
        const char* list;
        Json value;
        const char* message;
    } cases[] = {
        {"cullingDisTypes", Json::array(), "[SceneCullingModels]裁剪数量配置不一致，请用工具生成, 2  0"},
        {"cullingDisTypes", {"Cull30"}, "[SceneOptimize] CalcCullDistance失败, Rock  1 1"},
        {"cullingDisTypes", {"Cull30", "Cull30", "Cull30"}, "[SceneCullingModels]裁剪数量配置不一致，请用工具生成, 2  3"},
        {"meshIds", Json::array(), "[SceneMeshLoader] InitializeMeshLoad 失败，请开启meshLoad功能, scenes/map/cove/scenemeshs"},
        {"meshIds", {1, 1}, "InitializeMeshLoad 失败，meshIds和meshSizeTypes长度不一致 scenes/map/cove/scenemeshs 2 1"},
        {"meshSizeTypes", {0, 0}, "长度不一致 scenes/map/cove/scenemeshs 1 2"},
        {"meshIds", {-777}, ""},
        {"meshSizeTypes", {-777}, ""},
        {"materialIds", Json::array(), "[SceneMaterialLoader] InitializeMeshRenderers 失败，请开启materialLod功能"},
        {"materialIds", {0, 0}, "[SceneMaterialLoader] InitializeMeshLoad Error!数量不一致，需要重新生成"},
        {"materialIds", {-777}, ""},
        {"lightmapGuidStrIdsLod", {-777}, "[SceneLightmap] 资源需要重新提取, 否则将影响渲染效果! scenes/map/cove_main"},
        {"effectCullingDisTypes", Json::array(),
         "[SceneCullingEffects]裁剪数量配置不一致，请用工具生成, scenes/map/cove_main  1  0"},
        {"effectCullingDisTypes", {"Cull30", "Cull30"}, "请用工具生成, scenes/map/cove_main  1  2"},
    };
    StartMaterials();
    for (const auto& test : cases) {
        // The log is emptied so that a message from an earlier case cannot satisfy this one.
        log.Clear();
        Json optimize = fitting;
        // Replaces a list or, for the lightmaps, adds one that `fitting` lacks, so that the small
        // textures have no full ones to match.
        optimize[test.list] = test.value;
        Json root = Root(optimize, {Group("Models", {Thing("Rock", {})}), Group("Effects", {Effect("Fire", {})})});
        root["components"].push_back({{"type", "MaterialAttach"}});
        ISceneOptimize& scene = Enter(root);
        Load(scene);
        FinishLoads();
        // Walks up to the rock, far away and back. Even with a wrong list the rock must be visible
        // at the end.
        Go(10);
        Go(1000);
        Go(10);
        EXPECT_GE(log.Count(test.message), 1) << test.list << " " << test.value;
        EXPECT_EQ(Shown(), "Rock ");
        // The scene must be left before the next one is entered.
        Leave();
    }

    // A root with another name is only reported; the load still has to end.
    Json stranger = Root(fitting, {Group("Models", {Thing("Rock", {})})});
    stranger["name"] = "Village";
    ISceneOptimize& scene = Enter(stranger);
    EXPECT_EQ(log.Count("请将SceneOptimize脚本挂在Main节点上，当前节点名称：Village"), 1);
    Load(scene);
    // Each load has answered exactly once: one for each case and one for the stranger.
    EXPECT_EQ(completions.size(), std::size(cases) + 1);
}

TEST_F(SceneCullingTest, WithoutBundlesTheTypeComesFromSizeAndLayer) {
    // The expected types run from 0 to 10. The size of the tower gives 7, and the layers of its
    // copies shift that by one or two steps: 6, 5, 8 and 9. `Crumb` shows that a type does not
    // fall below 0, and that of `Beacon` is set to 10 by its layer alone.
    const struct {
        const char* name;
        Vector3 size;
        const char* layer;
        int type;
    } things[] = {
        {"Pebble", {1, 1, 1}, "Default", 0},
        {"Pole", {1, 12, 1}, "Default", 1},
        {"Beam", {12, 1, 1}, "Default", 0},    // low objects get a lower type
        {"Tower", {20, 90, 20}, "Default", 7},
        {"Cliff", {300, 9, 0}, "Default", 10},
        {"Carpet", {300, 1, 1}, "Default", 10},
        {"Ground", {1, 1, 1}, "Walkable", 10},
        {"Gate", {20, 90, 20}, "ImportantCullingDec1", 6},
        {"Fence", {20, 90, 20}, "ImportantCullingDec2", 5},
        {"Sign", {20, 90, 20}, "ImportantCullingInc1", 8},
        {"Flag", {20, 90, 20}, "ImportantCullingInc2", 9},
        {"Beacon", {1, 1, 1}, "ImportantCullingMax", 10},
        {"Crumb", {1, 1, 1}, "ImportantCullingDec2", 0},
    };
    // Set before the scene is entered, because the types are worked out when the scene wakes.
    SystemInfos::s_isAssetBundle = false;
    std::vector<Json> models;
    for (const auto& thing : things) {
        Json& model = models.emplace_back(Thing(thing.name, {}));
        // Without a rotation, the scale of a unit cube is also its size in the world, so the
        // table's sizes apply directly.
        model["rotation"] = {0, 0, 0};
        model["scale"] = {thing.size.x, thing.size.y, thing.size.z};
        model["layer"] = thing.layer;
    }
    // A child without any mesh must not disturb the calculation.
    models.push_back(Group("Empty", {}));
    Json root = Root(Json::object(), {Group("Models", models)});
    // The scene starts inactive, so that the meshes can be put in first. `GetComponentsInChildren`
    // needs `true` to find the filters in this state, and `SetActive` then lets the culling see
    // the real sizes.
    root["active"] = false;
    Enter(root);
    SceneObject& main = At("Models").GetRoot();
    for (MeshFilter* filter : main.GetComponentsInChildren<MeshFilter>(true)) filter->mesh = Mesh::Cube();
    main.SetActive(true);

    SceneOptimize* scene = SceneOptimizeMgr::GetSceneOptimizer();
    ASSERT_TRUE(scene);
    const auto types = scene->GetFilterCullingObjects();
    for (const auto& thing : things) {
        // The result maps a type to its objects, so each thing is looked up under the type
        // expected for it.
        const auto found = types.find(static_cast<SceneOptimize::CameraCullingDisType>(thing.type));
        EXPECT_TRUE(found != types.end() &&
                    std::any_of(found->second.begin(), found->second.end(),
                                [&](const auto& transform) { return transform->owner.name == thing.name; }))
            << thing.name;
    }

    // For effects, the height makes no difference.
    const auto typeOfEffect = [&](const char* thing, float size) {
        // A size of 12 gives type 1 here, though the low `Beam` of the same width gets 0. The
        // layer of `Ground` does not raise the type to 10 either, but that of `Flag` still adds
        // two steps: 1 + 2 = 3.
        return static_cast<int>(CullingClasses::CalcCullEffectInEditor(At(std::string("Models/") + thing), size));
    };
    EXPECT_EQ(typeOfEffect("Pebble", 12), 1);
    EXPECT_EQ(typeOfEffect("Ground", 12), 1);
    EXPECT_EQ(typeOfEffect("Flag", 12), 3);

    // Scripts can control the culling, and objects appear again without a material loader.
    for (MeshRenderer* renderer : main.GetComponentsInChildren<MeshRenderer>()) renderer->SetMaterial(MakeAsset<Material>());
    SceneOptimizeMgr::SetCenterPoint(&player.GetTransform());
    // At this distance exactly the three things of type 0 are hidden: `Pebble`, `Beam` and
    // `Crumb`.
    Go(75);
    EXPECT_EQ(Shown(), "Pole Tower Cliff Carpet Ground Gate Fence Sign Flag Beacon ");
    Go(1);
    // Compares only the length of the text, which is reached when all the names are back.
    EXPECT_EQ(Shown().size(),
              std::string("Pebble Pole Beam Tower Cliff Carpet Ground Gate Fence Sign Flag Beacon Crumb ").size());
    SceneOptimizeMgr::StartLoadEngineMeshs("cove", [this](bool ok) { completions += ok ? "+" : "-"; });
    SystemInfos::s_isAssetBundle = true;
    SceneOptimizeMgr::DestorySceneData();
    // Destroyed objects remain until this call, so the children can only be counted after it.
    FinishDestroys();
    EXPECT_EQ(At("Models").GetChildren().size(), std::size(things) + 1) << "does nothing when the game runs from bundles";
    SceneOptimizeMgr::StartLoadEngineMeshs("cove", [this](bool ok) { completions += ok ? "+" : "-"; });
    // Both requests answer with success, with or without bundles, though one of them logs that no
    // `SceneOptimize` was found.
    EXPECT_EQ(completions, "++");
    EXPECT_EQ(log.Count("[SceneOptimizeMgr] StartLoadEngineMeshs Fail, 未找到SceneOptimize  cove"), 1);
    SystemInfos::s_isAssetBundle = false;
    SceneOptimizeMgr::DestorySceneData();
    FinishDestroys();
    EXPECT_EQ(At("Models").GetChildren().size(), 0u);
}

}    // namespace
}    // namespace client
