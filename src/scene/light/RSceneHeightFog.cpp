/*
 * Supplies the values of a map's height fog from its scene data. GetValues reads that data without
 * a check, so it is stored before the fog is turned on and dropped after it is turned off.
 */
#include "scene/light/RSceneHeightFog.h"

namespace client {

void RSceneHeightFog::Initialize(const Ref<RSceneData>& newSceneData) {
    sceneData = newSceneData;
    if (sceneData->heightFog.isEnable == 1) TurnOn(true);
}

void RSceneHeightFog::Release() {
    TurnOff();
    sceneData = nullptr;
}

HeightFog::Values RSceneHeightFog::GetValues() const {
    const RSceneData::HeightFog& fog = sceneData->heightFog;
    return {sceneData->GetColor(fog.heightColorId),
            {fog.fogDensity, fog.fogRate, fog.heightRate, fog.depthRate},
            {fog.heightStart, fog.heightEnd, fog.depthStart, fog.depthEnd}};
}

}    // namespace client
