#include "actors/effects/PooledEffect.h"

#include "assets/pools/SceneObjects.h"
#include "engine/base/Text.h"
#include "root/GameRoot.h"

namespace client {

std::shared_ptr<PooledEffect> PooledEffect::Play(const AssetID& asset, const std::function<bool(EffectControl&)>& prepare) {
    if (asset.IsEmpty()) return nullptr;
    const auto effect = std::make_shared<PooledEffect>();
    const auto onArrival = [effect, prepare](int id, SceneObject* instance) {
        if (!instance) return;
        const Ref<EffectControl> control = instance->GetComponent<EffectControl>();
        if (!control || !prepare(*control)) return SceneObjects::Release(id);
        control->Reset();
        control->WaitFinsh([effect, id] {
            effect->control = nullptr;
            SceneObjects::Release(id);
        });
        effect->control = control;
        instance->SetActive(true);
        if (control) control->Play();
    };
    Transform* const parent = GameRoot::Instance() ? GameRoot::Instance()->G_EffectLayer.Get() : nullptr;
    effect->id = SceneObjects::Create(ToLower(asset.bundleName), ToLower(asset.assetName), true, onArrival,
                                      LoadPriority::AttachEffect, parent);
    return effect;
}

void PooledEffect::End() {
    if (control)
        control->Stop();
    else
        SceneObjects::Release(id);
}

}    // namespace client
