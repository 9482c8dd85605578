#include "render/features/water/SceneWaterDepthCom.h"

#include <algorithm>

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/features/Features.h"
#include "render/pipeline/Cameras.h"

namespace client {

void SceneWaterDepthCom::Describe() {
    Description<Area>("SceneWaterDepthCom.Area").Stored("center", &Area::center).Stored("extens", &Area::extens);
    Description<WaterItem>("SceneWaterDepthCom.WaterItem")
        .Stored("renderer", &WaterItem::renderer)
        .Stored("originalMaterial", &WaterItem::originalMaterial)
        .Stored("highQualityMaterial", &WaterItem::highQualityMaterial);
    Description<SceneWaterDepthCom>("SceneWaterDepthCom")
        .Base<Component>()
        .Stored("areas", &SceneWaterDepthCom::areas)
        .Stored("waterItems", &SceneWaterDepthCom::waterItems);
}

/// Follows the camera on its own object or the main camera, whichever is on. While both are off, it keeps the last one.
void SceneWaterDepthCom::FindCamera() {
    if (camera && camera->IsActiveAndEnabled()) return;
    Camera* const own = owner.GetComponent<Camera>();
    if (Camera* const found = own && own->IsActiveAndEnabled() ? own : Cameras::mainCamera()) camera = found;
}

bool SceneWaterDepthCom::IsCameraInside() const {
    if (forceNoDepth || !camera) return false;
    const Vector3 eye = camera->GetTransform().GetPosition();
    return std::any_of(areas.begin(), areas.end(), [&](const Area& area) {
        return glm::all(glm::lessThanEqual(glm::abs(eye - area.center), area.extens * 0.5f));
    });
}

void SceneWaterDepthCom::OnFrame() {
    FindCamera();
    if (!IsCameraInside()) return Leave();
    if (isAddFeature) return;
    Features::Instance().AddFeature(&depthMapFeature, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingTransparents, true,
                                    nullptr, true);
    isAddFeature = true;
    OnEnterArea();
}

void SceneWaterDepthCom::Leave() {
    if (!isAddFeature) return;
    Features::Instance().RemoveFeature(&depthMapFeature);
    isAddFeature = false;
    OnExitArea();
}

void SceneWaterDepthCom::OnDisabled() { Leave(); }

// If the material to switch to is missing, the water keeps its current one.
void SceneWaterDepthCom::OnEnterArea() {
    for (const WaterItem& item : waterItems)
        if (item.renderer && item.highQualityMaterial) item.renderer->SetMaterial(item.highQualityMaterial);
}
void SceneWaterDepthCom::OnExitArea() {
    for (const WaterItem& item : waterItems)
        if (item.renderer && item.originalMaterial) item.renderer->SetMaterial(item.originalMaterial);
}

}    // namespace client
