#include "profiling/assets/WebGLParticleSystemProfile.h"

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "render/optimize/SRPEffect.h"

namespace client {

void WebGLParticleSystemProfile::Start() {
    if (!isOpen) effects.Resume();
    TableProfile::Start();
}

void WebGLParticleSystemProfile::OnGameStop() {
    isOpen = false;
    effects.Clear();
    effectParticleRecordsDic.clear();
}

void WebGLParticleSystemProfile::OnEffectEnable(SRPEffect& effect) {
    if (isOpen) effects.Enable(effect.owner);
}

void WebGLParticleSystemProfile::OnEffectDisable(SRPEffect& effect) {
    if (isOpen) effects.Disable(effect.owner);
}

void WebGLParticleSystemProfile::OnEffectDestroy(SRPEffect& effect) {
    if (isOpen) effects.Destroy(effect.owner, [this](const ActiveItem& item) { AddToRecords(item); });
}

void WebGLParticleSystemProfile::AddToRecords(const ActiveItem& item) {
    const std::string effectName = Replace(item.go->name, cloneSuffix, "");
    std::size_t index = 0;
    ForEachRenderer(*item.go, [&](const Renderer& renderer) {
        const auto* system = renderer.owner.GetComponent<ParticleSystem>();
        const auto* drawer = dynamic_cast<const ParticleSystemRenderer*>(&renderer);
        if (!system || !drawer) return;
        std::vector<ParticleRecordItem>& records = effectParticleRecordsDic[effectName];
        if (index >= records.size())
            records.push_back({renderer.owner.name, system->maxParticles, drawer->mesh ? drawer->mesh->GetIndexCount(0) / 3 : 0});
        records[index++].totalActiveTime += item.totalActiveTime;
    });
}

std::string WebGLParticleSystemProfile::MakeTable() {
    effects.RecordAll(isOpen, [this](const ActiveItem& item) { AddToRecords(item); });
    std::string table = "power, goName, particleName, totalActiveTime(s), maxParticleCount, triangleCount\n";
    for (const auto& [effectName, records] : effectParticleRecordsDic) {
        for (const ParticleRecordItem& record : records) {
            const int seconds = RoundToInt(record.totalActiveTime);
            const float power = static_cast<float>(seconds) / 60 * 0.6f + static_cast<float>(record.triangleCount) / 1000 * 0.4f;
            table += Format("{0:0.0}, {1}, {2}, {3}, {4}, {5}\n", power, InCell(effectName), InCell(record.name), seconds,
                            record.maxParticleCount, record.triangleCount);
        }
    }
    return table;
}

}    // namespace client
