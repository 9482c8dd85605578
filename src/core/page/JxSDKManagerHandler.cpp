#include "core/page/JxSDKManagerHandler.h"

#include <fmt/format.h>

#include "core/host/WebGLChannelAgent.h"
#include "core/json/JsonConvert.h"
#include "engine/base/Random.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"

namespace client {

std::string JxSDKManagerHandler::sdkConfigText =
    R"({"pkg":"1.0","channelid":"xne","queryUrl":"https://query.example.com/xne/query.php",)"
    R"("loadingImgUrl":"https://content.example.com/zr55/cn/h5/adapter/PackagedFiles/default/loading.jpg",)"
    R"("loginImgUrl":"","logoImgUrl":"","data":{"quickChannelCode":"1001","abc":"1002"}})";

void JxSDKManagerHandler::Describe() {
    Description<JxSDKManagerHandler>("JxSDK.JxSDKManagerHandler")
        .Base<Component>()
        .StaticProperty("Instance", &Instance)
        .Method("PostFunMessage", &JxSDKManagerHandler::PostFunMessage, TextCallback())
        .Method("SetQueryData", &JxSDKManagerHandler::SetQueryData)
        .Method("copyToClipboard", &JxSDKManagerHandler::copyToClipboard, TextCallback())
        .Method("OpenWebView", &JxSDKManagerHandler::OpenWebView)
        .Method("GetSdkConfigJsonStr", &JxSDKManagerHandler::GetSdkConfigJsonStr);
}

void JxSDKManagerHandler::SetNavigaCallBack(const TextCallback& callback) {
    if (WebGLChannelAgent::NeedSDK() && callback) JxCallbackResultList.emplace("navigaCallBack", callback);
}

void JxSDKManagerHandler::PostFunMessage(const std::string&, const std::string&, const TextCallback& callback) {
    if (WebGLChannelAgent::NeedSDK() && callback) JxCallbackResultList.emplace(GetCallbackId(JxCallbackResultList), callback);
}

void JxSDKManagerHandler::SetQueryData(const std::string&) {}

void JxSDKManagerHandler::copyToClipboard(const std::string&, const TextCallback& callback) {
    if (callback) JxCallbackResultList.emplace("JS_Jx_CopyToClipboard", callback);
}

const JsonObject* JxSDKManagerHandler::GetSdkConfig() {
    if (!sdkConfig) {
        if (sdkConfigText.empty()) {
            Log::Error("[JxSDKManagerHandler] 获取到的Json为空，请检查{0}:{1}:{2}", false, true, sdkConfigText);
            return nullptr;
        }
        sdkConfig = JsonConvert::AnalysisJson(sdkConfigText);
    }
    return sdkConfig->AsObject();
}

void JxSDKManagerHandler::GetJxCallbackResult(const std::string& message) {
    if (!WebGLChannelAgent::NeedSDK() || message.empty() || JxCallbackResultList.empty()) return;
    const Json answer = ParseJson(message);
    const auto read = [&](const char* name) {
        const Json text = answer.value(name, Json());
        return text.is_null() ? std::string() : text.get<std::string>();
    };
    const std::string callbackId = read("callbackId"), type = read("type"), res = read("res");
    const auto waiting = JxCallbackResultList.find(callbackId);
    if (waiting == JxCallbackResultList.end()) return;
    const TextCallback callback = waiting->second;    // a copy, because the entry may be erased before the call
    if (type != "complete") JxCallbackResultList.erase(waiting);
    if (type != "delete") callback(res);
}

std::string JxSDKManagerHandler::MakeId(std::size_t count) {
    return fmt::format("{:.7g}", static_cast<float>(count) + Random::Between(0, 1));
}

void RTSystemInfoGet::Describe() { Description<RTSystemInfoGet>("RTSystemInfoGet").Base<Component>(); }

}    // namespace client
