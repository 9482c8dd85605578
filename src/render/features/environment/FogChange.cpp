#include "render/features/environment/FogChange.h"

#include <algorithm>

namespace client {

void FogChange::Begin(const Color& color, FogMode mode, float start, float end) {
    End();
    RenderSettings& settings = RenderSettings::Current();
    // The earlier changes were made to the fog of another scene.
    if (!std::exchange(settings.isFogTemporary, true)) changes.clear();
    colorExchange.Begin(settings.fogColor, color);
    modeExchange.Begin(settings.fogMode, mode);
    startExchange.Begin(settings.fogStart, start);
    endExchange.Begin(settings.fogEnd, end);
    changes.push_back(this);
}

void FogChange::End() {
    const auto own = std::find(changes.begin(), changes.end(), this);
    if (own == changes.end()) return;
    // If another change began after this one, that one stays visible, and restores the values saved by this one at its end.
    const auto next = changes.erase(own);
    RenderSettings& settings = RenderSettings::Current();
    if (!settings.isFogTemporary) return;    // this scene has its own fog
    settings.isFogTemporary = !changes.empty();
    const auto end = [&](auto exchange, auto& value) {
        (this->*exchange).End(next == changes.end() ? value : ((*next)->*exchange).old);
    };
    end(&FogChange::colorExchange, settings.fogColor);
    end(&FogChange::modeExchange, settings.fogMode);
    end(&FogChange::startExchange, settings.fogStart);
    end(&FogChange::endExchange, settings.fogEnd);
}

}    // namespace client
