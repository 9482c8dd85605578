/*
 * Registers the object's flare with `Features` while the component is enabled, to run before the
 * main camera's transparent objects.
 */
#include "render/features/environment/LensFareCom.h"

#include "engine/object/Describe.h"
#include "render/features/Features.h"
#include "render/features/JxFeaturesSettings.h"

namespace client {

void LensFareCom::Describe() {
    // Describes the types nested in `lightData` too, down to the single sprites.
    FlareLightData::Describe();
    Description<LensFareCom>("LensFareCom").Base<Component>().Field("lightData", &LensFareCom::lightData);
}

void LensFareCom::OnEnabled() {
    Features::Instance().AddFeature(&flare, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingTransparents,
                                    FeaturesName::LensFare, true);
}

void LensFareCom::OnDisabled() { Features::Instance().RemoveFeature(&flare); }

}    // namespace client
