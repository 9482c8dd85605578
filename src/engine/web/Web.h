#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Routine.h"

namespace engine {

/// How a request ended.
enum class WebResult { Running, Success, NetworkFailure, ServerFailure, BadContent };

/// One piece of a form with several.
struct WebPart {
    std::string name;
    std::string content;
    std::string fileName;    // with one, the server takes the part for a file
    std::string type;        // "text/plain"
};

/// What to ask for: a GET, unless there is something to send.
struct WebRequest {
    std::string url;                      // http and https; goes out as it stands, only what no URL may hold is escaped
    int timeout = 0;                      // seconds for the whole transfer; 0: as long as it takes
    std::optional<std::string> text{};    // sent as form data: "a b&c" arrives as "a+b%26c"
    std::vector<WebPart> parts{};         // sent as a form with several parts
    /// Allows "file://" and "jar:file://" with an absolute path behind. For callers that made the URL themselves.
    bool mayReadFiles = false;
    /// The longest body that is taken from a server. A longer one ends the request with `BadContent`.
    std::size_t mostBytes = 32 * 1024 * 1024;
    /// Asked with all that has arrived, each time more does, on the thread of the requests. True ends it with `BadContent`.
    std::function<bool(std::string_view body)> isTooLong{};
};

struct WebAnswer {
    WebResult result = WebResult::Running;
    int status = 0;       // of HTTP; 0 when no server answered
    std::string url;      // the one that answered, behind all redirects
    std::string body;     // what arrived, also when the transfer failed or the status tells of an error
    std::string error;    // in words; empty on success

    explicit operator bool() const { return result == WebResult::Success; }
};

/// Requests to web servers, many at a time, beside the frame.
///     Web::Send({.url = "https://example.com/news", .timeout = 15}, [](WebAnswer answer) {
///         if (answer) Show(answer.body);
///     });
/// Each request ends in exactly one call, on the main thread and never inside `Send`, unless it is cancelled. A status
/// of 400 and above is a failure. Certificates are always checked. Main thread only. See `WebCall` for routines.
class Web {
public:
    using Id = int;
    static Id Send(WebRequest request, std::function<void(WebAnswer)> onDone);
    /// The call will not come any more. Harmless when the request has ended.
    static void Cancel(Id id);
    /// Requests whose call is still to come.
    static int CountOpen();
    /// Whether an answer has arrived and waits for the next `MainThread::RunPosted`.
    static bool HasAnswerWaiting();
    /// Cancels all and ends the thread; the next request starts it again.
    static void Stop();
};

/// A request for a routine to wait for. It is on its way from the construction on, and cancelled when this goes, so a
/// routine that is stopped leaves nothing behind.
///     WebCall news({.url = url, .timeout = 60});
///     const WebAnswer answer = co_await news;
class WebCall {
public:
    explicit WebCall(WebRequest request);
    WebCall(const WebCall&) = delete;
    ~WebCall() { Web::Cancel(id); }

    bool IsDone() const { return answer.result != WebResult::Running; }

    struct Awaiter {
        WebCall& call;
        bool await_ready() const { return call.IsDone(); }
        void await_suspend(Routine::Handle routine) const;
        WebAnswer await_resume() const { return std::move(call.answer); }
    };
    Awaiter operator co_await() & { return {*this}; }
    /// Needs a name: our compiler destroys a request twice that is made inside the `co_await` expression.
    void operator co_await() && = delete;

private:
    WebAnswer answer;
    Web::Id id;
};

}    // namespace engine
