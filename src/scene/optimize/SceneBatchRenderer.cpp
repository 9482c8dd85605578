/*
 * Registers both components and their stored fields, and copies the lightmap index to the mesh
 * renderer of the same object when the component is enabled.
 */
#include "scene/optimize/SceneBatchRenderer.h"

#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void SceneBatchRenderer::Describe() {
    Description<SceneBatchRenderer>("SceneBatchRenderer")
        .Base<Component>()
        .Field("lightmapIndex", &SceneBatchRenderer::lightmapIndex)
        .Field("centerPosition", &SceneBatchRenderer::centerPosition);
}

void SceneBatchRenderer::OnEnabled() {
    auto* renderer = owner.GetComponent<MeshRenderer>();
    // A negative index, such as the default of -1, leaves the renderer's own lightmap unchanged.
    if (renderer && lightmapIndex >= 0) renderer->lightmap = lightmapIndex;
}

void SceneStaticBatchRenderer::Describe() { Description<SceneStaticBatchRenderer>("SceneStaticBatchRenderer").Base<Component>(); }

}    // namespace client
