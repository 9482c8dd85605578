#include "profiling/capture/WebGLFrameDebugProfile.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"
#include "render/pipeline/Cameras.h"

namespace client {
namespace {

constexpr int shaderTypes = 5;

const char* GetShaderName(int shaderType) {
    constexpr const char* names[shaderTypes] = {"Shader/Unknown", "Shader/Scene", "Shader/Role", "Shader/Effect", "Shader/UI"};
    return names[shaderType < shaderTypes ? shaderType : 0];
}

}    // namespace

void WebGLFrameDebugProfile::SetFrameDebugAction(const Callback<void()>& newStartAction, const Callback<void()>& newStopAction,
                                                 const Callback<void(int)>& newAddFrameTagAction) {
    startAction = newStartAction;
    stopAction = newStopAction;
    addFrameTagAction = newAddFrameTagAction;
}

void WebGLFrameDebugProfile::Start() {
    isOpen = true;
    startAction();
}

void WebGLFrameDebugProfile::Stop(const ReportComplete& callback) {
    reportCallback = callback;
    isOpen = false;
    stopAction();
}

void WebGLFrameDebugProfile::AddFrameTag(FrameTag tag) const {
    if (isOpen) addFrameTagAction(static_cast<int>(tag));
}

void WebGLFrameDebugProfile::OnCameraRenderBegin(Camera& camera) {
    if (!isOpen) return;
    switch (Cameras::GetCameraTag(&camera)) {
        case CameraTag::MainCamera:
            return AddFrameTag(FrameTag::MainCamera);
        case CameraTag::UICamera:
            return AddFrameTag(FrameTag::UICamera);
        case CameraTag::UISceneCamera:
            return AddFrameTag(FrameTag::UISceneCamera);
        default:
            return AddFrameTag(FrameTag::DefaultCamera);
    }
}

void WebGLFrameDebugProfile::SetFrameDebugGLCmdNames(const std::string& glCmdNames) { cmdNames = Split(glCmdNames, ' '); }

void WebGLFrameDebugProfile::OnCaptureFrameDebugCmdData(const std::string& frameCmdData) {
    const ReportComplete callback = std::exchange(reportCallback, {});    // only the first message gets it
    if (const std::optional<std::string> listing = WriteListing(frameCmdData))
        return UploadReport("framedebug.txt", *listing, "application/txt", callback);
    const char* problem = "The page's commands can't be read";
    Log::Error("[WebGLFrameDebugProfile] {0}", problem);
    callback(false, problem);
}

std::optional<std::string> WebGLFrameDebugProfile::WriteListing(std::string_view commands) const {
    std::string summary = "【FrameDebug汇总分析】\n", listing;
    int frame = 1, frameCommands = 0;
    int shader = -1, commandsSinceDraw = 0;    // both continue across frames
    std::array<int, shaderTypes> shaderCommands{};

    const auto addCommand = [&](int id, std::optional<std::string_view> parameter) {
        const std::string name = static_cast<std::size_t>(id) < cmdNames.size() ? cmdNames[id] : "UnknowCmdName";
        const bool isUse = name == "_glUseProgram", isDraw = name == "_glDrawElements";
        if (isUse && parameter) {
            const std::optional<int> number = ParseNumber<int>(*parameter);
            if (!number) return false;
            shader = *number;
        }
        ++frameCommands;
        ++commandsSinceDraw;
        listing += name;
        if ((isUse || isDraw) && shader >= 0) (listing += ' ') += GetShaderName(shader);
        listing += '\n';
        if (isDraw) {
            if (shader >= 0 && shader < shaderTypes) shaderCommands[shader] += commandsSinceDraw;
            commandsSinceDraw = 0;
        }
        return true;
    };

    while (!commands.empty()) {
        const std::string_view entry = commands.substr(0, commands.find(';'));
        commands.remove_prefix(std::min(entry.size() + 1, commands.size()));
        const std::size_t comma = entry.find(',');
        if (entry.empty() || comma == 0) continue;
        const std::optional<int> id = ParseNumber<int>(entry.substr(0, comma));
        if (!id || *id < 0) return std::nullopt;
        switch (static_cast<FrameTag>(*id)) {
            case FrameTag::MonitorRenderBegin:
                listing += Format("########第{0}帧开始######## \n", frame);
                shaderCommands = {};
                frameCommands = 0;
                break;
            case FrameTag::MainCamera:
                listing += "【MainCamera】\n";
                break;
            case FrameTag::UICamera:
                listing += "【UICamera】\n";
                break;
            case FrameTag::UISceneCamera:
                listing += "【UISceneCamera】\n";
                break;
            case FrameTag::DefaultCamera:
                listing += "【DefautlCamera】\n";    // the spelling must stay: readers of the file search for it
                break;
            case FrameTag::MonitorRenderEnd:
                listing += Format("########第{0}帧结束########  \n\n\n", frame);
                summary += Format("第{0}帧, 指令总数:{1}\n", frame, frameCommands);
                for (int type = 0; type < shaderTypes; ++type)
                    summary += Format("{0}:{1}     ", GetShaderName(type), shaderCommands[type]);
                summary += "\n\n";
                ++frame;
                break;
            default: {
                const bool hasOne = comma != std::string_view::npos && entry.find(',', comma + 1) == std::string_view::npos;
                if (!addCommand(*id, hasOne ? std::optional(entry.substr(comma + 1)) : std::nullopt)) return std::nullopt;
            }
        }
    }
    return summary + "\n\n" + listing;
}

}    // namespace client
