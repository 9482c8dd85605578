#include "core/lua/ClientUtil.h"

#include <unordered_map>

#include "engine/base/Base64.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"
#include "engine/physics/Physics.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {
namespace {

std::unordered_map<std::string, ScriptValue>& CachedData() {
    static auto* const data = new std::unordered_map<std::string, ScriptValue>;
    return *data;
}

constexpr int largestPicture = 16384;
constexpr int longestUnanswered = 120;    // seconds; no restart ends a request without a callback

void NoteRequest(const std::string& url, const std::string* body = nullptr) {
    if (!WebGLLoginLog::IsRecording()) return;
    WebGLLoginLog::LogWWW(body ? Format("[ClientUtil] WWW : {0}, {1}", url, *body) : Format("[ClientUtil] WWW : {0}", url), 0);
}

Routine Request(WebRequest request, ClientUtil::Complete complete) {
    WebCall call(std::move(request));
    const WebAnswer answer = co_await call;
    complete(static_cast<bool>(answer), answer ? answer.body : answer.error);
}

void Send(WebRequest request, const ClientUtil::Complete& complete) {
    if (!complete) {
        request.maxBytes = 64 * 1024;    // the answer is not used
        if (request.timeout <= 0) request.timeout = longestUnanswered;
        Web::Send(std::move(request), [](const WebAnswer&) {});
    } else if (ClientUtil::requestOwner) {
        ClientUtil::requestOwner->StartRoutine(Request(std::move(request), complete));
    } else {
        MainThread::Post([complete] { complete(false, "The client is restarting"); });    // never inside this call
    }
}

}    // namespace

void ClientUtil::Describe() {
    using Text = const std::string&;
    Description<ClientUtil>("ClientUtil")
        .StaticOnly()
        .Static("CacheData", &CacheData)
        .Static("GetCacheData", &GetCacheData)
        .Static("RequestGet", [](Text url, int timeOut) { RequestGet(url, {}, timeOut); })
        .Static("RequestGet", &RequestGet)
        .Static("RequestPost", [](Text url, Text body, int timeOut) { RequestPost(url, body, {}, timeOut); })
        .Static("RequestPost", &RequestPost)
        .Static("Download",
                [](Text url, Text /*path*/, const Complete& /*complete*/, int /*timeOut*/) {
                    NoteRequest(url);
                    Log::Error("[Util3D]Download不支持, {0}", url);
                })
        .Static("Upload",
                [](Text url, Text /*path*/, const Complete& /*complete*/, int /*timeOut*/) {
                    Log::Error("[Util3D]Upload不支持, {0}", url);
                    return false;
                })
        .Static("Base64StringToTexture", &Base64StringToTexture)
        .Static("GetFloorY", &GetFloorY);
}

void ClientUtil::RequestGet(const std::string& url, const Complete& complete, int timeOut) {
    NoteRequest(url);
    Send({.url = url, .timeout = timeOut}, complete);
}

void ClientUtil::RequestPost(const std::string& url, const std::string& body, const Complete& complete, int timeOut) {
    NoteRequest(url, &body);
    Send({.url = url, .timeout = timeOut, .text = body}, complete);
}

void ClientUtil::RequestPostForm(const std::string& url, std::vector<WebPart> form, const Complete& complete, int timeOut) {
    NoteRequest(url);    // file contents are too long for the log
    Send({.url = url, .timeout = timeOut, .parts = std::move(form)}, complete);
}

void ClientUtil::CacheData(const std::string& key, ScriptValue value) { CachedData()[key] = std::move(value); }

ScriptValue ClientUtil::GetCacheData(const std::string& key) {
    const auto known = CachedData().find(key);
    return known == CachedData().end() ? ScriptValue() : known->second;
}

Ref<Texture> ClientUtil::Base64StringToTexture(std::string text, int width, int height) {
    try {
        for (const char* head : {"data:image/png;base64,", "data:image/jpg;base64,", "data:image/jpeg;base64,"})
            text = Replace(std::move(text), head, "");
        const auto bytes = FromBase64(text);
        if (!bytes) throw std::invalid_argument("The text is no Base64");
        if (std::min(width, height) < 1 || std::max(width, height) > largestPicture) throw std::invalid_argument("No such size");
        const Ref<Texture> texture = Texture::Create(width, height);
        texture->LoadImage(*bytes);
        return texture;
    } catch (const std::exception& exception) {
        Log::Error("[Base64StringToTexture] Fail {0}", exception.what());
        return {};
    }
}

Vector3 ClientUtil::GetFloorY(Vector3 basePosition, float height) {
    const auto hit = Physics::Raycast({basePosition + up * (height / 2), -up}, height);
    return hit ? hit->point : Vector3();
}

}    // namespace client
