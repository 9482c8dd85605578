#include "assets/pools/DescribePools.h"

#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "assets/pools/warmup/ShaderWarmupSetting.h"

namespace client {

void DescribePools() {
    AssetLoadPools::Describe();
    MaterialAttach::Describe();
    SceneObjects::Describe();
    ShaderWarmupSetting::Describe();
}

}    // namespace client
