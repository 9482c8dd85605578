#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/object/Object.h"
#include "render/kernel/IExecute.h"
#include "render/kernel/RenderService.h"
#include "render/settings/PipelineTypes.h"

namespace client {

class SRPEffect;

/// Keeps a list of all effects in the world. Each frame it updates some of them for the main camera's position and the quality
/// level. The work of a frame is limited; the next frame continues where it stopped.
class Effects final : public RenderService<Effects>, public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    /// Soft particles need the depth of the scene. Cameras of the UI don't see the scene, so they need none.
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;

    void AddEffect(SRPEffect& effect);
    void RemoveEffect(SRPEffect& effect);
    void OnEffectEnable(SRPEffect& effect);
    void OnEffectDisable(SRPEffect& effect);
    void OnEffectDestroy(SRPEffect& effect);
    void OnAssetMaskChanged(SRPEffect& effect);
    int GetUsedSlotCount() const { return static_cast<int>(effectDic.size()); }

    // Switches for tools.
    bool isDisableOptimizeInUI = false;          // always draw new effects completely
    bool isDynamicSimulationSpeedOff = false;    // effects keep their speed while there is no main camera
    bool GetIsDynamicSimulationSpeedOff() const { return isDynamicSimulationSpeedOff; }
    static inline bool isUseLodTexture = true;    // renderers wait only for a small version of their textures

private:
    void OnInitialize() override;
    void OnDispose() override;
    int GetFreeSlotIndex();
    void TryUpateRendererOrder(SRPEffect& effect);
    void UpdateScreenSizeCulling(PipelineContext& context);

    std::unordered_map<ObjectId, int> effectDic;    // slot of each effect in `effectList`
    std::vector<SRPEffect*> effectList;             // null in free slots
    std::vector<int> freeSlotIndices;
    int cullingUpdateOffset = 0;    // slot where the next frame continues
    int softParticleEffect = 0;     // number of enabled effects with soft particles
    std::map<std::string, int> offsetOrderDic;
    int curOrderOffset = 0;
};

}    // namespace client
