#include "assets/pools/DescribePools.h"

#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "assets/pools/attach/MeshAttach.h"
#include "assets/pools/attach/SceneObjectAttach.h"
#include "assets/pools/warmup/ShaderWarmupSetting.h"

namespace client {

void DescribePools() {
    AssetLoadPools::Describe();
    MaterialAttach::Describe();
    SceneObjects::Describe();
    MeshAttach::Describe();
    SceneObjectAttach::Describe();
    ShaderWarmupSetting::Describe();
}

}    // namespace client
