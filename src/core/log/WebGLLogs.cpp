#include "core/log/WebGLLogs.h"

#include <unordered_map>

#include "engine/base/Log.h"
#include "render/kernel/SRPTime.h"

namespace client {
namespace {

constexpr int maxReceiveEngineErrorMessageCountInContinue = 100;

std::unordered_map<std::string, int> logCountsDic;
int lastReceiveEngineErrorMessageFrame = 0;
int receiveEngineErrorMessageCountInContinue = 0;

}    // namespace

void WebGLLogs::LogError(WebGLLogType logType, std::string_view text, std::string_view tag) {
    if (logType != WebGLLogType::Error) {
        const int count = ++logCountsDic[std::string(tag.empty() ? text : tag)];
        if (count > (logType == WebGLLogType::Error_One ? 1 : 10)) return;
    }
    Log::Error(text);
}

void WebGLLogs::OnEngineErrorMessageReceived() {
    const int frame = SRPTime::GetFrameCount();
    if (frame - lastReceiveEngineErrorMessageFrame > 1) receiveEngineErrorMessageCountInContinue = 0;
    if (frame == lastReceiveEngineErrorMessageFrame) return;
    lastReceiveEngineErrorMessageFrame = frame;
    if (++receiveEngineErrorMessageCountInContinue <= maxReceiveEngineErrorMessageCountInContinue) return;
    Log::Error("[WebGLLogs] 正在每帧狂刷日志或报错，为了防止崩溃和卡顿，将停止日志输出,  BigBug！！！！");
    Log::SetEnabled(false);
}

void WebGLLogs::OnGameStop() {
    logCountsDic.clear();
    isUseLuaLogLimit = true;
    lastReceiveEngineErrorMessageFrame = 0;
    receiveEngineErrorMessageCountInContinue = 0;
}

}    // namespace client
