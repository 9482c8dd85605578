#pragma once

#include "scene/optimize/SceneOptimize.h"
#include "scene/parts/PaintedPartsFixture.h"

namespace client {

/// Complete scenes, written as JSON by each test. The player, who is the centre of the culling, is at the origin.
class WholeSceneFixture : public PaintedPartsFixture {
protected:
    WholeSceneFixture() { effectName = NumberOf("effects"), effectAsset = NumberOf("fire"); }

    /// Loads a scene into the world. Tests use it only through the interface.
    ISceneOptimize& Enter(const Json& root);
    static void Leave();
    SceneObject& At(const std::string& path) const;    // path relative to the scene's root

    /// An object with a renderer.
    static Json Thing(const std::string& name, Vector3 position, const Json& renderer = Json::object());
    Json Effect(const std::string& name, Vector3 position) const;
    static Json Group(const std::string& name, const std::vector<Json>& children) {
        return {{"name", name}, {"children", children}};
    }

    /// Starts loading the assets. When that ends, "+" or "-" is added to `completions`.
    void Load(ISceneOptimize& scene);
    /// Runs frames until all loads have ended.
    void FinishLoads();

    SceneObject& player = SceneObject::Create("Player");

private:
    int effectName, effectAsset;
    std::size_t loads = 0;
};

}    // namespace client
