/*
 * Renders the cameras one after another through the context. Culling comes first, as the sun is
 * picked from the lights it finds. A command buffer then binds and clears the target and sets the
 * light globals, and the draws follow: queues 0 to 2500, the sky, queues 2501 to 5000.
 */
#include "engine/graphics/drawing/PlainPipeline.h"

#include <array>

#include "engine/graphics/RenderSettings.h"

namespace engine {
namespace {

const PassTag plainTags[] = {"Forward", "DefaultUnlit"};

ClearFlags WhatToClear(CameraClear mode) {
    switch (mode) {
        case CameraClear::Depth:
            return ClearFlags::DepthStencil;
        case CameraClear::Nothing:
            return ClearFlags::Nothing;
        default:
            return ClearFlags::All;
    }
}

/// The scene's sun, or otherwise the brightest directional light.
const VisibleLight* FindSun(const std::vector<VisibleLight>& lights) {
    const VisibleLight* best = nullptr;
    for (const VisibleLight& light : lights) {
        if (light.type != LightType::Directional) continue;
        if (RenderSettings::Current().sun == light.light) return &light;
        // Without a candidate the bar is 0, so a light of intensity 0 is not chosen here. Of
        // equally bright lights the first stays: 1, 3, 3 gives the second.
        if (light.light->intensity > (best ? best->light->intensity : 0)) best = &light;
    }
    return best;
}

}    // namespace

void PlainPipeline::Render(RenderContext& context, std::span<Camera* const> cameras) {
    for (Camera* camera : cameras) DrawCamera(context, *camera);
}

void PlainPipeline::DrawCamera(RenderContext& context, Camera& camera) {
    context.BeginCamera(camera);
    results.Find(CullingParameters::Of(camera));

    const auto buffer = CommandBuffer::Take("Begin camera");
    buffer->SetTarget(TargetId::CameraTarget());
    buffer->ClearTarget(WhatToClear(camera.clearMode), camera.background);
    const VisibleLight* sun = FindSun(results.lights);
    // The vector points against the light's z axis, and w = 0 marks a direction. Without a sun
    // both globals become zero, or the values of the previous camera would stay.
    buffer->SetGlobalVector("_MainLightDirection", sun ? Vector4(-Normalized(Vector3(sun->localToWorld[2])), 0) : Vector4());
    buffer->SetGlobalVector("_MainLightColor", sun ? sun->finalColor.ToVector() : Vector4());
    const RenderSettings& air = RenderSettings::Current();
    buffer->SetGlobalVectors("_AmbientLight", std::array{air.GetAmbient(up).ToVector(), air.GetAmbient(right).ToVector(),
                                                         air.GetAmbient(-up).ToVector()});
    context.Execute(*buffer);

    context.DrawRenderers(results, {.tags = plainTags, .sorting = Sorting::Opaque}, {.lowestQueue = 0, .highestQueue = 2500});
    // After the opaque objects, so that the depth test skips covered pixels, and before the
    // transparent ones, which blend with it.
    if (camera.clearMode == CameraClear::Sky) context.DrawSky();
    context.DrawRenderers(results, {.tags = plainTags, .sorting = Sorting::Transparent},
                          {.lowestQueue = 2501, .highestQueue = 5000});
    context.EndCamera();
}

}    // namespace engine
