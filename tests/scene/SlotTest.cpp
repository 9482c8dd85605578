// A slot with a map that does not change, and with broken maps: cut off, or with wrong bytes.

#include "assets/pools/meshes/SceneMeshPools.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Scene.h"
#include "engine/physics/Physics.h"
#include "formats/SceneFile.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/Renderers.h"
#include "scene/RScene.h"
#include "support/AllocationCounter.h"
#include "support/AttachFixture.h"
#include "support/Rounds.h"

namespace client {
namespace {

class SlotTest : public AttachFixture {
protected:
    SlotTest() {
        Graphics::Initialize({.width = 64, .height = 64, .isSilent = true});
        SceneMeshPools::Instance().Initialize();
        SceneObject& eyes = SceneObject::Create("Eyes");
        eyes.tag = "MainCamera";
        eyes.AddComponent<Camera>();
    }
    ~SlotTest() override {
        slot.Release();
        SceneMeshPools::Instance().OnGameStop();
        RendererVisibles::OnGameStop();
        Renderers::OnGameStop();
        Scene::Clear();
        FinishDestroys();
        Graphics::ShutDown();
    }

    /// A map with all kinds of objects, some linked in cycles.
    static std::string WriteMap() {
        builder::SceneFile map;
        map.name = "cove_main";
        map.lightmaps = {{3, 4}};
        map.skyMeshId = 5, map.skyTextureId = 6, map.lowSkyTextureId = 7;
        map.heightFog.isOn = true;
        map.renderers.resize(4);
        map.renderers[1].hasCollider = true;
        map.renderers[2].renderingLayers |= 1u << 15;
        map.effects.resize(2);
        map.cameras.resize(2);
        map.cameras[1].isMinimap = true;
        map.lights.resize(2);
        map.reflectionProbes.resize(1);
        map.empties.resize(2);
        int link = 0;
        const auto join = [&](builder::SceneFile::Node& node) {
            node.link = ++link;
            node.parentLink = link % 3 == 0 ? link - 2 : link + 1;
            node.position = Vector3(static_cast<float>(link), 0, 5);
        };
        std::for_each(map.renderers.begin(), map.renderers.end(), join);
        std::for_each(map.effects.begin(), map.effects.end(), join);
        std::for_each(map.cameras.begin(), map.cameras.end(), join);
        std::for_each(map.lights.begin(), map.lights.end(), join);
        std::for_each(map.empties.begin(), map.empties.end(), join);
        map.links = {{"first", 1}, {"last", link}};
        builder::StringTable strings;
        return map.Write(strings);
    }

    static Ref<RSceneData> Read(const std::string& file) {
        const Ref<RSceneData> data = MakeAsset<RSceneData>();
        data->ReadDataInBuffer(file);
        // Sections may overlap, but each record must have its own bytes.
        for (const std::size_t bytes : {data->renderers.size() * 31, data->effects.size() * 24, data->cameras.size() * 57,
                                        data->lights.size() * 30, data->reflectionProbes.size() * 35, data->emptys.size() * 15,
                                        data->links.size() * 6, data->float3Pool.size() * 12, data->float4Pool.size() * 16})
            EXPECT_LE(bytes, file.size());
        return data;
    }

    /// Draws the map as seen from its first object.
    void Show(const Ref<RSceneData>& data) {
        slot.Initialize(&SceneObject::Create("Main"), data, "cove_main");
        const auto& nodes = slot.GetNodeTree().GetRendererNodes();
        slot.SetFocusTransform(nodes.empty() ? nullptr : nodes[0]->sceneObject);
        for (const auto& node : nodes) {
            node->meshFilter->mesh = mesh;
            if (node->meshCollider) node->meshCollider->SetMesh(mesh);
        }
        slot.StartLoadBaseAssets([](bool) {});
        for (const RSceneData::LinkItem& link : data->links) {
            RSceneNodeTree::SetNodeIsActive(slot.GetNodeTree().GetLinkNode(link.linkId), false);
            RSceneNodeTree::SetNodeIsActive(slot.GetNodeTree().GetLinkNode(link.linkId), true);
        }
        slot.TransformMinimapUVToWorld(slot.TransformWorldToMinimapUV({1, 2, 3}));
        Pass();
        slot.Update();
        Physics::Raycast({{0, 50, 0}, {0, -1, 0}});
        Graphics::Render();
        slot.Release();
        Destroy(Scene::FindRoot("Main"));
        FinishDestroys();
    }

    RScene slot;
    const Ref<Mesh> mesh = Mesh::Plane();
};

TEST_F(SlotTest, AMapAllocatesNothingWhileNothingMoves) {
    const Ref<RSceneData> data = MakeAsset<RSceneData>();
    data->sceneName = "cove_main";
    for (int i = 0; i < 1000; ++i) {
        data->float3Pool.emplace_back(static_cast<float>(i), 0, 0);
        RSceneData::RendererItem& thing = data->renderers.emplace_back();
        thing.transform.positionId = thing.transform.linkId = static_cast<std::int16_t>(i);
        thing.cullingDisType = static_cast<std::uint8_t>(i % 11);
    }
    slot.Initialize(&SceneObject::Create("Main"), data, "cove_main");
    slot.SetFocusTransform(&SceneObject::Create("Focus"));
    slot.StartLoadBaseAssets([](bool) {});
    for (int frame = 0; frame < 100; ++frame) slot.Update();
    const int before = CountAllocations();
    for (int frame = 0; frame < 100; ++frame) slot.Update();
    EXPECT_EQ(CountAllocations(), before);
}

/// Only every hundredth map is drawn.
TEST_F(SlotTest, WildMapsAreReadAsFarAsTheyMakeSense) {
    Log::SetEnabled(false);
    const std::string file = WriteMap();
    for (std::size_t size = 0; size <= file.size(); ++size) Read(file.substr(0, size));
    Show(Read(file));
    const int count = Rounds(3000);
    std::mt19937 random(static_cast<unsigned>(count));
    for (int i = 0; i < count && !HasFailure(); ++i) {
        const Ref<RSceneData> data = Read(packs::Mutate(file, random));
        if (i % 100 == 0) Show(data);
    }
    Log::SetEnabled(true);
}

}    // namespace
}    // namespace client
