#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/DrawListener.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// Makes the renderer on its object a flat mirror that looks along its upwards axis, with a picture of its own: "_MainTex" of its
/// material, which finds it by the place on the screen, as "Scene/PlaneMirror" does. The whole scene is drawn again for it, also
/// what only the mirror sees. Of several cameras on the screen the last one's picture shows.
class PlaneReflection final : public Component, public DrawListener {
public:
    static void Describe();

    LayerMask m_ReflectLayers;           // water is never mirrored
    float clipPlaneOffset = 0.07f;       // things this near to the glass would flicker
    float renderTextureScale = 0.5f;     // of the camera's size, when the first picture is made
    Ref<Material> skyboxMaterial;        // none: the scene's sky
    Ref<Material> reflectionMaterial;    // none: a copy of the renderer's

    void OnEnabled() override;
    void OnWillBeDrawn(Camera& currentCamera) override;
    void OnDisabled() override;

private:
    static constexpr const char* refleCameraName = "reFlectCamera";
    struct MirroredView {
        Ref<Camera> source, reflection;
    };

    Camera& CreateMirrorObjects(Camera& currentCamera);
    void UpdateCamearaParams(const Camera& srcCamera, Camera& destCamera) const;
    void UpdateMaterial();

    Ref<RenderTexture> reflectionRT;
    bool isReflectionCameraRendering = false;
    std::vector<MirroredView> m_ReflectionCameras;
};

}    // namespace client
