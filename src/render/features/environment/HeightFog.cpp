/*
 * Sends the fog's values to global shader variables and keeps the keyword on only from the
 * beginning to the end of a camera's rendering. The values are sent again only if `sentVersion`
 * differs from the `valuesVersion` that all fogs share.
 */
#include "render/features/environment/HeightFog.h"

#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/features/Features.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

const Keyword heightFogKeyword = "ENABLE_HEIGHT_FOG";

}    // namespace

void HeightFog::TurnOn(bool ignoreQualityCheck) {
    isOn = true;
    SetDirt();
    Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true, nullptr,
                                    ignoreQualityCheck);
}

void HeightFog::TurnOff() {
    if (!std::exchange(isOn, false)) return;
    // If fogs A and B have both sent at version 3 and B is turned off, the version becomes 4, so A
    // sends its values over those of B.
    ++valuesVersion;
    // Needed here because `Execute` ignores the end step once `isOn` is false.
    ShaderGlobals::SetKeyword(heightFogKeyword, false);
    Features::Instance().RemoveFeature(this);
}

void HeightFog::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (!isOn || (processStep != ProcessStep::CameraRenderBegin && processStep != ProcessStep::CamerRenderEnd)) return;
    if (std::exchange(sentVersion, valuesVersion) != valuesVersion) SendValues(pipelineContext);
    const auto cmd = CommandBuffer::Take("SetHeightfog");
    cmd->SetKeyword(heightFogKeyword, areValuesFinite && processStep == ProcessStep::CameraRenderBegin);
    pipelineContext.context->Execute(*cmd);
}

void HeightFog::SendValues(PipelineContext& pipelineContext) {
    // The dot products with ones add up all components, so one NaN or infinity anywhere makes the
    // sum non-finite.
    const Values values = GetValues();
    // A single NaN would turn the whole picture black.
    areValuesFinite = std::isfinite(glm::dot(values.color.ToVector(), Vector4(1)) + glm::dot(values.hightFogParam1, Vector4(1)) +
                                    glm::dot(values.hightFogParam2, Vector4(1)));
    const auto cmd = CommandBuffer::Take("SetHeightfog");
    cmd->SetGlobalColor("_FogHightColor", values.color);
    cmd->SetGlobalVector("_HightFogParam1", values.hightFogParam1);
    cmd->SetGlobalVector("_HightFogParam2", values.hightFogParam2);
    pipelineContext.context->Execute(*cmd);
}

}    // namespace client
