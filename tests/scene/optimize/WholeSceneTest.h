#pragma once

#include "scene/optimize/SceneOptimize.h"
#include "scene/parts/PaintedPartsTest.h"

namespace client {

/// Scenes as their files have them, which each test writes by hand. The player, whom they are told to follow, stands at the origin.
class WholeSceneTest : public PaintedPartsTest {
protected:
    WholeSceneTest() { effectName = NumberOf("effects"), effectAsset = NumberOf("fire"); }

    /// Puts one into the world. Nothing is known of it but what the component says through its interface.
    ISceneOptimize& Enter(const Json& root);
    static void Leave();
    SceneObject& At(const std::string& path) const;    // below the root

    /// An object with a renderer.
    static Json Thing(const std::string& name, Vector3 position, const Json& renderer = Json::object());
    Json Effect(const std::string& name, Vector3 position) const;
    static Json Group(const std::string& name, const std::vector<Json>& children) {
        return {{"name", name}, {"children", children}};
    }

    /// Starts its load, with a "+" or a "-" in `completions` when that is done.
    void Load(ISceneOptimize& scene);
    /// Steps until all of them are.
    void FinishLoads();

    SceneObject& player = SceneObject::Create("Player");

private:
    int effectName, effectAsset;
    std::size_t loads = 0;
};

}    // namespace client
