/*
 * Keeps effects in numbered slots and updates them in turn while the main camera renders, within a
 * budget per frame. effectDic finds the slot of an effect, effectList holds the pointers, and
 * freeSlotIndices lists the gaps to reuse. The list does not own the effects, so each must be
 * removed before it is destroyed. Enabling, disabling and mask changes keep a count of soft
 * particles, which decides whether cameras need a depth map.
 */
#include "render/optimize/Effects.h"

#include "engine/object/SceneObject.h"
#include "profiling/WebGLProfiles.h"
#include "render/kernel/Executers.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/SRPEffect.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

void Effects::OnInitialize() { Executers::Instance().AddExecuter(*this, true); }

void Effects::OnDispose() {
    isDisableOptimizeInUI = isDynamicSimulationSpeedOff = false;
    Executers::Instance().RemoveExectuter(*this);
}

AttributeFlag Effects::GetAttributeFlag(const PipelineContext& pipelineContext) const {
    return softParticleEffect > 0 && !pipelineContext.isUIcamera ? AttributeFlag::DepthMap : AttributeFlag::None;
}

void Effects::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep != ProcessStep::CameraRenderBegin || !pipelineContext.isMainCamera) return;
    // Several cameras may have the tag of the main camera.
    if (pipelineContext.camera == Cameras::mainCamera()) UpdateScreenSizeCulling(pipelineContext);
}

// Takes the slot that was freed last, or appends an empty one. The caller has to store its effect
// there.
int Effects::GetFreeSlotIndex() {
    if (freeSlotIndices.empty()) {
        effectList.push_back(nullptr);
        return static_cast<int>(effectList.size()) - 1;
    }
    const int index = freeSlotIndices.back();
    freeSlotIndices.pop_back();
    return index;
}

void Effects::AddEffect(SRPEffect& effect) {
    // Adding an effect twice keeps its slot. The 0 is only a placeholder until the real slot is
    // known.
    if (const auto [slot, isNew] = effectDic.try_emplace(effect.GetId(), 0); isNew) {
        slot->second = GetFreeSlotIndex();
        effectList[slot->second] = &effect;
    }
    TryUpateRendererOrder(effect);
    if (isDisableOptimizeInUI) effect.DisableOptimizeInUI();
}

void Effects::RemoveEffect(SRPEffect& effect) {
    const auto slot = effectDic.find(effect.GetId());
    if (slot == effectDic.end()) return;
    // The slot is emptied instead of erased, because erasing would shift the slots stored in
    // effectDic.
    effectList[slot->second] = nullptr;
    freeSlotIndices.push_back(slot->second);
    effectDic.erase(slot);
}

/// All copies of an effect get the same sorting order, so that they can be drawn together.
void Effects::TryUpateRendererOrder(SRPEffect& effect) {
    constexpr int lowestOrder = -30000, highestOrder = 29999;
    const QevRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    if (!asset || !asset->modulesSetting->effect.useOrder || Has(effect.assetMask, AssetMaskFlag::Scene)) return;
    // The first effect with a given owner name fixes the order for that name; later ones look it
    // up. The result moves the offset on for new names. Past 29999 it starts again at -30000.
    curOrderOffset += effect.UpdateRendererOrder(offsetOrderDic.try_emplace(effect.owner.name, curOrderOffset).first->second);
    if (curOrderOffset > highestOrder) curOrderOffset = lowestOrder;
}

void Effects::OnEffectEnable(SRPEffect& effect) {
    WebGLProfiles::OnEffectEnable(effect);
    OnAssetMaskChanged(effect);
}

void Effects::OnEffectDisable(SRPEffect& effect) {
    WebGLProfiles::OnEffectDisable(effect);
    OnAssetMaskChanged(effect);
}

// The result is added to the count, so it has to be the change since the last call, not a total.
void Effects::OnAssetMaskChanged(SRPEffect& effect) { softParticleEffect += effect.UpdateSoftParticles(); }

void Effects::OnEffectDestroy(SRPEffect& effect) { WebGLProfiles::OnEffectDestroy(effect); }

void Effects::UpdateScreenSizeCulling(PipelineContext& context) {
    ModulesSetting::EffectSetting& setting = context.modulesSetting->effect;
    // Changed settings reach all effects in this frame, regardless of the budget, and the round
    // restarts at slot 0.
    if (std::exchange(setting.isDirty, false)) {
        cullingUpdateOffset = 0;
        for (SRPEffect* effect : effectList) {
            if (!effect) continue;
            effect->SetDirtyScreenSizeCulling();
            if (!setting.useCulling) effect->TryDisableScreenSizeCulling(true);
            if (!setting.useQualityLod) effect->TryDisableQualityLod();
        }
    }
    const int count = static_cast<int>(effectList.size()), level = static_cast<int>(context.quality.qualityLevel);
    const Vector3 position = Cameras::cameraCullingPosition();
    int budget = setting.budgetPerFrame;
    while (cullingUpdateOffset < count) {
        SRPEffect* effect = effectList[cullingUpdateOffset++];
        if (!effect || !effect->IsActive()) continue;
        budget -= effect->SetQualityLevel(level);
        if (setting.useCulling) {
            budget -= effect->TryCalcBounds(setting);
            budget -= effect->TryEnableScreenSizeCulling(setting);
        }
        if (setting.useQualityLod) budget -= effect->UpdateQualityLod(setting, position, level);
        // Checked after the work, so one active effect is updated even with a budget of 0. With a
        // budget of 5 and costs of 3 and 4, two effects are updated. Empty slots and inactive
        // effects cost nothing.
        if (budget <= 0) break;
    }
    // The next round begins in the next frame, so no effect is updated twice in one.
    if (cullingUpdateOffset >= count) cullingUpdateOffset = 0;
}

}    // namespace client
