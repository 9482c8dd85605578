#pragma once

#include "assets/pools/attach/AttachTest.h"
#include "scene/parts/RSceneCulling.h"
#include "scene/parts/RSceneEffects.h"
#include "scene/parts/RSceneMaterials.h"
#include "scene/parts/RSceneMeshs.h"

namespace client {

/// A map "cove_main" of which each test says what stands in it, with the parts that show its things. Its bundles lie on the disk;
/// nothing arrives until a frame reads it.
class PartsTest : public AttachTest {
protected:
    using CullingDisType = RSceneCullingUtility::CullingDisType;
    static constexpr std::uint32_t highPriority = 1u << 15;

    PartsTest();
    ~PartsTest() override;

    std::int16_t Place(Vector3 position);    // the number of a vector
    RSceneData::RendererItem& AddThing(Vector3 position, int meshId, int meshSizeType = 0);
    void PublishMeshes(const std::string& bundle, const std::vector<std::string>& names);

    /// As a slot does: all parts take the data, and then load.
    void Build();
    void StartLoad();
    void Release();
    void Frame(int count = 1, double seconds = 0.01);

    MeshRenderer& RendererOf(int thing) { return *nodeTree.GetRendererNodes()[static_cast<std::size_t>(thing)]->meshRenderer; }
    Ref<Mesh> MeshOf(int thing) { return nodeTree.GetRendererNodes()[static_cast<std::size_t>(thing)]->meshFilter->mesh; }

    Ref<RSceneData> data = MakeAsset<RSceneData>();
    Ref<SceneObject> root = &SceneObject::Create("Main");
    RSceneNodeTree nodeTree;
    RSceneMeshs meshs;
    RSceneMaterials materials;
    RSceneCulling culling;
    RSceneEffects effects;
    std::string completions;    // of meshes and materials, as they come: "mesh+ material-"
};

}    // namespace client
