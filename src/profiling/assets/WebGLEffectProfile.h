#pragma once

#include <map>
#include <unordered_map>

#include "engine/base/OrderedMap.h"
#include "engine/object/SceneObject.h"
#include "profiling/TableProfile.h"

namespace client {

class SRPEffect;

/// Measures each effect template once, and follows how many of its copies are on at the same time, and how long any is.
/// Effects that are no copies of a template are left out.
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
        float lastEnableTime = 0;     // when the first of those that are on came
        float totalActiveTime = 0;    // seconds with any of them on, as far as they are over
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
    std::map<ObjectId, Ref<SRPEffect>> waitEffectSet;    // that came on in this frame: their template is not known yet
};

}    // namespace client
