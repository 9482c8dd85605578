#include "profiling/assets/WebGLEffectProfile.h"

#include "assets/pools/SceneObjects.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "engine/base/Format.h"
#include "engine/particles/ParticleSystem.h"
#include "profiling/assets/ActiveItems.h"
#include "render/optimize/SRPEffect.h"

namespace client {

/// Also counts the effects of the last measurement that are still active.
void WebGLEffectProfile::Start() {
    if (std::exchange(isOpen, true)) return;
    std::erase_if(effectDic, [](const auto& entry) { return !entry.second.effect; });
    for (const auto& [id, live] : effectDic)
        if (live.effect->IsActive()) CountEnable(*live.item);
}

void WebGLEffectProfile::Stop(const ReportComplete& callback) {
    Update();    // for the effects enabled in this frame
    TableProfile::Stop(callback);
    const float now = SRPTime::GetFrameTime();
    for (const auto& [id, live] : effectDic)
        if (std::exchange(live.item->activeCount, 0) > 0) live.item->totalActiveTime += now - live.item->lastEnableTime;
}

void WebGLEffectProfile::OnEffectEnable(SRPEffect& effect) {
    if (!isOpen) return;
    const auto live = effectDic.find(effect.GetId());
    if (live == effectDic.end())
        waitEffectSet.emplace(effect.GetId(), &effect);
    else
        CountEnable(*live->second.item);
}

void WebGLEffectProfile::OnEffectDisable(SRPEffect& effect) {
    if (!isOpen) return;
    waitEffectSet.erase(effect.GetId());
    const auto live = effectDic.find(effect.GetId());
    if (live == effectDic.end()) return;
    EffectItem& item = *live->second.item;
    if (item.activeCount == 0 || --item.activeCount > 0) return;
    item.totalActiveTime += SRPTime::GetFrameTime() - item.lastEnableTime;
}

void WebGLEffectProfile::OnEffectDestroy(SRPEffect& effect) {
    if (isOpen) effectDic.erase(effect.GetId());
}

void WebGLEffectProfile::CountEnable(EffectItem& item) {
    if (++item.activeCount == 1) item.lastEnableTime = SRPTime::GetFrameTime();
    item.maxActiveCount = std::max(item.maxActiveCount, item.activeCount);
}

void WebGLEffectProfile::Update() {
    if (!isOpen) return;
    for (const auto& [id, effect] : std::exchange(waitEffectSet, {})) {
        EffectItem* item = effect ? TryGetEffectItem(*effect) : nullptr;
        if (!item) continue;
        effectDic.try_emplace(id, LiveEffect{effect, item});
        if (effect->IsActive()) CountEnable(*item);
    }
}

WebGLEffectProfile::EffectItem* WebGLEffectProfile::TryGetEffectItem(const SRPEffect& effect) {
    std::string abName, assetName;
    if (!SceneObjects::TryGetGoAbAssetName(&effect.owner, abName, assetName)) return nullptr;
    EffectItem& item = abEffectsDic[abName][assetName];
    if (!std::exchange(item.isMeasured, true)) CalcEffectInfo(effect, item);
    return &item;
}

void WebGLEffectProfile::CalcEffectInfo(const SRPEffect& effect, EffectItem& item) {
    ForEachRenderer(effect.owner, [&](const Renderer& renderer) {
        ++item.rendererCount;
        if (renderer.owner.GetComponent<ParticleSystem>()) ++item.particleSystemCount;
    });
    const Vector3 scale = effect.GetTransform().GetWorldScale();
    item.overdraw = TruncateToInt(std::min({scale.x, scale.y, scale.z, 1.0f}) * static_cast<float>(effect.overdraw));
    item.orderError = CalcEffectOrderError(effect.owner);
}

bool WebGLEffectProfile::CalcEffectOrderError(const SceneObject& go) {
    const auto* attach = go.GetComponent<MaterialAttach>();
    if (!attach) return false;
    std::unordered_map<int, int> sortingMatDic;    // the first material of each sorting order
    for (const MaterialAttach::RendererItem& item : attach->renderers)
        if (item.renderer &&
            sortingMatDic.try_emplace(item.renderer->sortingOrder, item.materialId).first->second != item.materialId)
            return true;
    return false;
}

std::string WebGLEffectProfile::MakeTable() {
    std::string table =
        "abName, assetName, rendererCount, particleSystemCount, overdraw, maxActiveCount, totalActiveTime, orderError\n";
    for (const auto& [abName, effects] : abEffectsDic)
        for (const auto& [assetName, item] : effects)
            table += Format("{0}, {1}, {2}, {3}, {4}, {5}, {6}, {7}\n", InCell(abName), InCell(assetName), item.rendererCount,
                            item.particleSystemCount, item.overdraw, item.maxActiveCount, TruncateToInt(item.totalActiveTime),
                            item.orderError && item.maxActiveCount >= 2);
    return table;
}

}    // namespace client
