#include "profiling/tools/Statistics.h"

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/lua/State.h"
#include "engine/object/Describe.h"
#include "engine/ui/ImmediateUI.h"

namespace client {

void Statistics::Describe() { Description<Statistics>("Zolten.Statistics").Base<Component>(); }

void Statistics::SetLuaState(lua::State* state) {
    collectgarbage = state ? state->GetFunction("collectgarbage") : lua::Function();
}

void Statistics::OnFrame() {
    frameRate.Add(Clock::MeasuredFrameTime());
    if (!collectgarbage) return;
    const double kilobytes = collectgarbage.CallOr(0.0, "count");
    const auto screenHeight = static_cast<float>(Screen::GetHeight());
    const float scale = screenHeight / 768, height = itemHeight * scale, width = itemWidth * scale;
    ImmediateUI::Label({0, screenHeight - height, width, height}, Format("lua: {0}MB", std::floor(kilobytes * 100 / 1024) / 100));
    if (ImmediateUI::Button({width, screenHeight - height, width, height}, "Lua GC")) collectgarbage.CallOr(0, "collect");
    if (frameRate.GetFrames() > 9) fps = TruncateToInt(frameRate.Take());
    ImmediateUI::Label({0, screenHeight - 2 * height, width, height}, Format("fps: {0}", fps));
}

}    // namespace client
