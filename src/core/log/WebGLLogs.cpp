#include "core/log/WebGLLogs.h"

#include <unordered_map>

#include "core/schedule/SRPTime.h"
#include "engine/base/Log.h"

namespace client {
namespace {

constexpr int maxReceiveEngineErrorMessageCountInContinue = 100;

}    // namespace

struct WebGLLogs::Run {
    std::unordered_map<std::string, int> logCountsDic;
    bool isUseLuaLogLimit = true;    // set by the scripts
    int lastReceiveEngineErrorMessageFrame = 0;
    int receiveEngineErrorMessageCountInContinue = 0;
};
struct WebGLLogs::Lasting {
    bool isFlooded = false;
};
WebGLLogs::Run WebGLLogs::run;
WebGLLogs::Lasting WebGLLogs::lasting;
const bool& WebGLLogs::isUseLuaLogLimit = run.isUseLuaLogLimit;

void WebGLLogs::LogError(WebGLLogType logType, std::string_view text, std::string_view tag) {
    if (logType != WebGLLogType::Error) {
        const int count = ++run.logCountsDic[std::string(tag.empty() ? text : tag)];
        if (count > (logType == WebGLLogType::Error_One ? 1 : 10)) return;
    }
    Log::Error(text);
}

void WebGLLogs::OnEngineErrorMessageReceived() {
    const int frame = SRPTime::GetFrameCount();
    if (frame - run.lastReceiveEngineErrorMessageFrame > 1) run.receiveEngineErrorMessageCountInContinue = 0;
    if (frame == run.lastReceiveEngineErrorMessageFrame) return;
    run.lastReceiveEngineErrorMessageFrame = frame;
    if (++run.receiveEngineErrorMessageCountInContinue <= maxReceiveEngineErrorMessageCountInContinue) return;
    Log::Error("[WebGLLogs] 正在每帧狂刷日志或报错，为了防止崩溃和卡顿，将停止日志输出,  BigBug！！！！");
    Log::SetEnabled(false);
    lasting.isFlooded = true;
}

void WebGLLogs::ReopenLog() {
    if (!lasting.isFlooded) Log::SetEnabled(true);
}

void WebGLLogs::SetIsUseLuaLogLimit(bool isUsed) { run.isUseLuaLogLimit = isUsed; }
void WebGLLogs::OnGameStop() { run = {}; }

}    // namespace client
