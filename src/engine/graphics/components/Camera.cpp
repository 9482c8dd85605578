/*
 * Turns a camera's settings into matrices and uses them to convert points between the world, the
 * viewport and pixels. The pixel rectangle gives the aspect, the aspect shapes the projection, and
 * projection times view gives the culling matrix, unless an override takes the place of one of
 * them. The pixel conversions wrap the viewport ones. Enabled cameras share a list in the order in
 * which they were enabled; `Main` searches it and `All` returns a sorted copy.
 */
#include "engine/graphics/components/Camera.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

// Never deleted, so a camera that is disabled while the program exits still finds the list.
std::vector<Camera*>& EnabledCameras() {
    static auto* const cameras = new std::vector<Camera*>;
    return *cameras;
}

}    // namespace

void Camera::Describe() {
    DescribeEnum<CameraClear>("CameraClear", {{"Sky", CameraClear::Sky},
                                              {"Color", CameraClear::Color},
                                              {"Depth", CameraClear::Depth},
                                              {"Nothing", CameraClear::Nothing}});
    lua::DescribeCallback<CameraCallback>("Camera.CameraCallback");
    Description<Camera>("Camera")
        .Base<Component>()
        .Field("clearMode", &Camera::clearMode)
        .Field("background", &Camera::background)
        .Stored("cullingMask", &Camera::cullingMask)
        .Property(
            "cullingMask", [](Camera& self) { return self.cullingMask.value; },
            [](Camera& self, std::int32_t mask) { self.cullingMask.value = mask; })
        .Field("wantsDepthTexture", &Camera::wantsDepthTexture)
        .Field("depth", &Camera::depth)
        .Field("fieldOfView", &Camera::fieldOfView)
        .Field("nearPlane", &Camera::nearPlane)
        .Field("farPlane", &Camera::farPlane)
        .Field("isOrthographic", &Camera::isOrthographic)
        .Field("orthographicSize", &Camera::orthographicSize)
        .Field("viewport", &Camera::viewport)
        .Field("target", &Camera::target)
        .Property("pixelRect", &Camera::GetPixelRectangle)
        .Property("aspect", &Camera::GetAspect)
        .Method("WorldToScreenPoint", &Camera::WorldToScreen)
        .Method("ScreenToWorldPoint", &Camera::ScreenToWorld)
        .Method("WorldToViewportPoint", &Camera::WorldToViewport)
        .Method("ViewportToWorldPoint", &Camera::ViewportToWorld)
        .Method("ScreenPointToRay", [](Camera& self, Vector3 point) { return self.ScreenToRay(Vector2(point)); })
        .Method("Render", &Camera::Render)
        .StaticProperty("main", &Camera::Main);
}

Rectangle Camera::GetPixelRectangle() const {
    const float width = target ? target->GetWidth() : Screen::GetWidth();
    const float height = target ? target->GetHeight() : Screen::GetHeight();
    // Whole pixels: the picture may be drawn into a texture of this size first.
    const auto edge = [](float part, float size) { return std::round(Clamp01(part) * size); };
    // The edges are rounded, not the size, so viewports that share an edge meet without a gap or
    // overlap. Two halves of 1281 pixels meet at 641: one is 641 wide, the other 640.
    const Vector2 low(edge(viewport.x, width), edge(viewport.y, height));
    const Vector2 high(edge(viewport.Right(), width), edge(viewport.Top(), height));
    return {low.x, low.y, std::max(0.0f, high.x - low.x), std::max(0.0f, high.y - low.y)};
}

// An empty area gives 1, so that nothing divides by zero and the projection stays usable.
float Camera::GetAspect() const {
    const Rectangle area = GetPixelRectangle();
    return area.width > 0 && area.height > 0 ? area.width / area.height : 1;
}

Matrix4 Camera::GetView() const {
    const Transform& transform = GetTransform();
    return view ? *view : ViewMatrix(transform.GetPosition(), transform.GetRotation());
}

Matrix4 Camera::GetProjection() const {
    if (projection) return *projection;
    // At 0 or 180 degrees the tangent of half the angle allows no usable projection, hence the
    // limits.
    if (!isOrthographic) return Perspective(std::clamp(fieldOfView, 0.1f, 179.0f), GetAspect(), nearPlane, farPlane);
    // These are half sizes: 5 with an aspect of 2 shows -10 to 10 across and -5 to 5 upwards.
    const float height = orthographicSize, width = height * GetAspect();
    return Orthographic(-width, width, -height, height, nearPlane, farPlane);
}

// Without an override of its own it follows those of the view and the projection.
Matrix4 Camera::GetCullingMatrix() const { return culling ? *culling : GetProjection() * GetView(); }

Matrix4 Camera::GetObliqueProjection(Vector4 plane) const {
    Matrix4 matrix = GetProjection();
    const auto sign = [](float value) { return value > 0 ? 1.0f : value < 0 ? -1.0f : 0.0f; };
    // The corner of the far plane that lies furthest along the plane's normal, brought back from
    // clip space to camera space.
    const Vector4 corner = glm::inverse(matrix) * Vector4(sign(plane.x), sign(plane.y), 1, 1);
    const float reach = glm::dot(plane, corner);
    if (reach == 0) return matrix;    // the plane goes through the far corner
    const Vector4 scaled = plane * (2 / reach);
    // The first index is the column, so this replaces the row that yields z. The new z is the
    // scaled plane times the point, minus w. On the plane that is -w, the near limit; at the
    // corner, where w is 1, it is 2 - 1 = 1, so the corner stays on the far limit.
    for (int column = 0; column < 4; ++column) matrix[column][2] = scaled[column] - matrix[column][3];
    return matrix;
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    const Vector4 inView = GetView() * Vector4(point, 1);
    const Vector4 clip = GetProjection() * inView;
    // In perspective, w is 0 for points level with the camera. They have no place in the picture,
    // so the middle stands in for one. Points behind the camera come out mirrored with a negative
    // z, so callers have to check z.
    if (clip.w == 0) return {0.5f, 0.5f, 0};
    return {clip.x / clip.w * 0.5f + 0.5f, clip.y / clip.w * 0.5f + 0.5f, -inView.z};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const {
    const Matrix4 matrix = GetProjection();
    // The depth that the wanted distance has in clip space; x and y follow from it.
    const Vector4 clip = matrix * Vector4(0, 0, -point.z, 1);
    // Undoes the division by w before the projection is inverted. In perspective a distance of 10
    // gives a w of 10, so x = 0.75 becomes 0.5 * 10 = 5.
    const Vector4 inView = glm::inverse(matrix) * Vector4((point.x * 2 - 1) * clip.w, (point.y * 2 - 1) * clip.w, clip.z, clip.w);
    return engine::TransformPoint(glm::inverse(GetView()), Vector3(inView));
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
    const Rectangle area = GetPixelRectangle();
    const Vector3 inside = WorldToViewport(point);
    return {area.x + inside.x * area.width, area.y + inside.y * area.height, inside.z};
}

Vector3 Camera::ScreenToWorld(Vector3 point) const {
    const Rectangle area = GetPixelRectangle();
    // An empty viewport can't be divided by, so the camera's own position is the answer.
    if (area.width <= 0 || area.height <= 0) return GetTransform().GetPosition();
    return ViewportToWorld({(point.x - area.x) / area.width, (point.y - area.y) / area.height, point.z});
}

// Two points one unit apart in depth give the direction, which works for the parallel rays of an
// orthographic camera as well. The ray starts on the near plane, not at the camera.
Ray Camera::ScreenToRay(Vector2 point) const {
    const Vector3 start = ScreenToWorld(Vector3(point, nearPlane));
    const Vector3 end = ScreenToWorld(Vector3(point, nearPlane + 1));
    return {start, Normalized(end - start)};
}

// A camera that is disabled and enabled again goes to the end of the list, so another one with the
// tag may take its place.
Camera* Camera::Main() {
    for (Camera* camera : EnabledCameras())
        if (camera->owner.tag == "MainCamera") return camera;
    return nullptr;
}

void Camera::Render() { Graphics::RenderCamera(*this); }

const std::vector<Camera*>& Camera::All() {
    static auto& cameras = *new std::vector<Camera*>;    // static, to keep its capacity
    // Sorting a copy leaves the enabled list in the order that `Main` needs, and a loop over the
    // copy isn't disturbed when cameras are enabled or disabled.
    cameras = EnabledCameras();
    // `std::sort` may swap equal elements, so the id decides between equal depths and the order is
    // the same in each frame.
    std::sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        return a->depth != b->depth ? a->depth < b->depth : a->GetId() < b->GetId();
    });
    return cameras;
}

void Camera::OnEnabled() { EnabledCameras().push_back(this); }
void Camera::OnDisabled() { std::erase(EnabledCameras(), this); }

}    // namespace engine
