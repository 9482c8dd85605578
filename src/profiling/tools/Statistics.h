#pragma once

#include "core/Client.h"
#include "engine/lua/Function.h"
#include "engine/object/Component.h"
#include "profiling/tools/FrameRate.h"

namespace engine::lua {
class State;
}

namespace client {

/// Shows the memory of the scripts, a button that collects their garbage, and the frame rate, in the lower left corner.
/// Hidden until it has a Lua state.
class Statistics final : public Component {
public:
    static void Describe();

    /// The state may be closed later.
    void SetLuaState(lua::State* state);

    static inline float itemHeight = 30, itemWidth = 120;    // on a screen of 768 pixels

    void OnFrame() override;

private:
    lua::Function collectgarbage;
    FrameRate frameRate;
    int fps = 0;
};

}    // namespace client
