#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Object.h"
#include "engine/web/Web.h"

namespace engine {

/// The content that a script's request has received.
class DownloadHandler : public Object {
public:
    std::string data;
    bool isDone = false;
};

/// For content bundles. The client downloads those by itself; this class only exists because scripts know its name.
class BundleDownloadHandler final : public DownloadHandler {};

/// A multipart form for `WebRequest.Post`.
class WebForm final : public Object {
public:
    std::vector<WebPart> parts;
};

class ScriptRequest;

/// What `Send` returns: tells the script when the request is done.
class WebRequestOperation final : public Object {
public:
    explicit WebRequestOperation(const Ref<ScriptRequest>& webRequest) : webRequest(webRequest) {}

    Ref<ScriptRequest> webRequest;
    Callback<void()> completed;
};

/// A web request as scripts make it:
///     local request = Engine.Web.WebRequest.Get(url)
///     request.timeout = 10
///     request:Send().completed = function() print(request.result, request.downloadHandler.text) end
/// A request continues even if the script drops it; `Dispose` cancels it.
class ScriptRequest : public Object {
public:
    static void Describe();
    explicit ScriptRequest(WebRequest request) : request(std::move(request)) {}

    Ref<WebRequestOperation> Send();
    void Dispose();
    void OnDestroyed() override { Dispose(); }

    WebRequest request;
    WebAnswer answer;    // its body is moved to `downloadHandler`
    Ref<DownloadHandler> downloadHandler;

private:
    Web::Id id = 0;
};

/// The older kind of request, which is sent as soon as it is created.
class LegacyWebRequest final : public ScriptRequest {
public:
    explicit LegacyWebRequest(const std::string& url) : ScriptRequest({.url = url}) {}
};

/// Describes the classes of this folder.
void DescribeWeb();

}    // namespace engine
