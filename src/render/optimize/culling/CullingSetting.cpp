#include "render/optimize/culling/CullingSetting.h"

#include "engine/object/Describe.h"

namespace client {

void CullingSetting::Describe() {
    using HizResolution = HizSetting::HizResolution;
    DescribeEnum<HizResolution>("HizSetting.HizResolution", {{"SIZE_1024_512", HizResolution::SIZE_1024_512},
                                                             {"SIZE_512_256", HizResolution::SIZE_512_256},
                                                             {"SIZE_256_128", HizResolution::SIZE_256_128}});
    Description<HizSetting>("HizSetting")
        .Stored("useHiz", &HizSetting::useHiz)
        .Stored("isGPUDriven", &HizSetting::isGPUDriven)
        .Stored("genHizMipmapCS", &HizSetting::genHizMipmapCS)
        .Stored("genHizMipmap", &HizSetting::genHizMipmap)
        .Stored("hizResolution", &HizSetting::hizResolution)
        .Stored("maxMipmapCount", &HizSetting::maxMipmapCount);
    Description<SizeSetting>("SizeSetting")
        .Stored("useSize", &SizeSetting::useSize)
        .Stored("cullingNear", &SizeSetting::cullingNear)
        .Stored("screenSizeCulling", &SizeSetting::screenSizeCulling);
    Description<CullingSetting>("CullingSetting")
        .Base<Object>()
        .Stored("hiz", &CullingSetting::hiz)
        .Stored("sizeCulling", &CullingSetting::sizeCulling)
        .Stored("useFrustum", &CullingSetting::useFrustum);
}

}    // namespace client
