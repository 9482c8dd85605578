#pragma once

#include <utility>
#include <vector>

#include "core/Client.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/object/Component.h"

namespace client {

/// Gives the scene the fog of a cutscene while it is enabled. If several are enabled, the latest one is visible. Values that
/// other code changes meanwhile are not restored: the next map may already have set its own fog.
class CGCameraFog final : public Component {
public:
    static void Describe();

    Color color;
    FogMode mode = FogMode::Linear;
    float start = 0, end = 0;

    void OnEnabled() override;
    void OnDisabled() override;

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
    static inline std::vector<CGCameraFog*> enabled;    // the oldest first
};

}    // namespace client
