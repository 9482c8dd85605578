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

/// Knows all effects of the world, and tells a part of them in each frame what the main camera and the quality level ask of
/// them. A frame's work is limited, however many there are: the next one goes on where it stopped.
class Effects final : public RenderService<Effects>, public IExecute {
public:
    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    /// Soft particles need to know how far everything else is. A camera of the UI sees nothing else.
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;

    void AddEffect(SRPEffect& effect);
    void RemoveEffect(SRPEffect& effect);
    void OnEffectEnable(SRPEffect& effect);
    void OnEffectDisable(SRPEffect& effect);
    void OnEffectDestroy(SRPEffect& effect);
    int GetUsedSlotCount() const { return static_cast<int>(effectDic.size()); }

    // Switches for tools.
    bool isDisableOptimizeInUI = false;          // new effects are always complete
    bool isDynamicSimulationSpeedOff = false;    // they don't slow down while no main camera looks
    bool GetIsDynamicSimulationSpeedOff() const { return isDynamicSimulationSpeedOff; }
    static inline bool isUseLodTexture = true;    // renderers wait for a small texture first, not for the real one

private:
    void OnInitialize() override;
    void OnDispose() override;
    int GetFreeSlotIndex();
    void TryUpateRendererOrder(SRPEffect& effect);
    void UpdateScreenSizeCulling(PipelineContext& context);

    std::unordered_map<ObjectId, int> effectDic;    // the slot of each
    std::vector<SRPEffect*> effectList;             // null in free slots
    std::vector<int> freeSlotIndices;
    int cullingUpdateOffset = 0;    // where the next frame goes on
    int softParticleEffect = 0;     // those that are enabled
    std::map<std::string, int> offsetOrderDic;
    int curOrderOffset = 0;
};

}    // namespace client
