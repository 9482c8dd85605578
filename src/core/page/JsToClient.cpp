#include "core/page/JsToClient.h"

#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/page/WebGLJSGC.h"
#include "core/page/WebGLTouch.h"
#include "core/util/ComponentSingleton.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "profiling/capture/WebGLGLRenderInfoProfile.h"
#include "profiling/logs/WebGLErrorLogProfile.h"

namespace client {

void JsToClient::Describe() { Description<JsToClient>("JsToClient").Base<Component>(); }

void JsToClient::Initialize() {
    if (!instance && WebGLChannelAgent::IsWeb()) instance = &AddKeptComponent<JsToClient>("JsToClient");
}

void JsToClient::OnTouchStart(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchStart(info);
}
void JsToClient::OnTouchMove(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchMove(info);
}
void JsToClient::OnTouchEnd(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchEnd(info);
}
void JsToClient::OnTouchCancel(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchCancel(info);
}

void JsToClient::SetWebGLRenderInfo(const std::string& inforStr) {
    WebGLProfiles::GetProfile<WebGLGLRenderInfoProfile>().RecordInfo(inforStr);
}
void JsToClient::OnRecordGLBufferData(int glBufferDataSize) { WebGLJSGC::OnRecordGLBufferData(glBufferDataSize); }
void JsToClient::ConsoleErrorLog(const std::string& errorLog) {
    WebGLProfiles::GetProfile<WebGLErrorLogProfile>().ConsoleErrorLog(errorLog);
}
void JsToClient::SetFrameDebugGLCmdNames(const std::string& glCmdNames) {
    WebGLProfiles::GetProfile<WebGLFrameDebugProfile>().SetFrameDebugGLCmdNames(glCmdNames);
}
void JsToClient::OnCaptureFrameDebugCmdData(const std::string& frameCmdData) {
    WebGLProfiles::GetProfile<WebGLFrameDebugProfile>().OnCaptureFrameDebugCmdData(frameCmdData);
}

}    // namespace client
