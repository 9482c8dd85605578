#include "core/host/SystemInfos.h"

#include <cstdint>

#include "engine/graphics/device/Device.h"
#include "engine/ui/UIData.h"

namespace client {

bool& SystemInfos::s_isAssetBundle = UIData::isAssetBundle;

// OpenGL ES 3.1 has compute shaders and instancing, but a single queue. Our targets always keep their content.
bool SystemInfos::IsSupportComputeShader() { return !s_isSimulator; }
bool SystemInfos::IsSupportsAsyncCompute() { return false; }
bool SystemInfos::IsUseLoadSoreActions() { return false; }
bool SystemInfos::IsSupportsInstancing() { return true; }

std::array<int, 4> SystemInfos::GetMaxComputeGroup() { return Device::Get().GetWorkGroupLimits(); }

bool SystemInfos::IsSupportComputeGroupSize(int x, int y, int z) {
    const auto [maxX, maxY, maxZ, maxTotal] = GetMaxComputeGroup();
    return x <= maxX && y <= maxY && z <= maxZ && std::int64_t{x} * y * z <= maxTotal;
}

}    // namespace client
