#include "scene/parts/RSceneEffects.h"

#include "assets/delivery/tables/StringPool.h"

namespace client {

void RSceneEffects::Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetEffectNodes();
    effectList.resize(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const RSceneData::EffectItem& record = sceneData->effects[i];
        EffectItem& item = effectList[i];
        item.transform = nodes[i]->transform;
        item.abName = StringPool::GetString(record.abNameStrId);
        item.assetName = StringPool::GetString(record.assetNameStrId);
        item.cullingDisType = static_cast<CullingDisType>(record.cullingDisType);
        if (item.transform) item.position = item.transform->GetPosition();
    }
}

void RSceneEffects::UpdateCull(int maxCheckCount) {
    const Slice slice = TakeSlice(maxCheckCount, static_cast<int>(effectList.size()));
    // Releasing an effect may run scripts that release the map, so the size is checked each time.
    for (int i = slice.first; i <= slice.last && i < static_cast<int>(effectList.size()); ++i)
        effectList[i].SetActive(CalcDistanceVisible(effectList[i].cullingDisType, effectList[i].position));
}

void RSceneEffects::EffectItem::SetActive(bool isNowActive) {
    if (isActive == isNowActive) return;
    isActive = isNowActive;
    if (isActive && transform)
        effect = InstanceLoan(abName, assetName, *transform);
    else if (!isActive)
        effect.Release(true);
}

void RSceneEffects::Release() {
    Reset();
    for (EffectItem& item : std::exchange(effectList, {})) item.SetActive(false);
}

}    // namespace client
