#include "scene/MinimapCamera.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void MinimapCamera::Describe() {
    Description<MinimapCamera>("Zolten.MinimapCamera")
        .Base<Component>()
        .StaticProperty("Instance", &MinimapCamera::GetInstance)
        .Field("MapTexture", &MinimapCamera::mapTexture)
        .Field("MapTextureWidth", &MinimapCamera::mapTextureWidth)
        .Field("MapTextureHeight", &MinimapCamera::mapTextureHeight)
        .Field("SnapEulerAnglesY", &MinimapCamera::snapEulerAnglesY)
        .Method("Refresh", &MinimapCamera::Refresh)
        .Method("TransformWorldToUV", &MinimapCamera::TransformWorldToUV)
        .Method("TransformUVToWorld", &MinimapCamera::TransformUVToWorld);
}

void MinimapCamera::OnCreated() {
    instance = this;
    mapCamera = owner.GetComponent<Camera>();
    if (mapCamera) mapCamera->SetEnabled(false);
    Refresh();
}

void MinimapCamera::Leave() {
    if (instance == this) instance = nullptr;
}

void MinimapCamera::Refresh() {
    if (!mapCamera) return;
    view = MinimapView(*mapCamera, mapTextureWidth, mapTextureHeight);
    if (snapEulerAnglesY == 0) snapEulerAnglesY = GetTransform().GetEuler().y;
}

MinimapView::MinimapView(const Camera& camera, int textureWidth, int textureHeight)
    : cameraOrthSize(camera.orthographicSize),
      cameraOrthRadio(static_cast<float>(textureHeight) / static_cast<float>(textureWidth)) {
    const Vector3 position = camera.GetTransform().GetPosition();
    cameraOrigin = Vector2(position.x, position.z) - cameraOrthSize;
}

Vector2 MinimapView::ToUV(Vector3 position, float yaw) const {
    const Vector2 place = (Vector2(position.x, position.z) - cameraOrigin) / (2 * cameraOrthSize) - 0.5f;
    const Vector3 turned = AngleAxis(-yaw, up) * Vector3(place.x, 0, place.y);
    return {turned.x * cameraOrthRadio, turned.z};
}

Vector3 MinimapView::ToWorld(Vector2 uv, float yaw) const {
    const Vector3 turned = AngleAxis(yaw, up) * Vector3(uv.x / cameraOrthRadio, 0, uv.y);
    const Vector2 place = cameraOrigin + 2 * cameraOrthSize * (Vector2(turned.x, turned.z) + 0.5f);
    return {place.x, 0, place.y};
}

}    // namespace client
