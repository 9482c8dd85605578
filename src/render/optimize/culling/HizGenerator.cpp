#include "render/optimize/culling/HizGenerator.h"

#include <algorithm>
#include <bit>

#include "core/host/SystemInfos.h"
#include "render/pipeline/CameraUtility.h"
#include "render/pipeline/DepthMap.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/PipelineNames.h"
#include "render/targets/RenderTextures.h"

namespace client {
namespace {

using HizSetting = CullingSetting::HizSetting;

// The size of the compute shaders' work groups. It also limits the number of levels.
constexpr HizGenerator::Resolution minSize{32, 16};

Ref<RenderTexture> TakeTexture(const RenderTextureDescription& description, const char* name) {
    Ref<RenderTexture> texture = RenderTextures::GetTemporary(description);
    texture->name = name;
    texture->wrap = TextureWrap::Clamp;
    texture->filter = TextureFilter::Point;
    texture->CreateNow();
    return texture;
}

}    // namespace

bool HizGenerator::IsNeedGenerateHiz(const PipelineContext& context) const {
    return context.cullingSetting->hiz.useHiz && SystemInfos::IsSupportComputeShader() &&
           SystemInfos::IsSupportComputeGroupSize(minSize.width, minSize.height, 1);
}

AttributeFlag HizGenerator::GetAttributeFlag(const PipelineContext& context) const {
    return context.isMainCamera && IsNeedGenerateHiz(context) ? AttributeFlag::DepthMap : AttributeFlag::None;
}

HizGenerator::Resolution HizGenerator::GetResoultion(HizSetting::HizResolution hizResolution) {
    switch (hizResolution) {
        case HizSetting::HizResolution::SIZE_512_256:
            return {512, 256};
        case HizSetting::HizResolution::SIZE_256_128:
            return {256, 128};
        default:
            return {1024, 512};
    }
}

RenderTextureDescription HizGenerator::GetRenderTextureDescriptor(const HizSetting& hiz, Resolution size) {
    const int levels =
        std::bit_width(static_cast<unsigned>(size.height)) - std::bit_width(static_cast<unsigned>(minSize.width)) + 1;
    RenderTextureDescription description{
        .width = size.width, .height = size.height, .mipCount = std::min(levels, hiz.maxMipmapCount)};
    if (hiz.isGPUDriven)
        for (const TextureFormat format : {TextureFormat::RHalf, TextureFormat::RFloat})
            if (RenderTexture::IsWritable(format)) {
                description.format = format;
                description.isWritable = true;
                return description;
            }
    description.format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RHalf, false);
    return description;
}

void HizGenerator::TryGenHizMipmap(PipelineContext& context) {
    if (!context.isMainCamera) return;
    if (!IsNeedGenerateHiz(context)) return ReleaseHizMipmap(context);
    const HizSetting& hiz = context.cullingSetting->hiz;
    const RenderTextureDescription description = GetRenderTextureDescriptor(hiz, GetResoultion(hiz.hizResolution));
    if (!(description.isWritable ? hiz.genHizMipmapCS : hiz.genHizMipmap)) return ReleaseHizMipmap(context);
    if (hizMipmap && hizMipmap->GetDescription() != description.Rounded()) ReleaseHizMipmap(context);
    if (!hizMipmap) hizMipmap = TakeTexture(description, "hizMipmap");
    if (description.isWritable) {
        GenHizMipmapInGPU(context);
    } else {
        if (!hizMipmapPingPong) hizMipmapPingPong = TakeTexture(description, "hizPingPong");
        GenHizMipmapInCPU(context);
    }
    context.lastHizMipmap = hizMipmap;
    context.lastVpMatrix = CameraUtility::GetGpuVpMatrix(*context.camera, false);
}

void HizGenerator::GenHizMipmapInGPU(PipelineContext& context) {
    const Ref<Shader>& shader = context.cullingSetting->hiz.genHizMipmapCS;
    const auto cmd = CommandBuffer::Take("Hiz-GenMipMap(GPUDriven)");
    int width = hizMipmap->GetWidth(), height = hizMipmap->GetHeight();
    const auto dispatch = [&](int kernel) { cmd->Dispatch(shader, kernel, width / minSize.width, height / minSize.height, 1); };

    const int first = shader->FindPass("GenHizMipmap0"), further = shader->FindPass("GenHizMipmap");
    cmd->SetComputeTexture(shader, first, ComputeParamNames::DestTex, hizMipmap);
    cmd->SetComputeTexture(shader, first, "_DepthMap", DepthMap::GetDepthmapIdentifier());
    cmd->SetComputeVector(shader, "_HizMipmapParams", {1.0f / width, 1.0f / height, width, height});
    dispatch(first);
    for (int level = 1; level < hizMipmap->GetMipCount(); ++level) {
        cmd->SetComputeTexture(shader, further, ComputeParamNames::SourceTex, hizMipmap, level - 1);
        cmd->SetComputeTexture(shader, further, ComputeParamNames::DestTex, hizMipmap, level);
        width /= 2;
        height /= 2;
        dispatch(further);
    }
    context.context->Execute(*cmd);
}

void HizGenerator::GenHizMipmapInCPU(PipelineContext& context) {
    const Ref<Material> material = context.TryGetSharedMaterial(context.cullingSetting->hiz.genHizMipmap);
    const auto cmd = CommandBuffer::Take("Hiz-GenMipMap");
    cmd->SetGlobalTexture("_HizCameraDepthTexture", hizMipmap);
    int width = hizMipmap->GetWidth(), height = hizMipmap->GetHeight();
    cmd->SetGlobalVector("_MainTexParams", {1.0f / width, 1.0f / height, 0, 0});
    cmd->Blit(DepthMap::GetDepthmapIdentifier(), hizMipmap, material, 0);
    // A texture can't be read while it is drawn into, so each level is drawn to the other texture first and then copied back.
    for (int level = 1; level < hizMipmap->GetMipCount(); ++level) {
        const auto blit = [&](const Ref<RenderTexture>& from, int fromLevel, const Ref<RenderTexture>& to, int pass) {
            cmd->SetTarget(TargetId(to).Mip(level));
            cmd->SetGlobalVector("_MainTexParams", {1.0f / width, 1.0f / height, fromLevel, 0});
            cmd->Blit(from, TargetId::Bound(), material, pass);
        };
        blit(hizMipmap, level - 1, hizMipmapPingPong, 1);
        blit(hizMipmapPingPong, level, hizMipmap, 2);
        width /= 2;
        height /= 2;
    }
    context.context->Execute(*cmd);
    RenderTarget::Instance().RevertRenderTarget(context);
}

void HizGenerator::ReleaseHizMipmap(PipelineContext& context) {
    context.lastHizMipmap = nullptr;    // the pool may lend the texture to other users
    RenderTextures::Release(hizMipmap);
    RenderTextures::Release(hizMipmapPingPong);
}

}    // namespace client
