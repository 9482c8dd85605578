/*
 * Switches the effects of a scene on and off by distance, one slice of the list per call. Effects
 * and types are parallel lists, matched by position alone. All effects start disabled, and one is
 * enabled when a check finds it near enough.
 */
#include "scene/optimize/SceneCullingEffects.h"

#include <algorithm>

namespace client {

void SceneCullingEffects::Initialize(std::vector<Ref<SceneObjectAttach>> effects,
                                     const std::vector<CullingDisType>& newCullingDisTypes) {
    effectList = std::move(effects);
    cullingDisTypes = newCullingDisTypes;
    for (const Ref<SceneObjectAttach>& effect : effectList) effect->SetEnabled(false);
}

void SceneCullingEffects::CheckWarming(const std::string& engineSceneBundleName) const {
    // As types are matched by position, different lengths mean that the data does not fit the
    // scene.
    if (effectList.size() != cullingDisTypes.size())
        Log::Error("[SceneCullingEffects]裁剪数量配置不一致，请用工具生成, {0}  {1}  {2}", engineSceneBundleName,
                   effectList.size(), cullingDisTypes.size());
}

void SceneCullingEffects::UpdateCull(int maxCheckCount) {
    // The shorter list sets the limit, so no type is read past the end: with 5 effects and 3
    // types, the first 3 are checked and the other 2 stay disabled.
    const Slice slice = TakeSlice(maxCheckCount, static_cast<int>(std::min(effectList.size(), cullingDisTypes.size())));
    // Disabling an effect may run scripts that release the scene, so the size is checked each time.
    for (int i = slice.first; i <= slice.last && i < static_cast<int>(effectList.size()); ++i)
        if (const Ref<SceneObjectAttach> effect = effectList[i])
            effect->SetEnabled(CalcDistanceVisible(cullingDisTypes[i], effect->GetTransform().GetPosition()));
}

void SceneCullingEffects::Release() {
    Reset();
    effectList.clear();
    cullingDisTypes.clear();
}

}    // namespace client
