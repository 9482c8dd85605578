#include "engine/particles/TrailRenderer.h"

#include "engine/object/Describe.h"

namespace engine {

void TrailRenderer::Describe() {
    Description<TrailRenderer>("TrailRenderer")
        .Base<Renderer>()
        .Stored("time", &TrailRenderer::time)
        .Stored("minVertexDistance", &TrailRenderer::minVertexDistance)
        .Stored("startWidth", &TrailRenderer::startWidth)
        .Stored("endWidth", &TrailRenderer::endWidth)
        .Stored("startColor", &TrailRenderer::startColor)
        .Stored("endColor", &TrailRenderer::endColor);
}

}    // namespace engine
