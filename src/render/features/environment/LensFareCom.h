#pragma once

#include "engine/object/Component.h"
#include "render/features/environment/SRPLensFlare.h"

namespace client {

/// Gives the light on its object a lens flare, where the feature settings switch "LensFare" on.
class LensFareCom final : public Component {
public:
    static void Describe();

    FlareLightData lightData;

    void OnCreated() override { flare.SetLightData(&GetTransform(), lightData); }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    SRPLensFlare flare;
};

}    // namespace client
