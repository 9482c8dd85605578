#include "actors/cutscene/CGCameraFog.h"

#include "engine/object/Describe.h"

namespace client {

void CGCameraFog::Describe() {
    Description<CGCameraFog>("CGCameraFog")
        .Base<Component>()
        .Field("color", &CGCameraFog::color)
        .Field("mode", &CGCameraFog::mode)
        .Field("start", &CGCameraFog::start)
        .Field("end", &CGCameraFog::end);
}

void CGCameraFog::OnEnabled() {
    RenderSettings& settings = RenderSettings::Current();
    oldColor = std::exchange(settings.fogColor, color);
    oldFogMode = std::exchange(settings.fogMode, mode);
    oldStart = std::exchange(settings.fogStart, start);
    oldEnd = std::exchange(settings.fogEnd, end);
}

void CGCameraFog::OnDisabled() {
    RenderSettings& settings = RenderSettings::Current();
    settings.fogColor = oldColor;
    settings.fogMode = oldFogMode;
    settings.fogStart = oldStart;
    settings.fogEnd = oldEnd;
}

}    // namespace client
