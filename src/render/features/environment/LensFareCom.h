#pragma once

#include "engine/object/Component.h"
#include "engine/object/Transform.h"
#include "render/features/environment/SRPLensFlare.h"

namespace client {

/// Adds a lens flare to the light on its object, if the feature settings enable "LensFare".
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
