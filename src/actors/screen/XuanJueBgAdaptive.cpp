/*
 * At start, stretches the object's x and z scale once by the ratio of the screen's aspect ratio to
 * a reference one, if the screen is wider than the picture.
 */
#include "actors/screen/XuanJueBgAdaptive.h"

#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {

void XuanJueBgAdaptive::Describe() {
    Description<XuanJueBgAdaptive>("XuanJueBgAdaptive")
        .Base<Component>()
        .Stored("RawImageSize", &XuanJueBgAdaptive::RawImageSize)
        .Stored("RawScreenSize", &XuanJueBgAdaptive::RawScreenSize);
}

void XuanJueBgAdaptive::OnStart() {
    const float width = static_cast<float>(Screen::GetWidth()), height = static_cast<float>(Screen::GetHeight());
    // Negated so that it also returns if the picture's size is unset, as 0 / 0 is NaN.
    if (!(width / height > RawImageSize.x / RawImageSize.y)) return;
    const float factor = width / (RawScreenSize.x / RawScreenSize.y * height);
    const Vector3 scale = GetTransform().GetLocalScale() * Vector3(factor, 1, factor);
    if (IsFinite(scale)) GetTransform().SetLocalScale(scale);
}

}    // namespace client
