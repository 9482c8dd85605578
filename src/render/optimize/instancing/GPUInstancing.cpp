/*
 * Prepares one batch of copies and records its draw calls. The first `TryUpdate` after a `Clear`
 * builds the lightmap buffers and the property block, and `DrawForwardPass` then uses them in each
 * frame. Without a lightmap all matrices go into one call; with one, there is a call for each
 * buffer, so buffers and matrices must be split at the same places.
 */
#include "render/optimize/instancing/GPUInstancing.h"

#include <algorithm>

#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/drawing/CommandBuffer.h"
#include "render/light/LightProbeUtility.h"
#include "render/pipeline/PipelineNames.h"

namespace client {
namespace {

const Keyword lightmapKeyword = "LIGHTMAP_ON";
const PropertyId InstancingPerDrawId = "InstancingPerDraw", CullModeId = "_CullMode", lightmapId = "_Lightmap";

// GPUs guarantee only 16 KiB for a constant buffer. Shaders declare an array of this length, so every buffer is padded to it.
constexpr std::size_t placesInBuffer = 1024;

// Takes the first pass that the material has, in the order of the list, or -1 if it has none of
// them.
int FindForwardPass(const Material& material) {
    for (const char* name : {ShaderPassName::Forward, ShaderPassName::Forward_Mid, ShaderPassName::Forward_Low})
        if (const int pass = material.FindPass(name); pass >= 0) return pass;
    return -1;
}

}    // namespace

void GPUInstancing::TryUpdate() {
    // `UpdateBuffer` appends to `computeBuffers`, so a second run without `Clear` would double
    // them. Changes to the fields after the first update do not reach the buffers or the ambient
    // light.
    if (!std::exchange(isDirty, false)) return;
    UpdateBuffer();
    UpdateMaterialProperty();
}

void GPUInstancing::UpdateBuffer() {
    if (lightmapIndex < 0) return;
    std::vector<Vector4> places;
    // With 2500 matrices and 1500 areas there are three buffers: the first takes 1024 areas, the
    // second 476 and 548 defaults, the third only defaults.
    for (std::size_t first = 0; first < matrices.size(); first += placesInBuffer) {
        const std::size_t end = std::min(first + placesInBuffer, lightmapScaleOffset.size());
        if (first < end)
            places.assign(lightmapScaleOffset.begin() + first, lightmapScaleOffset.begin() + end);
        else
            places.clear();
        places.resize(placesInBuffer, {1, 1, 0, 0});
        computeBuffers.push_back(ConstantBuffer::Create(places));
    }
}

void GPUInstancing::UpdateMaterialProperty() {
    // Mirroring reverses the winding of the triangles, so the faces to cull are the front ones.
    if (oddNegativeScaling) propertyBlock.SetInt(CullModeId, static_cast<int>(CullMode::Front));
    // The ambient light is the same for all copies.
    if (matrices.empty()) return;
    // The fourth column of a matrix holds the translation, here that of the first copy.
    const Vector3 position(matrices.front()[3]);
    LightProbeUtility::SampleLightProbe(std::span(&position, 1), propertyBlock);
}

void GPUInstancing::DrawForwardPass(CommandBuffer& cmd) {
    if (!mesh || !material || !material->GetShader()) return;
    material->isInstanced = true;
    const int pass = FindForwardPass(*material);
    // Set in both cases, as the batch before this one may have left it in the other state.
    cmd.SetKeyword(lightmapKeyword, lightmapIndex >= 0);
    if (lightmapIndex < 0) return cmd.DrawInstanced(mesh, 0, material, pass, matrices, &propertyBlock);

    // Looked up in each frame, as lightmaps may be loaded after the objects that use them.
    const auto& lightmaps = RenderSettings::Current().lightmaps;
    const bool isThere = lightmapIndex < static_cast<int>(lightmaps.size());
    propertyBlock.SetTexture(lightmapId, isThere ? lightmaps[lightmapIndex] : nullptr);
    for (std::size_t i = 0; i < computeBuffers.size(); ++i) {
        propertyBlock.SetBuffer(InstancingPerDrawId, computeBuffers[i]);
        // There is one buffer for each started 1024 matrices, so the offset stays below their
        // number. The last call draws the remainder.
        const std::span<const Matrix4> rest = std::span(matrices).subspan(i * placesInBuffer);
        cmd.DrawInstanced(mesh, 0, material, pass, rest.first(std::min(rest.size(), placesInBuffer)), &propertyBlock);
    }
}

void GPUInstancing::Clear() {
    // Makes the next user of this item build its own buffers and properties.
    isDirty = true;
    propertyBlock.Clear();
    lightmapScaleOffset.clear();
    computeBuffers.clear();
    mesh = nullptr;
    material = nullptr;
}

}    // namespace client
