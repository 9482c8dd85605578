#pragma once

#include <array>

#include "engine/base/Maths.h"
#include "render/kernel/IExecute.h"

namespace engine {
class CommandBuffer;
struct VisibleLight;
}    // namespace engine

namespace client {

/// Tells the shaders about the lights that a camera sees: one directional main light, and up to 32 others. Objects know
/// the others by their places in these lists.
class ForwardLight final : public IExecute {
public:
    static constexpr int maxAdditionalLightCount = 32;

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

private:
    using Vectors = std::array<Vector4, maxAdditionalLightCount>;

    void ClearLightState(PipelineContext& pipelineContext);
    void SetUpLights(PipelineContext& pipelineContext);
    void ReSetupLightIndices(PipelineContext& pipelineContext);
    void SetMainLightValues(CommandBuffer& cmd, PipelineContext& pipelineContext);
    void SetupMixedLighting(const VisibleLight& mainLight, CommandBuffer& cmd);
    void SetAdditionalLightValues(CommandBuffer& cmd, PipelineContext& pipelineContext);

    Vectors additionalLightPositions;    // w is 0 for a direction towards the light
    Vectors additionalLightColors;
    Vectors additionalLightAttenuations;    // x: the range
    Vectors additionalLightSpots;           // where it shines, and the cosine of half its cone; -1 for all around
};

}    // namespace client
