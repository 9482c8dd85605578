/*
 * Rescales its object, at start and on request or every late frame, by the ratio of the current
 * view to the one it was made for.
 */
#include "actors/screen/ScreenAdaptive.h"

#include "core/FrameOrder.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ScreenAdaptive::Describe() {
    Description<ScreenAdaptive>("ScreenAdaptive")
        .Base<Component>()
        .FrameOrder(frameOrder::observer)
        .Stored("RawSize", &ScreenAdaptive::RawSize)
        .Stored("RawFieldOfView", &ScreenAdaptive::RawFieldOfView)
        .Field("AutoUpdate", &ScreenAdaptive::AutoUpdate)
        .Method("CalcScale", &ScreenAdaptive::CalcScale);
}

void ScreenAdaptive::OnStart() {
    m_Camera = owner.GetComponentInParents<Camera>();
    // Later calculations multiply this value and not the current scale, so repeated calls don't
    // add up.
    m_OriginalScale = GetTransform().GetLocalScale();
    CalcScale();
}

void ScreenAdaptive::OnLateFrame() {
    if (AutoUpdate) CalcScale();
}

void ScreenAdaptive::CalcScale() {
    if (!m_Camera) return;
    // The visible height grows with the tangent of half the angle: 90 degrees against 60 gives 1 /
    // 0.577 = 1.73.
    const float zoom = std::tan(glm::radians(m_Camera->fieldOfView) / 2) / std::tan(glm::radians(RawFieldOfView) / 2);
    // For a picture made for 1920x1080, a 2400x1080 screen gives 2400 / 1920 = 1.25 times the
    // width.
    const float rawWidth = RawSize.x / RawSize.y * static_cast<float>(Screen::GetHeight());
    const Vector3 scale(m_OriginalScale.x * zoom * static_cast<float>(Screen::GetWidth()) / rawWidth, zoom * m_OriginalScale.y,
                        1);
    if (IsFinite(scale)) GetTransform().SetLocalScale(scale);    // infinite or NaN if no size was set
}

}    // namespace client
