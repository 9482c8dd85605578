#pragma once

#include "actors/render/ActorRender.h"
#include "assets/pools/materials/MaterialsTest.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"

namespace client {

/// Figures of a few cubes with materials of the database, and a main camera that looks along z. See `MaterialsTest` for what
/// the materials show.
class ActorTest : public MaterialsTest {
protected:
    ActorTest();
    ~ActorTest() override;

    /// With a renderer for each material, at the middle of the view. `uiMaterial` is that of all of them.
    ActorRender& Make(const std::vector<int>& materials, int uiMaterial = None, Vector3 position = {0, 0, 10});
    static Renderer& RendererOf(const ActorRender& actor, std::size_t index = 0) { return *actor.renderList.at(index).renderer; }
    static bool IsShown(const ActorRender& actor);
    /// A frame of the game, in which assets may arrive.
    static void Frame(double seconds = 0.01);
    static void Frames(int count, double seconds = 0.01) {
        while (count-- > 0) Frame(seconds);
    }

    Camera& camera;

private:
    Ref<OptimizeShaderKeywordAsset> keywords;
    std::map<std::pair<std::vector<int>, int>, Ref<SceneObject>> templates;
};

}    // namespace client
