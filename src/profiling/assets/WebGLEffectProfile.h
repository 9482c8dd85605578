#pragma once

#include <map>
#include <unordered_map>

#include "engine/base/OrderedMap.h"
#include "engine/object/SceneObject.h"
#include "profiling/TableProfile.h"

namespace client {

class SRPEffect;

/// Measures each effect template once, and records how many of its copies are active at the same time and for how long.
/// Ignores effects that were not created from a template.
class WebGLEffectProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLEffectProfile;
    WebGLEffectProfile() : TableProfile("effect.csv", "【Effect】") {}

    void OnEffectEnable(SRPEffect& effect);
    void OnEffectDisable(SRPEffect& effect);
    void OnEffectDestroy(SRPEffect& effect);

    void Start() override;
    void Stop(const ReportComplete& callback) override;
    void Update() override;
    std::string MakeTable() override;

private:
    struct EffectItem {
        bool isMeasured = false;
        int rendererCount = 0, particleSystemCount = 0, overdraw = 0;
        bool orderError = false;    // renderers of different materials share a place in the drawing order

        int activeCount = 0, maxActiveCount = 0;
        float lastEnableTime = 0;     // when the first of the active copies was enabled
        float totalActiveTime = 0;    // seconds with at least one active copy, up to the last time that none was active
    };
    struct LiveEffect {
        Ref<SRPEffect> effect;
        EffectItem* item = nullptr;
    };
    static void CountEnable(EffectItem& item);
    EffectItem* TryGetEffectItem(const SRPEffect& effect);
    static void CalcEffectInfo(const SRPEffect& effect, EffectItem& item);
    static bool CalcEffectOrderError(const SceneObject& go);

    OrderedMap<std::string, OrderedMap<std::string, EffectItem>> abEffectsDic;    // by bundle and template
    std::unordered_map<ObjectId, LiveEffect> effectDic;
    std::map<ObjectId, Ref<SRPEffect>> waitEffectSet;    // enabled in this frame; their template is not known yet
};

}    // namespace client
