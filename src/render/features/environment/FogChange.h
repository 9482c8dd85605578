#pragma once

#include <utility>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/RenderSettings.h"

namespace client {

/// A change of the scene's fog that lasts from `Begin` to `End`. Of several changes at the same time, the latest one is visible.
/// Values that scripts change meanwhile are not restored, and neither is anything once another map or scene has set its own fog.
class FogChange {
public:
    FogChange() = default;
    FogChange(const FogChange&) = delete;
    ~FogChange() { End(); }

    void Begin(const Color& color, FogMode mode, float start, float end);
    /// Does nothing if there is no change.
    void End();

private:
    template <class Value>
    struct Exchange {
        Value old, given;
        void Begin(Value& value, Value wanted) {
            old = std::exchange(value, wanted);
            given = wanted;
        }
        void End(Value& value) const {
            if (value == given) value = old;
        }
    };
    Exchange<Color> colorExchange;
    Exchange<FogMode> modeExchange;
    Exchange<float> startExchange, endExchange;
    static inline std::vector<FogChange*> changes;    // the oldest first
};

}    // namespace client
