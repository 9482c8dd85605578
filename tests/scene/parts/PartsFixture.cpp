#include "scene/parts/PartsFixture.h"

#include "assets/pools/meshes/SceneMeshPools.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/Renderers.h"

namespace client {

PartsFixture::PartsFixture() {
    data->sceneName = "cove_main";
    SceneMeshPools::Instance().Initialize();
}

PartsFixture::~PartsFixture() {
    Release();
    SceneMeshPools::Instance().OnGameStop();
    RendererVisibles::OnGameStop();
    Renderers::OnGameStop();
}

std::int16_t PartsFixture::Place(Vector3 position) {
    data->float3Pool.push_back(position);
    return static_cast<std::int16_t>(data->float3Pool.size() - 1);
}

RSceneData::RendererItem& PartsFixture::AddThing(Vector3 position, int meshId, int meshSizeType) {
    RSceneData::RendererItem& item = data->renderers.emplace_back();
    item.transform.positionId = Place(position);
    item.cullingDisType = static_cast<std::uint8_t>(CullingDisType::Cull30);
    item.meshId = static_cast<std::int16_t>(meshId);
    item.meshSizeType = static_cast<std::uint8_t>(meshSizeType);
    item.renderingLayerMask = 1;
    return item;
}

void PartsFixture::PublishMeshes(const std::string& bundle, const std::vector<std::string>& names) {
    std::vector<Asset> assets;
    for (const std::string& name : names)
        assets.push_back({name + ".asset", "Mesh", {{"geometry", {{"block", 0}}}}, {Mesh::Plane()->Encode()}});
    Publish("scenes/map/cove/scenemeshs/" + bundle, assets, static_cast<int>(names.size()));
}

void PartsFixture::Build() {
    nodeTree.Initialize(root, data);
    meshs.Initialize(data, nodeTree);
    materials.Initialize(data, nodeTree);
    effects.Initialize(data, nodeTree);
    culling.Initialize(data, nodeTree, meshs, materials);
}

void PartsFixture::StartLoad() {
    meshs.StartLoadMesh([this](bool ok) { completions += ok ? "mesh+ " : "mesh- "; });
    materials.StartLoadMaterial(true, [this](bool ok) { completions += ok ? "material+ " : "material- "; });
    culling.StartCullingForLoad();
    meshs.Update();
    materials.Update();
}

void PartsFixture::Release() {
    nodeTree.Release();
    meshs.Release();
    materials.Release();
    effects.Release();
    culling.Release();
}

void PartsFixture::Frame(int count, double seconds) {
    while (count-- > 0) {
        Wait(seconds);
        meshs.Update();
        materials.Update();
        effects.Update();
        culling.Update();
    }
}

}    // namespace client
