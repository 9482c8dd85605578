#pragma once

#include "actors/render/ActorRender.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "support/MaterialsFixture.h"

namespace client {

/// Figures made of cubes with materials of the material database, and a main camera that looks along z. See `MaterialsFixture` for
/// the look of the materials.
class ActorFixture : public MaterialsFixture {
protected:
    ActorFixture();
    ~ActorFixture() override;

    /// Creates a figure with a renderer for each material, in the middle of the view. All renderers share `uiMaterial`.
    ActorRender& Make(const std::vector<int>& materials, int uiMaterial = None, Vector3 position = {0, 0, 10});
    static Renderer& RendererOf(const ActorRender& actor, std::size_t index = 0) { return *actor.renderList.at(index).renderer; }
    static bool IsShown(const ActorRender& actor);
    /// Runs a frame of the game, in which assets may be loaded.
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
