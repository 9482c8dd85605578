#include "actors/cutscene/CGCameraFog.h"

#include <algorithm>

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
    enabled.push_back(this);
}

void CGCameraFog::OnDisabled() {
    // If another fog was enabled after this one, that one stays visible, and restores the values saved by this one at its end.
    const auto next = enabled.erase(std::find(enabled.begin(), enabled.end(), this));
    const auto end = [&](auto exchange, auto& value) {
        (this->*exchange).End(next == enabled.end() ? value : ((*next)->*exchange).old);
    };
    RenderSettings& settings = RenderSettings::Current();
    end(&CGCameraFog::colorExchange, settings.fogColor);
    end(&CGCameraFog::modeExchange, settings.fogMode);
    end(&CGCameraFog::startExchange, settings.fogStart);
    end(&CGCameraFog::endExchange, settings.fogEnd);
}

}    // namespace client
