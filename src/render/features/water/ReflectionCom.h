#pragma once

#include <memory>

#include "engine/object/Component.h"
#include "render/features/water/MirrorReflection.h"

namespace client {

/// Turns its object into a flat mirror that faces along its up axis. The surface's shader must read "_ReflectTexture", as
/// "Scene/MirrorSurface" does. Only one such image exists at a time.
class ReflectionCom final : public Component {
public:
    static void Describe();

    LayerMask m_reflectionLayers;
    bool isUIReflection = false;    // mirrors the view of the UI's cameras
    RtDimensionSize rtSise = RtDimensionSize::Percent50;

    void OnEnabled() override;
    void OnDisabled() override { reflection = nullptr; }

private:
    std::unique_ptr<MirrorReflection> reflection;
};

}    // namespace client
