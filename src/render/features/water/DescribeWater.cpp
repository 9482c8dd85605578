#include "render/features/water/DescribeWater.h"

#include "engine/object/Describe.h"
#include "render/features/water/JxBubbleBehaviour.h"
#include "render/features/water/JxGrassPos.h"
#include "render/features/water/PlaneReflection.h"
#include "render/features/water/ProjectorStartup.h"
#include "render/features/water/ReflectionCom.h"
#include "render/features/water/SRPScenePlanarReflections.h"
#include "render/features/water/SRPSceneReflectionSetting.h"
#include "render/features/water/SceneWaterDepthCom.h"
#include "render/features/water/UnderWaterStartup.h"

namespace client {

void DescribeWater() {
    JxBubbleBehaviour::Describe();
    JxGrassPos::Describe();
    JxSmallBubbleBehaviour::Describe();
    PlaneReflection::Describe();
    ProjectorStartup::Describe();
    ReflectionCom::Describe();
    SRPSceneReflectionSetting::Describe();
    SRPScenePlanarReflections::Describe();
    SceneWaterDepthCom::Describe();
    UnderWaterStartup::Describe();
    Description<WaterDepth>("WaterDepth").Base<Component>();
    Description<WaterReflection>("WaterReflection").Base<Component>();
}

}    // namespace client
