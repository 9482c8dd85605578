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
    colorExchange.Begin(settings.fogColor, color);
    modeExchange.Begin(settings.fogMode, mode);
    startExchange.Begin(settings.fogStart, start);
    endExchange.Begin(settings.fogEnd, end);
}

void CGCameraFog::OnDisabled() {
    RenderSettings& settings = RenderSettings::Current();
    colorExchange.End(settings.fogColor);
    modeExchange.End(settings.fogMode);
    startExchange.End(settings.fogStart);
    endExchange.End(settings.fogEnd);
}

}    // namespace client
