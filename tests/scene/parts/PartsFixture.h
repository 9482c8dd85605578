#pragma once

#include "scene/parts/RSceneCulling.h"
#include "scene/parts/RSceneEffects.h"
#include "scene/parts/RSceneMaterials.h"
#include "scene/parts/RSceneMeshs.h"
#include "support/AttachFixture.h"

namespace client {

/// A map "cove_main" to which each test adds objects, with the parts that load and show them. Its bundles are on the disk, and
/// are loaded only while frames run.
class PartsFixture : public AttachFixture {
protected:
    using CullingDisType = RSceneCullingUtility::CullingDisType;
    static constexpr std::uint32_t highPriority = 1u << 15;

    PartsFixture();
    ~PartsFixture() override;

    std::int16_t Place(Vector3 position);    // returns the index of a vector
    RSceneData::RendererItem& AddThing(Vector3 position, int meshId, int meshSizeType = 0);
    void PublishMeshes(const std::string& bundle, const std::vector<std::string>& names);

    /// Passes the data to all parts, as a slot does; `StartLoad` then starts loading.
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
    std::string completions;    // results of loading meshes and materials, in order: "mesh+ material-"
};

}    // namespace client
