#include "render/features/water/ReflectionCom.h"

#include "engine/object/Describe.h"
#include "render/features/Features.h"

namespace client {

void ReflectionCom::Describe() {
    Description<ReflectionCom>("ReflectionCom")
        .Base<Component>()
        .Stored("m_reflectionLayers", &ReflectionCom::m_reflectionLayers)
        .Stored("isUIReflection", &ReflectionCom::isUIReflection)
        .Stored("rtSise", &ReflectionCom::rtSise);
}

void ReflectionCom::OnEnabled() {
    if (!reflection) reflection = std::make_unique<MirrorReflection>(rtSise);
    reflection->SetPlane(&GetTransform(), m_reflectionLayers);
    Features::Instance().AddFeature(reflection.get(), isUIReflection ? CameraTagFlag::UICamera : CameraTagFlag::MainCamera,
                                    PassEvent::BeforeEarlyDrawPass, true, nullptr, true);
}

}    // namespace client
