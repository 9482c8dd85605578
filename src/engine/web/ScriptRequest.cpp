/*
 * Lets scripts send web requests and describes the classes that they use for it. `Send` passes the
 * request to `Web` with a callback, which later distributes the answer: the body to the download
 * handler, the rest to `answer`, and last the signal to the operation. The properties that scripts
 * poll read `answer.result`, so they change once the callback has stored the answer.
 */
#include "engine/web/ScriptRequest.h"

#include "engine/object/Describe.h"

namespace engine {

Ref<WebRequestOperation> ScriptRequest::Send() {
    const Ref<WebRequestOperation> operation = MakeAsset<WebRequestOperation>(this);
    // The id doubles as the mark that the request was sent, so a request goes out once. It is not
    // reset by `Dispose`.
    if (id != 0) return operation;    // already sent
    // Created before sending, so the callback has a handler to fill. Until `Send` is called,
    // `downloadHandler` is null.
    downloadHandler = MakeAsset<DownloadHandler>();
    // The callback holds both objects, so they exist until the answer arrives.
    id = Web::Send(request, [self = Ref<ScriptRequest>(this), operation](WebAnswer arrived) {
        // The body is taken out before the answer is moved, and `exchange` leaves an empty string
        // behind, so `answer` doesn't hold the content a second time.
        self->downloadHandler->data = std::exchange(arrived.body, {});
        self->downloadHandler->isDone = true;
        self->answer = std::move(arrived);
        // This comes last, because the script's function typically reads the result and the text
        // of the request, which have to be in place by then.
        operation->completed();
    });
    return operation;
}

// Also runs when the object is destroyed, so `Web::Cancel` can receive the same id twice, or 0 if
// nothing was sent.
void ScriptRequest::Dispose() { Web::Cancel(id); }

void ScriptRequest::Describe() {
    // The two forms of `Post` differ in their second argument, a form or a text. `url` returns the
    // address from the answer if there is one, and the requested one until then.
    Description<ScriptRequest>("Engine.Web.WebRequest")
        .Base<Object>()
        .Static("Get", [](const std::string& url) { return MakeAsset<ScriptRequest>(WebRequest{.url = url}); })
        .Static("Post",
                [](const std::string& url, WebForm* form) {
                    // A script may pass no form; the request then has no parts.
                    return MakeAsset<ScriptRequest>(WebRequest{.url = url, .parts = form ? form->parts : std::vector<WebPart>()});
                })
        .Static("Post", [](const std::string& url,
                           const std::string& text) { return MakeAsset<ScriptRequest>(WebRequest{.url = url, .text = text}); })
        .Property(
            "timeout", [](ScriptRequest& self) { return self.request.timeout; },
            [](ScriptRequest& self, int seconds) { self.request.timeout = seconds; })
        .Property("url", [](ScriptRequest& self) { return self.answer.url.empty() ? self.request.url : self.answer.url; })
        .Property("isDone", [](ScriptRequest& self) { return self.answer.result != WebResult::Running; })
        .Property("result", [](ScriptRequest& self) { return self.answer.result; })
        .Property("error", [](ScriptRequest& self) { return self.answer.error; })
        .Property("responseCode", [](ScriptRequest& self) { return self.answer.status; })
        .Property("downloadHandler", [](ScriptRequest& self) { return self.downloadHandler; })
        .Method("Send", &ScriptRequest::Send)
        .Method("Dispose", &ScriptRequest::Dispose);
}

void DescribeWeb() {
    DescribeEnum<WebResult>("Engine.Web.WebRequest.Result", {{"Running", WebResult::Running},
                                                             {"Success", WebResult::Success},
                                                             {"NetworkFailure", WebResult::NetworkFailure},
                                                             {"ServerFailure", WebResult::ServerFailure},
                                                             {"BadContent", WebResult::BadContent}});
    // `ScriptRequest` and `DownloadHandler` are described before the classes below that name them
    // as their base.
    ScriptRequest::Describe();
    // `text` and `data` return the same string; nothing is decoded.
    Description<DownloadHandler>("Engine.Web.DownloadHandler")
        .Base<Object>()
        .Property("text", [](DownloadHandler& self) { return self.data; })
        .Variable("data", &DownloadHandler::data)
        .Variable("isDone", &DownloadHandler::isDone);
    Description<BundleDownloadHandler>("Engine.Web.BundleDownloadHandler").Base<DownloadHandler>();
    // `isDone` asks the request instead of keeping a flag, so it is right for each operation that
    // `Send` has returned for that request.
    Description<WebRequestOperation>("Engine.Web.WebRequestOperation")
        .Base<Object>()
        .Property("isDone", [](WebRequestOperation& self) { return self.webRequest->answer.result != WebResult::Running; })
        .Variable("webRequest", &WebRequestOperation::webRequest)
        .Variable("completed", &WebRequestOperation::completed);
    Description<WebForm>("Engine.WebForm")
        .Base<Object>()
        .Constructor([] { return MakeAsset<WebForm>(); })
        .Method("AddField",
                [](WebForm& self, const std::string& name, const std::string& value) {
                    self.parts.push_back({name, value});
                })
        .Method(
            "AddBinaryData",
            [](WebForm& self, const std::string& name, const std::string& bytes, const std::string& fileName,
               const std::string& type) {
                self.parts.push_back({name, bytes, fileName, type});
            },
            std::string(), std::string());
    // Sending takes a `Ref` to the request, so it happens after `MakeAsset` has returned and not
    // in the C++ constructor. The operation is not handed to the script, which can poll `isDone`
    // of the request instead.
    Description<LegacyWebRequest>("Engine.LegacyWebRequest").Base<ScriptRequest>().Constructor([](const std::string& url) {
        const Ref<LegacyWebRequest> request = MakeAsset<LegacyWebRequest>(url);
        request->Send();
        return request;
    });
}

}    // namespace engine
