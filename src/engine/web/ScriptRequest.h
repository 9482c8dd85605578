#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Object.h"
#include "engine/web/Web.h"

namespace engine {

/// What a request of the scripts has brought.
class DownloadHandler : public Object {
public:
    std::string data;
    bool isDone = false;
};

/// One whose data is a content bundle. Bundles come by the client's own ways; scripts only know the name.
class BundleDownloadHandler final : public DownloadHandler {};

/// A form for `WebRequest.Post`, one part after the other.
class WebForm final : public Object {
public:
    std::vector<WebPart> parts;
};

class ScriptRequest;

/// A request under way.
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
/// Letting go of it does not stop it; `Dispose` does.
class ScriptRequest : public Object {
public:
    static void Describe();
    explicit ScriptRequest(WebRequest request) : request(std::move(request)) {}

    Ref<WebRequestOperation> Send();
    void Dispose();
    void OnDestroyed() override { Dispose(); }

    WebRequest request;
    WebAnswer answer;    // its body moves to the handler
    Ref<DownloadHandler> downloadHandler;

private:
    Web::Id id = 0;
};

/// The older kind, which is sent when it is made.
class LegacyWebRequest final : public ScriptRequest {
public:
    explicit LegacyWebRequest(const std::string& url) : ScriptRequest({.url = url}) {}
};

/// Describes the classes of this folder.
void DescribeWeb();

}    // namespace engine
