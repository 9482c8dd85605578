#pragma once

#include <vector>

#include "core/Client.h"
#include "core/util/Listening.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/DrawListener.h"
#include "engine/graphics/shading/Material.h"

namespace client {

/// Turns the renderer on its object into a flat mirror that faces along its up axis. The mirror image is the "_MainTex" of its
/// material, whose shader reads it by screen position, as "Scene/PlaneMirror" does. The whole scene is drawn again for it,
/// including objects that only the mirror sees. Each camera that sees the mirror gets an image of its own.
class PlaneReflection final : public Component, public DrawListener {
public:
    static void Describe();

    LayerMask m_ReflectLayers;           // water is never reflected
    float clipPlaneOffset = 0.07f;       // objects closer to the glass than this are cut off, as they would flicker
    float renderTextureScale = 0.5f;     // relative to the camera's size at the time of the first image
    Ref<Material> skyboxMaterial;        // null: the scene's sky
    Ref<Material> reflectionMaterial;    // null: a copy of the renderer's material

    void OnEnabled() override;
    void OnWillBeDrawn(Camera& currentCamera) override;
    void OnDisabled() override;

private:
    static constexpr const char* refleCameraName = "reFlectCamera";
    struct MirroredView {
        Ref<Camera> source, reflection;
        Ref<RenderTexture> picture;
    };

    MirroredView& CreateMirrorObjects(Camera& currentCamera);
    void UpdateCamearaParams(const Camera& srcCamera, Camera& destCamera) const;
    void UpdateMaterial(const Camera& currentCamera);

    Listening cameraBegins;
    bool isReflectionCameraRendering = false;
    std::vector<MirroredView> m_ReflectionCameras;
};

}    // namespace client
