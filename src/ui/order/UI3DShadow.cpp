#include "ui/order/UI3DShadow.h"

#include "actors/shadows/ShadowProjector.h"
#include "engine/graphics/components/Light.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void UI3DShadow::Describe() {
    Description<UI3DShadow>("UI3DShadow").Base<Component>().Method("SetTarget", &UI3DShadow::SetTarget);
}

void UI3DShadow::OnCreated() {
    auto* shadowProjector = owner.GetComponent<ShadowProjector>();
    if (!shadowProjector) return;
    if (const Light* light = owner.GetComponentInChildren<Light>(true))
        shadowProjector->SetLightForward(light->GetTransform().GetForward());
    shadowProjector->SetIsReplaceShadow(true);
}

void UI3DShadow::SetTarget(const Ref<Transform>& target) {
    // Scripts also call this while the screen is hidden, before `OnCreated`.
    if (auto* shadowProjector = owner.GetComponent<ShadowProjector>()) shadowProjector->SetTarget(target);
}

}    // namespace client
