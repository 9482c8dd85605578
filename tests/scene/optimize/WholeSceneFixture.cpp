#include "scene/optimize/WholeSceneFixture.h"

#include "engine/content/BundleWriter.h"
#include "engine/object/Scene.h"

namespace client {

ISceneOptimize& WholeSceneFixture::Enter(const Json& root) {
    BundleWriter writer("scene");
    writer.Add(
        "cove_main.scene", "Scene",
        {{"objects", Json::array({root})}, {"renderSettings", {{"ambient", "#ffffff"}, {"lightmaps", Json::array({nullptr})}}}});
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(writer.Write());
    if (!bundle->BuildScene("cove_main")) throw std::runtime_error("The scene can't be read.");
    return *Scene::Roots().back()->GetComponent<ISceneOptimize>();
}

void WholeSceneFixture::Leave() {
    for (SceneObject* root : std::deque(Scene::Roots()))
        if (root->GetComponent<ISceneOptimize>()) Destroy(root);
    FinishDestroys();
}

SceneObject& WholeSceneFixture::At(const std::string& path) const {
    SceneObject* found = Scene::Find("Main/" + path);
    if (!found) throw std::runtime_error("There is no " + path);
    return *found;
}

Json WholeSceneFixture::Thing(const std::string& name, Vector3 position, const Json& renderer) {
    Json painted = {{"type", "MeshRenderer"}};
    painted.update(renderer);
    return {{"name", name},
            {"position", {position.x, position.y, position.z}},
            {"rotation", {ahead.x, ahead.y, ahead.z}},
            {"components", {{{"type", "MeshFilter"}}, painted}}};
}

Json WholeSceneFixture::Effect(const std::string& name, Vector3 position) const {
    return {
        {"name", name},
        {"position", {position.x, position.y, position.z}},
        {"components", {{{"type", "Game.SceneObjectAttach"}, {"bundleNameStrId", effectName}, {"assetNameStrId", effectAsset}}}}};
}

void WholeSceneFixture::Load(ISceneOptimize& scene) {
    ++loads;
    scene.SetCenterPoint(&player.GetTransform());
    scene.StartLoadEngineAssets("scenes/map/cove_main", [this](bool ok) { completions += ok ? "+" : "-"; });
}

void WholeSceneFixture::FinishLoads() {
    for (int frame = 0; frame < 30 && completions.size() < loads; ++frame) Step();
    EXPECT_EQ(completions.size(), loads);
}

}    // namespace client
