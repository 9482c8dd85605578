#pragma once

#include <memory>

#include "engine/object/Component.h"
#include "render/features/water/MirrorReflection.h"

namespace client {

/// Makes its object a flat mirror that looks along its upwards axis. The surface shows "_ReflectTexture", as "Scene/MirrorSurface"
/// does; there is one such picture at a time.
class ReflectionCom final : public Component {
public:
    static void Describe();

    LayerMask m_reflectionLayers;
    bool isUIReflection = false;    // for the cameras of the UI
    RtDimensionSize rtSise = RtDimensionSize::Percent50;

    void OnEnabled() override;
    void OnDisabled() override { reflection = nullptr; }

private:
    std::unique_ptr<MirrorReflection> reflection;
};

}    // namespace client
