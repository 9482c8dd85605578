#pragma once

#include <array>

#include "engine/base/Maths.h"
#include "render/kernel/IExecute.h"

namespace engine {
class CommandBuffer;
struct VisibleLight;
}    // namespace engine

namespace client {

/// Passes the lights that a camera sees to the shaders: one directional main light, and up to 32 others. Objects refer to the
/// others by their index in these lists.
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

    Vectors additionalLightPositions;    // w is 0 if xyz is the direction towards the light
    Vectors additionalLightColors;
    Vectors additionalLightAttenuations;    // x: the range
    Vectors additionalLightSpots;    // direction of the light, and the cosine of half its cone angle; -1 for all directions
};

}    // namespace client
