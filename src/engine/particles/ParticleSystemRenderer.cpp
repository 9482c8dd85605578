#include "engine/particles/ParticleSystemRenderer.h"

#include "engine/object/Describe.h"

namespace engine {

void ParticleSystemRenderer::Describe() {
    Description<ParticleSystemRenderer>("ParticleSystemRenderer")
        .Base<Renderer>()
        .Stored("drawsMeshes", &ParticleSystemRenderer::drawsMeshes)
        .Stored("mesh", &ParticleSystemRenderer::mesh);
}

}    // namespace engine
