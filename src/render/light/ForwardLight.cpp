/*
 * Turns the lights found by culling into global shader values, and fills the light fields of
 * PipelineContext that MainShadowmap reads later. MonitorRenderBegin clears the state; CamerRender
 * picks the main light, numbers the remaining lights and writes both groups into one command
 * buffer. The numbers in cullingResults.lightIndices tie these steps together: each is the place
 * of a light in the member arrays, and -1 means that the light is not in them. The arrays are
 * reused from camera to camera, so only the places below the current count belong to the current
 * camera.
 */
#include "render/light/ForwardLight.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Layers.h"
#include "engine/object/Transform.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/PipelineNames.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace client {
namespace {

const PropertyId mainLightDirection = "_MainLightDirection", mainLightDirectionForCamera = "_MainLightDirectionForCamera",
                 mainLightColor = "_MainLightColor", mainLightInstensity = "_MainLightInstensity",
                 additionalLightsCount = "_AdditionalLightsCount", additionalLightsColor = "_AdditionalLightsColor",
                 additionalLightsPosition = "_AdditionalLightsPosition",
                 additionalLightsAttenuation = "_AdditionalLightsAttenuation", additionalLightsSpot = "_AdditionalLightsSpot";

/// Figures shown in the UI may have lights of their own. If one is on, the lights of the world are left out.
void KeepOwnLights(CullingResults& results) {
    const auto isOfWorld = [](const VisibleLight& light) { return light.light->layers.Has(Layers::defaultLayer); };
    // An empty list returns here too, since all_of is true for it. With two lights of the world
    // and one of a figure, the test fails and only the figure's light stays.
    if (std::all_of(results.lights.begin(), results.lights.end(), isOfWorld)) return;
    std::erase_if(results.lights, isOfWorld);
    // Later loops use the same position in both lists, so their sizes have to match. The values
    // are written afterwards by ReSetupLightIndices.
    results.lightIndices.resize(results.lights.size());
}

// Column 2 of the matrix is the light's z axis in world space, along which it shines. Negated, it
// points back to the light, and w = 0 marks it as a direction instead of a position.
Vector4 TowardsLight(const VisibleLight& light) { return {-Normalized(Vector3(light.localToWorld[2])), 0}; }

}    // namespace

void ForwardLight::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep == ProcessStep::MonitorRenderBegin) ClearLightState(pipelineContext);
    if (processStep == ProcessStep::CamerRender) SetUpLights(pipelineContext);
}

void ForwardLight::ClearLightState(PipelineContext& pipelineContext) {
    const auto cmd = CommandBuffer::Take("ClearLightState");
    cmd->SetGlobalVector(additionalLightsCount, {});
    cmd->SetKeyword(ShaderKeywordNames::AdditionalLightsPixel, false);
    // SetupMixedLighting only switches this keyword on, so it is switched off here.
    cmd->SetKeyword(ShaderKeywordNames::MixedLightingSubtractive, false);
    cmd->SetGlobalVector(mainLightDirection, {});
    cmd->SetGlobalVector(mainLightColor, {});
    pipelineContext.context->Execute(*cmd);
}

void ForwardLight::SetUpLights(PipelineContext& pipelineContext) {
    // Lights have to be removed before anything is numbered: mainLightIndex and the light indices
    // are positions in the shortened list.
    if (pipelineContext.isUIcamera) KeepOwnLights(pipelineContext.cullingResults);
    pipelineContext.visibleLights = pipelineContext.cullingResults.lights;
    pipelineContext.mainLightIndex = RenderPipelineUtil::GetMainLightIndex(pipelineContext);
    ReSetupLightIndices(pipelineContext);
    const auto cmd = CommandBuffer::Take("Set Light Values");
    SetMainLightValues(*cmd, pipelineContext);
    SetAdditionalLightValues(*cmd, pipelineContext);
    pipelineContext.context->Execute(*cmd);
}

// Gives the additional lights consecutive places from 0. With four lights and main light 1, the
// indices become 0, -1, 1, 2. Without a main light, mainLightIndex is negative and no light is
// skipped. Once 32 places are taken, the remaining lights get -1.
void ForwardLight::ReSetupLightIndices(PipelineContext& pipelineContext) {
    int additionalCount = 0;
    std::vector<int>& indices = pipelineContext.cullingResults.lightIndices;
    for (int i = 0; i < static_cast<int>(indices.size()); ++i)
        indices[i] = i != pipelineContext.mainLightIndex && additionalCount < maxAdditionalLightCount ? additionalCount++ : -1;
}

void ForwardLight::SetMainLightValues(CommandBuffer& cmd, PipelineContext& pipelineContext) {
    if (pipelineContext.mainLightIndex < 0) {
        // Otherwise the sun of the previous camera would stay on.
        cmd.SetGlobalVector(mainLightDirection, {});
        cmd.SetGlobalVector(mainLightColor, {});
        return;
    }
    const VisibleLight& light = pipelineContext.visibleLights[pipelineContext.mainLightIndex];
    const Vector3 ahead = pipelineContext.camera->GetTransform().GetForward();
    cmd.SetGlobalVector(mainLightDirection, TowardsLight(light));
    cmd.SetGlobalVector(mainLightDirectionForCamera, {ahead.x, -ahead.y, ahead.z, 0});
    cmd.SetGlobalColor(mainLightColor, light.finalColor);
    cmd.SetGlobalFloat(mainLightInstensity, light.light->intensity);
    SetupMixedLighting(light, cmd);
}

void ForwardLight::SetupMixedLighting(const VisibleLight& mainLight, CommandBuffer& cmd) {
    const Light& light = *mainLight.light;
    if (light.baking == LightBaking::Mixed && light.isSubtractive && light.shadows != ShadowMode::Off)
        cmd.SetKeyword(ShaderKeywordNames::MixedLightingSubtractive, true);
}

void ForwardLight::SetAdditionalLightValues(CommandBuffer& cmd, PipelineContext& pipelineContext) {
    int count = 0;
    for (std::size_t i = 0; i < pipelineContext.visibleLights.size(); ++i) {
        const int place = pipelineContext.cullingResults.lightIndices[i];
        if (place < 0) continue;
        const VisibleLight& light = pipelineContext.visibleLights[i];
        const Vector4 towards = TowardsLight(light);
        additionalLightColors[place] = light.finalColor.ToVector();
        additionalLightPositions[place] = light.type == LightType::Directional ? towards : light.localToWorld[3];
        if (light.type != LightType::Directional) additionalLightAttenuations[place].x = light.range;
        // The angle is that of the whole cone, so it is halved: 60 degrees give cos(30°), about
        // 0.87.
        const float cone = std::cos(light.light->spotAngle / 2 * degreesToRadians);
        // No cosine is below -1, so that value lets every direction pass for lights without a
        // cone.
        additionalLightSpots[place] = light.type == LightType::Spot ? Vector4(-Vector3(towards), cone) : Vector4(0, 0, 0, -1);
        ++count;
    }
    cmd.SetKeyword(ShaderKeywordNames::AdditionalLightsPixel, count > 0);
    cmd.SetGlobalVector(additionalLightsCount, {count, 0, 0, 0});
    // The arrays are sent whole, and places from count upwards may still hold lights of an earlier
    // camera. That is why the count is sent even if it is 0, while the arrays can then be left
    // alone.
    if (count > 0) {
        cmd.SetGlobalVectors(additionalLightsColor, additionalLightColors);
        cmd.SetGlobalVectors(additionalLightsPosition, additionalLightPositions);
        cmd.SetGlobalVectors(additionalLightsAttenuation, additionalLightAttenuations);
        cmd.SetGlobalVectors(additionalLightsSpot, additionalLightSpots);
    }
    pipelineContext.additionalLightCount = count;
}

}    // namespace client
