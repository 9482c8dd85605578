/*
 * Stores extra layer names and writes them over a list that the caller has already sized.
 */
#include "render/features/JxPipelineResources.h"

#include "engine/object/Describe.h"

namespace client {

void JxPipelineResources::Describe() {
    Description<JxPipelineResources>("JxPipelineResources")
        .Base<BasePipelineResources>()
        .Stored("renderingLayerMaskNames", &JxPipelineResources::renderingLayerMaskNames);
}

void JxPipelineResources::GetRenderingLayerMaskNames(std::vector<std::string>& names) {
    constexpr std::size_t firstOfGame = 15;
    // The list never grows: with 32 entries, names 0 to 16 land at 15 to 31 and further ones are
    // ignored.
    for (std::size_t i = 0; i < renderingLayerMaskNames.size() && firstOfGame + i < names.size(); ++i)
        names[firstOfGame + i] = renderingLayerMaskNames[i];
}

}    // namespace client
