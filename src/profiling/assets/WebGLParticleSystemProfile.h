#pragma once

#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"
#include "profiling/assets/ActiveItems.h"

namespace client {

class SRPEffect;

/// Lists the particle systems of each effect, how long they were active, and an estimate of their cost.
class WebGLParticleSystemProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLParticleSystemProfile;
    WebGLParticleSystemProfile() : TableProfile("particlesystem.csv", "【WebGLParticleSystemProfile】") {}

    void OnEffectEnable(SRPEffect& effect);
    void OnEffectDisable(SRPEffect& effect);
    void OnEffectDestroy(SRPEffect& effect);

    void Start() override;
    void OnGameStop() override;
    std::string MakeTable() override;

private:
    struct ParticleRecordItem {
        std::string name;
        int maxParticleCount = 0, triangleCount = 0;
        float totalActiveTime = 0;    // seconds, of all effects with that name
    };
    void AddToRecords(const ActiveItem& item);

    ActiveItems<ActiveItem> effects;
    OrderedMap<std::string, std::vector<ParticleRecordItem>> effectParticleRecordsDic;    // by name of the effect
};

}    // namespace client
